/*
 * Fills in an opponent, an arena and teams where nobody picked them. ChooseOpponent walks through
 * the districts in order and writes the first missing robot into g_battleInfo, GenerateRandomTeams
 * draws two teams by chance, and QGM_BattleTeamSelect takes robots from the garages in
 * g_battleInfo and asks for its own shutdown while it is being constructed.
 */
#include "teamChoice.h"

#include <algorithm>

#include "bMaths/random.h"
#include "progress/battleInfo.h"
#include "states/screens.h"

// ---- The enemy

static int FindMissingRobot(int district) {
    // Negative entries are skipped, as they must not become an index into m_collected.
    auto isMissing = [](int robot) { return robot >= 0 && !g_battleInfo->m_garageA->m_collected[robot]; };
    const auto& robots = g_robotLocations[size_t(district)];
    const auto missing = std::ranges::find_if(robots, isMissing);
    if (missing != robots.end()) return *missing;
    // The boss's turn comes only when the garage has all the other robots of the district.
    const int boss = g_districtCompletionRobots[district];
    return isMissing(boss) ? boss : -1;
}

void ChooseOpponent() {
    if (g_battleInfo->m_opponent >= 0 && g_battleInfo->m_opponent < QGM_ROBOT_COUNT) return;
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
    } while (robot == QGM_ROBOT_SPARREL || robot == QGM_ROBOT_NULKIN);
    return QGM_ERobot(robot);
}

static void PickDistinctRobots(QGM_ERobot* team, int set) {
    for (int i = 0; i < kTeamSize; ++i) {
        // Draws again until the robot is not among the i places before it. That ends because
        // PickRandomRobot has at least ten robots to offer for a team of three.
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
    // Two draws of 25 give a team of Garno's shapes; for the other team, four of 40 give a boss.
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
    // The forms lie in pairs, in the order of the bosses: QGM_ROBOT_CALAMOR + 2 has
    // QGM_ROBOT_BOSSFORMS + 4 and + 5.
    const int firstForm = QGM_ROBOT_BOSSFORMS + 2 * (boss - QGM_ROBOT_CALAMOR);
    team[0] = QGM_ERobot(boss);
    team[1] = QGM_ERobot(firstForm);
    team[2] = QGM_ERobot(firstForm + 1);
}

// ---- The selection

static void TakeLastRobots(QGM_GarageData& garage, QGM_ERobot* team, int count) {
    // Goes down from the highest number below the bosses: with 2, 5 and 9 collected, a count of 2
    // gives 9 and 5. A garage with too few robots leaves the remaining places as they were.
    for (int robot = QGM_ROBOT_CALAMOR - 1; robot >= 0 && count > 0; --robot) {
        if (!garage.m_collected[robot]) continue;
        garage.m_charge[robot] = kFullCharge;
        *team++ = QGM_ERobot(robot);
        --count;
    }
}

QGM_BattleTeamSelect::QGM_BattleTeamSelect(int kind, int, int count, QGM_ERobot* robots, uint8_t*,
                                           int* firstAttacker, const char* name, int, const char*, const char*)
    : QGM_ResourceGameState(name, QGM_STATE_TEAMSELECT) {
    RequestShutdown();
    if (!robots) return;
    TakeLastRobots(*g_battleInfo->m_garageA, robots, count);
    if (kind != QGM_BATTLE_STORY && g_battleInfo->m_garageB)
        TakeLastRobots(*g_battleInfo->m_garageB, robots + kTeamSize, count);
    *firstAttacker = 1;
}
