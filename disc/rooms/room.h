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
    std::vector<ScriptSection> script, finished;

    Room() = default;
    Room(const Room&) = delete;
    Room& operator=(const Room&) = delete;
};

// Throws all mistakes that it finds.
void ReadRoom(const std::filesystem::path& file, Room& room);
Model MakeRoomModel(const Room& room);
std::vector<uint8_t> MakeTileData(const TileMap& tiles);

// "levels\DISTRICT\ROOM"
std::string RoomPackage(const std::filesystem::path& file);
