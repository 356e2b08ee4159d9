// The colours of models, pictures and menus. They have names, or are hexadecimal, as ff8000 or, with alpha,
// ff800080.
#pragma once

#include <filesystem>
#include <string>

struct Colour {
    float r = 0, g = 0, b = 0, a = 0;
};

// A file of lines NAME COLOUR. It is read before the threads start that look for colours.
void ReadPalette(const std::filesystem::path& file);

Colour FindColour(const std::string& name);
size_t SumOfColour(const std::string& name);  // 0 when there is none
