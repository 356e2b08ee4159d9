/*
 * Plays the team selection with scripted button presses and checks which robots, variants and
 * first attacker come out of it. The fixture waits for the robot data; Open then pushes the state
 * with a pointer to the fixture's teams, which are filled in when a selection is completed. What
 * is offered depends on the battle type, the garages and the district, so tests that need special
 * ones set these globals before they open the state.
 */
#include <set>

#include "core/controller.h"
#include "gameTest.h"
#include "modes/battle/teams/teamSelect.h"
#include "progress/battleInfo.h"
#include "resources/packageManager.h"

namespace {

QGM_GarageData Garage(std::initializer_list<int> robots) {
    QGM_GarageData garage(QGM_GARAGE_GLOBAL);
    // Emptied first, so that just the listed robots are held, whatever the constructor has put in.
    std::ranges::fill(garage.m_collected, 0);
    for (int robot : robots) garage.m_collected[robot] = 1;
    // This counts the entries of the list, so each robot may be named only once: a second mention
    // would raise the count but not the collection.
    garage.m_robotCount = uint8_t(robots.size());
    return garage;
}

}  // namespace

class TeamSelection : public GameTest {
  protected:
    void SetUp() override {
        Start({.disc = SAMPLE_DISC});
        // The condition is polled from the start, when the robot data may not exist yet, so the
        // pointer is tested before m_loaded.
        ASSERT_TRUE(RunUntil([] { return HeadIs("Boot") && g_robotData && g_robotData->m_loaded; }));
    }

    void Open(int type, int teamSize = kTeamSize) {
        // Cleared for each run, so that kNoRobot in the first place proves that this run has
        // written no team.
        teams = {};
        state = g_gameStateStack->PushState<QGM_BattleTeamSelect>(type, 0, teamSize, &teams);
        ASSERT_TRUE(RunUntil([&] { return g_packageManager->FinishedLoadingNeeded(); }));
        Frames(60);
    }

    bool IsOpen() const { return HeadIs("Battle Team Select"); }

    QGM_BattleTeamSelect* state = nullptr;
    QGM_ChosenTeams teams;
    // Points into teams, which Open overwrites in place, so it stays valid. The first team has the
    // places 0 to 2, the second 3 to 5.
    const QGM_ERobot* const robots = teams.robots;
};

TEST_F(TeamSelection, GaragesOfferWhatTheBattleAllows) {
    constexpr int G = QGM_ROBOT_GARNO, S = QGM_ROBOT_STRUNN, M = QGM_ROBOT_MOWLET, B = QGM_ROBOT_GRAPPEN;
    struct Case {
        std::initializer_list<int> held;
        int type, district;
        std::initializer_list<int> offered;
        int teamSize;
    };
    // The story doesn't offer Grappen or Sparrel, a battle of two players does offer Grappen. In
    // Vossabase one robot stays out: Garno, or Darno if he is held too. The team then shrinks with
    // the offer, so that two robots make a team of 2.
    const Case kCases[] = {
        {{G}, QGM_BATTLE_STORY, 0, {G}, 1},
        {{G, S, M, B, QGM_ROBOT_SPARREL}, QGM_BATTLE_STORY, 0, {G, S, M}, 3},
        {{G, S, M, B}, QGM_BATTLE_TWOPLAYERS, 0, {G, S, M, B}, 3},
        {{G, S, M}, QGM_BATTLE_STORY, QGM_LEVEL_VOSSABASE, {S, M}, 2},
        {{G, S, QGM_ROBOT_DARNO}, QGM_BATTLE_STORY, QGM_LEVEL_VOSSABASE, {G, S}, 2},
        {{G}, QGM_BATTLE_STORY, QGM_LEVEL_VOSSABASE, {G}, 1},  // nobody else is left
        {{B}, QGM_BATTLE_TWOPLAYERS, 0, {B}, 3},               // with its forms
    };
    QGM_GarageData& garage = g_gameData.m_garage;
    for (const Case& row : kCases) {
        // The rows are visited by reference, so this difference is the row's index, and a failure
        // names it.
        SCOPED_TRACE(&row - kCases);
        garage = Garage(row.held);
        // GetTeamSize is given only the type and takes the rest from the global data, so garage
        // and district have to be set before it is called.
        g_gameData.m_district = row.district;
        QGM_RobotSet offered;
        for (int robot : row.offered) offered.set(size_t(robot));
        EXPECT_EQ(OfferedRobots(garage, row.type), offered);
        EXPECT_EQ(GetTeamSize(row.type), row.teamSize);
    }
}

