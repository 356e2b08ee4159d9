/*
 * Stores a row of three cells as a set, loads it from a package and draws it from several places.
 * The share of cells drawn tells whether culling works, and the pixel in the middle tells whether
 * the right box appeared with the right light and transparency. The last test changes single
 * values of the stored image and expects the loader to refuse each copy.
 */
#include "bActor/set.h"

#include "actorTest.h"
#include "bActor/light.h"
#include "damage.h"
#include "models/setImage.h"

class Sets : public DisplayTest {
  protected:
    // A test that stops before Open has no package to clean up. Otherwise the resources go first,
    // while the package that their id is read from is still open.
    ~Sets() override {
        if (!m_package) return;
        bDeletePackageResources(m_package->packageId, kAllResourceTypes);
        bkClosePackage(m_package);
    }

    void Open(std::vector<DiscFile> files) {
        Put("sets.gcp", WritePackage(2, std::move(files)));
        StartDisplay();
        m_package = bkOpenPackage("sets");
    }

    // Three cells beside one another, each with a box in its middle; the last one is of glass.
    static SetSource Row() {
        const Rgb colours[] = {{200, 0, 0}, {0, 200, 0}, {0, 0, 200}};
        // The bounds run from -6 to 6 in x, so each of the three cells is 4 wide.
        SetSource row = {{3, 1, 1}, {-6, 6, -1, 1, -1, 1}};
        for (int i = 0; i < 3; ++i) {
            ActorBatch box = ActorBox(1, 1, 1, colours[i]);
            for (ActorVertex& vertex : box.prims[0].vertices) {
                // The boxes move to x = -4, 0 and 4, the middles of their cells.
                vertex.x += float(i - 1) * 4;
                if (i == 2) vertex.a = 64, box.pass = 4;
            }
            row.cells.push_back({box});
        }
        return row;
    }

    // Seen from 10 units in front; returns how many per cent of the cells were drawn.
    int Draw(_TBSet* set, float x, float towards) {
        const float eye[] = {x, 0, -10, 1}, target[] = {x, 0, towards, 1};
        bdSetViewLookAt(eye, target, 0);
        bdSetViewClipPlanes(1, 100);
        bdSetFOV(0.3f, 0.3f);
        bdSetupView();
        bdSetProjectionMode(BPROJECTION_PERSPECTIVE, 0);
        bdSetIdentityObjectMatrix();
        // The glass box belongs to pass 4, so it comes after the solid ones. The percentage is
        // read once all three passes are through.
        for (const int pass : {1, 2, 4}) baDrawSet(set, pass);
        Show();
        return bCellsDrawnPerc;
    }

    _TBPackageIndex* m_package = nullptr;
};

TEST_F(Sets, DrawTheCellsInView) {
    Open({{"row", "SET ", StoreSet(Row())}});
    auto* set = static_cast<_TBSet*>(bLoadResource(m_package, "row", BRES_SET, kDefaultResourceGroup));
    ASSERT_TRUE(set);
    const Rgb black;
    EXPECT_EQ(Draw(set, 0, 0), 33);
    const Rgb green = Pixel(kWidth / 2, kHeight / 2);
    EXPECT_GT(green.g, 80);
    // At x = -2 the eye is on the border of the first two cells and sees both. Two of three is 66,
    // as the fraction is cut off.
    EXPECT_EQ(Draw(set, -2, 0), 66);
    EXPECT_EQ(Draw(set, 0, -20), 0) << "behind the viewer";
    EXPECT_TRUE(Near(Pixel(kWidth / 2, kHeight / 2), black));

    // Blending is off beforehand, so the half-bright blue has to come from the set's own drawing.
    // The box has alpha 64, half of the solid 128, hence half the brightness of the green one.
    // Afterwards depth writes must be on and blending off again.
    bdSetRenderState(BRENDERSTATE_BLENDING, 0);
    bdSetRenderState(BRENDERSTATE_CULL, BCULL_BACK);
    EXPECT_EQ(Draw(set, 4, 0), 33);
    EXPECT_NEAR(Pixel(kWidth / 2, kHeight / 2).b, green.g / 2, 4) << "an alpha of 128 is solid";
    EXPECT_TRUE(bdGetRenderState(BRENDERSTATE_DEPTHWRITE));
    EXPECT_FALSE(bdGetRenderState(BRENDERSTATE_BLENDING));
}

TEST_F(Sets, ShineOnlyWhereAHighlightIs) {
    Open({{"row", "SET ", StoreSet(Row())}});
    auto* set = static_cast<_TBSet*>(bLoadResource(m_package, "row", BRES_SET, kDefaultResourceGroup));
    ASSERT_TRUE(set);
    bdSetRenderState(BRENDERSTATE_LIGHTING, 1);
    baSetAmbientLight(50, 50, 50);
    Draw(set, 0, 0);
    // This is the picture with ambient light alone, which the one with the specular light is
    // compared with.
    const Rgb matt = Pixel(kWidth / 2, kHeight / 2);
    EXPECT_GT(matt.g, 40);

    _TBLightsource behind;
    baCreateLight(&behind, BLIGHT_SPECULAR);
    baSetDirectionalLight(&behind, std::array{0.f, 0.f, 1.f}.data());
    baEnableLight(&behind, 1);
    for (int i = 0; i < 2; ++i) Draw(set, 0, 0);
    EXPECT_TRUE(Near(Pixel(kWidth / 2, kHeight / 2), matt));
    baEnableLight(&behind, 0);
}

TEST_F(Sets, DamagedImagesAreRefused) {
    // The batches lie behind three cell records of 64 bytes, at 176 + 192 = 368.
    constexpr size_t kCells = 176, kBatches = kCells + 3 * 64;
    const std::vector<uint8_t> sound = StoreSet(Row());
    const DamagedImage cases[] = {
        {"a kind of set that there isn't", 32, 1},
        {"no cells", 80, 0},
        {"more cells than the image holds", 88, 0x7FFFFFFF},
        {"more batches than the image holds", kCells + 16, 0x10000000},
        {"a pass that starts behind the vertices", kCells + 12, 60},
        {"a kind of primitive that there isn't", kBatches, 8},
        {"fewer vertices than the image tells", 136, 73},
        {"display lists", 148, 200, "is made of display lists"},
    };
    // The same cases make the damaged copies and later drive the loading, so each copy is looked
    // for under its own case.
    std::vector<DiscFile> files = StoreDamaged(sound, "SET ", cases);
    Open(files);
    ExpectRefused(cases, [&](NameCRC name) { return bLoadSetByCRC(m_package, name); });
}
