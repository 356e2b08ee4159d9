// Makes the rooms' packages. Only what changed is made again, and nothing else of the disc.
#pragma once

#include <filesystem>

void MakeRooms(const std::filesystem::path& sources, const std::filesystem::path& disc,
               const std::filesystem::path& results);
