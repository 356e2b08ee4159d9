/*
 * Starts the real game with command-line arguments, feeds it pad input and waits on conditions
 * about the head of the state stack, then reads the outcome from the global battle record, the
 * game data and the save. Start or Play has to come first, because the tests change robots,
 * garages and the running battle only once the expected state is up. Waiting goes through
 * PressUntil, which presses buttons meanwhile, or RunUntil, which leaves the pads alone; both take
 * a limit, so a stuck game fails a test and doesn't hang it.
 */
#include "modes/battle/fight/battle.h"

#include "core/controller.h"
#include "core/frameInfo.h"
#include "gameTest.h"
#include "modes/battle/panels/wheelOverlay.h"
#include "modes/explore/room/explore.h"
#include "progress/battleInfo.h"
#include "progress/robotData.h"
#include "states/battles.h"

// Whole battles, from the command line to their result.
class Battles : public GameTest {
  protected:
    // Returns void because ASSERT_TRUE leaves the function it stands in and needs one without a
    // result. When it succeeds the battle is at the head of the stack, which is what lets callers
    // cast m_head to QGM_Battle.
    void Play(const std::filesystem::path& disc, std::vector<std::string> arguments) {
        Start({.disc = disc, .blind = true}, std::move(arguments));
        ASSERT_TRUE(PressUntil([] { return HeadIs("Battle"); }));
    }
    // Garno, Strunn and Mowlet.
    void ChooseTeam(int pad) { Press("adarraa", pad); }
    // A finished battle falls back to the Boot state, so that serves as the sign of the end. The
    // check is left to the caller, as a function that returns bool can't hold an ASSERT.
    bool PlayToTheEnd() {
        return PressUntil([] { return HeadIs("Boot"); }, 30000);
    }
};

TEST_F(Battles, ABeatenRobotJoinsTheGarage) {
    Play(SAMPLE_DISC, {"mode", "wild", "robot", "MOWLET"});
    // The assignment replaces the whole record, so fields that aren't named here go back to their
    // defaults. Garno gets far more health and damage than he needs, and his charge has to be
    // filled as well, since a robot's health in battle comes from the garage.
    g_robotData->m_robots[QGM_ROBOT_GARNO] = {.maxHealth = 200, .maxDamage = 200};
    g_gameData.m_garage.m_charge[QGM_ROBOT_GARNO] = kFullCharge;
    // Read before the fight, because winning may raise it; the last check accepts an equal or a
    // larger bonus.
    const int damage = g_gameData.m_garage.m_bonusDamage[QGM_ROBOT_GARNO];
    ASSERT_TRUE(PlayToTheEnd());
    EXPECT_EQ(g_battleInfo->m_result, 1);
    EXPECT_TRUE(g_gameData.m_garage.m_collected[QGM_ROBOT_MOWLET]);
    EXPECT_EQ(g_gameData.m_garage.m_charge[QGM_ROBOT_MOWLET], 0);  // it must be charged first
    EXPECT_GE(g_gameData.m_garage.m_bonusDamage[QGM_ROBOT_GARNO], damage);
}

TEST_F(Battles, ALostBattleCostsTheRobotsCharge) {
    Play(SAMPLE_DISC, {"mode", "wild", "robot", "MOWLET"});
    // Now the enemy is the strong one and Garno keeps what the game gave him. The result becomes
    // 2, where a win of the player gives 1.
    g_robotData->m_robots[QGM_ROBOT_MOWLET] = {.accuracy = 0, .luck = 0, .maxHealth = 200, .maxDamage = 200};
    ASSERT_TRUE(PlayToTheEnd());
    EXPECT_EQ(g_battleInfo->m_result, 2);
    EXPECT_FALSE(g_gameData.m_garage.m_collected[QGM_ROBOT_MOWLET]);
    EXPECT_EQ(g_gameData.m_garage.m_charge[QGM_ROBOT_GARNO], 0);
}

