// Reads the lists in the folder "packages", which say what lies on the disc. A line "package NAME" begins a
// package, which lies in allpaks unless the word loose follows. The lines below it are its files: NAME KIND
// SOURCE... (kinds.cpp lists the kinds). Several lists can add to a package.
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
