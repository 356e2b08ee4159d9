/*
 * Plays the tutorial battles to their end by pressing buttons, and checks in detail what the
 * teacher says at a step. Begin starts a battle and waits until it is on top. Read then drives the
 * teacher directly, without running the game's frames, and tells how many lines a step has, so the
 * tests can set up the battle between two steps.
 */
#include "modes/battle/fight/tutorial.h"

#include "core/controller.h"
#include "gameTest.h"
#include "modes/battle/fight/battle.h"
#include "progress/battleInfo.h"

class Tutorials : public GameTest {
  protected:
    // Without data, which makes the battle quick.
    QGM_Battle& Begin(const char* mode) {
        Start({}, {"mode", mode});
        EXPECT_TRUE(RunUntil([] { return HeadIs("Battle"); }));
        return static_cast<QGM_Battle&>(*g_gameStateStack->m_head);
    }

    // The teacher gets to the step; returns how many lines there are to be read.
    static int Read(QGM_BattleTutorial& teacher, int step) {
        teacher.SetSubState(step);
        int lines = 0;
        while (teacher.IsShown()) {
            // No frame runs here to read the pad, so the press is set by hand before each update.
            // A line that ignored it would keep the loop going for good.
            g_controller[0].m_buttons[QGM_BUTTON_A].edge = 1;
            teacher.Update();
            ++lines;
        }
        return lines;
    }
};

TEST_F(Tutorials, EndWithTheirBattles) {
    const std::initializer_list<int> buttons = {QGM_BUTTON_A, QGM_BUTTON_Y, QGM_BUTTON_X};
    for (const char* mode : {"tutorial1", "tutorial2", "tutorial3"}) {
        SCOPED_TRACE(mode);
        QGM_Battle& battle = Begin(mode);
        const int count = battle.m_tutorial;
        EXPECT_TRUE(PressUntil([&] { return battle.GetSubState() == QGM_SUB_ATTACKSELECT; }, 3000, buttons));
        // The number of the tutorial is also the number of robots in the team.
        EXPECT_EQ(battle.m_teams[0].m_robotCount, count);
        EXPECT_TRUE(PressUntil([] { return HeadIs("Boot"); }, 60000, buttons));
        // Closes this run, so that the next mode can start the game afresh.
        End();
    }
}

TEST_F(Tutorials, SayEachThingAtItsTime) {
    QGM_Battle& battle = Begin("tutorial1");
    QGM_BattleTutorial& teacher = *battle.m_teacher;
    EXPECT_EQ(Read(teacher, QGM_TUTORIAL_STANCES), 5);
    EXPECT_EQ(Read(teacher, QGM_TUTORIAL_STANCES), 0);
    // Going back makes the teacher forget that the step was done, so its five lines come again.
    teacher.JumpToPreviousState();
    EXPECT_EQ(Read(teacher, QGM_TUTORIAL_STANCES), 5);
    EXPECT_EQ(Read(teacher, QGM_TUTORIAL_WHEEL), 2);
    EXPECT_EQ(Read(teacher, QGM_TUTORIAL_STANCES), 0);  // that was before
    // The other side has the wheel, so that the change back to 0 can be seen.
    battle.m_attacker = 1;
    EXPECT_EQ(Read(teacher, QGM_TUTORIAL_LATERROUND), 1);
    EXPECT_EQ(battle.m_attacker, 0);  // the player gets the wheel back
    EXPECT_EQ(Read(teacher, QGM_TUTORIAL_LATERROUND), 0);
    teacher.m_endsWithWords = 0;
    EXPECT_EQ(Read(teacher, QGM_TUTORIAL_WIN), 0);
}

TEST_F(Tutorials, TalkAboutACardOnce) {
    QGM_Battle& battle = Begin("tutorial2");
    // Above zero, as a robot without health brings up the knock-out, which is wanted further down.
    battle.m_teams[0].m_robots[0].health = 9;
    const auto read = [&] { return Read(*battle.m_teacher, QGM_TUTORIAL_LATERROUND); };
    EXPECT_EQ(read(), 0);  // an attack alone is no news
    battle.m_teams[0].m_card = QGM_CARD_SHIELD;
    EXPECT_EQ(read(), 2);  // the attack and the card
    // Nothing in the battle has changed since, and the teacher remembers having explained the
    // card.
    EXPECT_EQ(read(), 0);
    battle.m_attacker = 1;
    battle.m_teams[0].m_robots[0].health = 0;
    EXPECT_EQ(read(), 2);  // the enemy's attack and the knock-out
}
