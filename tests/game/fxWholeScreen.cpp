// Effects on the whole screen: which one is drawn, in which time, and what becomes of the picture.
#include "bDisplay/view.h"
#include "cameras/pivotCamera.h"
#include "core/frameInfo.h"
#include "effects.h"
#include "effects/screenFx.h"

#include <optional>

namespace {

// The last value of a BLUR sets the brightness: 0.25 keeps a grey of 160, and 0.125 halves it to
// 80.
constexpr char kScript[] =
    "\"puff\" { SMOKE } "
    "\"ripple\" { RIPPLE 8 8, 0.5 } "
    "\"blur\" { BLUR 0.0 40.0 0.25 }"
    "\"dark\" { BLUR 0.0 0.0 0.125 } "
    "\"sky\" { SKY 0 0 0 0 0 0, 1 \"t\" \"t\" \"t\", 0.1 0, 0.1 0, 0 0, 0 0, 0.25 }";

class WholeScreen : public Effects {
  protected:
    // Effects on the whole screen have no place, hence the null transform.
    QGM_FxInstance* StartEndless(const char* name) {
        return m_effects->StartEffect(name, nullptr, kUntilStopped, 0);
    }
    // Also in the corners, where shifted copies end.
    void ExpectGrey(int shade) {
        // Reads the red byte at nine points: the corners, the middles of the edges and the centre.
        const HostPicture picture = HostShownPicture();
        for (const int x : {0, picture.width / 2, picture.width - 1}) {
            for (const int y : {0, picture.height / 2, picture.height - 1})
                EXPECT_NEAR(picture.rgb[(size_t(y) * picture.width + x) * 3], shade, 4) << x << ' ' << y;
        }
    }
};

struct ScreenPoint {
    float x = 0, y = 0;  // from the centre, y up
};

// The middle of what shines, if anything does.
std::optional<ScreenPoint> FindLight() {
    const HostPicture picture = HostShownPicture();
    ScreenPoint sum;
    int count = 0;
    for (int y = 0; y < picture.height; ++y) {
        for (int x = 0; x < picture.width; ++x) {
            if (picture.rgb[(size_t(y) * picture.width + x) * 3] < 20) continue;
            sum = {sum.x + float(x - picture.width / 2), sum.y + float(picture.height / 2 - y)};
            ++count;
        }
    }
    if (!count) return {};
    return ScreenPoint{sum.x / float(count), sum.y / float(count)};
}

}  // namespace

TEST_F(WholeScreen, BlursWithoutAnEdgeAndDims) {
    StartWith(kScript);
    std::fill_n(m_state->m_clearColour, 3, 160.f);
    Frames(60);  // the loading screen fades
    ExpectGrey(160);
    StartEndless("blur");
    Frames(3);
    ExpectGrey(160);
    // The blur is still running. Had both been applied, or the older one, the grey would not be
    // the 80 of this one.
    StartEndless("dark");
    Frames(3);
    ExpectGrey(80);
}

TEST_F(WholeScreen, DistortionsRunInRealTime) {
    StartWith(kScript);
    // The ripple's 0.5 seconds are 30 real frames, between the checks at 25 and 35. In game time
    // at a tenth of the speed they would be 300.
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
    // Stopping the older effect must not remove the newer one that took its place.
    m_effects->StopEffect(below);
    EXPECT_EQ(g_screenFx->m_effect, above);
    m_effects->StopEffect(above);
    EXPECT_EQ(g_screenFx->m_effect, nullptr);

    StartEndless("blur");
    g_gameStateStack->PushState<QGM_ResourceGameState>("Above");
    m_effects->Update();  // the state below may be in the middle of its own
    // m_effects belongs to the state that is now covered, so its new effect must not reach the
    // screen.
    StartEndless("dark");
    EXPECT_EQ(g_screenFx->m_effect, nullptr);
}

TEST_F(WholeScreen, CloudsMoveWithTheWorldAsTheCameraTurns) {
    StartWith(kScript);
    CBPivotCamera camera;
    g_displaySettings.SetupCameraInstance(&camera);
    camera.Activate();
    std::fill_n(m_state->m_clearColour, 3, 0.f);
    StartEndless("sky");
    Frames(60);
    // Turns the camera and runs two frames before it looks, so that the picture shown is one from
    // the new direction.
    const auto look = [&](float pitch, float yaw) {
        camera.SetOrientation(pitch, yaw, 0);
        camera.Update(0);
        Frames(2);
        return FindLight();
    };
    // Turns by 0.2 until the light lies within 100 pixels of the middle. 7 is more than a full
    // turn of about 6.28, so arriving there means that no direction had any.
    float yaw = 0;
    while (yaw < 7 && (!look(0, yaw) || std::abs(FindLight()->x) > 100)) yaw += 0.2f;
    ASSERT_LT(yaw, 7);
    const ScreenPoint before = *FindLight();
    // A point far ahead in the first direction. Projected again after each turn, it tells how far
    // the world itself has moved on the screen.
    float distant[4] = {0, 0, 0, 1}, seen[4];
    for (int i = 0; i < 3; ++i) distant[i] = bViewInfo.position[i] + 10000 * bViewInfo.orientation[i][2];

    const std::optional<ScreenPoint> aside = look(0, yaw + 0.1f);
    bdProjectVertices(seen, distant, 1);
    // The shift is a divisor below, so it must be clearly away from zero.
    ASSERT_TRUE(aside && std::abs(seen[0]) > 10);
    // The clouds have to move the same way as the distant point and at least half as far. Up and
    // down, a twentieth is enough.
    EXPECT_GT((aside->x - before.x) / seen[0], 0.5f);
    const std::optional<ScreenPoint> above = look(0.3f, yaw);
    bdProjectVertices(seen, distant, 1);
    ASSERT_TRUE(above && std::abs(seen[1]) > 10);
    EXPECT_GT((above->y - before.y) / seen[1], 0.05f);
    // After a full turn the same clouds must stand in the same place, within two pixels.
    const std::optional<ScreenPoint> around = look(0, yaw + 2 * std::numbers::pi_v<float>);
    ASSERT_TRUE(around);
    EXPECT_NEAR(around->x, before.x, 2);
}
