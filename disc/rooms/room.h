// A room as its file and its kits describe it: kits/shared.txt explains how rooms are written.
#pragma once

#include "models/model.h"
#include "rooms/script.h"

struct RoomPicture {
    std::vector<std::string> words;  // of a texture: see textures.h
    std::string place;
};

struct Room {
    TileMap tiles;
    BlockKinds kinds;
    std::map<std::string, RoomPicture> pictures;
    std::vector<TextLine> parts;    // of the kits' scenery
    std::vector<TextLine> scenery;  // of the room
    std::vector<ScriptSection> script, completed;
    Colour light = {1, 1, 1, 1};  // on all that is built

    Room() = default;
    Room(const Room&) = delete;  // tiles point at their kinds
    Room& operator=(const Room&) = delete;
};

// Throws all mistakes that it finds.
void ReadRoom(const std::filesystem::path& file, Room& room);

// "levels\DISTRICT\ROOM"
std::string RoomPackage(const std::filesystem::path& file);

constexpr char kGroundFile[] = "meshes\\room.obe", kShadowFile[] = "meshes\\shadow.obe";  // of each room
