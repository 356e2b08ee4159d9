/*
 * Enters cheats through the first controller and checks what they change in the saved and the
 * running game. The fixture builds just the globals that cheats work on, without starting a game.
 * Enter reads a cheat's combination from the string that shows it and hands each button to Press,
 * which runs one update of g_cheat for it.
 */
#include "progress/cheats.h"

#include <algorithm>

#include "core/controller.h"
#include "debug/gui.h"
#include "progress/battleInfo.h"
#include "progress/robotData.h"

class Cheats : public testing::Test {
  protected:
    Cheats() {
        g_cheat = {};
        CreateGameData();
        g_robotData = &m_robots;
        g_gui = &m_gui;
    }
    ~Cheats() override {
        g_gui = nullptr;
        g_robotData = nullptr;
        DestroyGameData();
    }

    static void Press(int button) {
        // The edge is set for a single update only; left on, it would count as another press in
        // the next one.
        g_controller[0].m_buttons[button].edge = 1;
        g_cheat.Update();
        g_controller[0].m_buttons[button].edge = 0;
    }

    // Presses what the page of cheats shows.
    static void Enter(int cheat) {
        const std::string pictures = g_cheat.GetComboString(cheat);
        // Each button takes four characters of the string, and its letter is the third of them.
        for (size_t i = 2; i < pictures.size(); i += 4) {
            const std::string letters = "XTCLR";
            constexpr int kButtons[] = {QGM_BUTTON_A, QGM_BUTTON_Y, QGM_BUTTON_X, QGM_BUTTON_L, QGM_BUTTON_R};
            Press(kButtons[letters.find(pictures[i])]);
        }
    }

    QGM_BattleScriptResource m_robots{NameCRC{}, "robots"};
    QGM_Gui m_gui;
};

TEST_F(Cheats, WorkAfterTheFirst) {
    const QGM_BonusData& bonus = g_gameSave.m_bonus;
    Enter(3);
    // Cheat 3 isn't accepted yet, because cheat 0 has to come first.
    EXPECT_EQ(g_cheat.m_lastCheat, -1);
    Press(QGM_BUTTON_UP);
    Enter(0);
    EXPECT_EQ(bonus.m_cheats, 1u);

    const int global = g_gameSave.m_garage.m_robotCount, story = g_gameData.m_garage.m_robotCount;
    const struct {
        // The counts add up from row to row: cheat 4 brings 5 robots, cheat 5 another 5, and cheat
        // 3 at last raises 28 to 45.
        int cheat, robots;  // in the story game's garage, besides the first
    } collections[] = {{4, 5}, {5, 10}, {6, 15}, {7, 20}, {8, 24}, {9, 28}, {3, 45}};
    for (const auto& c : collections) {
        Enter(c.cheat);
        EXPECT_EQ(g_cheat.m_lastCheat, c.cheat);
        EXPECT_EQ(g_gameData.m_garage.m_robotCount - story, c.robots) << c.cheat;
    }
    EXPECT_EQ(g_gameSave.m_garage.m_robotCount, QGM_ROBOT_COUNT) << "and " << global << " before";

    for (const int cheat : {2, 10, 11, 12, 13, 14, 15, 16}) Enter(cheat);
    // Lowered after the cheats were entered: the next update alone must fill both up again.
    g_gameData.m_lives = 1;
    g_gameData.m_garage.m_battery = 1;
    g_cheat.Update();
    EXPECT_EQ(g_gameData.m_lives, 5);
    EXPECT_EQ(g_gameData.m_garage.m_battery, g_gameData.m_garage.m_batteryMax);
    EXPECT_TRUE(bonus.m_mascotFootball);
    EXPECT_EQ(bonus.m_minigames, 0xFFFFu);
    EXPECT_EQ(bonus.m_challenges, 0x3Fu);
    EXPECT_EQ(std::ranges::count(bonus.m_districtComplete, 3), QGM_LEVEL_COUNT);
    EXPECT_FALSE(bonus.IsCheatUnlocked(1));
    Enter(1);
    // Seventeen bits, one for each cheat from 0 to 16.
    EXPECT_EQ(bonus.m_cheats, 0x1FFFFu);
}

TEST_F(Cheats, AreForgottenInAPause) {
    constexpr int kMaster[] = {QGM_BUTTON_L, QGM_BUTTON_R, QGM_BUTTON_L, QGM_BUTTON_R,
                               QGM_BUTTON_Y, QGM_BUTTON_X, QGM_BUTTON_A};
    for (const bool pause : {true, false}) {
        // An idle time of 11 makes the combination fail; with 0 the same buttons give cheat 0.
        g_controller[0].m_idleTime = pause ? 11 : 0;
        for (const int button : kMaster) Press(button);
        EXPECT_EQ(g_cheat.m_lastCheat, pause ? -1 : 0);
    }
}
