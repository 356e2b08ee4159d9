// Which fields each section of a room script has, and what values they take: as the game reads them, in an order in
// which each finds what it needs. Scripts may name them in any order.
#pragma once

#include <span>
#include <string>

#include "scene/roomWords.h"

// Values, a letter for each:
//     n number    i whole number    b 0 or 1    t text
//     m model     s sound           e effect    k key of a text
//     W a tile    w a tile, or a place within it    p a point in the room    l a point to look at
//     #... a count, and that many times what follows    1W a single tile behind the count 1
//     * what a switch's action takes
// Other letters are words of a group.
struct FieldRow {
    const char* keyword;
    const char* values;
    bool repeats = false;  // all of them count, not only the last one

    consteval FieldRow(const char* keyword, const char* values, bool repeats = false)
        : keyword(keyword), values(values), repeats(repeats) {
        RoomWord(keyword);
    }
};

struct SectionRow {
    const char* keyword;
    std::span<const FieldRow> fields;
    int most = 1000;             // in a room
    const char* what = nullptr;  // the game has a table for

    const FieldRow* Find(const std::string& field) const;
};
const SectionRow* FindSection(const std::string& keyword);

// Words with numbers, which the game takes for one another: only those of its group mean something to a field.
struct WordGroup {
    char letter;
    const char *first, *last;  // in the game's table

    std::span<const _QGM_EnumDef> Words() const;
};
const WordGroup* FindGroup(char letter);

// What a switch does, and to what.
enum SwitchTarget {
    TARGET_NONE,
    TARGET_BLOCK,
    TARGET_EXIT,
    TARGET_SOUND,
    TARGET_EFFECT,      // of the disc
    TARGET_ROOMEFFECT,  // that is there already
    TARGET_CAMERA,
    TARGET_HELPER
};
struct ActionRow {
    const char* word;
    SwitchTarget target;
    const char* values = "i";
    bool lasts = false;  // is still done when the room begins anew
};
const ActionRow* FindAction(const std::string& word);
