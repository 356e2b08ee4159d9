/*
 * Renders a scene through a screen capture and judges the result by sampled pixels. The fixture
 * draws the scene between DrawStart and DrawEnd in a chosen mode and paints a bar once the capture
 * has ended, so the samples cover captured and uncaptured drawing alike. One test measures the
 * capturing modes against a picture taken with capturing off; the other hands the capture an
 * effect that counts how often it is drawn.
 */
#include "effects/screenFx.h"

#include "effects/fxManager.h"
#include "engine/sceneTest.h"

namespace {

struct Blackout : QGM_FxInstance {
    explicit Blackout(QGM_FxStart start) : QGM_FxInstance(start) {}
    void Draw() override { ++drawn; }
    int drawn = 0;
};

}  // namespace

class ScreenCapture : public SceneTest {
  protected:
    // The scene through the capture, with a bar over it that isn't part of it.
    void DrawThrough(QGM_ScreenFx& capture, QGM_ECaptureMode mode) {
        g_useRenderTarget = mode;
        constexpr float kBlack[3] = {};
        capture.DrawStart(kBlack);
        DrawScene();
        capture.DrawEnd();
        // Without lighting the bar keeps its plain colour, which a test compares with {10, 200,
        // 30}. It covers rows 0 to 19, so a sample at y = 10 hits it and one at y = 224 hits the
        // scene.
        bdPushRenderState(BRENDERSTATE_LIGHTING, 0);
        DrawRectangle(0, 0, kWidth, 20, {10, 200, 30});
        bdPopRenderState(BRENDERSTATE_LIGHTING);
        Show();
    }
    std::vector<Rgb> Picture() const {
        std::vector<Rgb> pixels;
        for (int y = 0; y < kHeight; y += 3)
            for (int x = 0; x < kWidth; x += 3) pixels.push_back(Pixel(x, y));
        return pixels;
    }
    // The mode is a global, so it has to go back for whichever test runs next in the same process.
    ~ScreenCapture() override { g_useRenderTarget = QGM_CAPTURE_DRAW; }
};

TEST_F(ScreenCapture, LeavesThePictureAsItIs) {
    StartScene();
    QGM_ScreenFx capture;
    DrawThrough(capture, QGM_CAPTURE_NONE);
    const std::vector<Rgb> expected = Picture();
    for (const auto mode : {QGM_CAPTURE_DRAW, QGM_CAPTURE_COPY}) {
        DrawThrough(capture, mode);
        const std::vector<Rgb> actual = Picture();
        size_t differ = 0;
        // Each sample that is off by more than the tolerance of 6 adds 1; fewer than one in a
        // hundred may be.
        for (size_t i = 0; i < actual.size(); ++i) differ += !Near(actual[i], expected[i], 6);
        EXPECT_LT(differ, actual.size() / 100) << mode;
    }
}

TEST_F(ScreenCapture, AnEffectDrawsTheSceneInstead) {
    StartScene();
    QGM_ScreenFx capture;
    const _QGM_Fx definition;
    Blackout effect({.definition = &definition});
    capture.m_effect = &effect;
    DrawThrough(capture, QGM_CAPTURE_DRAW);
    EXPECT_EQ(effect.drawn, 1);
    EXPECT_TRUE(Near(Pixel(256, 224), {0, 0, 0}));
    EXPECT_TRUE(Near(Pixel(256, 10), {10, 200, 30}));
    // The effect isn't assigned again before this pass. A count that stays at 1 shows that the
    // first pass used the assignment up, and the red value below shows that the scene is back.
    DrawThrough(capture, QGM_CAPTURE_DRAW);
    EXPECT_EQ(effect.drawn, 1) << "it must come forward again in every frame";
    EXPECT_GT(Pixel(256, 224).r, 15);
}
