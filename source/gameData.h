// The player's progress.
#pragma once

struct QGM_GameData {
    int m_district = 0;
    int m_room = 0;
    int m_character = 0;
    // QGM_ResourceGameState::Update adds each frame's time, except during a pause.
    float m_playTime = 0;
};

inline QGM_GameData g_gameData;
