// The eight games, and their two variants each: whatever the ring, the instructions, the loading, the command line
// and the building of a game need to know. A game is added by filling in its row's build.
#pragma once

#include <array>
#include <span>

#include "resources/packageNames.h"

class QGM_MinigameState;
struct SG_Player_States;
struct SG_Scores;

constexpr int kMinigames = 8;

struct QGM_MinigameVariant {
    const char* titleKey;
    const char* descriptionKey;
    std::array<const char*, 3> controlKeys;  // "" where there are fewer
    const char* icon;                        // in general\minigameicons
    const char* spokenTitle;
    const char* announcer;  // counts down: sazzo or pikkel
    const char* stateName;
};

struct QGM_MinigameRow {
    const char* word;  // on the command line; the second variant has a 2 behind it
    QGM_EMinigamePak package;
    std::span<const char* const> morePackages;
    // Pushes the game. NULL while there is none: the ring then shows it like a locked one.
    QGM_MinigameState* (*build)(int variant, SG_Player_States* players, SG_Scores* scores);
};

extern const QGM_MinigameRow g_minigames[kMinigames];
extern const QGM_MinigameVariant g_minigameVariants[2 * kMinigames];  // the first of all games, then the second
