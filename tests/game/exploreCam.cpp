/*
 * Checks the room camera by its target, position, yaw and mode. The fixture starts a game, makes
 * an actor as the player and ties a camera to it; a test then moves the actor, a stick or a button
 * and calls Update. With 1 as the first argument the camera is at its goal at once, otherwise it
 * moves by the frame time that Run puts into g_frame. The view that the player has chosen outlives
 * the camera object, so the constructor clears the global game data and the controller before each
 * test.
 */
#include "room/exploreCam.h"

#include "core/controller.h"
#include "core/frameInfo.h"
#include "managerTest.h"
#include "near.h"
#include "progress/gameData.h"
#include "resources/actorResource.h"

class ExploreCam : public ManagerTest {
  protected:
    ExploreCam() {
        g_gameData = {};
        g_controller[0] = {};
        StartGame();
        m_player = std::make_unique<QGM_ActorResource>(NameCRC{}, "", nullptr, 0u);
        MakeCamera();
    }
    ~ExploreCam() override { g_controller[0] = {}; }

    // The camera holds a bare pointer to the player's actor. m_player is declared before m_camera
    // and so is destroyed after it.
    void MakeCamera() {
        m_camera = std::make_unique<QGM_ExploreCam>(nullptr);
        m_camera->m_actor = m_player.get();
    }
    void Put(float x, float y, float z) { _TBVector3(x, y, z).Store(m_player->m_position); }
    // Goes through the rates in turn and cuts the last frame short, so the frames add up to the
    // same time at any rate. With 60, 25 and 43 for 0.2 seconds the eighth frame lasts 0.0235
    // instead of 0.04. The 1e-4 keeps a rounding remainder from becoming a frame of its own.
    void Run(float seconds, const std::vector<float>& rates) {
        float time = 0;
        for (size_t i = 0; time < seconds - 1e-4f; ++i) {
            g_frame.m_gameFrameTime = std::min(1 / rates[i % rates.size()], seconds - time);
            time += g_frame.m_gameFrameTime;
            m_camera->Update(0, 0);
        }
    }
    testing::AssertionResult IsAt(_TBVector3 place, std::vector<float> expected, float tolerance = 0.1f) {
        const float actual[3] = {place.x, place.y, place.z};
        return Near(actual, expected, tolerance);
    }

    std::unique_ptr<QGM_ActorResource> m_player;
    std::unique_ptr<QGM_ExploreCam> m_camera;
};

TEST_F(ExploreCam, StandsWhereTheRoomSays) {
    // Across the room the view swings from 0 to 90 degrees.
    m_camera->m_settings = {.distance = 5, .yaw = 0, .limits = {.west = 4, .east = 12, .top = 3}};
    Put(2000, 250, 2000);
    m_camera->Update(1, 0);
    EXPECT_TRUE(IsAt(m_camera->m_target, {2000, 500, 2000}));
    EXPECT_TRUE(IsAt(m_camera->m_position, {2000, 1400, 500}));
    // The limits count in tiles of 250: east = 12 holds x at 3000 and top = 3 holds y at 750,
    // however far the player goes.
    Put(5000, 2500, 2000);
    m_camera->Update(1, 0);
    EXPECT_TRUE(IsAt(m_camera->m_target, {3000, 750, 2000})) << "the limits";

    // Between these two places the yaw goes from 0 to 90 degrees. The player, at 5000, is past the
    // end and gets the full 90: the camera moves from the south of the target to its west, still
    // 1500 away and 900 above.
    m_camera->m_settings.minSwingX = 1000;
    m_camera->m_settings.maxSwingX = 3000;
    m_camera->m_settings.maxSwing = 90;
    m_camera->Update(1, 0);
    EXPECT_NEAR(m_camera->m_yaw, 1.5708f, 1e-3f);
    EXPECT_TRUE(IsAt(m_camera->m_position, {1500, 1650, 2000}));
    m_camera->NextZoom();
    m_camera->Update(1, 0);
    EXPECT_NEAR(bLength(m_camera->m_target - m_camera->m_position), 750, 0.1f);

    m_camera->NextCamera();
    m_camera->m_settings.overhead = {.west = 2, .south = 10, .east = 6, .top = 6};
    m_camera->m_settings.facing = 1;
    m_camera->Update(1, 0);
    EXPECT_TRUE(IsAt(m_camera->m_target, {1500, 2750, 2500}));
    EXPECT_TRUE(IsAt(m_camera->m_position, {1400, 4250, 2500})) << "a little behind, as the player looks east";

    MakeCamera();
    EXPECT_EQ(m_camera->m_mode, QGM_CAMERA_OVERHEAD) << "the next room begins with the same view";
}

