// The game's texts, from a file of lines
//     KEY = text
//     KEY [speech.wav] = text
// in the order in which the game counts them on from a key. Empty lines and lines that begin with # don't count.
// Escapes such as \n are left to the game's fonts.
#pragma once

#include "kinds.h"

DiscData MakeStringTable(const DiscSource& source);
DiscData MakeKeyHeader(const DiscSource& source);
