// Effects on the whole screen: which one is drawn, in which time, and what becomes of the picture.
#include "core/frameInfo.h"
#include "effects.h"
#include "effects/screenFx.h"

namespace {

constexpr char kScript[] =
    "\"puff\" { SMOKE } "
    "\"ripple\" { RIPPLE 8 8, 0.5 } "
    "\"blur\" { BLUR 0.0 40.0 0.25 }"
    "\"dark\" { BLUR 0.0 0.0 0.125 }";

class WholeScreen : public Effects {
  protected:
    QGM_FxInstance* StartEndless(const char* name) {
        return m_effects->StartEffect(name, nullptr, kUntilStopped, 0);
    }
    // Also in the corners, where shifted copies end.
    void ExpectGrey(int shade) {
        const HostPicture picture = HostShownPicture();
        for (const int x : {0, picture.width / 2, picture.width - 1}) {
            for (const int y : {0, picture.height / 2, picture.height - 1})
                EXPECT_NEAR(picture.rgb[(size_t(y) * picture.width + x) * 3], shade, 4) << x << ' ' << y;
        }
    }
};

}  // namespace

TEST_F(WholeScreen, BlursWithoutAnEdgeAndDims) {
    StartWith(kScript);
    std::fill_n(m_state->m_clearColour, 3, 160.f);
    Frames(60);  // the loading screen fades
    ExpectGrey(160);
    StartEndless("blur");
    Frames(3);
    ExpectGrey(160);
    StartEndless("dark");
    Frames(3);
    ExpectGrey(80);
}

TEST_F(WholeScreen, DistortionsRunInRealTime) {
    StartWith(kScript);
    g_frame.SetGameSpeed(0.1f, 0);
    StartEndless("ripple");
    Frames(25);
    EXPECT_EQ(Running(), 1);
    Frames(10);
    EXPECT_EQ(Running(), 0);
}

TEST_F(WholeScreen, OneDistortionOfTheDrawnStateCounts) {
    StartWith(kScript);
    QGM_FxInstance* const below = StartEndless("blur");
    QGM_FxInstance* const above = StartEndless("dark");
    EXPECT_EQ(g_screenFx->m_effect, above);
    m_effects->StopEffect(below);
    EXPECT_EQ(g_screenFx->m_effect, above);
    m_effects->StopEffect(above);
    EXPECT_EQ(g_screenFx->m_effect, nullptr);

    StartEndless("blur");
    g_gameStateStack->PushState<QGM_ResourceGameState>("Above");
    m_effects->Update();  // the state below may be in the middle of its own
    StartEndless("dark");
    EXPECT_EQ(g_screenFx->m_effect, nullptr);
}
