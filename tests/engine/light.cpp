/*
 * Draws two patches under various lights and reads back one pixel of each. A test creates lights,
 * enables them, calls DrawPatches and compares OnAxis and AtSide with the expected brightness. A
 * white patch that no light reaches shows 60, and a directional light of colour 50 that faces it
 * adds 100. Enabled lights stay active from one drawing to the next, so each test deletes its own
 * at the end.
 */
#include "bActor/light.h"

#include "sceneTest.h"

class Lights : public SceneTest {
  protected:
    // Two patches that face the viewer, 100 ahead: one on the axis, one to the right.
    void DrawPatches(int grey = 255) {
        bdSetTexture(0, nullptr);
        // The edges run along y first and then x, so their cross product is (0, 0, -36), which
        // points back at the viewer.
        for (float x : {0, 40}) DrawFace({x - 3, -3, 100}, {0, 6, 0}, {6, 0, 0}, {grey, grey, grey});
        Show();
    }
    int OnAxis() const { return Pixel(256, 224).r; }
    int AtSide() const { return Pixel(402, 224).r; }

    _TBLightsource* CreateLight(uint32_t flags = 0) {
        _TBLightsource* const light = baCreateLight(nullptr, flags);
        baSetDirectionalLight(light, m_toViewer);
        baSetLightColour(light, 50, 50, 50);
        return light;
    }

    // Leads from the surface towards the light, so this vector lights the patches and its opposite
    // leaves them at 60.
    const float m_toViewer[4] = {0, 0, -1, 0};
};

TEST_F(Lights, ShineAsTheirKindDoes) {
    StartScene();
    const float origin[4] = {0, 0, 0, 1}, ahead[4] = {0, 0, 100, 1}, away[4] = {0, 0, 1, 0};
    using Set = std::function<void(_TBLightsource*)>;
    // The angle spans the whole cone. The side patch lies atan(40 / 100) = 0.38 rad off the axis,
    // within half of 1.0472 but outside half of 0.5.
    const auto spot = [&](float angle) -> Set {
        return [=](auto* light) { baSetSpotLight(light, origin, ahead, 0.1f, angle); };
    };
    const struct {
        Set set;
        int onAxis, atSide;
        int estimate;  // on the axis
    } cases[] = {
        {[&](auto* light) { baSetDirectionalLight(light, m_toViewer); }, 160, 160, 130},
        {[&](auto* light) { baSetDirectionalLight(light, away); }, 60, 60, 30},
        {[&](auto* light) { baSetPointLight(light, origin, 0.1f); }, 160, 140, 40},
        {spot(1.0472f), 160, 97, 40},
        {spot(0.5f), 160, 60, 40},
        {spot(0), 60, 60, 30},
    };
    _TBLightsource* const light = CreateLight();
    baEnableLight(light, 1);
    for (const auto& c : cases) {
        c.set(light);
        DrawPatches();
        EXPECT_NEAR(OnAxis(), c.onAxis, 4) << &c - cases;
        EXPECT_NEAR(AtSide(), c.atSide, 4) << &c - cases;
        int32_t estimate[3];
        baEvaluateLightAtPoint(ahead, m_toViewer, estimate);
        EXPECT_EQ(estimate[0], c.estimate) << &c - cases;
    }
    baDeleteLight(light);
}

TEST_F(Lights, StayWhereTheyAreWhenTheViewTurns) {
    StartScene();
    const float origin[4] = {}, ahead[3] = {0, 0, 100}, eye[3] = {60, 0, 0};
    _TBLightsource* const light = CreateLight();
    baSetSpotLight(light, origin, ahead, 0.1f, 0.5f);
    baEnableLight(light, 1);
    // The view changes after the light was placed. The patch is now 117 from the eye but still 100
    // from the light, so it must keep its 160.
    bdSetViewLookAt(eye, ahead, 0);
    bdSetupView();
    DrawPatches();
    EXPECT_NEAR(OnAxis(), 160, 3);
    baDeleteLight(light);
}

TEST_F(Lights, AreSixAtATime) {
    StartScene();
    _TBLightsource* lights[7];
    for (auto& light : lights) light = CreateLight();
    EXPECT_EQ(LogOf([&] {
                  for (auto* light : lights) baEnableLight(light, 1);
                  // Enabling an active light again logs nothing, so the one message stems from the
                  // seventh light.
                  baEnableLight(lights[0], 1);
              }),
              "baEnableLight: ERROR - max of 6 lights already active\n");
    // Dim lights keep the sums below 255, where a further light would no longer show.
    for (auto* light : lights) baSetLightColour(light, 10, 10, 10);
    DrawPatches();
    EXPECT_NEAR(OnAxis(), 60 + 6 * 20, 2);

    baEnableLight(lights[2], 0);
    baSetLightColour(lights[6], 40, 40, 40);
    DrawPatches();
    EXPECT_NEAR(OnAxis(), 60 + 5 * 20, 2) << "a light that isn't enabled touches none that is";
    baEnableLight(lights[6], 1);
    DrawPatches();
    EXPECT_NEAR(OnAxis(), 60 + 5 * 20 + 80, 2);
    for (auto* light : lights) baDeleteLight(light);
    DrawPatches();
    EXPECT_NEAR(OnAxis(), 60, 2);
}

// Highlights are added to what is lit, and to nothing else.
TEST_F(Lights, MakeHighlights) {
    StartScene();
    _TBLightsource* const diffuse = CreateLight();
    const float away[4] = {0, 0, 1, 0};
    baSetDirectionalLight(diffuse, away);
    baEnableLight(diffuse, 1);
    _TBLightsource* const first = CreateLight(BLIGHT_SPECULAR);
    _TBLightsource* const second = CreateLight(BLIGHT_SPECULAR);
    const auto drawn = [this](int grey = 100) {
        DrawPatches(grey);
        return OnAxis();
    };
    // The light that faces away adds nothing, which leaves 60 * 100 / 255 = 24.
    EXPECT_NEAR(drawn(), 24, 2);
    baEnableLight(first, 1);
    EXPECT_NEAR(drawn(), 24 + 39, 2);
    baEnableLight(second, 1);
    EXPECT_NEAR(drawn(), 24 + 2 * 39, 2);

    bSetNoofColourChannels(2, 0);  // a shader wants the second channel
    EXPECT_NEAR(drawn(), 24, 2);
    bSetNoofColourChannels(1, 1);
    EXPECT_NEAR(drawn(), 24 + 2 * 39, 2);

    bdSetRenderState(BRENDERSTATE_LIGHTING, 0);
    EXPECT_NEAR(drawn(), 100, 2);
    bdSetRenderState(BRENDERSTATE_LIGHTING, 1);
    // Clears the flag, which turns the second light into a plain one. It adds 100 * 100 / 255 =
    // 39, as much as its highlight did.
    baSetLightFlags(second, 0, BLIGHT_SPECULAR);
    EXPECT_NEAR(drawn(), 24 + 39 + 39, 2);
    for (auto* light : {diffuse, first, second}) baDeleteLight(light);
}