// What other battles left in the record doesn't reach the story's.
TEST_F(Battles, AStoryBattleIsFoughtWithTheStorysRobots) {
    Start({.disc = SAMPLE_DISC, .blind = true},
          {"mode", "explore", "player", "lorna", "district", "4", "room", "2"});
    ASSERT_TRUE(RunUntil([] { return HeadIsRoom(); }));
    // Gives the room a respawn area with the number that the last check expects to find in
    // m_respawn.
    static_cast<QGM_Explore*>(g_gameStateStack->m_head)->AddRespawnArea()->number = kRespawnAfterBattle;
    // Each value is one that a story battle must not keep: the garages of the save, a challenge, a
    // result that reads as won and no spectators. The checks below expect StartStoryBattle to
    // replace them all.
    g_battleInfo->m_garageA = g_battleInfo->m_garageB = &g_gameSave.m_garage;
    g_battleInfo->m_challenge = g_battleInfo->m_result = 1;
    g_battleInfo->m_spectators = 0;
    StartStoryBattle(QGM_ROBOT_GORRAK);
    EXPECT_TRUE(g_gameData.m_garage.IsCurrent());
    EXPECT_EQ(g_battleInfo->m_characterA, QGM_PLAYER_LORNA);
    EXPECT_EQ(g_battleInfo->m_opponent, QGM_ROBOT_GORRAK);
    EXPECT_EQ(g_battleInfo->m_arena, QGM_LEVEL_VOSSABASE);
    EXPECT_EQ(g_battleInfo->m_arenaVariant, 1);
    EXPECT_EQ(g_battleInfo->m_challenge, 0);
    EXPECT_EQ(g_battleInfo->m_spectators, 1);
    // Only the old win has to be gone; which value stands there before the fight is left open.
    EXPECT_NE(g_battleInfo->m_result, 1);
    EXPECT_EQ(g_gameData.m_respawn, kRespawnAfterBattle);
}

// Nothing waits for a model, a sound, a text or a value that isn't there.
TEST_F(Battles, EndWithoutAnyData) {
    // These runs use the fixture's own disc and not the sample, so nothing that a battle asks for
    // can be loaded. End closes the game in each pass, because the next Play starts it again.
    for (const char* enemy : {"MOWLET", "GRAPPEN", "DARNO"}) {
        SCOPED_TRACE(enemy);
        Play(m_disc.Path(), {"mode", "wild", "robot", enemy});
        EXPECT_TRUE(PlayToTheEnd());
        End();
    }
}

TEST_F(Battles, AnAttackEndsByItself) {
    Start({.disc = SAMPLE_DISC, .blind = true}, {"mode", "tutorial1"});
    ASSERT_TRUE(RunUntil([] { return HeadIs("Battle"); }));
    const auto& battle = static_cast<QGM_Battle&>(*g_gameStateStack->m_head);
    // A is pressed only until the attack begins. From there RunUntil touches no button, so the
    // attack has to run out by itself within its limit.
    for (int i = 0; i < 200 && battle.GetSubState() != QGM_SUB_ATTACK; ++i) {
        Press(QGM_BUTTON_A);
        Frames(8);
    }
    ASSERT_EQ(battle.GetSubState(), QGM_SUB_ATTACK);
    EXPECT_TRUE(RunUntil([&] { return battle.GetSubState() != QGM_SUB_ATTACK; }, 1200));
}

// Whoever aims at a slice needs to know where the pointer rests.
TEST_F(Battles, TheWheelRunsAsFarWithLongFrames) {
    Play(m_disc.Path(), {"mode", "battle"});
    const auto& battle = static_cast<QGM_Battle&>(*g_gameStateStack->m_head);
    QGM_WoFOverlay wheel(0, 0, 150, 150, *battle.m_textures, 0);
    for (const int framesASecond : {60, 30, 20}) {
        // The same spin is cut into steps of about 0.017, 0.033 and 0.05 seconds. A wheel that
        // slowed down once per frame, whatever its length, would come to rest at a different place
        // for each.
        g_frame.m_frameTime = 1 / float(framesASecond);
        wheel.Reset(1, 0);
        wheel.StopSpin(1);
        float turns = 0;
        // The speed is read before IncrSpin changes it, so each frame counts with the speed it
        // began with and the last one isn't lost. The sum has to lie between 0.973 and 0.977 turns
        // at all three rates.
        do {
            turns += wheel.GetSpinSpeed() * g_frame.m_frameTime;
        } while (!wheel.IncrSpin());
        EXPECT_NEAR(turns, 0.975f, 0.002f) << framesASecond;
    }
}

TEST_F(Battles, StartEndsADemo) {
    Play(SAMPLE_DISC, {"mode", "battle"});
    // Only START is pressed, and the limit is a fiftieth of what PlayToTheEnd allows.
    EXPECT_TRUE(PressUntil([] { return HeadIs("Boot"); }, 600, {QGM_BUTTON_START}));
}

