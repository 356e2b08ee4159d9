// Reads "script.cut": who plays in a scene and where, and its light.
#pragma once

#include <string>
#include <vector>

#include "scene/cutsceneWords.h"

// The light of a group. Directions lead to the light.
struct _QGM_CutSceneLighting {
    float ambient[3] = {0.8f, 0.8f, 0.8f}, sun[3] = {1, 1, 0.5f};  // 1 is full light
    float shadowDirection[3] = {0, 1, 0}, sunDirection[3] = {0, 1, 0};
};

struct QGM_CutSceneSection {
    int keyword = 0;      // CHARACTER, ROBOT, ROOM, ARENA, ARENA2 or LIGHTING
    std::string package;  // without a name it is the scene's own
    std::string mesh, defaultAnim, initialAnim;
    int node = 0;  // of the skeleton
    int group = 1;
    int visible = 1;
    std::string headNode = "head", focusNode = "head";  // what turns to look, and what others look at
    int shadowKind = QGM_SHADOW_NONE;
    float shadowWidth = 187.5f, shadowLength = 100, shadowOffset = 1000;
    float shadowFov = 0.4f;  // radians
    int scriptType = QGM_SCENERY_NONE;
    _QGM_CutSceneLighting lighting;

    int packageId = -1;  // as it is written
};

// A section ends where it holds something else than keywords. The others are read all the same.
std::vector<QGM_CutSceneSection> ReadCutSceneScript(std::string_view text, const char* fileName);
