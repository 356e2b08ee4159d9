/*
 * Holds the table of routes and works out where a robot is at a given time after setting out. A
 * flight follows one curve and ends there; the other routes run along one or two straight
 * stretches and then back the same way. The rules use GetSeconds to free a route, the hall GetTurn
 * and FindPoint to show it.
 */
#include "spotterRoutes.h"

#include "bMaths/vector.h"
#include "core/bezier.h"

constexpr char kLiftUp[] = "soundfx\\liftup.wav", kFlyBy[] = "soundfx\\robotflyby.wav";

// Points left out are all zero, and Flies looks at the last number of the fourth point, so giving
// a fourth point ending in 1 is what makes a route a flight. The index is shared with the
// travellers and the hall's ways.
const QGM_SpotterRoute g_spotterRoutes[kSpotterRoutes] = {
    {.points = {{-350, 1600, 3550, 1}, {-350, 1600, 600, 1}},
     .seconds = {2},
     .belt = "qsp_conveyer3.gif",
     .beltRunsBackwards = true},
    {.points = {{3000, 1600, 870, 1}, {50, 1600, 870, 1}},
     .seconds = {2},
     .belt = "qsp_conveyer2.gif",
     .beltRunsBackwards = true},
    {.points = {{2100, 380, -450, 1}, {-400, 380, -450, 1}, {-400, 380, -1500, 1}},
     .seconds = {2, 0.8f},
     .belt = "qsp_conveyer.gif"},

    {.points = {{2500, 1500, -850, 1}, {1000, 1500, -850, 1}}, .seconds = {2.4f}},
    {.points = {{670, 1750, 2900, 1}, {670, 1750, 1400, 1}}, .seconds = {2.4f}},
    {.points = {{-350, 0, 2900, 1}, {-350, 0, 1400, 1}}, .seconds = {2.4f}},

    {.points = {{160, -1000, 870, 1}, {160, 920, 870, 1}},
     .seconds = {2},
     .startSound = kLiftUp,
     .lift = "qsp_lift1.obe",
     .liftFloor = 920},
    {.points = {{620, -1000, 610, 1}, {620, 1160, 610, 1}},
     .seconds = {2},
     .startSound = kLiftUp,
     .lift = "qsp_lift2.obe",
     .liftFloor = 1160},
    {.points = {{650, -930, -1120, 1}, {650, 930, -1120, 1}},
     .seconds = {2},
     .startSound = kLiftUp,
     .lift = "qsp_lift3.obe",
     .liftFloor = 930},
    {.points = {{-1350, -1000, -130, 1}, {-1350, 0, -130, 1}},
     .seconds = {2},
     .onlyFlyers = true,
     .startSound = kLiftUp,
     .lift = "qsp_glasslift.obe",
     .liftFloor = 1220},

    {.points = {{-2000, 2000, 0, 1}, {-1334, 500, 666, 1}, {-666, 1000, 1334, 1}, {0, 2000, -2000, 1}},
     .seconds = {2.4f},
     .onlyFlyers = true,
     .startSound = kFlyBy},
    {.points = {{-2000, 2000, -2500, 1}, {-1334, 500, -1334, 1}, {-666, 1000, -666, 1}, {0, 3000, 0, 1}},
     .seconds = {2.4f},
     .onlyFlyers = true,
     .startSound = kFlyBy},
};

// A route of one stretch has 0 for its second time, so the sum holds for both sorts: the third
// route turns after 2 + 0.8 = 2.8 seconds and is free after 5.6.
float QGM_SpotterRoute::GetTurn() const { return seconds[0] + seconds[1]; }

float QGM_SpotterRoute::GetSeconds() const { return Flies() ? seconds[0] : 2 * GetTurn(); }

std::array<float, 4> QGM_SpotterRoute::FindPoint(float time) const {
    std::array<float, 4> point = points[0];
    if (Flies()) {
        for (int i = 0; i < 3; ++i)
            point[i] = QGM_BezierController::Evaluate(points[0][i], points[1][i], points[2][i], points[3][i],
                                                      time / seconds[0]);
        return point;
    }
    // The way back is the way out mirrored in time: on the third route 4.6 seconds become 5.6 -
    // 4.6 = 1, halfway along the first stretch.
    if (time > GetTurn()) time = 2 * GetTurn() - time;
    // Only a time strictly beyond the first stretch picks the second. At exactly 2 seconds a route
    // of one stretch thus stays on its first, and nothing is divided by the 0 of the missing one.
    const int stretch = time > seconds[0];
    if (stretch) time -= seconds[0];
    bmVectorLerp(point.data(), points[stretch].data(), points[stretch + 1].data(), time / seconds[stretch]);
    return point;
}
