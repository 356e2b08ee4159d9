// What can be seen of a room's tiles, as pieces of its model.
#pragma once

#include "models/model.h"
#include "rooms/tiles.h"

std::vector<ModelPiece> MakeGround(const TileMap& tiles);
// Only what shadows fall on, in large faces.
std::vector<ModelPiece> MakeShadowFloor(const TileMap& tiles);
