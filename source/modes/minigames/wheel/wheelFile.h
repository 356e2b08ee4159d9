// The game's own files.
#pragma once

#include "resources/packageNames.h"
#include "resources/resourceManager.h"

template <class Resource, class... Arguments>
Resource* LoadWheelFile(const char* file, Arguments... arguments) {
    const NameCRC package = PackageCRC(MinigamePackageName(QGM_MINIGAME_MGAMES1));
    return g_resourceManager->AddResource(new Resource(package, file, arguments...));
}
