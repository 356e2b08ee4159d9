/*
 * Holds the layouts of both variants as tables and answers what lies in a cell. The rules and the
 * drawing read the same tables, so an edit here changes both what is seen and what is hit. Row 0
 * is at the top.
 */
#include "tolvarLevel.h"

#include <algorithm>
#include <cmath>

// The barrier's row, then row, column and starting steps of each nozzle. The first field has its
// laser in row 7 and both nozzles at the right wall, in rows 2 and 5, the upper one 60 steps
// ahead.
const QGM_TolvarField g_tolvarFields[kTolvarLayouts] = {
    {7, {{{2, 4, 60}, {5, 4, 0}}}},
    {4, {{{7, 0, 120}, {8, 4, 120}}}},
    {10, {{{3, 0, 120}, {5, 4, 0}}}},
};

// Each maze needs 12 rows of 5 characters, as cells are looked up by row and column without a
// check of the string's length.
const QGM_TolvarMaze g_tolvarMazes[kTolvarLayouts] = {
    {"d|Ddd",  // down at the left, then up in the middle
     "d|drd",  //
     "d|rrd",  //
     "d|..d",  //
     "d|..d",  //
     "d|.Ud",  //
     "d|.|d",  //
     "d|.|d",  //
     "d|.|d",  //
     "dD.|d",  //
     "rr.|d",  //
     "===+d"},
    {"rrrrd",  // from side to side
     "====d",  //
     "dllld",  //
     "dllll",  //
     "dL-==",  //
     "rrrrd",  //
     "rrrrd",  //
     "===Rd",  //
     "dllll",  //
     "dllll",  //
     "dd===",  //
     "ddddd"},
    {"rdddl",  // between spikes
     "rdddl",  //
     "rdrdl",  //
     "rdrdl",  //
     "RdUdL",  //
     "rdddl",  //
     "rrdll",  //
     "rrdll",  //
     "RUdUL",  //
     "RdddL",  //
     "RdddL",  //
     "ddddd"},
};

// The barrier fills its whole row, a nozzle just its own cell.
bool QGM_TolvarField::IsEmpty(int row, int column) const {
    return row != barrierRow && std::ranges::none_of(nozzles, [=](const QGM_TolvarNozzle& nozzle) {
               return nozzle.row == row && nozzle.column == column;
           });
}

char TolvarMazeCell(int layout, int row, int column) {
    const bool inside = row >= 0 && row < kTolvarRows && column >= 0 && column < kTolvarColumns;
    // Outside counts as neither wall nor spike, so a point beyond the lane neither blocks nor
    // hurts.
    return inside ? g_tolvarMazes[layout][row][column] : '.';
}

// A cell has its lower and its left edge, not the other two.
char TolvarMazeCellAt(int layout, float x, float y) {
    // At y = 196 this gives ceil(24 / 24) - 1 = 0, still the top row, while y = 220 gives -1 and
    // is outside. For x = 24 the column is 1.
    return TolvarMazeCell(layout, int(std::ceil((kTolvarTop - y) / kTolvarCell)) - 1,
                          int(std::floor(x / kTolvarCell)));
}
