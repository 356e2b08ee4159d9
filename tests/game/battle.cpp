#include "modes/battle/battle.h"

#include "gameTest.h"
#include "progress/battleInfo.h"
#include "progress/robotData.h"

// Whole battles, from the command line to their result.
class Battles : public GameTest {
  protected:
    // Presses A all the time, and one more button now and then.
    void Play(const std::filesystem::path& disc, std::vector<std::string> arguments, const char* other = "") {
        std::string pads;
        for (int picture = 10; picture < 40000; picture += 12)
            pads += std::to_string(picture) + "-" + std::to_string(picture + 1) + " 1 a " + other + "\n";
        Start({.disc = disc, .pads = pads}, std::move(arguments));
        ASSERT_TRUE(RunUntil([] { return HeadIs("Battle"); }));
    }
    bool PlayToTheEnd() {
        return RunUntil([] { return HeadIs("Boot"); }, 30000);
    }
};

TEST_F(Battles, ABeatenRobotJoinsTheGarage) {
    Play(SAMPLE_DISC, {"mode", "wild", "robot", "MOWLET"});
    g_robotData->m_robots[QGM_ROBOT_GARNO] = {.maxHealth = 200, .maxDamage = 200};
    const int damage = g_gameData.m_garage.m_bonusDamage[QGM_ROBOT_GARNO];
    ASSERT_TRUE(PlayToTheEnd());
    EXPECT_EQ(g_battleInfo->m_result, 1);
    EXPECT_TRUE(g_gameData.m_garage.m_collected[QGM_ROBOT_MOWLET]);
    EXPECT_EQ(g_gameData.m_garage.m_charge[QGM_ROBOT_MOWLET], 0);  // it must be charged first
    EXPECT_GE(g_gameData.m_garage.m_bonusDamage[QGM_ROBOT_GARNO], damage);
}

TEST_F(Battles, ALostBattleCostsTheRobotsCharge) {
    Play(SAMPLE_DISC, {"mode", "wild", "robot", "MOWLET"});
    g_robotData->m_robots[QGM_ROBOT_MOWLET] = {.maxHealth = 200, .maxDamage = 200};
    ASSERT_TRUE(PlayToTheEnd());
    EXPECT_EQ(g_battleInfo->m_result, 2);
    EXPECT_FALSE(g_gameData.m_garage.m_collected[QGM_ROBOT_MOWLET]);
    EXPECT_EQ(g_gameData.m_garage.m_charge[QGM_ROBOT_GARNO], 0);
}

// Nothing waits for a model, a sound, a text or a value that isn't there.
TEST_F(Battles, EndWithoutAnyData) {
    for (const char* enemy : {"MOWLET", "GRAPPEN", "DARNO"}) {
        SCOPED_TRACE(enemy);
        Play(m_disc.Path(), {"mode", "wild", "robot", enemy});
        EXPECT_TRUE(PlayToTheEnd());
        End();
    }
}

TEST_F(Battles, StartEndsADemo) {
    Play(SAMPLE_DISC, {"mode", "battle"}, "start");
    EXPECT_TRUE(RunUntil([] { return HeadIs("Boot"); }, 600));
}
