// The sections of a room's script as the game reads them: with their fields in order, and numbers for places.
#pragma once

#include "rooms/scriptText.h"
#include "rooms/tiles.h"

struct ScriptField {
    std::string keyword;
    std::vector<std::string> values;
    std::string place;
};

struct ScriptSection {
    std::string keyword, name;
    std::string place;
    std::vector<ScriptField> fields = {};
    bool sunk = false, dug = false, closed = false;  // see BlockKind

    const ScriptField* Find(const std::string& field) const;
    std::string Value(const std::string& field, size_t number = 0) const;  // "" without the field
    float Number(const std::string& field, float usual, size_t number = 0) const;
    std::vector<Tile> Way() const;  // its waypoints
    Tile Size() const;              // of a block, in whole tiles
};

// "at a" with several tiles a gives a section for each.
std::vector<ScriptSection> ReadSection(const RawSection& section, const BlockKinds& kinds, const TileMap& tiles);
std::string WriteScript(const std::vector<ScriptSection>& sections);
