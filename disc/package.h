// Writes packages as the engine reads them. What breaks a rule of theirs throws std::runtime_error.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

constexpr uint32_t kGranularity = 2048;

struct DiscFile {
    std::string name;  // exactly as the game asks for it: lower case, with backslashes
    std::string tag;   // of its resource type; none for scripts and data
    std::vector<uint8_t> bytes;

    // Data for streaming, which lies behind the file and is no part of it. The file stores its position, counted in
    // granules from the package's start, in the word at tailWord.
    std::vector<uint8_t> tail = {};
    uint32_t tailWord = 0;
};

// Every package of a disc has an id of its own, even and not 0.
std::vector<uint8_t> WritePackage(uint32_t id, std::vector<DiscFile> files);
