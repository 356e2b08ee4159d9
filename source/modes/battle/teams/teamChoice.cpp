/*
 * Works out which robots of a garage may be used in a battle, how large a team can be, who the
 * story's next enemy is and who fights in a demo. The team size is counted from the same set that
 * OfferedRobots returns. The enemy and its arena are written to g_battleInfo, while demo teams go
 * into arrays of the caller, which need room for kTeamSize robots each.
 */
#include "teams/teamChoice.h"

#include <algorithm>

#include "bMaths/random.h"
#include "progress/battleInfo.h"
#include "states/screens.h"

// ---- What a garage offers

static bool IsOrdinary(int robot) { return robot < QGM_ROBOT_CALAMOR; }

// In the last district he fights for Vossa, as Darno, until he is won back.
static bool IsGarnoAway(const QGM_GarageData& garage) {
    return &garage == &g_gameData.m_garage && g_gameData.m_district == QGM_LEVEL_VOSSABASE &&
           !garage.m_collected[QGM_ROBOT_DARNO];
}

QGM_RobotSet OfferedRobots(const QGM_GarageData& garage, int type) {
    QGM_RobotSet held, allowed;
    for (int robot = 0; robot < QGM_ROBOT_CHIEFLY; ++robot) {
        if (!garage.m_collected[robot] || !CanFight(robot)) continue;
        held.set(size_t(robot));
        const bool isAway = robot <= QGM_ROBOT_GARNOPLUS && IsGarnoAway(garage);
        if (type != QGM_BATTLE_STORY || (IsOrdinary(robot) && !isAway)) allowed.set(size_t(robot));
    }
    // A garage that holds nothing but bosses leaves allowed empty in a story battle, so the bosses
    // are offered after all. An empty garage gives an empty set.
    return allowed.any() ? allowed : held;
}

// A boss is a whole team with its forms.
static int CountTeam(const QGM_GarageData& garage, int type) {
    const QGM_RobotSet robots = OfferedRobots(garage, type);
    int ordinary = 0;
    for (int robot = 0; IsOrdinary(robot); ++robot) ordinary += robots[size_t(robot)];
    // Two ordinary robots and a boss give 2, bosses alone give kTeamSize, and an empty offer still
    // gives 1.
    return ordinary ? std::min(ordinary, kTeamSize) : robots.any() ? kTeamSize : 1;
}

int GetTeamSize(int type) {
    const int size = CountTeam(*g_battleInfo->m_garageA, type);
    const bool hasOther = type != QGM_BATTLE_STORY && g_battleInfo->m_garageB;
    return hasOther ? std::min(size, CountTeam(*g_battleInfo->m_garageB, type)) : size;
}

// ---- The enemy

static int FindMissingRobot(int district) {
    // The sign is tested first, because a negative entry must not be used as an index.
    auto isMissing = [](int robot) { return robot >= 0 && !g_battleInfo->m_garageA->m_collected[robot]; };
    const auto& robots = g_robotLocations[size_t(district)];
    const auto missing = std::ranges::find_if(robots, isMissing);
    if (missing != robots.end()) return *missing;
    const int boss = g_districtCompletionRobots[district];
    return isMissing(boss) ? boss : -1;
}

void ChooseOpponent() {
    if (g_battleInfo->m_opponent >= 0 && g_battleInfo->m_opponent < QGM_ROBOT_COUNT) return;
    // These three values are the fallback; the loop replaces them together at the first district
    // that lacks a robot.
    g_battleInfo->m_opponent = QGM_ROBOT_DARNO;  // when there is nobody else left
    g_battleInfo->m_arena = QGM_LEVEL_VOSSABASE;
    g_battleInfo->m_arenaVariant = 1;
    for (int district = 0; district < QGM_LEVEL_COUNT; ++district) {
        const int robot = FindMissingRobot(district);
        if (robot < 0) continue;
        g_battleInfo->m_opponent = robot;
        g_battleInfo->m_arena = district;
        g_battleInfo->m_arenaVariant = 0;
        return;
    }
}

// ---- Demo teams

// Of twelve robots, without two that never fight here.
static QGM_ERobot PickRandomRobot(int set) {
    const int first = set ? QGM_ROBOT_LINDEL : QGM_ROBOT_STRUNN;
    int robot;
    do {
        robot = first + bmRand() % 12;
    } while (!CanFight(robot));
    return QGM_ERobot(robot);
}

static void PickDistinctRobots(QGM_ERobot* team, int set) {
    for (int i = 0; i < kTeamSize; ++i) {
        // Only the places before i are searched, so find returns team + i when the robot is new,
        // and the first draw is accepted at once.
        do {
            team[i] = PickRandomRobot(set);
        } while (std::find(team, team + i, team[i]) != team + i);
    }
}

void GenerateRandomTeams(QGM_ERobot* teamA, QGM_ERobot* teamB) {
    constexpr QGM_ERobot kShapes[][kTeamSize] = {{QGM_ROBOT_GARNO, QGM_ROBOT_GARNOJET, QGM_ROBOT_GARNOHOV},
                                                 {QGM_ROBOT_GARNO, QGM_ROBOT_GARNOEXC, QGM_ROBOT_GARNOPLUS}};
    constexpr int kBosses = 4;
    const int a = bmRand() % 25;
    // Of the values 0 to 24, 0 and 1 choose a row of kShapes, which is a chance of 2 in 25.
    if (a < int(std::size(kShapes)))
        std::ranges::copy(kShapes[a], teamA);
    else
        PickDistinctRobots(teamA, 0);
    const int b = bmRand() % 40;
    if (b < kBosses)
        FillBossTeam(teamB, QGM_ROBOT_CALAMOR + b);
    else
        PickDistinctRobots(teamB, 1);
}

void FillBossTeam(QGM_ERobot* team, int boss) {
    // Each boss has two forms in a row: the one at QGM_ROBOT_CALAMOR + 1 has QGM_ROBOT_BOSSFORMS +
    // 2 and + 3.
    const int firstForm = QGM_ROBOT_BOSSFORMS + 2 * (boss - QGM_ROBOT_CALAMOR);
    team[0] = QGM_ERobot(boss);
    team[1] = QGM_ERobot(firstForm);
    team[2] = QGM_ERobot(firstForm + 1);
}
