// Everything that can be started by itself: a row for each thing. The command line knows it by its word, the debug
// menu by its label and the stack of game states by its code; what a row leaves out doesn't lead there.
#pragma once

#include <span>

#include "core/cast.h"
#include "states/screens.h"

// What the command line says about a mode beyond g_gameData (commandLine.cpp reads it). Others start with these
// values.
struct QGM_ModeSettings {
    int enemy = QGM_ROBOT_COUNT;  // none: the next one that the player lacks
    int scene = 1;                // of the district
    int minigame = -1;            // its number; else an evening in which the players choose
    int people = 1;               // in the minigames, from the first pad on
    bool computers = true;        // have the other seats; two or three people can do without
};

struct QGM_ModeRow {
    const char* word = nullptr;
    const char* label = nullptr;
    QGM_ENextState code = QGM_NEXT_NONE;
    QGM_GameState* (*open)(const QGM_ModeSettings& settings);
    bool repeats = false;    // from the command line it begins again when it ends
    bool needsCard = false;  // whose collection it uses
};

std::span<const QGM_ModeRow> ModeTable();  // the first is the game
