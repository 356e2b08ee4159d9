// The meshes of a room.
#pragma once

#include "rooms/room.h"

Model MakeScenery(const Room& room);  // what stands on the ground
std::vector<std::string> RoomPictures(const Room& room);
std::vector<uint8_t> MakeRoomMesh(const Room& room);
std::vector<uint8_t> MakeShadowFloor(const Room& room);
