// Effects that lie, stand or shine in a place.
#include "bActor/light.h"
#include "core/camera.h"
#include "core/utilities.h"
#include "effects.h"
#include "effects/environmentMap.h"
#include "effects/light.h"
#include "effects/water.h"
#include "resources/actorResource.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"

namespace {

constexpr char kScript[] =
    "\"puff\" { SMOKE } "
    "\"fire\" { FIRE 1 1 1 \"t\" 2 2 2 1 1 } "
    "\"sphere\" { GEOSPHERE 2 2 2 1, 0 0 0 0, \"t\" 0, 0.5 } "
    "\"trail\" { RIBBON \"t\" 0.01 0.5, 0.2 0.2 0.2, 2 2 2 1, 2 2 2 1, 2 2 2 1 } "
    "\"light\" { LIGHTSOURCE 1 1 1 2.0 0 0.2 0.2 }";

constexpr float kAhead[4] = {0, -50, 500, 1}, kAside[4] = {300, -50, 500, 1};

using Surfaces = Effects;

}  // namespace

TEST_F(Surfaces, ShineWhereTheyAre) {
    StartWith(kScript);
    // The place at the side comes first: since Shines doesn't see an effect there, its later yes
    // speaks for the position and not merely for something having been drawn.
    for (const char* name : {"fire", "sphere"}) {
        SCOPED_TRACE(name);
        StartAt(name, kAside, kUntilStopped);
        EXPECT_FALSE(Shines());
        m_effects->StopAllEffects();
        StartAt(name, kAhead, kUntilStopped);
        EXPECT_TRUE(Shines());
        m_effects->StopAllEffects();
        // Lets the last effect leave the picture, or the next name would fail its first check.
        Frames(2);
    }
}

TEST_F(Surfaces, TrailsShortenWhenTheirTimeIsUp) {
    StartWith(kScript);
    float position[4] = {-80, 0, 500, 1};
    const auto where = [&] {
        // Holds the address of position, so writing to the array below moves the trail.
        return std::make_unique<QGM_TrackingVectorTransformInfo>(&position, nullptr, nullptr);
    };
    m_effects->StartEffect("trail", where(), 0.5f, 0);
    // A trail that has not moved yet has no length to show.
    EXPECT_FALSE(Shines());
    for (int i = 0; i < 10; ++i) {
        // Ten steps of 10 take it from -80 to 20, right across the middle.
        position[0] += 10;
        Frames(1);
    }
    EXPECT_TRUE(Shines());
    // The lifetime of 0.5 seconds is 30 frames. 35 have passed after this, and the trail still
    // runs while it shortens; after 30 more it has ended.
    Frames(25);
    EXPECT_EQ(Running(), 1);
    Frames(30);
    EXPECT_EQ(Running(), 0);
}

TEST_F(Surfaces, LightsComeAndGo) {
    StartWith(kScript);
    // The light stores the reciprocal of its range. Returns the range of the first light in the
    // list, or 0 if there is none.
    const auto range = [this] {
        for (QGM_LightSource* light : m_state->m_lightManager->m_lights) return 1 / light->m_light->range;
        return 0.f;
    };
    StartAt("light", kAhead, 1);
    EXPECT_NEAR(range(), 1, 0.01f);
    // The light lasts 60 frames, and its rise and fall fit the two 0.2 in the script, 12 frames
    // each. Frame 7 is about the middle of the rise, frame 27 has the full 500, frame 55 lies in
    // the fall that begins at 48, and frame 65 is past the end.
    Frames(7);
    EXPECT_NEAR(range(), 250, 50);
    Frames(20);
    EXPECT_NEAR(range(), 500, 1);
    Frames(28);
    EXPECT_LT(range(), 400);
    Frames(10);
    EXPECT_EQ(range(), 0);
}

