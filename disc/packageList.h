// Reads packages.txt, which says what lies on the disc.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "package.h"

struct DiscImage {
    std::string name;  // of the file in the disc's top folder
    std::vector<uint8_t> bytes;
};

// Makes every file of the disc from the sources in the folder. What is wrong with them throws std::runtime_error.
std::vector<DiscImage> MakeDisc(const std::filesystem::path& folder);
