/*
 * Checks how garages collect, pass on and merge their robots, and what districts and medals
 * unlock. The fixture creates the global game data and lends g_robotData a table that counts as
 * not loaded until a test says so. A story garage hands what it gains to the global one, so the
 * first test compares both after each step. The unlock test needs none of this and works on a
 * single bonus object, whose state grows from line to line.
 */
#include "progress/garage.h"

#include "progress/battleInfo.h"
#include "progress/robotData.h"

class Garages : public testing::Test {
  protected:
    Garages() {
        CreateGameData();
        g_robotData = &m_robots;
    }
    ~Garages() override {
        // Cleared here because m_robots is destroyed right after this body, and the global pointer
        // must not outlast it.
        g_robotData = nullptr;
        DestroyGameData();
    }

    QGM_BattleScriptResource m_robots{NameCRC{}, "robots"};
};

TEST_F(Garages, StoryGamesFillTheGlobalOne) {
    QGM_GarageData &story = g_gameData.m_garage, &global = g_gameSave.m_garage;
    story.CollectRobot(QGM_ROBOT_DOUSEY, 1);
    EXPECT_EQ(story.m_charge[QGM_ROBOT_DOUSEY], kFullCharge) << "nobody knows yet how much that is";
    m_robots.m_loaded = true;
    m_robots.m_robots[QGM_ROBOT_HOPLIN] = {.maxHealth = 60, .maxBonus = 3};
    // The second call finds the robot already there and leaves its charge at 0, and
    // QGM_ROBOT_COUNT is no robot and is ignored. The two new robots raise the global count from 4
    // to 6.
    story.CollectRobot(QGM_ROBOT_HOPLIN, 0);
    story.CollectRobot(QGM_ROBOT_HOPLIN, 1);
    story.CollectRobot(QGM_ROBOT_COUNT, 1);
    EXPECT_EQ(story.m_robotCount, 3);
    EXPECT_EQ(story.m_charge[QGM_ROBOT_HOPLIN], 0);
    EXPECT_EQ(global.m_robotCount, 6);
    EXPECT_EQ(global.m_charge[QGM_ROBOT_HOPLIN], 60);

    for (int i = 0; i < 100; ++i) story.GainBonusDamage(QGM_ROBOT_HOPLIN);
    EXPECT_EQ(story.m_bonusDamage[QGM_ROBOT_HOPLIN], 2) << "less than the maximum";
    EXPECT_EQ(global.m_bonusDamage[QGM_ROBOT_HOPLIN], 2);
    story.GainBonusDamage(QGM_ROBOT_GARNO);
    EXPECT_EQ(story.m_bonusDamage[QGM_ROBOT_GARNO], 0) << "it has no maximum";

    EXPECT_TRUE(story.IsCurrent());
    EXPECT_FALSE(global.IsCurrent());
}

TEST_F(Garages, MergeIntoTheBestOfBoth) {
    QGM_GarageData a(QGM_GARAGE_STORY), b(QGM_GARAGE_GLOBAL);
    // Asks for far more than there are: the garage has 46 places, but no more than 32 are filled.
    a.GenerateRandomRobotCollection(300);
    EXPECT_EQ(a.m_robotCount, 32) << "some robots are never drawn";
    a = QGM_GarageData(QGM_GARAGE_STORY);
    a.CollectRobot(QGM_ROBOT_HOPLIN, 0);
    b.m_bonusDamage[QGM_ROBOT_GARNO] = 3;
    // Joins both sets, the four robots of a global garage and QGM_ROBOT_HOPLIN, and takes the
    // higher bonus, 3 over 0.
    a.MergeFrom(b);
    EXPECT_EQ(a.m_robotCount, 5);
    EXPECT_EQ(a.m_charge[QGM_ROBOT_GARNO], kFullCharge);
    EXPECT_EQ(a.m_bonusDamage[QGM_ROBOT_GARNO], 3);
    EXPECT_EQ(a.m_battery, 100);
    EXPECT_TRUE(a.m_mirrorToGlobal);
}

TEST(Unlocks, ComeWithDistrictsAndMedals) {
    QGM_BonusData bonus;
    EXPECT_FALSE(bonus.AreThereSomeNewCheats());
    // The rows run in order on the same object, so each holds all bits from before as well.
    // District 0 adds bit 0 to the challenges (0x30 to 0x31), district 2 adds bit 2 (0x35). The
    // second character of a district can bring other things than the first. District 17 doesn't
    // exist and changes nothing.
    const struct {
        int district, character;
        uint32_t challenges, minigames, videos, cheats;  // unlocked afterwards
    } districts[] = {
        {4, 1, 0x30, 0x030F, 0x0F, 0x08000},  {4, 0, 0x30, 0xC30F, 0x3F, 0x18080},
        {0, 0, 0x31, 0xC31F, 0x3F, 0x18080},  {0, 1, 0x31, 0xC71F, 0x3F, 0x18080},
        {2, 0, 0x35, 0xC79F, 0x3F, 0x18080},  {2, 1, 0x35, 0xE79F, 0x3F, 0x180C0},
        {17, 0, 0x35, 0xE79F, 0x3F, 0x180C0},
    };
    for (const auto& d : districts) {
        bonus.CompleteDistrict(d.district, d.character);
        EXPECT_EQ(bonus.m_challenges, d.challenges) << &d - districts;
        EXPECT_EQ(bonus.m_minigames, d.minigames) << &d - districts;
        EXPECT_EQ(bonus.m_videos, d.videos) << &d - districts;
        EXPECT_EQ(bonus.m_cheats, d.cheats) << &d - districts;
    }
    EXPECT_TRUE(bonus.IsCutsceneViewed(4, 5));
    // Asking uses up the answer, so the same question right afterwards gives false.
    EXPECT_TRUE(bonus.AreThereSomeNewCheats());
    EXPECT_FALSE(bonus.AreThereSomeNewCheats());

    bonus.IveSeenTheNewCheatsNowThanks();
    for (int challenge = 0; challenge < 6; ++challenge) bonus.AwardChallengeMedal(challenge, challenge ? 3 : 1);
    EXPECT_EQ(bonus.m_cheatsNew, 0x1100u);
    // A lower medal does not replace a better one.
    bonus.AwardChallengeMedal(1, 1);
    EXPECT_EQ(bonus.WhichChallengeMedalAwarded(1), 3);
    // Now all six challenges have medal 3, which adds bits 9, 10, 11 and 13 to the 0x1100 from
    // before.
    bonus.AwardChallengeMedal(0, 3);
    EXPECT_EQ(bonus.m_cheatsNew, 0x3F00u);

    bonus.IveSeenTheNewCheatsNowThanks();
    // Takes a bit number and tells whether the cheat was unlocked already. Bit 8 came with the
    // medals, so nothing is new; bit 3 is new, hence false and 1 << 3 = 8.
    EXPECT_TRUE(bonus.UnlockCheat(8));
    EXPECT_FALSE(bonus.UnlockCheat(3));
    EXPECT_EQ(bonus.m_cheatsNew, 8u);

    // Copied while bit 3 still counts as new. After the merge only bit 5 (0x20) may be new, as the
    // player has seen the other.
    const QGM_BonusData card = bonus;
    bonus.IveSeenTheNewCheatsNowThanks();
    bonus.UnlockCheat(5);
    bonus.MergeFrom(card);
    EXPECT_EQ(bonus.m_cheatsNew, 0x20u) << "the card doesn't know yet what was seen";
}
