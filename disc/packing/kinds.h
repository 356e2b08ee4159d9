// The kinds of files that a line of the package lists can ask for. A new kind is a function and its row in
// kinds.cpp.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

#include "packing/package.h"
#include "packing/sources.h"

// What follows the kind on the line, the folder that its files are named from, and the file's name without folder
// and ending, or what a * in the name stands for.
struct DiscSource {
    std::filesystem::path folder;
    std::vector<std::string> words;
    std::string item = {};

    std::filesystem::path File(size_t word = 0) const { return folder / words.at(word); }
};

// The contents of a file: see DiscFile.
struct DiscData {
    std::vector<uint8_t> bytes;
    std::vector<uint8_t> tail = {};
    uint32_t tailWord = 0;
};

struct DiscKind {
    const char* name;
    const char* tag;
    size_t words;  // that follow the kind at most
    DiscData (*make)(const DiscSource& source);
    std::vector<std::string> (*items)(const DiscSource& source) =
        nullptr;  // what a * in the file's name stands for
};
// Those that take longest lie first in memory: a disc begins with their files. Speech, which a single thread makes,
// lies last (threads.h).
const DiscKind& FindKind(const std::string& name);
