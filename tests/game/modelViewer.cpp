/*
 * Drives the model viewer in the running game, partly by its methods and partly by buttons.
 * StartViewer loads the sample disc and waits until at least four robots are there and nothing is
 * loading, so the tests can count on a full list. They then check which actor is current, how its
 * animation goes on, where the camera is and what remains after a close-up. Some take packages
 * away to see that the viewer lets go of their actors.
 */
#include "modes/tools/modelViewer.h"

#include "cameras/pivotCamera.h"
#include "core/controller.h"
#include "core/displaySettings.h"
#include "gameTest.h"
#include "resources/packageManager.h"
#include "resources/stringTable.h"

class ModelViewer : public GameTest {
  protected:
    // With all robots of the sample disc.
    QGM_ModelView* StartViewer(const std::string& pads = "") {
        Start({.disc = SAMPLE_DISC, .pads = pads});
        // The strings have to be there before the viewer is pushed.
        EXPECT_TRUE(RunUntil([] { return g_strings->m_loaded; }));
        auto* viewer = g_gameStateStack->PushState<QGM_ModelView>("Viewer");
        EXPECT_TRUE(
            RunUntil([&] { return viewer->m_actorList.size() >= 4 && g_packageManager->FinishedLoading(); }));
        // Two frames for the viewer to settle after the last load.
        Frames(2);
        return viewer;
    }

    static std::string Shown(const QGM_ModelView* viewer) { return viewer->m_currentActor->m_name; }
};

TEST_F(ModelViewer, GoesThroughRobotsAndTheirMoves) {
    QGM_ModelView* viewer = StartViewer();
    const std::string first = Shown(viewer);
    EXPECT_EQ(first, "garno.obe");  // it came first and stayed while the others arrived
    const float orientation[4] = {0, 1, 0, 0};
    // A mark on the first robot; the loop checks that each change hands the orientation on to the
    // next one.
    std::copy_n(orientation, 4, viewer->m_currentActor->m_orientation);

    const int count = static_cast<int>(viewer->m_actorList.size());
    for (int i = 1; i <= count; ++i) {
        EXPECT_EQ(viewer->ChangeActor(viewer->m_actorIndex[0] + 1), 1);
        EXPECT_EQ(viewer->m_currentActor->m_orientation[1], 1);
        // The first robot may come back only at the last step. With 4 robots, steps 1 to 3 show
        // others and step 4 wraps around to it.
        EXPECT_EQ(Shown(viewer) == first, i == count) << i;
    }
    // An index below 0 wraps to the last robot, and in the same way ChangeAnim goes from -1 to the
    // last move and from beyond it to 0.
    viewer->ChangeActor(-1);
    EXPECT_EQ(viewer->m_actorIndex[0], count - 1);

    viewer->ChangeAnim(-1);
    const int last = viewer->m_currentActor->m_animIndex;
    EXPECT_EQ(last, static_cast<int>(viewer->m_currentActor->m_instance.segments.size()) - 1);
    Frames(3);
    EXPECT_TRUE(viewer->m_currentActor->IsAnimPlaying());
    viewer->ChangeAnim(last + 1);
    EXPECT_EQ(viewer->m_currentActor->m_animIndex, 0);
}

// The main stick turns the view, the control pad moves it, and neither leads under the floor.
TEST_F(ModelViewer, LooksFromAboveTheFloor) {
    const struct {
        const char* pad;
        bool moves;
    } cases[] = {{"stick=0,1", false}, {"stick=0,-1", false}, {"up", true}, {"down", true}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.pad);
        StartViewer("200-9999 1 " + std::string(c.pad));
        const auto* camera = static_cast<CBPivotCamera*>(baGetCurrentCameraInstance());
        // Read before the scripted input begins at picture 200, to have something to compare with.
        const float focus = camera->focus[1];
        const float pitch = camera->pitch;
        RunUntil([] { return HostPicturesShown() >= 200; });
        for (int i = 0; i < 150; ++i) {
            Frames(1);
            // Checked in each of the 150 frames, so that even a short dip is noticed.
            ASSERT_GE(std::get<BCameraPoint>(camera->source).y, 49.9f);
        }
        // Just one of the two changes per case: the control pad moves the focus and leaves the
        // pitch, the stick does the opposite.
        EXPECT_EQ(camera->focus[1] != focus, c.moves);
        EXPECT_EQ(camera->pitch == pitch, c.moves);
        // Each case starts the game anew with its own input, so the last one has to end first.
        End();
    }
}

TEST_F(ModelViewer, TwoActorsActOutAnAttack) {
    QGM_ModelView* viewer = StartViewer();
    viewer->SetDualActors(1);
    ASSERT_TRUE(viewer->m_actors[0] && viewer->m_actors[1]);
    QGM_ModelViewActor* defender = viewer->m_actors[0];
    Frames(2);
    // The weak hit comes twice with a strong one in between, so each hit has to replace the recoil
    // that is still playing.
    for (const char* recoil : {"recoilweak", "recoilstrong", "recoilweak"}) {
        viewer->HandleAnimEvent(viewer->m_currentActor, nullptr, QGM_ANIMEVENT_HITENEMY, nullptr);
        EXPECT_TRUE(defender->IsAnimPlaying(defender->FindAnim(recoil))) << recoil;
    }
    viewer->ToggleActor();
    EXPECT_EQ(viewer->m_currentActor, defender);
    // The current actor is the one that stays, and it stands in the first place.
    viewer->SetDualActors(0);
    EXPECT_EQ(viewer->m_actors[0], defender);
    EXPECT_EQ(viewer->m_actors[1], nullptr);

    viewer->SetDualActors(1);
    g_packageManager->Flush(0);  // the viewer hears of it in the next frame
    // No frame has passed since the flush, so these calls come before the viewer has heard that
    // its packages are gone.
    viewer->ToggleActor();
    viewer->SetDualActors(0);
}

