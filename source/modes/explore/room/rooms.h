// What is said of each room outside its script.
#pragma once

#include "resources/packageNames.h"

// Each digit is a room of the same district that a door leads to.
extern const char* const g_nearbyRooms[QGM_LEVEL_COUNT][kRoomsPerLevel];

// The story's first room holds nothing that could be begun anew.
constexpr bool CanBeReset(int district, int room) { return district != QGM_LEVEL_RESIDENTIAL || room != 0; }
