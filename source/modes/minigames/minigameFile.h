// The files of a game's own package:
//     LoadMinigameFile<QGM_TextureResource>(QGM_MINIGAME_MGAMES1, "cheese_shadow.tga")
#pragma once

#include <string>

#include "resources/packageNames.h"
#include "resources/resourceManager.h"
#include "sound/sfxManager.h"

template <class Resource, class... Arguments>
Resource* LoadMinigameFile(QGM_EMinigamePak package, const char* file, Arguments... arguments) {
    return g_resourceManager->AddResource(
        new Resource(PackageCRC(MinigamePackageName(package)), file, arguments...));
}

// A sound that each player has in a pitch of their own: "soundfx\\jump 0" is "soundfx\jump 01.wav" for the first.
inline void PlaySeatSfx(const std::string& name, int seat, float volume = 1) {
    PlaySfx((name + std::to_string(seat + 1) + ".wav").c_str(), volume);
}
