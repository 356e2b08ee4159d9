// How battles begin. Each of these sets g_battleInfo anew, so that nothing of the battle before is left in it, and
// makes the battle the head of the stack (NULL when that is full). When it has gone, the record's m_result tells
// who won.
#pragma once

#include "states/screens.h"

constexpr int kRoomsArena = -1;

// The player's team meets a robot, a boss or the robot of a lesson (1 to 3) in the room of g_gameData. Its
// district's arena may have two variants, of which the room has one.
QGM_GameState* StartStoryBattle(int enemy, int lesson = 0, int arenaVariant = kRoomsArena);
