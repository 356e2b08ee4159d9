/*
 * Plays the first challenge with a garage of one robot and robot data made up for the test, so
 * that the strength given to Play decides who wins. Play returns once the first battle is head.
 * The tests then run on until the challenge is over and look at the medal and the garage.
 */
#include "core/controller.h"
#include "gameTest.h"
#include "progress/battleInfo.h"
#include "progress/robotData.h"
#include "states/screens.h"

// The first ladder has three enemies. The player has one robot, which strikes hard or not at all.
class Challenges : public GameTest {
  protected:
    void Play(int strength) {
        Start({}, {"mode", "options"});
        ASSERT_TRUE(PressUntil([] { return HeadIs("Options"); }));
        g_gameSave.m_garage = QGM_GarageData();
        g_gameSave.m_garage.m_mirrorToGlobal = 0;
        g_gameSave.m_garage.m_charge[QGM_ROBOT_GARNO] = kFullCharge;
        g_robotData->m_robots[QGM_ROBOT_GARNO] = {.maxHealth = 200, .maxDamage = strength};
        // Strength 200 leaves the enemies a damage of 1 against 200 health; strength 1 gives them
        // 200, as much as the player's robot has.
        for (int enemy : {QGM_ROBOT_STRUNN, QGM_ROBOT_MOWLET, QGM_ROBOT_OSSARY})
            g_robotData->m_robots[enemy] = {.maxHealth = 20, .maxDamage = 200 / strength};
        StartChallenge(0);
        ASSERT_TRUE(PressUntil([] { return HeadIs("Challenge Battle"); }, 3000));
    }
};

TEST_F(Challenges, AreWorthAMedal) {
    Play(200);
    // Both states belong to a running challenge, so it is over only when neither is head.
    ASSERT_TRUE(PressUntil([] { return !HeadIs("Challenge Battle") && !HeadIs("Challenge Mode"); }, 60000));
    EXPECT_EQ(g_gameSave.m_bonus.WhichChallengeMedalAwarded(0), 1);  // one robot stands
    EXPECT_EQ(g_gameSave.m_garage.m_robotCount, 1);                  // nobody was won
    EXPECT_EQ(g_gameSave.m_garage.m_charge[QGM_ROBOT_GARNO], kFullCharge);
    EXPECT_EQ(g_battleInfo->m_challenge, 0);
    EXPECT_EQ(g_battleInfo->m_garageA, &g_gameData.m_garage);
}

TEST_F(Challenges, EndWithALostBattle) {
    Play(1);
    ASSERT_TRUE(PressUntil([] { return !HeadIs("Challenge Battle") && !HeadIs("Challenge Mode"); }, 60000));
    EXPECT_EQ(g_gameSave.m_bonus.WhichChallengeMedalAwarded(0), 0);
}