// Whoever was the enemy of an earlier battle.
TEST_F(Battles, AMatchAgainstTheComputerBringsNoRobot) {
    Start({.disc = SAMPLE_DISC, .blind = true}, {"mode", "oneplayer", "robot", "GRAPPEN"});
    ASSERT_TRUE(RunUntil([] { return HeadIs("Battle Team Select"); }));
    // The team selection lies on top of the battle, so the battle is the second state from the
    // top. The reference is taken now and stays in use after the selection has closed.
    QGM_Battle& battle = *static_cast<QGM_Battle*>(g_gameStateStack->m_states[g_gameStateStack->m_count - 2]);
    Frames(120);
    ChooseTeam(0);
    ASSERT_TRUE(PressUntil([&] { return battle.GetSubState() == QGM_SUB_ATTACKSELECT; }, 20000));
    // With 999 health against 1 the player's side can hardly lose, whatever PressUntil happens to
    // choose.
    for (int robot = 0; robot < kTeamSize; ++robot) {
        battle.m_teams[0].m_robots[robot].health = 999;
        battle.m_teams[1].m_robots[robot].health = 1;
    }
    ASSERT_TRUE(PlayToTheEnd());
    EXPECT_EQ(g_battleInfo->m_result, 1);
    EXPECT_FALSE(g_gameSave.m_garage.m_collected[QGM_ROBOT_GRAPPEN]);
}

// Two people choose at the same time, each on pages of their own.
TEST_F(Battles, TeamsChooseOnTheirPages) {
    Start({.disc = SAMPLE_DISC, .blind = true}, {"mode", "twoplayers"});
    ASSERT_TRUE(RunUntil([] { return HeadIs("Battle Team Select"); }));
    QGM_Battle& battle = *static_cast<QGM_Battle*>(g_gameStateStack->m_states[g_gameStateStack->m_count - 2]);
    Frames(120);
    for (int pad : {0, 1}) ChooseTeam(pad);
    Press(QGM_BUTTON_A);
    const auto isChoosing = [&] { return battle.GetSubState() == QGM_SUB_ATTACKSELECT; };
    ASSERT_TRUE(RunUntil(isChoosing));
    // Knocks out the first robot of pad 0, so that the first step below has something to be
    // refused.
    battle.m_teams[0].m_robots[0].health = 0;

    struct Step {
        int pad, button;
        bool withHelp = false;
    };
    // Pad 0 is refused robot 0, picks robot 1 with Y and a stance with X, then takes both back
    // with B. X picks robot 2, Y under help changes nothing, A picks the aggressive stance and the
    // last Y the card of robot 1. In between pad 1 picks robot 1, the defensive stance and no card
    // with Y, X and A. Pad 0's last press comes at the very end, so the choosing has to stay open
    // until both are done.
    constexpr Step kSteps[] = {{0, QGM_BUTTON_A},  // a robot that is knocked out
                               {0, QGM_BUTTON_Y}, {0, QGM_BUTTON_X},       {0, QGM_BUTTON_B}, {0, QGM_BUTTON_B},
                               {0, QGM_BUTTON_X}, {0, QGM_BUTTON_Y, true},  // help is read, nothing is chosen
                               {0, QGM_BUTTON_A}, {1, QGM_BUTTON_Y},       {1, QGM_BUTTON_X}, {1, QGM_BUTTON_A},
                               {0, QGM_BUTTON_Y}};
    for (const auto& [pad, button, withHelp] : kSteps) {
        HostHoldPad(pad, withHelp ? "r" : "");
        Frames(60);
        Press(button, pad);
    }
    ASSERT_TRUE(RunUntil([&] { return !isChoosing(); }, 300));
    const QGM_BattleTeam &a = battle.m_teams[0], &b = battle.m_teams[1];
    EXPECT_EQ(a.m_selected, 2);
    EXPECT_EQ(a.m_stance, QGM_STANCE_AGGRESSIVE);
    // Compared with what robot 1 holds, because the test doesn't fix which card was dealt to it.
    EXPECT_EQ(a.m_card, a.m_robots[1].card);
    EXPECT_EQ(b.m_selected, 1);
    EXPECT_EQ(b.m_stance, QGM_STANCE_DEFENSIVE);
    EXPECT_EQ(b.m_card, QGM_CARD_NONE);
}