TEST_F(ExploreCam, MovesAlikeAtEveryRate) {
    std::vector<_TBVector3> positions;
    std::vector<float> yaws;
    for (const std::vector<float>& rates : {std::vector<float>{60}, {30}, {20}, {60, 25, 43}}) {
        MakeCamera();
        Put(2000, 250, 2000);
        m_camera->Update(1, 0);
        // The player is suddenly elsewhere, and the camera follows for 0.6 seconds in three equal
        // parts, with the stick held in the middle one.
        Put(2500, 500, 2250);
        Run(0.2f, rates);
        g_controller[0].m_sticks[1].y = -1;  // towards above
        Run(0.2f, rates);
        g_controller[0].m_sticks[1].y = 0;
        Run(0.2f, rates);
        positions.push_back(m_camera->m_position);
        yaws.push_back(m_camera->m_yaw);
    }
    // The run at 60 is the measure for the other three.
    for (size_t i = 1; i < positions.size(); ++i) {
        EXPECT_NEAR(yaws[i], yaws[0], 1e-3f);
        EXPECT_LT(bLength(positions[i] - positions[0]), 0.02f * bLength(positions[0])) << i;
    }
    Run(10, {60});
    g_controller[0].m_sticks[1].y = -1;
    Run(10, {60});
    EXPECT_GT(m_camera->m_yaw, 0.1f) << "from the side it never gets quite above";
}

TEST_F(ExploreCam, PlaysCases) {
    const _TBVector3 start(100, 200, 300), end(500, 200, 300), look(0, 0, 1000);
    m_camera->m_cases[0] = {.name = "pan",
                            .startPosition = start,
                            .startLookAt = look,
                            .finalPosition = end,
                            .finalLookAt = look,
                            .delay = 1};
    m_camera->m_cases[1] = {.name = "still",
                            .startPosition = start,
                            .startLookAt = look,
                            .finalPosition = {0, 200, 300},
                            .finalLookAt = {},
                            .canBeSkipped = 0};
    EXPECT_FALSE(m_camera->StartCameraCase("none", 3));
    EXPECT_FALSE(m_camera->StartCameraCase("", 3)) << "cases that no script has filled";
    EXPECT_FALSE(m_camera->StartCameraCase("pan", 0));

    for (const float rate : {60.0f, 20.0f}) {
        // The 3 seconds include the delay of 1, so the 400 units take 2, and one second after the
        // delay x should be at 300.
        ASSERT_TRUE(m_camera->StartCameraCase("pan", 3));
        Run(1, {rate});
        EXPECT_TRUE(IsAt(m_camera->m_position, {100, 200, 300}, 5)) << "its delay";
        // These updates see the frame time that Run left behind: about 1.7 seconds in all at 60
        // and 5 at 20, none of which may count.
        for (int i = 0; i < 100; ++i) m_camera->Update(0, 1);
        Run(1, {rate});
        EXPECT_TRUE(IsAt(m_camera->m_position, {300, 200, 300}, 35)) << "the pause doesn't count";
        // At 2.9 seconds the case still runs, at 3.2 it is over.
        Run(0.9f, {rate});
        EXPECT_EQ(m_camera->m_mode, QGM_CAMERA_CASE);
        Run(0.3f, {rate});
        EXPECT_EQ(m_camera->m_mode, QGM_CAMERA_ISOMETRIC);
    }

    // One after the other, and the player's own view comes back. A held A skips only what may be skipped.
    m_camera->NextCamera();
    m_camera->StartCameraCase("pan", 100);
    m_camera->StartCameraCase("still", 100);
    // The call before the cases chose the overhead view. This one comes during a case and must not
    // change what the camera returns to.
    m_camera->NextCamera();
    g_controller[0].m_buttons[QGM_BUTTON_A].level = 1;
    Run(5, {60});
    EXPECT_EQ(m_camera->m_mode, QGM_CAMERA_CASE);
    EXPECT_TRUE(IsAt(m_camera->m_position, {100, 200, 300})) << "a final coordinate of 0: it doesn't move";
    m_camera->EndCurrentCameraCase();
    Run(0.1f, {60});
    EXPECT_EQ(m_camera->m_mode, QGM_CAMERA_OVERHEAD);
    // A is still held down, so this case ends almost at once.
    m_camera->StartCameraCase("pan", 100);
    Run(0.1f, {60});
    EXPECT_EQ(m_camera->m_mode, QGM_CAMERA_OVERHEAD) << "skipped";

    m_camera->StartCameraCase("pan", kWhileTalking);
    Run(5, {60});
    EXPECT_EQ(m_camera->m_mode, QGM_CAMERA_CASE) << "A turns the dialog's pages";
    EXPECT_TRUE(IsAt(m_camera->m_position, {500, 200, 300})) << "it has arrived before he has read much";
}
