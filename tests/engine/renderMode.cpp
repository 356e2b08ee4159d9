/*
 * Draws one small actor in a table of render modes and compares single pixels with known colours.
 * SetUp places a panel with two signs below it, three generated textures and a light. A test then
 * fills the instance's two mode slots through SetModes, calls Draw and reads the picture with
 * Middle, Pixel or ShowsNear. Slots, orientation and light belong to the fixture's one instance,
 * so whatever a picture depends on has to be set before its Draw.
 */
#include "bActor/renderMode.h"

#include "actorTest.h"
#include "bActor/light.h"
#include "bDisplay/texture.h"
#include "bMaths/quaternion.h"
#include "pictures/textures.h"

template <typename... Layer>
static std::vector<uint8_t> Texture(const Layer&... layers) {
    return MakeTexture({{}, {"rgba8", "32x32", layers...}}).bytes;
}

constexpr Rgb kBase = {120, 60, 20}, kBlack = {};

// Of a texture without any alpha.
static ActorPrim Sign(float x, uint8_t alpha) {
    ActorPrim square = {BPRIMKIND_QUADS};
    // The corners run in pairs, x changing after two and y at each one: for x = 2.5 they are (2.5,
    // -2.2), (2.5, -3.2), (3.5, -2.2) and (3.5, -3.2).
    for (int i = 0; i < 4; ++i) {
        square.vertices.push_back(
            {x + float(i >> 1), -2.2f - float(i & 1), 0, 0, 0, -1, 128, 128, 128, alpha, 0, 0});
    }
    return square;
}

// A panel that faces the viewer, and textures whose lower right or upper right quarter is bright.
class RenderModes : public InstanceTest {
  protected:
    void SetUp() override {
        // The grey 40 is 64 of 255, about a quarter, so multiplying by it takes kBase to {30, 15,
        // 5}. The string is left open for the y that moves the bright box down (0.5) or up (-0.5).
        const std::string quarter = "box:ffffff:flat:corner=0:rim=0:w=0.5:h=0.5:size=1:x=0.5:y=";
        // Both signs share a texture with alpha 0 and differ in vertex alpha, which lets a test
        // tell which of the two alphas a mode heeds.
        const ActorBatch signs = {.texture = "clear", .prims = {Sign(-3.5f, 128), Sign(2.5f, 0)}};
        // A fatal failure in SetUp keeps the test's body from running, so the tests may count on
        // the instance and its textures.
        ASSERT_TRUE(Place({.nodes = {{.name = "panel", .batches = {ActorBox(2, 2, 0.5f, kBase), signs}}}},
                          {{"clear", "TEXR", Texture("fill:ffffff00")},
                           {"ramp", "TEXR", Texture("fill:404040", quarter + "0.5")},
                           {"map", "TEXR", Texture("fill:404040", quarter + "-0.5")}}));
        m_light = baCreateLight(&m_lightRecord, 0);
        baSetDirectionalLight(m_light, std::array{0.f, 0.f, -1.f}.data());
    }

    _TBTexture* Find(const char* name) {
        return static_cast<_TBTexture*>(
            bkFindResourceByCRC(BRES_TEXTURE, bkStringCRC(name), m_package->packageId, kDefaultResourceGroup, 0));
    }

    // Both slots are written at each call: left out, the second gets the mode of value 0 and no
    // data, so nothing of an earlier pair remains.
    void SetModes(EBActRenderMode first, void* data, EBActRenderMode second = {}, void* secondData = nullptr) {
        baSetActorRenderMode(m_instance, 0, first, data);
        baSetActorRenderMode(m_instance, 1, second, secondData);
    }

    // Turns the panel's front to the right and then upwards.
    void Turn(float right, float up) { bmEulerToQuatXYZ(m_instance->orientation, -up, right, 0); }

    Rgb Middle() const { return Pixel(kMiddleX, kMiddleY); }

    // Lines and rims are thin.
    bool ShowsNear(int x, int y, Rgb colour) const {
        // Walks the 7 by 7 pixels around the point, i % 7 giving the column and i / 7 the row,
        // each from -3 to 3. One match is enough.
        for (int i = 0; i < 49; ++i) {
            if (Near(Pixel(x + i % 7 - 3, y + i / 7 - 3), colour, 3)) return true;
        }
        return false;
    }

    _TBLightsource m_lightRecord;
    _TBLightsource* m_light = nullptr;
};

