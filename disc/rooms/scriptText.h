// The words of a room's script, and of the kinds that it may use.
#pragma once

#include <map>

#include "rooms/mistakes.h"
#include "rooms/roomText.h"

inline std::string Unquoted(const std::string& text) { return text.substr(1, text.size() - 2); }

struct ScriptWord {
    std::string text;  // with its quotes, if it has some
    std::string place;

    bool IsText() const { return text[0] == '"'; }
    std::string Text() const { return Unquoted(text); }
};

struct RawSection {
    ScriptWord keyword, name;
    std::vector<ScriptWord> words;
};
std::vector<RawSection> ReadSections(const std::vector<RoomLine>& lines);

// What "like NAME" stands for.
struct BlockKind {
    bool sunk = false;    // into the ground, one tile deep
    bool dug = false;     // its way leads through the ground
    bool closed = false;  // the same, and nobody jumps over it
    std::vector<ScriptWord> words;
};
using BlockKinds = std::map<std::string, BlockKind>;
void ReadKinds(const std::vector<RoomLine>& lines, BlockKinds& kinds);