TEST_F(ModelViewer, GoesOnFromTheRobotThatStaysAlone) {
    QGM_ModelView* viewer = StartViewer();
    Press(QGM_BUTTON_A);
    Press(QGM_BUTTON_L);
    // The robot shown now has to stay when the pair ends, and the next L has to go on from it.
    const std::string staying = Shown(viewer);
    Press(QGM_BUTTON_A);
    EXPECT_EQ(Shown(viewer), staying);
    Press(QGM_BUTTON_L);
    EXPECT_NE(Shown(viewer), staying);
}

// Only the close-up has an angle of view of its own, and it ends with the robot that has a camera.
TEST_F(ModelViewer, LeavesNothingOfACloseUp) {
    QGM_ModelView* viewer = StartViewer();
    const _TBCameraInstance* overview = baGetCurrentCameraInstance();
    Press(QGM_BUTTON_A);
    Press(QGM_BUTTON_X);
    Frames(1);
    EXPECT_NE(baGetCurrentCameraInstance(), overview);
    EXPECT_LT(g_displaySettings.m_fovX, kGameFovX);

    // Takes the camera from the robot during the close-up; the change after it has to bring back
    // the overview and the game's angle.
    viewer->m_actors[0]->m_cameraNode = nullptr;
    Press(QGM_BUTTON_B);
    EXPECT_EQ(baGetCurrentCameraInstance(), overview);
    EXPECT_EQ(g_displaySettings.m_fovX, kGameFovX);

    Press(QGM_BUTTON_B);
    Press(QGM_BUTTON_X);
    Frames(1);
    EXPECT_LT(g_displaySettings.m_fovX, kGameFovX);
    // Closing the viewer in the middle of a close-up has to restore the angle as well.
    viewer->RequestShutdown();
    ASSERT_TRUE(RunUntil([&] { return g_gameStateStack->m_head != viewer; }, 60));
    EXPECT_EQ(g_displaySettings.m_fovX, kGameFovX);
}

// Its place, its light and the camera are right at once.
TEST_F(ModelViewer, ANewRobotLooksFromItsFirstPictureAsItGoesOn) {
    QGM_ModelView* viewer = StartViewer();
    const std::function<void()> changes[] = {[&] { viewer->ChangeActor(2); }, [&] { viewer->SetDualActors(1); },
                                             [&] { viewer->ChangeActor(2); }, [&] { viewer->ToggleActor(); },
                                             [&] { viewer->SetDualActors(0); }};
    // The changes build on each other: the second ChangeActor happens with two actors, and the
    // last change goes back to one.
    for (const auto& change : changes) {
        Frames(30);
        change();
        Frames(1);
        // A copy, as the frames that follow show other pictures.
        const HostPicture first = HostShownPicture();
        Frames(2);
        const HostPicture later = HostShownPicture();
        int different = 0;
        const size_t end = first.rgb.size() / 4 * 3;  // the help below turns in
        // Counts colour values, not pixels, and only those that differ by more than 50. Up to 1499
        // are allowed, since the robot moves on between the two pictures.
        for (size_t i = 0; i < end; ++i) different += std::abs(first.rgb[i] - later.rgb[i]) > 50;
        EXPECT_LT(different, 1500) << &change - changes;
    }
}

TEST_F(ModelViewer, StandsStillBehindTheHelpPage) {
    QGM_ModelView* viewer = StartViewer();
    Press(QGM_BUTTON_R);
    Frames(10);
    Press(QGM_BUTTON_Y);
    // The animation was running until the page came, and now has to stand at exactly this value
    // for ten frames.
    const float progress = viewer->m_currentActor->GetAnimProgress();
    Frames(10);
    EXPECT_EQ(viewer->m_currentActor->GetAnimProgress(), progress);
    // Works while the page is open, and the close-up appears without a frame in between.
    Press(QGM_BUTTON_X);
    EXPECT_LT(g_displaySettings.m_fovX, kGameFovX);  // the close-up is there
    Press(QGM_BUTTON_Y);
    Frames(5);
    EXPECT_NE(viewer->m_currentActor->GetAnimProgress(), progress);
}

TEST_F(ModelViewer, LosesAnActorWithItsPackage) {
    QGM_ModelView* viewer = StartViewer();
    const size_t count = viewer->m_actorList.size();
    g_packageManager->SetPackagePriority("robots\\garno", QGM_PRIORITY_NOTNEEDED, 1);
    // The actor goes some frames after its package, so the test waits for the list to be one
    // shorter.
    ASSERT_TRUE(RunUntil([&] { return viewer->m_actorList.size() == count - 1; }));
    ASSERT_TRUE(viewer->m_currentActor);
    EXPECT_NE(Shown(viewer), "garno.obe");
    // The close-up is on when all packages go, so the viewer has to end it without a robot left.
    Press(QGM_BUTTON_X);
    g_packageManager->Flush(1);
    ASSERT_TRUE(RunUntil([&] { return viewer->m_actorList.empty(); }, 5));
    EXPECT_EQ(viewer->m_currentActor, nullptr);
    EXPECT_EQ(g_displaySettings.m_fovX, kGameFovX);
    // Two actors are asked for with an empty list; the test only needs the viewer to get through
    // the next frames.
    viewer->SetDualActors(1);
    Frames(2);
}
