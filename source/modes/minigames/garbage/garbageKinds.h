// What falls: how each kind looks and sounds.
#pragma once

#include "garbageRules.h"

// One row of kGarbageKinds; Load in the yard applies size alike to the three axes.
struct QGM_GarbageKind {
    const char* model;
    float size;
    const char* eaten;  // sounds
    const char* missed;
};

// Indexed by kind, so the rows keep the order of QGM_EGarbageKind: row 2 is the tin.
constexpr QGM_GarbageKind kGarbageKinds[] = {
    {"food objects\\applecore1.obe", 4, "soundfx\\eatfood1.wav", "soundfx\\impact1.wav"},
    {"food objects\\meat1.obe", 4, "soundfx\\eatfood2.wav", "soundfx\\impact2.wav"},
    {"food objects\\tin.obe", 4, "soundfx\\eatfood3.wav", "soundfx\\impact3.wav"},
    {"food objects\\omrah.obe", 3, "soundfx\\grubbeteat00.wav", "soundfx\\impact2.wav"}};
// This compares only the number of rows with the enum; swapped rows would still compile.
static_assert(std::size(kGarbageKinds) == QGM_GARBAGE_KINDS);
