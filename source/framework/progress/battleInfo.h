// How the next battle is set up, and the tournament that is played.
#pragma once

#include <algorithm>

#include "progress/gameData.h"
#include "progress/tournamentData.h"

// Who leads a team and speaks for it. The first eight are also the entrants of a tournament.
enum QGM_EBattlePlayer {
    QGM_PLAYER_HALDEN,
    QGM_PLAYER_LORNA,
    QGM_PLAYER_PIKKEL,
    QGM_PLAYER_SAZZO,
    QGM_PLAYER_MARIT,
    QGM_PLAYER_EBBERT,
    QGM_PLAYER_ULMO,
    QGM_PLAYER_VOSSA,
    QGM_PLAYER_WILDROBOT,  // of the town, without anybody
    QGM_PLAYER_OWNROBOT    // the player's, to practise with
};

// character: the hero of a story game, as its m_character has it.
constexpr QGM_EBattlePlayer BattlePlayerOf(int character) {
    return character == QGM_CHAR_HALDEN ? QGM_PLAYER_HALDEN : QGM_PLAYER_LORNA;
}

constexpr int kTeamSize = 3;
constexpr int kNoRobot = QGM_ROBOT_BOSSFORMS;  // in a team's first place: not chosen yet

// Whom both sides send, the second after the first.
struct QGM_ChosenTeams {
    QGM_ChosenTeams() { std::ranges::fill(robots, QGM_ERobot(kNoRobot)); }
    QGM_ERobot* Robots(int team) { return robots + team * kTeamSize; }
    int Count(int team) {  // among the forms of a boss is one of the same number as kNoRobot
        const QGM_ERobot* first = Robots(team);
        return IsBoss(first[0]) ? kTeamSize : int(std::find(first, first + kTeamSize, kNoRobot) - first);
    }

    QGM_ERobot robots[2 * kTeamSize];
    uint8_t variants[2 * kTeamSize] = {};  // not 0: in its other colours
    int firstAttacker = -1;                // 0: the second team turns the first wheel
};

struct QGM_BattleInfo : QGM_Object {
    QGM_GarageData* m_garageA = &g_gameData.m_garage;  // the human side
    QGM_GarageData* m_garageB = &g_gameData.m_garage;  // NULL for a wild robot
    int m_characterA = QGM_PLAYER_HALDEN;
    int m_characterB = QGM_PLAYER_VOSSA;
    int m_arena = 0;  // QGM_ELevel
    int m_arenaVariant = 0;
    int m_battleKind = 0;              // QGM_EBattleType
    int m_opponent = QGM_ROBOT_COUNT;  // the enemy robot; that value is none
    int m_result = 0;                  // 1 won, 2 lost
    int m_challenge = 0;
    int m_spectators = 1;  // whether some may appear
};

inline QGM_BattleInfo* g_battleInfo = nullptr;
inline QGM_TournamentData* g_tournament = nullptr;

// The first team has the robots and the hero of the story that is played, and there is no second garage: for what
// belongs to the story, such as its garage page.
void PlayWithStoryGarage();

int GetEnemyVariant(int robot);  // the colours in which it meets the player

void CreateGameData();  // starts the records of gameData.h afresh too
void DestroyGameData();
