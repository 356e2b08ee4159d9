// The files of a game that exist for each character: ForCharacter("textures\\{colour}steam.bmp",
// QGM_MINIGAME_SAZZO) is "textures\yellowsteam.bmp".
#pragma once

#include <string>

#include "progress/minigames.h"
#include "resources/packageNames.h"

class QGM_TextureResource;

struct QGM_CharacterWords {
    const char* name;
    const char* colour;
    const char* shortColour;  // {short}
    const char* frame;        // the colour as the frames of boards have it
    const char* letter;
};
extern const QGM_CharacterWords g_characterWords[kMinigamePlayers];  // by QGM_EMinigameCharacter

std::string ForCharacter(const char* pattern, int character);
QGM_TextureResource* LoadForCharacter(const std::string& package, const char* pattern, int character);
QGM_TextureResource* LoadPortrait(int character);
