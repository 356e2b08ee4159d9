// What would not work in a room, though each of its words is right.
#pragma once

#include "rooms/room.h"

// All tiles that a block fills on its way.
std::set<Tile> TilesOnWay(const ScriptSection& block);

void CheckRoom(const Room& room, const std::vector<ScriptSection>& script, Mistakes& mistakes);
// Doors lead from room to room, so each needs its counterpart in the other one.
void CheckDoors(const std::map<std::string, const Room*>& rooms, Mistakes& mistakes);
