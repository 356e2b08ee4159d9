// The packages of the disc by what they hold. Their names have no extension and are in lower case.
#pragma once

#include <string>

#include "bKernel/crc.h"
#include "core/cast.h"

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

extern const char* const g_robotDirNames[];  // the folders of their packages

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
