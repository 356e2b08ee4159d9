/*
 * Tests how the robots' battle values are read from a script, with LogOf catching what the parser
 * says. A script without mistakes leaves the log empty; a mistake is reported, and the sections
 * after it are still read. Robots without a good section keep values that a battle can use.
 */
#include "progress/robotData.h"

#include "engine/logOf.h"

TEST(RobotData, ReadsARobotsLastSection) {
    QGM_BattleScriptResource robots{NameCRC{}, "battlescript.txt"};
    const std::string log = LogOf([&] {
        robots.Parse(
            "STRUNN { TYPE FIRE LUCK 1 HEALTH 66 MAXDAMAGE 30 MAXBONUS 5 EXITANIM \"POWERUP\" }\n"
            "ORLICK { WILDCARD CARD_SHIELD ACCURACY 0.25 }\n"
            "GARNO_JET { HEALTH 57 } 3 { HEALTH 84 }\n"
            "STRUNN { HEALTH 50 EXITANIM powerup INTELLEGENCE 0.1 }");
    });
    EXPECT_EQ(log, "");
    // The second STRUNN section replaces the first as a whole. What it doesn't name falls back to
    // a default and not to the earlier value: damage 1 where 30 stood, luck 0.5 where 1 stood.
    EXPECT_EQ(robots.GetMaxHealth(QGM_ROBOT_STRUNN), 50);
    EXPECT_EQ(robots.GetType(QGM_ROBOT_STRUNN), QGM_TYPE_POWER);
    EXPECT_EQ(robots.GetMaxDamage(QGM_ROBOT_STRUNN), 1);
    EXPECT_EQ(robots.GetLuck(QGM_ROBOT_STRUNN), 0.5f);
    EXPECT_EQ(robots.GetExitAnim(QGM_ROBOT_STRUNN), bkStringCRC("powerup"));
    EXPECT_EQ(robots.GetWildCard(QGM_ROBOT_ORLICK), QGM_CARD_SHIELD);
    EXPECT_EQ(robots.GetAccuracy(QGM_ROBOT_ORLICK), 0.25f);
    EXPECT_EQ(robots.GetMaxHealth(QGM_ROBOT_GARNOJET), 57);
    // The section headed 3 is this robot's, as a number can stand for a name.
    EXPECT_EQ(robots.GetMaxHealth(QGM_ROBOT_GARNOEXC), 84);
}

TEST(RobotData, SurvivesMistakes) {
    const struct {
        const char* mistake;
        const char* message;
    } cases[] = {
        {"46 { HEALTH 5 }", "a robot should be"},     {"NOBODY { HEALTH 5 }", "'NOBODY'"},
        {"MOWLET HEALTH 5 }", "'{' should be"},       {"MOWLET { INTELLIGENCE 0.5 HEALTH 5 }", "'INTELLIGENCE'"},
        {"MOWLET { TYPE 7 }", "7 becomes 4"},         {"MOWLET { WILDCARD -1 }", "-1 becomes 0"},
        {"MOWLET { HEALTH 300 }", "300 becomes 254"}, {"MOWLET { HEALTH 0 MAXDAMAGE 0 }", "0 becomes 1"},
    };
    for (const auto& c : cases) {
        QGM_BattleScriptResource robots{NameCRC{}, "battlescript.txt"};
        // A good section stands between the mistake and a HOPLIN section that breaks off after
        // HEALTH, and it must come through both.
        const std::string log =
            LogOf([&] { robots.Parse(std::string(c.mistake) + "\nSTRUNN { HEALTH 66 }\nHOPLIN { HEALTH"); });
        EXPECT_TRUE(Contains(log, c.message)) << log;
        EXPECT_EQ(robots.GetMaxHealth(QGM_ROBOT_STRUNN), 66) << c.mistake;
        // Holds for robots the script never mentions too.
        for (int robot = 0; robot < QGM_ROBOT_COUNT; ++robot) EXPECT_GT(robots.GetMaxHealth(robot), 0);
    }
}
