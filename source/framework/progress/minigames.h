// Who plays the minigames, and for how long. The menu fills the record in, and the minigames read it.
// Player n is always on pad n.
#pragma once

#include <cstdint>

constexpr int kMinigamePlayers = 4;
constexpr int kEndlessRounds = -1;

enum QGM_EMinigameCharacter { QGM_MINIGAME_SAZZO, QGM_MINIGAME_HALDEN, QGM_MINIGAME_PIKKEL, QGM_MINIGAME_LORNA };

enum SG_AI_DIFFICULTY : int32_t { SG_AI_EASIEST, SG_AI_EASY, SG_AI_HARD, SG_AI_HARDEST };

struct SG_Player_States {
    SG_AI_DIFFICULTY aiDifficulty = SG_AI_EASY;
    int32_t character[kMinigamePlayers] = {0, 1, 2, 3};  // QGM_EMinigameCharacter, all different
    int32_t isAI[kMinigamePlayers] = {};                 // nobody on this pad has joined
    int32_t aiPlayersOn = 1;                             // else those take no part
    int32_t numHumans = kMinigamePlayers;
    int32_t numRounds = kEndlessRounds;
    int32_t restart = 0;    // the game that was just left is to be played again
    int32_t abandoned = 0;  // a game was left, which ended them all
};
