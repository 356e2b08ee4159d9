// The game's own command line, for developers: pairs of a key and a value, such as "mode wild robot MOWLET".
#pragma once

#include <string>
#include <vector>

#include "app/modeTable.h"

struct HostSetting;
std::vector<HostSetting> GameSettings();  // what it may hold

struct QGM_StartRequest {
    const QGM_ModeRow* mode = &ModeTable().front();
    QGM_ModeSettings settings;
    std::string film;  // shown before the mode
};
QGM_StartRequest ReadCommandLine();  // what belongs to the story goes into g_gameData at once
