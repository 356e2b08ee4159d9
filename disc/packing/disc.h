// Makes the disc: the files that the package lists ask for, packed as the engine reads them.
#pragma once

#include <string_view>

#include "packing/results.h"

// From the sources in a folder. Results of earlier discs are kept in another one. What is wrong with the sources
// throws std::runtime_error with a line for each mistake.
void MakeDisc(const std::filesystem::path& sources, const std::filesystem::path& disc,
              const std::filesystem::path& results);

// ---- Its steps. Lines are sorted by packages.

std::vector<DiscResult> MakeFiles(const std::vector<FileLine>& lines, const std::filesystem::path& results);
// What files name must be on the disc, whose lines these are: pictures, sounds, texts, effects.
void CheckNames(const std::vector<FileLine>& lines, const std::vector<DiscResult>& made,
                const std::filesystem::path& sources);

struct DiscPackage {
    std::string name;
    bool loose = false;
    std::vector<DiscFile> files = {};
    PackageFrame frame = {};
};
// Ids count up in steps of 2, from behind the given one.
std::vector<DiscPackage> Pack(const std::vector<FileLine>& lines, std::vector<DiscResult> made, uint32_t id);

// Rooms and cutscenes lie loose in folders of their own, so that they are made apart from the rest. Loose packages
// that are no more are removed: those in the folder, or all that are in none of them.
constexpr std::string_view kOwnFolders[] = {"levels", "cutscenes"};
void WriteLoosePackages(const std::vector<DiscPackage>& packages, const std::filesystem::path& disc,
                        std::string_view folder = "");