TEST_F(RenderModes, EachHasItsLookAndLeavesNoTrace) {
    _TBOutlineData outline = {0.5f, 200, 0, 0, 255}, shell = {0.5f, 0, 0, 200, 128};
    _TBColourData shadow = {60, 70, 80}, lines = {0, 250, 0, 255};
    _TBNormalLengthData length = {3};
    _TBThresholdData threshold = {128};
    // The number picks the ramp's row: of its 32 rows, row 0 is dark all along, while row 16 is
    // bright in its right half.
    _TBCartoonData dark = {Find("ramp"), 0, m_light}, bright = {Find("ramp"), 16, m_light},
                   plain = {nullptr, 0, m_light};
    const Rgb quarter = {30, 15, 5};
    const int edge = 77, rim = 91;  // from the middle
    const struct {
        const char* name;
        EBActRenderMode mode;
        void* data;
        // True puts the mode in the second slot above a plain first one. The shell's middle shows
        // the mix, 0.55 of kBase and 0.45 of its blue: 120 * 0.55 = 66 and 20 * 0.55 + 200 * 0.45
        // = 101.
        bool overPlain;
        Rgb middle;
        // An offset from the middle. The normals look at (92, 115), as 92 is beyond the panel's
        // side and its colour can only get there by a normal's line.
        int x, y;
        Rgb there;
    } cases[] = {
        {"plain", BRENDERMODE_PLAIN, nullptr, false, kBase, rim, 0, kBlack},
        {"plain with normals", BRENDERMODE_PLAINNORMALS, nullptr, false, kBase, rim, 0, kBlack},
        {"cartoon, dark row", BRENDERMODE_CARTOON, &dark, false, quarter, rim, 0, kBlack},
        {"cartoon, bright row", BRENDERMODE_CARTOON, &bright, false, kBase, rim, 0, kBlack},
        {"cartoon without a ramp", BRENDERMODE_CARTOON, &plain, false, kBase, rim, 0, kBlack},
        {"Z only", BRENDERMODE_ZONLY, nullptr, false, kBlack, rim, 0, kBlack},
        {"outline", BRENDERMODE_OUTLINE, &outline, true, kBase, rim, 0, {200, 0, 0}},
        {"shell", BRENDERMODE_SHELL, &shell, true, {66, 33, 101}, rim, 0, kBlack},
        {"shadow", BRENDERMODE_SHADOW, &shadow, false, {60, 70, 80}, rim, 0, kBlack},
        {"outline texture", BRENDERMODE_OUTLINETEXTURE, &threshold, false, kBase, rim, 0, kBlack},
        {"lines", BRENDERMODE_LINEDRAW, &lines, false, kBlack, edge, 0, {0, 250, 0}},
        {"normals", BRENDERMODE_NORMALVECTOR, &length, true, kBase, 92, 115, kBase},
        {"solid texture", BRENDERMODE_SOLIDTEXTURE, nullptr, false, kBase, rim, 0, kBlack},
        {"solid texture and vertex", BRENDERMODE_SOLIDTEXTUREANDVERTEX, nullptr, false, kBase, rim, 0, kBlack},
    };
    // The light is on beforehand so that bActiveLight[0] can show whether a mode that is handed a
    // light leaves the active one in place.
    baEnableLight(m_light, 1);
    for (const auto& c : cases) {
        if (c.overPlain)
            SetModes(BRENDERMODE_PLAIN, nullptr, c.mode, c.data);
        else
            SetModes(c.mode, c.data);
        Draw();
        EXPECT_TRUE(Near(Middle(), c.middle, 3)) << c.name;
        EXPECT_TRUE(ShowsNear(kMiddleX + c.x, kMiddleY + c.y, c.there)) << c.name;
        EXPECT_EQ(bActiveLight[0], m_light) << c.name;

        SetModes(BRENDERMODE_PLAIN, nullptr);
        // Otherwise the rectangle would be drawn with whatever texture was set last. Together with
        // the plain panel it reveals state that the mode left changed.
        bdSetTexture(0, nullptr);
        DrawRectangle(0, 0, 20, 20, {90, 80, 70});
        Draw();
        EXPECT_TRUE(Near(Middle(), kBase)) << "after " << c.name;
        EXPECT_TRUE(Near(Pixel(10, 10), {90, 80, 70})) << "after " << c.name;
    }
    baEnableLight(m_light, 0);
}