// Each says for itself that it is ready, and B goes back one step at a time.
TEST_F(TeamSelection, TwoPeopleChooseAtTheSameTime) {
    QGM_GarageData garage = Garage({QGM_ROBOT_GARNO, QGM_ROBOT_GARNOJET, QGM_ROBOT_GARNOHOV, QGM_ROBOT_GARNOEXC});
    g_battleInfo->m_garageA = g_battleInfo->m_garageB = &garage;
    Open(QGM_BATTLE_TWOPLAYERS);
    Press("aara");  // Garno only once: the cursor stays on him
    Press("rararaaa", 1);
    Press("aaa", 2);
    Press("aaa");  // the third is still missing
    EXPECT_TRUE(IsOpen());
    EXPECT_EQ(robots[0], kNoRobot);  // nothing is written before the end
    Press("bba", 1);                 // back to two robots, and another one by chance
    Press("r");
    g_controller[0].m_buttons[QGM_BUTTON_Z].level = 1;
    Press("aa");
    EXPECT_TRUE(IsOpen());
    Press("a");
    ASSERT_TRUE(RunUntil([&] { return !IsOpen(); }, 60));

    EXPECT_EQ(std::vector(robots, robots + 3),
              (std::vector{QGM_ROBOT_GARNO, QGM_ROBOT_GARNOJET, QGM_ROBOT_GARNOHOV}));
    // The last robot of this team came by chance, so only the two before it can be compared.
    EXPECT_EQ(std::vector(robots + 3, robots + 5), (std::vector{QGM_ROBOT_GARNOJET, QGM_ROBOT_GARNOHOV}));
    for (int i = 0; i < kTeamSize; ++i) {  // two of a kind differ
        // The same robot may be in both teams, but then in different variants: Garnojet, second in
        // one team and first in the other, must not look the same twice.
        for (int k = 0; k < kTeamSize; ++k)
            EXPECT_FALSE(robots[i] == robots[3 + k] && teams.variants[i] == teams.variants[3 + k]);
    }
    EXPECT_EQ(teams.firstAttacker, 0);
    // The garage is local to this test, so the globals must not go on pointing to it.
    g_battleInfo->m_garageA = g_battleInfo->m_garageB = &g_gameData.m_garage;
}

TEST_F(TeamSelection, TheChartStaysWhileTheOtherTeamGetsReady) {
    Open(QGM_BATTLE_TWOPLAYERS);
    const auto takeUpperHalf = [&] {
        Frames(60);
        std::vector<uint8_t> rgb = HostShownPicture().rgb;
        // Keeps the first third of the bytes: 640 x 480 pixels of 3 bytes are 921600, of which
        // 307200 remain, or 160 rows.
        rgb.resize(rgb.size() / 3);
        return rgb;
    };
    // The first pad holds its button during both pictures, so only the second pad's presses could
    // make them differ. The comparison is exact.
    HostHoldPad(0, "r");
    const std::vector<uint8_t> chart = takeUpperHalf();
    Press("adarraa", 1);
    EXPECT_EQ(takeUpperHalf(), chart);
    HostHoldPad(0, "");
}

TEST_F(TeamSelection, OnePadChoosesBothTeamsInTurns) {
    g_gameData.m_garage = Garage({QGM_ROBOT_GARNO, QGM_ROBOT_GARNOJET, QGM_ROBOT_GARNOHOV});
    Open(QGM_BATTLE_DEBUG);
    Press("araraa");
    Press("abb");  // the second team's Garno, back, and back to the first
    Press("ba");   // whose third robot is changed for one by chance
    Press("araraa");
    EXPECT_TRUE(IsOpen());
    Press("a");
    ASSERT_TRUE(RunUntil([&] { return !IsOpen(); }, 60));
    EXPECT_EQ(robots[3], QGM_ROBOT_GARNO);
    EXPECT_EQ(robots[5], QGM_ROBOT_GARNOHOV);
    // A battle of two players names the first attacker, 0 in the test above; this type leaves it
    // at -1.
    EXPECT_EQ(teams.firstAttacker, -1);
}

