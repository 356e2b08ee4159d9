/*
 * Drives the two debug cameras with scripted pads. The fly-around camera is judged by its move
 * after a single update, turned into view space; the turning tests hold a stick until the yaw
 * reaches a quarter turn, draw the scene and look at the colour in the middle of the picture.
 */
#include "bMaths/matrix.h"
#include "cameras/flyAroundCamera.h"
#include "cameras/pivotCamera.h"
#include "near.h"
#include "playerPads.h"
#include "sceneTest.h"

constexpr float kQuarter = 1.5707963f;

using DebugCameras = PlayerPads;

TEST_F(DebugCameras, FlyWhereTheyLook) {
    // Scripts count pads from 1 and bindings count ports from 0, so pad 2 goes with port 1. At
    // speed 10, r makes the move five times as long and l a fifth; with both held, r wins. Port -1
    // takes no input.
    const struct {
        const char* pad;
        int port;
        float pitch, yaw;
        std::vector<float> move;  // as the viewer sees it: right, up, ahead
    } cases[] = {
        {"1-9 1 cstick=0,1", 0, 0, 0, {0, 0, 10}},    {"1-9 1 cstick=0,1", 0, 0.4f, 1, {0, 0, 10}},
        {"1-9 1 cstick=1,0", 0, 0.4f, 1, {10, 0, 0}}, {"1-9 1 cstick=0,-1 r", 0, 0, 0, {0, 0, -50}},
        {"1-9 1 cstick=0,1 l", 0, 0, 0, {0, 0, 2}},   {"1-9 1 cstick=0,1 l r", 0, 0, 0, {0, 0, 50}},
        {"1-9 2 cstick=0,1", 1, 0, 0, {0, 0, 10}},    {"1-9 1 cstick=0,1", -1, 0, 0, {0, 0, 0}},
    };
    for (const auto& c : cases) {
        Play(c.pad);
        bInitCamera();
        {
            CBFlyAroundCamera camera;
            camera.SetupAutoBindings(2);
            // Must replace the binding to port 2, which no script here drives.
            camera.SetupAutoBindings(c.port);
            camera.SetInfo(0, 0, 0, c.pitch, c.yaw, 0, 10, 0);
            biReadDevices();
            camera.Update(1);
            camera.Activate();
            bUpdateViewFromCamera();
            // The camera started at the origin, so its position is its move. With w at 0 the view
            // matrix turns it without adding its translation.
            camera.position[3] = 0;
            float move[4];
            bmMatMultiplyVector2(move, bViewInfo.orientation, camera.position);
            EXPECT_TRUE(Near(move, c.move, 0.1f)) << &c - cases;
        }
        HostStop();
    }
    Play("");
}

class DebugViews : public SceneTest {
  protected:
    // What stands in the middle of the picture after the stick was held to the right for a quarter turn.
    Rgb AfterAQuarterTurn(CBCameraBase* camera) {
        camera->SetupAutoBindings(0);
        camera->Activate();
        // Ends only if holding the stick to the right raises the yaw; the scripts hold it for 99
        // frames.
        while (camera->yaw < kQuarter) {
            biReadDevices();
            camera->Update(1);
            Show();
        }
        bdSetupView();
        DrawScene();
        Show();
        return Pixel(256, 224);
    }
};

TEST_F(DebugViews, TurnOnTheSpot) {
    StartScene("1-99 1 stick=1,0");
    CBFlyAroundCamera camera;
    EXPECT_TRUE(Near(AfterAQuarterTurn(&camera), {0, 24, 0})) << "the box to the right";
}

TEST_F(DebugViews, CircleAroundTheirFocus) {
    StartScene("1-99 1 stick=1,0 cstick=0,1");
    CBPivotCamera camera;
    camera.SetInfo(0, 0, 0, 0, 0, 0, 25, 0);
    // The second stick drives the distance from 200 up to the limit of 250, where it must stop
    // exactly.
    camera.SetDistance(200, 150, 250);
    EXPECT_TRUE(Near(AfterAQuarterTurn(&camera), {24, 24, 0})) << "the box on the left, in front of the focus";
    EXPECT_EQ(camera.distance, 250) << "as far as it may go";
}
