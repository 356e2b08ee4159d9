// The words of cutscene scripts. The game reads them here, and whoever writes scenes checks them by the same
// tables, so this header needs nothing else of the game. A script is a list of sections: a keyword, and between
// braces fields, each a keyword and its values. A keyword's code is its place in the table.
#pragma once

#include <iterator>
#include <string_view>

#include "core/cast.h"
#include "core/enumDef.h"

enum QGM_ESceneryScript {  // what of a room's own script belongs to the scene
    QGM_SCENERY_NONE,
    QGM_SCENERY_NORMAL,
    QGM_SCENERY_NORMAL_NOBLOCKS,  // without what moves
    QGM_SCENERY_COMPLETE,         // as the room is once it was finished
    QGM_SCENERY_COMPLETE_NOBLOCKS,
    QGM_SCENERY_COUNT
};

enum QGM_EShadowKind { QGM_SHADOW_NONE, QGM_SHADOW_COMPLEX, QGM_SHADOW_SIMPLE, QGM_SHADOW_COUNT };

// clang-format off
inline constexpr const char* g_cutsceneKeywords[] = {
    "{", "}", "CHARACTER", "ROBOT", "ROOM", "ARENA", "ARENA2", "LIGHTING", "PACKAGE", "MESH", "NODE", "DEFAULTANIM",
    "INITIALANIM", "GROUP", "VISIBLE", "HEADNODE", "FOCUSNODE", "SHADOW", "SHADOWWIDTH", "SHADOWLENGTH",
    "SHADOWOFFSET", "SHADOWFOV", "SCRIPTTYPE", "AMBIENTCOL", "SUNCOL", "SHADOWDIR", "SUNDIR"};

