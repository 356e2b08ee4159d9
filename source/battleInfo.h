// How the next battle is set up, and the tournament that is played.
#pragma once

#include "gameObject.h"

struct QGM_BattleInfo : QGM_Object {
    int m_characterA = 0;
};

struct QGM_TournamentData : QGM_Object {
    float m_playTime = 0;
};

inline QGM_BattleInfo* g_battleInfo = nullptr;
inline QGM_TournamentData* g_tournament = nullptr;

inline void CreateGameData() {
    g_battleInfo = new QGM_BattleInfo;
    g_tournament = new QGM_TournamentData;
}

inline void DestroyGameData() {
    delete g_battleInfo;
    delete g_tournament;
}
