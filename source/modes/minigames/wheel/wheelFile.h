// The game's own files.
#pragma once

#include "minigameFile.h"

// Callers name the Resource; further arguments, such as an actor's animation, are passed on.
template <class Resource, class... Arguments>
Resource* LoadWheelFile(const char* file, Arguments... arguments) {
    return LoadMinigameFile<Resource>(QGM_MINIGAME_MGAMES1, file, arguments...);
}
