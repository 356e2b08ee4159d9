/*
 * Works the development tools through the pad, as a user would, and reads the outcome from their
 * members, from the shared robot data or from a saved file. The tests cover saving and reading
 * back a battle script, the limits of values and of scrolling, and that a paused tool ignores the
 * pad. Letters in a Press string are separate presses in order, while Hold keeps an input down for
 * a number of frames.
 */
#include "bDisplay/texture.h"
#include "modes/tools/battleScriptEditor.h"
#include "modes/tools/rumbleEditor.h"
#include "modes/tools/testLoad.h"
#include "modes/tools/textureBrowser.h"
#include "overlays/loadingScreen.h"
#include "toolTest.h"

TEST_F(Tools, ASavedBattleScriptIsReadAgain) {
    const TemporaryFolder host;
    auto* editor = StartTool<QGM_BattleScriptEditor>({.disc = SAMPLE_DISC, .host = host.Path()});
    _QGM_RobotStatistics& garno = g_robotData->m_robots[QGM_ROBOT_GARNO];
    // Both values are put close to their limits: one press must take 0.98 to exactly 1, and three
    // presses down from 2 must stop at 1.
    garno.maxHealth = 2;
    garno.intelligence = 0.98f;
    Press("dr");  // the next type
    Press("ddr");
    EXPECT_EQ(garno.intelligence, 1);
    Press("ddddlll");
    EXPECT_EQ(garno.maxHealth, 1);
    Press("ddda");

    // Parsed into a resource of its own, so the comparison sees what the file holds and not the
    // data that was edited.
    QGM_BattleScriptResource read(NameCRC{}, "read");
    read.Parse(host.Read("battlescript.txt"));
    EXPECT_EQ(read.m_robots[QGM_ROBOT_GARNO].type, QGM_TYPE_RADIATION);
    for (int robot = 0; robot < QGM_ROBOT_COUNT; ++robot) {
        const _QGM_RobotStatistics &now = read.m_robots[size_t(robot)],
                                   &edited = g_robotData->m_robots[size_t(robot)];
        EXPECT_EQ(now.type, edited.type) << robot;
        EXPECT_EQ(now.wildCard, edited.wildCard) << robot;
        EXPECT_EQ(now.maxHealth, edited.maxHealth) << robot;
        EXPECT_EQ(now.maxDamage, edited.maxDamage) << robot;
        EXPECT_EQ(now.maxBonus, edited.maxBonus) << robot;
        // Half a hundredth is allowed, enough for a file that keeps two decimals; the values above
        // have to match exactly.
        EXPECT_NEAR(now.accuracy, edited.accuracy, 0.005f) << robot;
        EXPECT_NEAR(now.luck, edited.luck, 0.005f) << robot;
    }
    std::filesystem::remove(host / "battlescript.txt");
    // A folder in place of the file makes it impossible to open for writing, and SaveScript has to
    // report that.
    std::filesystem::create_directory(host / "battlescript.txt");
    EXPECT_FALSE(editor->SaveScript());
}

TEST_F(Tools, ARumbleOfAMillisecondIsPlayed) {
    auto* editor = StartTool<QGM_RumbleEditor>();
    Press("d");
    // Held far longer than needed, to show that the duration stops at 1 and does not reach 0.
    Hold("left", 20);
    EXPECT_EQ(editor->m_rumble.duration, 1);
    Press("ddr");
    Hold("right", 120);
    EXPECT_EQ(editor->m_rumble.sustain, 100);
    EXPECT_EQ(editor->m_rumble.attack, 0);
    Press("a");
    Frames(10);
}

TEST_F(Tools, LeaveThePadToTheirPauseMenu) {
    // The loading screen has to be gone before the pause button is pressed. A failed ASSERT leaves
    // just this lambda, not the test.
    const auto pause = [this](QGM_GameState* tool) {
        ASSERT_TRUE(RunUntil([] { return !g_loadingScreen->IsActive(); }));
        Press("s");
        ASSERT_TRUE(tool->m_paused);
    };
    auto* rumble = StartTool<QGM_RumbleEditor>();
    pause(rumble);
    Hold("left", 10);
    EXPECT_EQ(rumble->m_rumble.strength, 32767);

    pause(g_gameStateStack->PushState<QGM_BattleScriptEditor>("Tool"));
    // The data is shared and may have been changed already, so the type is noted right before the
    // press.
    const int type = g_robotData->m_robots[QGM_ROBOT_GARNO].type;
    Press("dr");
    EXPECT_EQ(g_robotData->m_robots[QGM_ROBOT_GARNO].type, type);

    auto* browser = g_gameStateStack->PushState<QGM_TextureBrowser>("Tool");
    pause(browser);
    Hold("down", 60);
    EXPECT_EQ(browser->m_scroll, 0);

    auto* loads = g_gameStateStack->PushState<QGM_TestLoad>("Tool");
    pause(loads);
    Press("ua");  // asks whether to leave
    EXPECT_EQ(loads->m_stage, 0);
}

// On top of whatever is there, with names or without.
TEST_F(Tools, TexturesScrollNoFurtherThanTheyReach) {
    auto* browser = StartTool<QGM_TextureBrowser>();
    // The walk starts with null and ends when null comes back.
    const auto count = [] {
        int textures = 0;
        for (_TBResourceInfo* t = nullptr; (t = bkWalkResourceList(BRES_TEXTURE, t));) ++textures;
        return textures;
    };
    ASSERT_GT(count(), 20);
    Hold("down", 600);
    const float end = browser->m_scroll;
    EXPECT_GT(end, 100);
    Hold("down", 100);
    EXPECT_EQ(browser->m_scroll, end);
    // Longer than the 700 frames downwards, so the list also runs against its upper end.
    Hold("up", 900);
    EXPECT_EQ(browser->m_scroll, 0);
}
