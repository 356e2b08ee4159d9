// The lanes of the magnet game: 12 rows of 5 cells for each seat. Places are in pixels; x counts from the lane's
// left edge, y from the middle of the screen, upwards.
#pragma once

#include <array>
#include <string_view>

constexpr int kTolvarRows = 12, kTolvarColumns = 5;
constexpr int kTolvarLayouts = 3;  // a lane changes to the next one after every second robot
constexpr float kTolvarCell = 24, kTolvarTop = 220, kTolvarLaneWidth = kTolvarCell * kTolvarColumns;

constexpr float TolvarLaneLeft(int seat) { return 125 * float(seat) - 242.5f; }
constexpr float TolvarRowMiddle(int row) { return kTolvarTop - kTolvarCell * (float(row) + 0.5f); }

// The first variant: a laser barrier across the lane, and two nozzles that blow steam from its walls.
struct QGM_TolvarNozzle {
    int row, column;  // the first or the last column
    int steps;        // of its cycle that have passed at the start
};
constexpr int kTolvarNozzles = 2;
struct QGM_TolvarField {
    int barrierRow;
    std::array<QGM_TolvarNozzle, kTolvarNozzles> nozzles;

    bool IsEmpty(int row, int column) const;
};
extern const QGM_TolvarField g_tolvarFields[kTolvarLayouts];

// The second variant: a maze. A capital is a spike that points that way: Up, Right, Down or Left. Letters also tell
// computers where to go, but for U. The walls are two kinds of floor (= and -), a corner (+) and upright ones (|).
using QGM_TolvarMaze = std::array<std::string_view, kTolvarRows>;
extern const QGM_TolvarMaze g_tolvarMazes[kTolvarLayouts];

char TolvarMazeCell(int layout, int row, int column);  // '.' outside
char TolvarMazeCellAt(int layout, float x, float y);
constexpr bool IsTolvarSpike(char cell) { return cell >= 'A' && cell <= 'Z'; }
constexpr bool IsTolvarWall(char cell) { return cell == '=' || cell == '-' || cell == '+' || cell == '|'; }
