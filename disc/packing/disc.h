// Makes the disc: the files that the package lists ask for, packed as the engine reads them.
#pragma once

#include <filesystem>

// From the sources in a folder. Results of earlier discs are kept in another one. What is wrong with the sources
// throws std::runtime_error with a line for each mistake.
void MakeDisc(const std::filesystem::path& sources, const std::filesystem::path& disc,
              const std::filesystem::path& results);
