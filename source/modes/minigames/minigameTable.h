// The eight games, and their two variants each: whatever the ring, the instructions, the loading, the command line
// and the building of a game need to know.
#pragma once

#include <array>
#include <span>
#include <string_view>

#include "resources/packageManager.h"

class QGM_MinigameState;
struct SG_Player_States;
struct SG_Scores;

constexpr char kMinigameIcons[] = "general\\minigameicons";  // their package
constexpr int kMinigames = 8, kMinigameVariants = 2 * kMinigames;

struct QGM_MinigameVariant {
    const char* titleKey;
    const char* descriptionKey;
    std::array<const char*, 3> controlKeys;  // NULL where there are fewer
    const char* icon;
    const char* spokenTitle;
    const char* announcer;  // counts down: sazzo or pikkel
    const char* stateName;
};

struct QGM_MinigameRow {
    const char* word;  // on the command line; the second variant has a 2 behind it
    QGM_EMinigamePak package;
    std::span<const char* const> morePackages;
    const char* music;
    // Pushes the game: PushMinigame<ITS CLASS>.
    QGM_MinigameState* (*build)(const char* name, int variant, SG_Player_States* players, SG_Scores* scores);
};

extern const QGM_MinigameRow g_minigames[kMinigames];
extern const QGM_MinigameVariant g_minigameVariants[kMinigameVariants];  // the first of all games, then the second

// A game's number is that of its row in the second table.
constexpr int VariantOf(int number) { return number / kMinigames + 1; }
constexpr const QGM_MinigameRow& MinigameOf(int number) { return g_minigames[number % kMinigames]; }
int FindMinigame(std::string_view word);                         // "magnet", "magnet2"; -1: no such game
int FindMinigameState(std::string_view stateName, int variant);  // -1: no such game

void WantMinigamePackages(int number, QGM_EPakPriority priority);
QGM_MinigameState* BuildMinigame(int number, SG_Player_States* players, SG_Scores* scores);
