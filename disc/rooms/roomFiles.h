// Makes the rooms' packages. Only what changed is made again, and nothing else of the disc.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

std::vector<std::string> PicturesOf(const std::filesystem::path& model);  // that lie on it

void MakeRooms(const std::filesystem::path& sources, const std::filesystem::path& disc,
               const std::filesystem::path& results);
