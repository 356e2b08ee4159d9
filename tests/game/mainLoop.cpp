/*
 * Checks that the game gives back what it takes, once in the middle of a run and once at its end.
 * The first test pushes and closes states and changes package priorities at random, then compares
 * the free heap with that of the beginning. The second runs GameMain for several numbers of frames
 * and looks in its log for the reports of a clean heap and resource list.
 */
#include "app/mainLoop.h"

#include "bMaths/random.h"
#include "gameTest.h"
#include "resources/packageManager.h"

class LongRun : public GameTest {};

TEST_F(LongRun, KeepsNothingOfStatesAndPackagesThatWent) {
    constexpr int kFrames = 600;
    constexpr QGM_ERobot kRobots[] = {QGM_ROBOT_GARNO, QGM_ROBOT_MOWLET, QGM_ROBOT_HOPLIN, QGM_ROBOT_DOUSEY};
    Start({.disc = SAMPLE_DISC});
    g_gameStateStack->DeleteAll();
    g_gameStateStack->PushState<QGM_ResourceGameState>("Bottom");

    auto freeOfPackages = [] {
        while (g_gameStateStack->m_count > 1) g_gameStateStack->PopState();
        // Both measurements need the same ground: one state left, no package wanted, 60 frames to
        // let go of things, then a flush.
        g_packageManager->ResetPackagePriorities(QGM_PRIORITY_NOTNEEDED);
        for (int i = 0; i < 60; ++i) mainFrame();
        g_packageManager->Flush(1);
        return bkHeapFreeSpace();
    };
    const int before = freeOfPackages();
    for (int i = 0; i < kFrames; ++i) {
        if (bmRand() % 20 == 0) g_gameStateStack->PushState<QGM_ResourceGameState>("Passing");
        // The count keeps "Bottom" on the stack, which the measurement relies on.
        if (bmRand() % 20 == 0 && g_gameStateStack->m_count > 1) g_gameStateStack->m_head->RequestShutdown();
        if (bmRand() % 10 == 0) {
            g_packageManager->SetRobotPackagePriority(kRobots[bmRand() % 4], 0, QGM_EPakPriority(bmRand() % 5));
        }
        if (bmRand() % 200 == 0) g_packageManager->Flush(bmRand() % 2);
        mainFrame();
    }
    EXPECT_EQ(freeOfPackages(), before);
}

// The splash, the first loads, the logos and the first mode.
TEST(MainLoop, ClosesCleanlyAtAnyMoment) {
    char name[] = "garnovantle";
    char* arguments[] = {name, nullptr};
    for (int frames : {1, 2, 3, 5, 8, 40, 200, 600}) {
        SCOPED_TRACE(frames);
        HostStart({.disc = SAMPLE_DISC, .frames = frames});
        testing::internal::CaptureStdout();
        EXPECT_EQ(GameMain(1, arguments), 0);
        HostStop();
        const std::string log = testing::internal::GetCapturedStdout();
        EXPECT_NE(log.find("Resource list is clean\n"), std::string::npos) << log;
        EXPECT_NE(log.find("Heap is clean"), std::string::npos) << log;
    }
}
