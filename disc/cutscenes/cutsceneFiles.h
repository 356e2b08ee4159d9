// Makes the cutscenes' packages from the plays. Only what changed is made again, and nothing else of the disc.
#pragma once

#include <filesystem>

void MakeCutscenes(const std::filesystem::path& sources, const std::filesystem::path& disc,
                   const std::filesystem::path& results);