TEST(Water, CarriesWavesAndComesToRest) {
    constexpr float kPosition[4] = {100, 5, -200, 1};
    // kPosition is a corner: the water covers x from 100 to 200 and z from -200 to 0. 11 by 21
    // points over 100 by 200 give one point every 10 units.
    CWater3 water(kPosition, 100, 200, 11, 21);
    const auto height = [&](float x, float z) {
        float found;
        water.GetWaterInfo(x, z, &found, nullptr);
        return found;
    };
    // Points on the four edges and one far outside. The x of 104 is nearest to the edge point at
    // 100, so it counts as the edge as well.
    const struct {
        float x, z;
    } nowhere[] = {{100, -100}, {104, -100}, {200, -100}, {150, -200}, {150, 0}, {-1e9f, 1e9f}};
    for (const auto& at : nowhere) water.Splash(at.x, at.z, -10);
    for (int i = 0; i < 3; ++i) water.Update(0);
    EXPECT_EQ(height(115, -105), 0) << "the rim takes no splash";

    water.Splash(150.5f, -99.5f, -10);
    // The splash goes to the nearest point, (150, -100). Its -10 is a world height, while heights
    // are told from the surface at 5, which makes -15. Halfway to the untouched point at 160 this
    // gives -7.5.
    EXPECT_FLOAT_EQ(height(150, -100), -15);
    EXPECT_FLOAT_EQ(height(155, -100), -7.5f);
    // -4 would be -9 from the surface, which is less deep than the -15 already there, so the
    // middle keeps its value and just the points around it sink.
    water.Splash(150.5f, -99.5f, -4, 15);
    EXPECT_FLOAT_EQ(height(150, -100), -15) << "it is deeper already";
    EXPECT_FLOAT_EQ(height(160, -100), -6);

    float up[4];
    water.Update(0.05f);
    water.GetWaterInfo(170, -100, nullptr, &up);
    EXPECT_LT(up[0], 0);  // it slopes down towards the splash
    EXPECT_NEAR(bVectorLength<3>(up), 1, 1e-4f);
    // Time for the wave to travel from 150 to 170, two points away. The 2000 steps after that are
    // 100 seconds, in which it has to die down.
    for (int i = 0; i < 20; ++i) water.Update(0.05f);
    EXPECT_LT(height(170, -100), -0.01f);
    for (int i = 0; i < 2000; ++i) water.Update(0.05f);
    EXPECT_NEAR(height(150, -100), 0, 0.01f);
}

// ---- Reflections

namespace {

// Draws one robot as seen from the camera node of its own model, with a reflection if m_reflects
// is set, so that a test can compare both pictures of the same view.
class Mirror : public QGM_ResourceGameState {
  public:
    Mirror() : QGM_ResourceGameState("Mirror") {
        m_robot = g_resourceManager->AddResource(
            new QGM_ActorResource(bkStringCRC("robots\\garno"), "garno.obe", "idle", QGM_ACTOR_DRAWN));
    }
    void Draw() override {
        // The node is asked for only once the actor is loaded; until then the camera stays where
        // it is but is still activated.
        if (m_robot->m_loaded && m_robot->GetCameraNodeInfo(m_camera.m_position, m_camera.m_aim))
            m_camera.Update(0);
        m_camera.Activate();
        // The map is set just for the drawing of the base class and cleared afterwards, so it
        // doesn't carry over into what is drawn next.
        if (m_reflects) ::SetEnvironmentMap(utilTextureInAHurry("envir01.bmp"), nullptr);
        QGM_ResourceGameState::Draw();
        if (m_reflects) ClearEnvironmentMap();
    }

    QGM_ActorResource* m_robot;
    QGM_Camera m_camera{QGM_AIM_ORIENTATION};
    bool m_reflects = false;
};

}  // namespace

TEST_F(Surfaces, ReflectTheirSurroundings) {
    Start({.disc = SAMPLE_DISC});
    ASSERT_TRUE(RunUntil([] { return g_strings->m_loaded; }));
    auto* const state = g_gameStateStack->PushState<Mirror>();
    Frames(1);
    g_packageManager->SetPackagePriority("robots\\garno", QGM_PRIORITY_NEEDED);
    ASSERT_TRUE(RunUntil([&] { return state->m_robot->m_loaded; }));
    Frames(60);  // the loading screen fades
    const HostPicture plain = HostShownPicture();
    state->m_reflects = true;
    Frames(2);
    const HostPicture shiny = HostShownPicture();
    state->m_reflects = false;
    Frames(2);
    // The exact match shows that nothing else in the scene moves, so the differences counted below
    // come from the reflection alone.
    EXPECT_EQ(HostShownPicture().rgb, plain.rgb);

    int brighter = 0, darker = 0;
    for (size_t i = 0; i < plain.rgb.size(); ++i) {
        brighter += shiny.rgb[i] > plain.rgb[i];
        darker += shiny.rgb[i] < plain.rgb[i];
    }
    EXPECT_GT(brighter, 5000);
    // A reflection adds light, so no colour byte may become darker.
    EXPECT_EQ(darker, 0);
}
