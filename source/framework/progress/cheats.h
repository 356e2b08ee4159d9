// Cheats that change the game's rules; all off.
#pragma once

#include <cstdint>

class QGM_CheatControl {
  public:
    void Update() {}
    void CreateGUI() {}

    uint8_t m_livesHeld = 0;
    uint8_t m_easyBattles = 0;
    uint8_t m_batteryHeld = 0;
};

inline QGM_CheatControl g_cheat;
inline int g_cheatDontLoadSound = 0;