// What a script may write in place of a number.
inline constexpr _QGM_EnumDef g_cutsceneEnumerations[] = {
    // SCRIPTTYPE
    {"NONE", QGM_SCENERY_NONE}, {"NORMAL", QGM_SCENERY_NORMAL}, {"NORMAL_NOBLOCKS", QGM_SCENERY_NORMAL_NOBLOCKS},
    {"COMPLETE", QGM_SCENERY_COMPLETE}, {"COMPLETE_NOBLOCKS", QGM_SCENERY_COMPLETE_NOBLOCKS},
    // SHADOW
    {"COMPLEX", QGM_SHADOW_COMPLEX}, {"SIMPLE", QGM_SHADOW_SIMPLE},
    // PACKAGE of a CHARACTER
    {"LORNA", QGM_CHAR_LORNA}, {"HALDEN", QGM_CHAR_HALDEN}, {"EBBERT", QGM_CHAR_EBBERT},
    {"PIKKEL", QGM_CHAR_PIKKEL}, {"SAZZO", QGM_CHAR_SAZZO}, {"MARIT", QGM_CHAR_MARIT}, {"VOSSA", QGM_CHAR_VOSSA},
    {"WIMBO", QGM_CHAR_WIMBO}, {"WIMBO_NIGHT", QGM_CHAR_WIMBONIGHT}, {"QUILLON", QGM_CHAR_QUILLON},
    // of a ROBOT
    {"GARNO", QGM_ROBOT_GARNO}, {"GARNO_EXCAVATOR", QGM_ROBOT_GARNOEXC}, {"GARNO_HOVERTANK", QGM_ROBOT_GARNOHOV},
    {"GARNO_JET", QGM_ROBOT_GARNOJET}, {"GARNO_PLUS", QGM_ROBOT_GARNOPLUS}, {"STRUNN", QGM_ROBOT_STRUNN},
    {"MOWLET", QGM_ROBOT_MOWLET}, {"OSSARY", QGM_ROBOT_OSSARY}, {"SPARREL", QGM_ROBOT_SPARREL},
    {"NULKIN", QGM_ROBOT_NULKIN}, {"GRUBBET", QGM_ROBOT_GRUBBET}, {"PIMBLY", QGM_ROBOT_PIMBLY},
    {"WADELL", QGM_ROBOT_WADELL}, {"MRTULLY", QGM_ROBOT_MRTULLY}, {"HOPLIN", QGM_ROBOT_HOPLIN},
    {"BRAMBLE", QGM_ROBOT_BRAMBLE}, {"LINDEL", QGM_ROBOT_LINDEL}, {"HEMMET", QGM_ROBOT_HEMMET},
    {"RIVVET", QGM_ROBOT_RIVVET}, {"PARROW", QGM_ROBOT_PARROW}, {"COINLEY", QGM_ROBOT_COINLEY},
    {"ZINDLE", QGM_ROBOT_ZINDLE}, {"BLIGHTER", QGM_ROBOT_BLIGHTER}, {"SAVORO", QGM_ROBOT_SAVORO},
    {"TEMBRY", QGM_ROBOT_TEMBRY}, {"GORRAK", QGM_ROBOT_GORRAK}, {"TOLVAR", QGM_ROBOT_TOLVAR},
    {"ORLICK", QGM_ROBOT_ORLICK}, {"DOUSEY", QGM_ROBOT_DOUSEY}, {"FENNET", QGM_ROBOT_FENNET},
    {"CALAMOR", QGM_ROBOT_CALAMOR}, {"GRAPPEN", QGM_ROBOT_GRAPPEN}, {"GIZMOTH", QGM_ROBOT_GIZMOTH},
    {"VASTOR", QGM_ROBOT_VASTOR}, {"CHIEFLY", QGM_ROBOT_CHIEFLY}, {"DARNO", QGM_ROBOT_DARNO},
    // of a ROOM: its district x 8 + its number there
    {"HALDEN_GARDEN", 0}, {"HALDEN_LOUNGE", 1}, {"HALDEN_GARAGE", 2}, {"LORNA_GARDEN", 3}, {"LORNA_YARD", 4},
    {"LORNA_GARAGE", 5}, {"RUDDOCK_PIT_DAY", 6}, {"RUDDOCK_PIT_NIGHT", 7}, {"PIZZA_EXT", 8}, {"PIZZA_INT", 9},
    {"DONUT_EXT", 10}, {"FITNESS_EXT", 11}, {"CAR_PARK", 12}, {"VERRIN_INT", 13}, {"HOTEL_INT", 14}, {"ROAD", 15},
    {"SHOPPING_EXT", 16}, {"SHOPPING_INT", 17}, {"CINEMA_EXT", 18}, {"CINEMA_INT", 19}, {"CHARGE_STATION", 20},
    {"BATTERY_TANKS", 21}, {"GLEEWICK_EXT", 22}, {"GLEEWICK_INT", 23}, {"SEWER_ENT", 24}, {"SEWER1", 25},
    {"SEWER2", 26}, {"PLANT_EXT", 27}, {"PLANT_INT1", 28}, {"PLANT_INT2", 29}, {"SCAFFOLD1", 30}, {"SCAFFOLD2", 31},
    {"SCRAP_YARD", 32}, {"TUNNEL", 33}, {"LABORATORY", 34}, {"SHAFT1", 35}, {"SHAFT2", 36}, {"SIDE_ROOM1", 37},
    {"CUTSCENE_CONTROL_ROOM", 38}, {"CONTROL_ROOM", 39},
    // of an ARENA
    {"RESIDENTIAL", QGM_LEVEL_RESIDENTIAL}, {"PLUMBROOKDAY", QGM_LEVEL_PLUMBROOKDAY},
    {"PLUMBROOKNIGHT", QGM_LEVEL_PLUMBROOKNIGHT}, {"CONSTRUCTION", QGM_LEVEL_CONSTRUCTION},
    {"VOSSABASE", QGM_LEVEL_VOSSABASE},
};
// clang-format on

static_assert(std::size(g_cutsceneKeywords) == 27 && std::size(g_cutsceneEnumerations) == 98);

// The code of a keyword, looked up while the program is built.
consteval int CutsceneWord(std::string_view word) {
    int code = 0;
    while (g_cutsceneKeywords[code] != word) ++code;  // a word that isn't there ends the build
    return code;
}
