// The script of a room: kits/shared.txt explains what may be written in place of plain fields.
#pragma once

#include "rooms/tiles.h"

struct ScriptWord {
    std::string text;  // with its quotes, if it has some
    std::string place;

    bool IsText() const { return text[0] == '"'; }
};

struct ScriptSection {
    std::string keyword, name;
    std::string place;
    std::vector<ScriptWord> fields;
};

// What "like NAME" stands for.
struct BlockKind {
    bool sunk = false;  // into the ground, one tile deep
    std::vector<ScriptWord> fields;
};
using BlockKinds = std::map<std::string, BlockKind>;

void AddKinds(const std::vector<RoomLine>& lines, BlockKinds& kinds);
std::vector<ScriptSection> ReadScript(const std::vector<RoomLine>& lines);

// Puts places and kinds in, and clears the ground for what is sunk into it. A place with several tiles gives a
// section for each of them.
std::vector<ScriptSection> Resolve(const std::vector<ScriptSection>& sections, const BlockKinds& kinds,
                                   TileMap& tiles);
std::string WriteScript(const std::vector<ScriptSection>& sections);