TEST_F(TeamSelection, TheComputerChoosesInTime) {
    QGM_GarageData garage(QGM_GARAGE_GLOBAL);
    g_battleInfo->m_garageB = &garage;
    g_gameData.m_garage = garage;
    Open(QGM_BATTLE_ONEPLAYER);
    constexpr int kMostSeconds = 25;
    // The limit ends the loop if the state never closes, so that the check below fails instead of
    // the test hanging.
    for (int second = 0; IsOpen() && second < kMostSeconds; ++second) {
        Press("a");  // Garno, then nobody
        Press("dddddddrrrra");
        Frames(30);
    }
    EXPECT_FALSE(IsOpen());
    // A set drops duplicates, so a size of 3 means three different robots.
    const std::set<QGM_ERobot> team(robots + 3, robots + 6);
    EXPECT_EQ(team.size(), 3);
    for (QGM_ERobot robot : team) EXPECT_TRUE(garage.m_collected[robot]);
    g_battleInfo->m_garageB = &g_gameData.m_garage;
}

TEST_F(TeamSelection, EnergyGoesFromTheBatteryIntoTheRobot) {
    QGM_GarageData& garage = g_gameData.m_garage;
    const int full = g_robotData->GetMaxHealth(QGM_ROBOT_GARNO);
    garage.m_charge[QGM_ROBOT_GARNO] = 0;
    garage.m_battery = 10;
    Open(QGM_BATTLE_STORY);
    // Opening the state gives an empty Garno one point that the battery doesn't pay for: after 4
    // more are moved, it still holds 6 of its 10.
    EXPECT_EQ(garage.m_charge[QGM_ROBOT_GARNO], 1);
    Hold("x", 4);
    EXPECT_EQ(garage.m_charge[QGM_ROBOT_GARNO], 5);
    EXPECT_EQ(garage.m_battery, 6);
    // Only 6 points are left, so holding for 20 moves 6 and ends at 5 + 6 = 11.
    Hold("x", 20);
    EXPECT_EQ(garage.m_charge[QGM_ROBOT_GARNO], 11);
    EXPECT_EQ(garage.m_battery, 0);
    garage.m_battery = 100;
    Hold("x", 100);
    EXPECT_EQ(garage.m_charge[QGM_ROBOT_GARNO], full);
    // Charging stops when the robot is full, and the rest stays in the battery. With a full charge
    // of 100, 89 would be taken and 11 left.
    EXPECT_EQ(garage.m_battery, 100 - (full - 11));
}

// What is pressed there isn't heard behind it.
TEST_F(TeamSelection, ThePauseMenuLeavesWithoutATeam) {
    Open(QGM_BATTLE_STORY);
    Press("saaa");  // opened, closed, Garno, ready
    Press("s");
    EXPECT_TRUE(state->m_paused);
    Press("uaua");
    EXPECT_TRUE(RunUntil([&] { return !IsOpen(); }, 60));
    // Garno had already been picked, but leaving through the menu must not hand him over.
    EXPECT_EQ(robots[0], kNoRobot);
}

// Nobody leaves the lesson about the battery hungry, unless there is no energy left.
TEST_F(TeamSelection, TheBatteryIsExplainedUntilGarnoIsFull) {
    for (const int battery : {100, 0}) {
        SCOPED_TRACE(battery);
        g_gameData.m_garage.m_battery = battery;
        g_gameData.m_flags = QGM_STORY_EXPLAINBATTERY;
        Open(QGM_BATTLE_STORY, 0);
        // While the battery has energy, these presses must not close the state; it gives way only
        // after the charge has been set to full.
        if (battery) {
            Press("baba");
            EXPECT_TRUE(IsOpen());
            g_gameData.m_garage.m_charge[QGM_ROBOT_GARNO] = kFullCharge;
        }
        // Going back is refused even then; the lesson is left by A alone.
        Press("b");
        EXPECT_TRUE(IsOpen());
        Press("a");
        EXPECT_TRUE(RunUntil([&] { return !IsOpen(); }, 60));
    }
}
