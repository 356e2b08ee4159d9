/*
 * Lists, for a few rooms, where a block may stand and which way it then can't be pushed, and hands
 * a room its list by a search on district and room number.
 */
#include "player/barredPushes.h"

namespace {

// CheckDestinationValid compares these positions without tolerance, so a row has to give the
// block's place exactly.
const struct {
    int district, room;
    std::vector<QGM_BarredPush> pushes;
} kRooms[] = {{0,
               1,
               {{{4875, 375, 3875}, XMIN},
                {{4875, 375, 4125}, XMIN},
                {{4875, 375, 4375}, XMIN},
                {{4875, 625, 3875}, XMIN},
                {{4875, 625, 4125}, XMIN},
                {{4875, 625, 4375}, XMIN}}},
              {1,
               7,
               {{{4625, 2875, 3125}, XMIN},
                {{4375, 2875, 3375}, ZMIN},
                {{4125, 2875, 3375}, ZMIN},
                {{3875, 2875, 3125}, XMAX}}},
              {3, 3, {{{1875, 1625, 5125}, XMIN}, {{1875, 1625, 4875}, XMIN}}},
              {3,
               7,
               {{{1875, 2875, 4625}, XMAX},
                {{3625, 2875, 4625}, XMIN},
                {{1875, 2875, 4625}, XMIN},
                {{3625, 2875, 4625}, XMAX}}}};

}  // namespace

std::vector<QGM_BarredPush> FindBarredPushes(int district, int room) {
    for (const auto& row : kRooms)
        if (row.district == district && row.room == room) return row.pushes;
    // A room without a row gets an empty list, which bars nothing.
    return {};
}