TEST_F(RenderModes, DarkenWhatTurnsAway) {
    _TBThresholdData threshold = {128};
    _TBCartoonData cartoon = {Find("ramp"), 16, m_light};
    // The cosine of 1.1 is about 0.45: below the threshold of 128 in 255, and in the dark left
    // half of the ramp's row 16.
    Turn(1.1f, 0);
    SetModes(BRENDERMODE_OUTLINETEXTURE, &threshold);
    Draw();
    EXPECT_TRUE(Near(Middle(), kBlack));
    SetModes(BRENDERMODE_CARTOON, &cartoon);
    Draw();
    EXPECT_TRUE(Near(Middle(), {30, 15, 5}));
    EXPECT_FALSE(m_light->flags & BLIGHT_ACTIVE) << "a light that was off stays off";
}

TEST_F(RenderModes, SolidOnesCutOutLess) {
    const struct {
        EBActRenderMode mode;
        bool left, right;
    } cases[] = {{BRENDERMODE_PLAIN, false, false},
                 {BRENDERMODE_SOLIDTEXTURE, true, false},
                 {BRENDERMODE_SOLIDTEXTUREANDVERTEX, true, true},
                 {BRENDERMODE_OUTLINETEXTURE, true, true}};
    const Rgb behind = {0, 0, 90};
    _TBThresholdData threshold = {128};
    for (const auto& c : cases) {
        SetModes(c.mode, &threshold);
        bdSetTexture(0, nullptr);
        // Has to come before the actor, as a pixel that is no longer this blue is what tells that
        // a sign was drawn.
        DrawRectangle(0, 0, kWidth, kHeight, behind, 255, 1);
        Draw();
        const int y = kMiddleY + 122;
        EXPECT_EQ(!Near(Pixel(kMiddleX - 110, y), behind), c.left) << c.mode;
        EXPECT_EQ(!Near(Pixel(kMiddleX + 110, y), behind), c.right) << c.mode;
    }
}

TEST_F(RenderModes, EnvironmentIsMergedWhereItCanBe) {
    const struct {
        _TBEnvironmentData data;
        // 1 where both modes become a single slot and the second falls to value 0, 2 where they
        // stay apart, as with the multiplying blends.
        int slots;
        EBActRenderMode first, second;
        // The map gives 64 or 255. ADD with amount 128 adds half of it, 120 + 32 = 152; ALPHA
        // averages, (120 + 64) / 2 = 92; MULTIPLY doubles the product, so 64 turns 120 into 60 and
        // 255 turns it into 240.
        Rgb dark, bright;  // by what of the map the panel shows
    } cases[] = {
        {{.blend = BBLEND_ADD, .amount = 128}, 1, BRENDERMODE_ENVIRONMENT, {}, {152, 92, 52}, {248, 188, 148}},
        {{.blend = BBLEND_ALPHA, .amount = 128}, 1, BRENDERMODE_ENVIRONMENT, {}, {92, 62, 42}, {188, 158, 138}},
        {{.blend = BBLEND_ADD, .flags = BENVIRONMENT_TEXTUREALPHA},
         1,
         BRENDERMODE_ENVIRONMENT,
         {},
         {184, 124, 84},
         {255, 255, 255}},
        {{.blend = BBLEND_MULTIPLY, .flags = BENVIRONMENT_KONSTALPHA},
         2,
         BRENDERMODE_SOLIDTEXTUREANDVERTEX,
         BRENDERMODE_ENVIRONMENT,
         {60, 30, 10},
         {240, 120, 40}},
        {{.blend = BBLEND_MULTIPLY, .amount = 128},
         2,
         BRENDERMODE_PLAIN,
         BRENDERMODE_ENVIRONMENT,
         {60, 30, 10},
         {240, 120, 40}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.data.blend << ' ' << c.data.flags);
        _TBEnvironmentData data = c.data;
        data.texture = Find("map");
        // Set anew in each round, because the optimising that follows rewrites the instance's
        // modes.
        SetModes(BRENDERMODE_PLAIN, nullptr, BRENDERMODE_ENVIRONMENT, &data);
        EXPECT_EQ(baOptimiseActorRenderModes(m_instance), c.slots);
        EXPECT_EQ(m_instance->renderMode[0], c.first);
        EXPECT_EQ(m_instance->renderMode[1], c.second);
        Turn(0.5f, 0.5f);
        Draw();
        EXPECT_TRUE(Near(Middle(), c.bright, 4));
        Turn(0.5f, -0.5f);
        Draw();
        EXPECT_TRUE(Near(Middle(), c.dark, 4));
    }
}
