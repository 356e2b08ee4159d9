// Closed outlines, of symbols and of text. They fill the square from -1 to 1, y down, text in its height only.
#pragma once

#include <string>
#include <vector>

struct Point {
    float x = 0, y = 0;
};
using Outline = std::vector<std::vector<Point>>;  // holes run the other way round

Outline TextOutline(const std::string& text);        // with blanks for "_"
const Outline* FindSymbol(const std::string& name);  // NULL when there is none
