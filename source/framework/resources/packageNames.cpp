/*
 * Turns the game's enum values into the names by which packages are looked up. The functions pick
 * a table entry and put a folder and sometimes a suffix around it; what belongs to a level also
 * passes through InLevel, which adds the district's folder. Tables and enums are matched by
 * position alone and the assertions compare just the lengths, so a new name must stand at the same
 * place as its enum value. Callers must pass indices that lie within the tables.
 */
#include "resources/packageNames.h"

#include <iterator>

// Entries carry their own folder, as they don't share one. The five district sounds run in the
// order of g_districtNames, so a level can be added to QGM_MISC_SFXRESIDENTIAL.
static constexpr const char* g_miscPakNames[] = {
    "general\\boot",
    "modeltest",
    "demomenu\\demomenu",
    "general\\frontend",
    "general\\battleres",
    "general\\credits",
    "general\\effects",
    "general\\sfx",
    "general\\loading",
    "general\\explore",
    "general\\sfxresidential",
    "general\\sfxplumbrookday",
    "general\\sfxplumbrooknight",
    "general\\sfxconstruction",
    "general\\sfxvossabase",
    "general\\playericons",
    "general\\challenge",
    "general\\loadsave",
    "general\\frontendsfx",
    "general\\battlesfx",
};
static_assert(std::size(g_miscPakNames) == QGM_MISC_COUNT);

static constexpr const char* g_charPakNames[] = {
    "general\\lorna",  "general\\halden", "general\\ebbert", "general\\pikkel",    "general\\sazzo",
    "general\\marit",  "general\\vossa",  "robots\\wimbo",   "robots\\wimbonight", "robots\\reelo",
    "robots\\quillon", "robots\\housley", "robots\\wardle",  "robots\\purrly",     "robots\\scruffel",
    "robots\\endrax",  "robots\\wardox",  "robots\\glimmet",
};
static_assert(std::size(g_charPakNames) == QGM_CHAR_COUNT);

const char* const g_robotDirNames[] = {
    "garno",    "garnojet", "garnohov", "garnoexc", "garnoplus", "strunn",   "sparrel",  "mowlet",
    "nulkin",   "ossary",   "grubbet",  "pimbly",   "wadell",    "hoplin",   "mrtully",  "bramble",
    "rivvet",   "lindel",   "parrow",   "hemmet",   "coinley",   "orlick",   "blighter", "tembry",
    "zindle",   "gorrak",   "savoro",   "dousey",   "fennet",    "tolvar",   "calamor",  "grappen",
    "gizmoth",  "vastor",   "chiefly",  "calamor2", "calamor3",  "grappen2", "grappen3", "gizmoth2",
    "gizmoth3", "vastor2",  "vastor3",  "chiefly2", "chiefly3",  "darno"};
static_assert(std::size(g_robotDirNames) == QGM_ROBOT_COUNT);

static constexpr const char* g_districtNames[] = {"residential", "plumbrookday", "plumbrooknight", "construction",
                                                  "vossabase"};
static_assert(std::size(g_districtNames) == QGM_LEVEL_COUNT);

// A row with more than kRoomsPerLevel names doesn't compile, but a shorter one does and leaves
// null pointers, from which no string can be built.
static constexpr const char* g_roomPakNames[][kRoomsPerLevel] = {
    {"halden_garden", "halden_lounge", "halden_garage", "lorna_garden", "lorna_yard", "lorna_garage",
     "ruddock_pit_day", "ruddock_pit_night"},
    {"pizza_ext", "pizza_int", "donut_ext", "fitness_ext", "car_park", "verrin_int", "hotel_int", "road"},
    {"shopping_ext", "shopping_int", "cinema_ext", "cinema_int", "charge_station", "battery_tanks", "gleewick_ext",
     "gleewick_int"},
    {"sewer_ent", "sewer1", "sewer2", "plant_ext", "plant_int1", "plant_int2", "scaffold1", "scaffold2"},
    {"scrap_yard", "tunnel", "laboratory", "shaft1", "shaft2", "side_room1", "cutscene_control_room",
     "control_room"},
};
static_assert(std::size(g_roomPakNames) == QGM_LEVEL_COUNT);

static constexpr const char* g_minigamePakNames[] = {"mgames3", "mgames2",   "mgames6", "mgames1",
                                                     "mgames4", "garnocube", "tolvar",  "vossatarget"};
static_assert(std::size(g_minigamePakNames) == QGM_MINIGAME_COUNT);

// Construction comes before plumbrooknight here, unlike in g_districtNames, so a level can't
// simply be added to QGM_SPLASH_RESIDENTIAL.
static constexpr const char* g_splashScreenNames[] = {
    "splash_vantle",       "splash_tournament",   "splash_challenge",      "splash_minigames", "splash_residential",
    "splash_plumbrookday", "splash_construction", "splash_plumbrooknight", "splash_vossabase",
};
static_assert(std::size(g_splashScreenNames) == QGM_SPLASH_COUNT);

static std::string InLevel(const char* folder, QGM_ELevel level, const std::string& name) {
    return std::string(folder) + "\\" + g_districtNames[level] + "\\" + name;
}

std::string MiscPackageName(QGM_EMiscPackage package) { return g_miscPakNames[package]; }
std::string CharPackageName(QGM_ECharacter character) { return g_charPakNames[character]; }
// Variants other than 0 share one package: robot 0 gives robots\garno, and with variant 1 or 2
// robots\garno_alt.
std::string RobotPackageName(QGM_ERobot robot, int variant) {
    return std::string("robots\\") + g_robotDirNames[robot] + (variant ? "_alt" : "");
}
// The variant is fixed at 0, so a robot has one speech package for all its variants, such as
// robots\garno_sound.
std::string RobotSpeechPackageName(QGM_ERobot robot) { return RobotPackageName(robot, 0) + "_sound"; }
std::string RoomPackageName(QGM_ELevel level, int room) {
    return InLevel("levels", level, g_roomPakNames[level][room]);
}
// Key 19 is level 19 / 8 = 2 and room 19 % 8 = 3, which gives levels\plumbrooknight\cinema_int.
std::string RoomPackageNameDirect(int roomKey) {
    return RoomPackageName(QGM_ELevel(roomKey / kRoomsPerLevel), roomKey % kRoomsPerLevel);
}
std::string ArenaPackageName(QGM_ELevel level, int variant) {
    return InLevel("levels", level, variant ? "arena2" : "arena");
}
std::string CutScenePackageName(QGM_ELevel level, int scene) {
    return InLevel("cutscenes", level, "scene" + std::to_string(scene));
}
// Scene 3 of level 1 gives cutscenes\plumbrookday\scene3sfx.
std::string CutSceneSfxPackageName(QGM_ELevel level, int scene) {
    return CutScenePackageName(level, scene) + "sfx";
}
std::string MinigamePackageName(QGM_EMinigamePak package) {
    return std::string("general\\") + g_minigamePakNames[package];
}
std::string SplashPackageName(QGM_ESplashPak package) {
    return std::string("splash\\") + g_splashScreenNames[package];
}
