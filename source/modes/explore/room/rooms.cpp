/*
 * Holds the table of neighbouring rooms and pushes the explore state for the district and room in
 * the game data.
 */
#include "room/rooms.h"

#include "bKernel/log.h"
#include "progress/gameData.h"
#include "room/explore.h"
#include "states/gameStateStack.h"
#include "states/screens.h"

// Indexed by district, then room: "04" at [0][3] means that room 3 of district 0 has doors to
// rooms 0 and 4.
const char* const g_nearbyRooms[][kRoomsPerLevel] = {{"13", "0", "", "04", "35", "4", "", ""},
                                                     {"12", "0", "036", "24", "35", "47", "2", "5"},
                                                     {"", "2", "134", "2", "25", "4", "", ""},
                                                     {"13", "02", "13", "246", "3", "", "37", "6"},
                                                     {"1", "2", "31", "257", "", "3", "", "3"}};

// Both numbers are checked before the push, so a bad pair is logged, yields null and leaves the
// stack as it was.
QGM_GameState* CreateExplore() {
    const int district = g_gameData.m_district, room = g_gameData.m_room;
    if (district >= 0 && district < QGM_LEVEL_COUNT && room >= 0 && room < kRoomsPerLevel)
        return g_gameStateStack->PushState<QGM_Explore>("Explore");
    bkPrintf("CreateExplore: *** There is no room %d in district %d ***\n", room, district);
    return nullptr;
}
