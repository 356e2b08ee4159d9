// The robots that work in Quillon's factory.
#pragma once

constexpr int kSpotterRobots = 11, kNoSpotterRobot = -1;

struct QGM_SpotterRobot {
    const char* model;
    int name;      // among the names of all robots
    float shadow;  // how broad it is
    bool flies;    // only these take to the air, or fit into the glass lift
};

constexpr QGM_SpotterRobot g_spotterRobots[] = {
    {"tembry_pickup.obe", 23, 1.25f, false}, {"(x)wadell_pickup.obe", 12, 1.2f, false},
    {"tolvar_pickup.obe", 29, 1.2f, false},  {"lindel_pickup.obe", 17, 1, false},
    {"savoro_pickup.obe", 26, 1.2f, false},  {"dousey_pickup.obe", 27, 1, false},
    {"zindle_pickup.obe", 24, 1.2f, false},  {"coinley_pickup.obe", 20, 1.6f, false},
    {"rivvet_pickup.obe", 16, 1, false},     {"fennet_pickup.obe", 28, 1.4f, true},
    {"gorrak_pickup.obe", 25, 1.2f, true}};
static_assert(sizeof g_spotterRobots / sizeof *g_spotterRobots == kSpotterRobots);
