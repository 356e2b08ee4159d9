/*
 * Draws texture overlays through an overlay manager and checks single pixels of the result.
 * StartWithTexture has to come first: it makes the manager, the set and a texture that is red at
 * the top and blue at the bottom, so the colour of a pixel tells which row of the texture landed
 * there. Draw then renders the set and shows it, and At reads the pixels back.
 */
#include "overlays/textureOverlay.h"

#include "managerTest.h"
#include "overlays/overlayManager.h"
#include "overlays/shapeOverlay.h"
#include "pictures/textures.h"
#include "resources/fileResources.h"

class TextureOverlay : public ManagerTest {
  protected:
    // A texture that turns from red at its top to blue at its bottom.
    QGM_TextureResource* StartWithTexture() {
        PutPackages(
            {{"pictures", {{"shade", "TEXR", MakeTexture({{}, {"rgba8", "32x16", "fill:ff0000:0000ff"}}).bytes}}}});
        StartGame();
        Need("pictures");
        m_manager = std::make_unique<QGM_OverlayManager>();
        m_set = m_manager->AddOverlaySet(new QGM_OverlaySet(0, "Set", QGM_SET_VISIBLE | QGM_SET_ACTIVE));
        return g_resourceManager->AddResource(new QGM_TextureResource(bkStringCRC("pictures"), "shade"));
    }
    ~TextureOverlay() override { m_manager.reset(); }

    void Draw() {
        m_manager->Draw();
        Show();
    }
    // Counts from the middle of the screen with y upwards, as the overlays are placed, while Pixel
    // counts rows downwards.
    Rgb At(int x, int y) const { return Pixel(kWidth / 2 + x, kHeight / 2 - y); }

    std::unique_ptr<QGM_OverlayManager> m_manager;
    QGM_OverlaySet* m_set = nullptr;
};

TEST_F(TextureOverlay, TakesTheSizeOfItsTexture) {
    // A side of 0 is filled in from the 32 by 16 texture. With QGM_PICTURE_KEEPASPECT it follows
    // the given side instead: height 64 gives 64 * 32 / 16 = 128 across. Where both sides are
    // given, the flag changes nothing.
    const struct {
        float width, height;
        uint32_t extStyle;
        int drawnWidth, drawnHeight;
    } cases[] = {{0, 0, 0, 32, 16},
                 {0, 64, 0, 32, 64},
                 {0, 64, QGM_PICTURE_KEEPASPECT, 128, 64},
                 {64, 0, QGM_PICTURE_KEEPASPECT, 64, 32},
                 {8, 8, QGM_PICTURE_KEEPASPECT, 8, 8}};
    QGM_TextureResource* texture = StartWithTexture();
    for (const auto& c : cases) {
        QGM_Overlay* overlay =
            m_set->AddOverlay(new QGM_TextureOverlay(0, 0, c.width, c.height, texture, 1, 1, 1, 1, 0, c.extStyle));
        Draw();
        const int x = c.drawnWidth / 2, y = c.drawnHeight / 2;
        // Looks 2 pixels inside the upper right corner, then 2 pixels beyond the right and the
        // upper edge. For 32 by 16 these are (14, 6), (18, 0) and (0, 10).
        EXPECT_GT(At(x - 2, y - 2).r, 150) << &c - cases;
        EXPECT_TRUE(Near(At(x + 2, 0), {}) && Near(At(0, y + 2), {})) << &c - cases;
        delete overlay;
    }
}

TEST_F(TextureOverlay, TurnsAndRepeatsItsTexture) {
    QGM_TextureResource* texture = StartWithTexture();
    auto* overlay = m_set->AddOverlay(new QGM_TextureOverlay(0, 0, 60, 60, texture, 1, 1, 1, 1, 0, 0));
    auto* mirrored =
        m_set->AddOverlay(new QGM_TextureOverlay(100, 0, 60, 60, texture, 1, 1, 1, 1, 0, QGM_PICTURE_MIRRORY));
    // Shows just the lowest quarter of the texture, from 0.75 to 1, so it is blue right from its
    // upper edge.
    m_set->AddOverlay(new QGM_TextureOverlaySubset(-100, 0, 60, 60, texture, 1, 1, 1, 1, 0, 0, 1, 0.75f, 1));
    overlay->SetTile(1, 2);
    // If the tiled overlay did not set its own wrap, the second copy would be the stretched blue
    // last row and the check at -8 would fail.
    bdSetRenderState(BRENDERSTATE_WRAP, BWRAP_CLAMP);  // as a mesh leaves it
    Draw();
    EXPECT_GT(At(0, 20).r, At(0, 5).r);
    EXPECT_GT(At(0, -8).r, 150);  // its second copy begins in the middle
    EXPECT_GT(At(100, 25).b, 150);
    EXPECT_LT(At(100, 29).r, 20);  // nothing of its other edge
    EXPECT_GT(At(-100, 25).b, 150);

    // An overlay without a texture must still be drawn, here as a plain grey where the blue was.
    mirrored->SetTexture(nullptr, 0);
    Draw();
    EXPECT_TRUE(Near(At(100, 25), {117, 127, 127}));
}

TEST_F(TextureOverlay, LooksTheSameAfterAnyModel) {
    // Draws nothing and just leaves a wrap mode behind for the overlay that follows it.
    struct Model : QGM_Overlay {
        Model() { Init(0, 0, 1, 1, 1, 1, 1, 1, 0); }
        void Draw(float) override { bdSetRenderState(BRENDERSTATE_WRAP, wrap); }
        uint32_t wrap = BWRAP_CLAMP;
    };
    QGM_TextureResource* texture = StartWithTexture();
    m_set->AddOverlay(new QGM_CircleTextureOverlay(0, 0, 30, 32, 32, texture, 1, 1, 1, 1, 0));
    auto* model = m_set->AddOverlay(new Model);  // the newest is drawn first
    Draw();
    const Rgb edge = At(0, 30);
    EXPECT_GT(edge.b, 150);
    model->wrap = BWRAP_REPEAT;
    Draw();
    // A tolerance of 0: the rim, where a wrong wrap would mix in the opposite edge, must be
    // identical in both modes.
    EXPECT_TRUE(Near(At(0, 30), edge, 0));
}
