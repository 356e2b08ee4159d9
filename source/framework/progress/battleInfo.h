// How the next battle is set up, and the tournament that is played.
#pragma once

#include "progress/gameData.h"
#include "progress/tournamentData.h"

struct QGM_BattleInfo : QGM_Object {
    QGM_GarageData* m_garageA = &g_gameData.m_garage;  // the human side
    QGM_GarageData* m_garageB = &g_gameData.m_garage;  // NULL for a wild robot
    int m_characterA = 0;
    int m_characterB = 7;
    int m_arena = 0;  // QGM_ELevel
    int m_arenaVariant = 0;
    int m_battleKind = 0;
    int m_opponent = QGM_ROBOT_COUNT;  // the enemy robot; that value is none
    int m_result = 0;                  // 1 won, 2 lost
    int m_challenge = 0;
    int m_spectators = 1;  // whether some may appear
};

inline QGM_BattleInfo* g_battleInfo = nullptr;
inline QGM_TournamentData* g_tournament = nullptr;

void CreateGameData();  // starts the records of gameData.h afresh too
void DestroyGameData();
