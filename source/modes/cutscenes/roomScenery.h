// What a room's own script says of its looks, for scenes that play there: things, effects and light, without
// whoever lives in it.
#pragma once

#include "cutSceneScript.h"
#include "scene/roomScript.h"

struct QGM_SceneryPiece {
    std::string mesh;
    std::string anim = "";  // that it plays again and again
    _TBVector3 position = {};
    float rotation[3] = {};  // radians, about x, then y, then z
    int hasEnvironmentMap = 0;
    int receivesLight = 0;
    int isShadowMesh = 0;  // shows only the shadows that fall on it
};

struct QGM_RoomScenery {
    std::vector<QGM_SceneryPiece> pieces;
    std::vector<QGM_SceneEffect> effects;
    _QGM_CutSceneLighting lighting = {.sun = {1, 1, 1}};
    std::string environmentMap;
    bool placesRoom = false;  // the script says where the room itself stands
    _TBVector3 roomAt;
};

// The room itself is known by its mesh. Blocks that the player could move can be left out.
QGM_RoomScenery ReadRoomScenery(std::string_view text, const std::string& fileName, const std::string& roomMesh,
                                bool withoutMovingBlocks);
