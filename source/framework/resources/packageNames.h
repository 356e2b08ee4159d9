// The packages of the disc by what they hold. Their names have no extension and are in lower case.
#pragma once

#include <string>

#include "bKernel/crc.h"

enum QGM_EMiscPackage {
    QGM_MISC_BOOT,
    QGM_MISC_MODELTEST,
    QGM_MISC_DEMOMENU,
    QGM_MISC_FRONTEND,
    QGM_MISC_BATTLERES,
    QGM_MISC_CREDITS,
    QGM_MISC_EFFECTS,
    QGM_MISC_SFX,
    QGM_MISC_LOADING,
    QGM_MISC_EXPLORE,
    QGM_MISC_SFXRESIDENTIAL,  // followed by those of the other districts
    QGM_MISC_SFXPLUMBROOKDAY,
    QGM_MISC_SFXPLUMBROOKNIGHT,
    QGM_MISC_SFXCONSTRUCTION,
    QGM_MISC_SFXVOSSABASE,
    QGM_MISC_PLAYERICONS,
    QGM_MISC_CHALLENGE,
    QGM_MISC_LOADSAVE,
    QGM_MISC_FRONTENDSFX,
    QGM_MISC_BATTLESFX,
    QGM_MISC_COUNT
};

enum QGM_ECharacter {
    QGM_CHAR_LORNA,
    QGM_CHAR_HALDEN,
    QGM_CHAR_EBBERT,
    QGM_CHAR_PIKKEL,
    QGM_CHAR_SAZZO,
    QGM_CHAR_MARIT,
    QGM_CHAR_VOSSA,
    QGM_CHAR_WIMBO,
    QGM_CHAR_WIMBONIGHT,
    QGM_CHAR_REELO,
    QGM_CHAR_QUILLON,
    QGM_CHAR_HOUSLEY,
    QGM_CHAR_WARDLE,
    QGM_CHAR_PURRLY,
    QGM_CHAR_SCRUFFEL,
    QGM_CHAR_ENDRAX,
    QGM_CHAR_WARDOX,
    QGM_CHAR_GLIMMET,
    QGM_CHAR_COUNT
};

enum QGM_ERobot {
    QGM_ROBOT_GARNO,
    QGM_ROBOT_GARNOJET,
    QGM_ROBOT_GARNOHOV,
    QGM_ROBOT_GARNOEXC,
    QGM_ROBOT_GARNOPLUS,
    QGM_ROBOT_STRUNN,
    QGM_ROBOT_SPARREL,
    QGM_ROBOT_MOWLET,
    QGM_ROBOT_NULKIN,
    QGM_ROBOT_OSSARY,
    QGM_ROBOT_GRUBBET,
    QGM_ROBOT_PIMBLY,
    QGM_ROBOT_WADELL,
    QGM_ROBOT_HOPLIN,
    QGM_ROBOT_MRTULLY,
    QGM_ROBOT_BRAMBLE,
    QGM_ROBOT_RIVVET,
    QGM_ROBOT_LINDEL,
    QGM_ROBOT_PARROW,
    QGM_ROBOT_HEMMET,
    QGM_ROBOT_COINLEY,
    QGM_ROBOT_ORLICK,
    QGM_ROBOT_BLIGHTER,
    QGM_ROBOT_TEMBRY,
    QGM_ROBOT_ZINDLE,
    QGM_ROBOT_GORRAK,
    QGM_ROBOT_SAVORO,
    QGM_ROBOT_DOUSEY,
    QGM_ROBOT_FENNET,
    QGM_ROBOT_TOLVAR,
    QGM_ROBOT_CALAMOR,
    QGM_ROBOT_GRAPPEN,
    QGM_ROBOT_GIZMOTH,
    QGM_ROBOT_VASTOR,
    QGM_ROBOT_CHIEFLY,
    QGM_ROBOT_BOSSFORMS,  // up to DARNO: parts of other robots' packages
    QGM_ROBOT_DARNO = 45,
    QGM_ROBOT_COUNT
};

enum QGM_ELevel {
    QGM_LEVEL_RESIDENTIAL,
    QGM_LEVEL_PLUMBROOKDAY,
    QGM_LEVEL_PLUMBROOKNIGHT,
    QGM_LEVEL_CONSTRUCTION,
    QGM_LEVEL_VOSSABASE,
    QGM_LEVEL_COUNT
};
constexpr int kRoomsPerLevel = 8;
constexpr int kScenesPerLevel = 5;

enum QGM_EMinigamePak {
    QGM_MINIGAME_MGAMES3,
    QGM_MINIGAME_MGAMES2,
    QGM_MINIGAME_MGAMES6,
    QGM_MINIGAME_MGAMES1,
    QGM_MINIGAME_MGAMES4,
    QGM_MINIGAME_GARNOCUBE,
    QGM_MINIGAME_TOLVAR,
    QGM_MINIGAME_VOSSATARGET,
    QGM_MINIGAME_COUNT
};

enum QGM_ESplashPak {
    QGM_SPLASH_VANTLE,
    QGM_SPLASH_TOURNAMENT,
    QGM_SPLASH_CHALLENGE,
    QGM_SPLASH_MINIGAMES,
    QGM_SPLASH_RESIDENTIAL,
    QGM_SPLASH_PLUMBROOKDAY,
    QGM_SPLASH_CONSTRUCTION,
    QGM_SPLASH_PLUMBROOKNIGHT,
    QGM_SPLASH_VOSSABASE,
    QGM_SPLASH_COUNT
};

extern const char* const g_robotDirNames[QGM_ROBOT_COUNT];  // the folders of their packages

std::string MiscPackageName(QGM_EMiscPackage package);
std::string CharPackageName(QGM_ECharacter character);
std::string RobotPackageName(QGM_ERobot robot, int variant);
std::string RobotSpeechPackageName(QGM_ERobot robot);
std::string RoomPackageName(QGM_ELevel level, int room);
std::string RoomPackageNameDirect(int roomKey);  // level x 8 + room
std::string ArenaPackageName(QGM_ELevel level, int variant);
std::string CutScenePackageName(QGM_ELevel level, int scene);
std::string CutSceneSfxPackageName(QGM_ELevel level, int scene);
std::string MinigamePackageName(QGM_EMinigamePak package);
std::string SplashPackageName(QGM_ESplashPak package);

// Resources name their package by its CRC.
inline NameCRC PackageCRC(const std::string& name) { return bkStringCRC(name.c_str()); }
