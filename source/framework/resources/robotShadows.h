// How far its shadow's light is from a robot, and how wide it shines.
#pragma once

#include <iterator>

#include "core/cast.h"

// A robot's code is its place in the table, so its record is g_robotShadowInfo[robot], without a
// search. A record that names only its robot, as that of QGM_ROBOT_CALAMOR2 does, has 0 for both
// distance and angle. An angle of 0.48 is about 27.5 degrees.
inline constexpr struct {
    QGM_ERobot robot;
    float distance = 0, viewAngle = 0;  // radians
} g_robotShadowInfo[] = {
    {QGM_ROBOT_GARNO, 2000, 0.48f},
    {QGM_ROBOT_GARNOJET, 1750, 0.5f},
    {QGM_ROBOT_GARNOHOV, 1750, 0.5f},
    {QGM_ROBOT_GARNOEXC, 1750, 0.5f},
    {QGM_ROBOT_GARNOPLUS, 2000, 0.48f},
    {QGM_ROBOT_STRUNN, 2500, 0.55f},
    {QGM_ROBOT_SPARREL, 2500, 0.55f},
    {QGM_ROBOT_MOWLET, 1500, 0.4f},
    {QGM_ROBOT_NULKIN, 2500, 0.55f},
    {QGM_ROBOT_OSSARY, 1500, 0.4f},
    {QGM_ROBOT_GRUBBET, 1500, 0.4f},
    {QGM_ROBOT_PIMBLY, 1750, 0.5f},
    {QGM_ROBOT_WADELL, 1750, 0.5f},
    {QGM_ROBOT_HOPLIN, 2500, 0.65f},
    {QGM_ROBOT_MRTULLY, 2750, 0.65f},
    {QGM_ROBOT_BRAMBLE, 2500, 0.52f},
    {QGM_ROBOT_RIVVET, 1875, 0.47f},
    {QGM_ROBOT_LINDEL, 1750, 0.45f},
    {QGM_ROBOT_PARROW, 1500, 0.4f},
    {QGM_ROBOT_HEMMET, 1500, 0.5f},
    {QGM_ROBOT_COINLEY, 3500, 0.58f},
    {QGM_ROBOT_ORLICK, 1500, 0.4f},
    {QGM_ROBOT_BLIGHTER, 1500, 0.4f},
    {QGM_ROBOT_TEMBRY, 2000, 0.55f},
    {QGM_ROBOT_ZINDLE, 1875, 0.45f},
    {QGM_ROBOT_GORRAK, 1625, 0.5f},
    {QGM_ROBOT_SAVORO, 1875, 0.45f},
    {QGM_ROBOT_DOUSEY, 1500, 0.4f},
    {QGM_ROBOT_FENNET, 1875, 0.5f},
    {QGM_ROBOT_TOLVAR, 2875, 0.55f},
    {QGM_ROBOT_CALAMOR, 4375, 0.9f},
    {QGM_ROBOT_GRAPPEN, 3750, 0.65f},
    {QGM_ROBOT_GIZMOTH, 5000, 1.33f},
    {QGM_ROBOT_VASTOR, 3750, 0.65f},
    {QGM_ROBOT_CHIEFLY, 3750, 0.65f},
    {QGM_ROBOT_CALAMOR2},
    {QGM_ROBOT_CALAMOR3},
    {QGM_ROBOT_GRAPPEN2},
    {QGM_ROBOT_GRAPPEN3},
    {QGM_ROBOT_GIZMOTH2},
    {QGM_ROBOT_GIZMOTH3},
    {QGM_ROBOT_VASTOR2},
    {QGM_ROBOT_VASTOR3},
    {QGM_ROBOT_CHIEFLY2},
    {QGM_ROBOT_CHIEFLY3},
    {QGM_ROBOT_DARNO, 2000, 0.48f},
};
// Run while the program is built. Were the records of QGM_ROBOT_GARNOJET and QGM_ROBOT_GARNOHOV
// swapped, each would stand under the other's code, so the build ends instead.
static_assert([] {
    for (int robot = 0; robot < QGM_ROBOT_COUNT; ++robot)
        if (g_robotShadowInfo[robot].robot != robot) return false;
    // The loop sees only the first QGM_ROBOT_COUNT records; this catches any that follow them.
    return std::size(g_robotShadowInfo) == QGM_ROBOT_COUNT;
}());
