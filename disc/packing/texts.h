// The game's texts, from a folder with files of lines
//     KEY = text
//     KEY [speech.wav] = text
// The game counts on from some keys: such a run stands in one file, in order. Empty lines and lines that begin with
// # don't count. Escapes such as \n are left to the game's fonts.
#pragma once

#include <set>

#include "packing/kinds.h"

DiscData MakeStringTable(const DiscSource& source);
DiscData MakeKeyHeader(const DiscSource& source);
std::set<std::string> TextKeys(const std::filesystem::path& folder);
