// The files of a game's own package:
//     LoadMinigameFile<QGM_TextureResource>(QGM_MINIGAME_MGAMES1, "cheese_shadow.tga")
#pragma once

#include "resources/packageNames.h"
#include "resources/resourceManager.h"

template <class Resource, class... Arguments>
Resource* LoadMinigameFile(QGM_EMinigamePak package, const char* file, Arguments... arguments) {
    return g_resourceManager->AddResource(
        new Resource(PackageCRC(MinigamePackageName(package)), file, arguments...));
}
