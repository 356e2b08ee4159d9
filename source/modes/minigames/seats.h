// What the rules of all games know of the players. Rules know no screen, no sound and no pad: a step takes what
// every seat presses and says what happened, so that a thousand matches of computers run in a moment. A step is a
// 60th of a second. Seat n is player n, on pad n. Rules draw from the shared generator (bmRand) and never seed it.
#pragma once

#include <array>
#include <cstdint>

#include "core/controller.h"
#include "progress/minigames.h"

constexpr int kSeats = kMinigamePlayers;
constexpr float kStepSeconds = 1.0f / 60;

template <class T>
using QGM_PerSeat = std::array<T, kSeats>;

// What each player has: OfEach(m_players, &QGM_MemoryPlayer::pairs).
template <class Player, class Value>
QGM_PerSeat<Value> OfEach(const QGM_PerSeat<Player>& players, Value Player::*member) {
    QGM_PerSeat<Value> values;
    for (int seat = 0; seat < kSeats; ++seat) values[seat] = players[seat].*member;
    return values;
}

struct QGM_SeatPad {
    float x = 0, y = 0;  // the main stick, -1 to 1, y downwards; the direction pad counts as a full push
    uint32_t held = 0, pressed = 0;  // a bit for each QGM_EButton; a press counts in one step

    bool Held(QGM_EButton button) const { return held >> button & 1; }
    bool Pressed(QGM_EButton button) const { return pressed >> button & 1; }
};

struct QGM_Seat {
    int character = 0;  // QGM_EMinigameCharacter, and so the colour
    bool isAI = false;
    bool plays = true;  // else nobody sits here
};

using QGM_Seats = QGM_PerSeat<QGM_Seat>;
using QGM_SeatPads = QGM_PerSeat<QGM_SeatPad>;

QGM_Seats SeatsOf(const SG_Player_States& players);
int CountPlaying(const QGM_Seats& seats);
int CountPeople(const QGM_Seats& seats);

// Of the people's pads; seats of computers press nothing.
QGM_SeatPads ReadSeatPads(const QGM_Seats& seats);

bool AnyPressed(int button);  // on any pad: everybody may go on
