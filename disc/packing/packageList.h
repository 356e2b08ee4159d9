// Reads the lists in the folder "packages", which say what lies on the disc. Several lists can add to a package,
// and a line can stand for many files (patterns.h). An indented line goes on with the line before.
//     package NAME [loose]                  begins a package, which lies in allpaks unless it is loose
//     NAME KIND SOURCE...                   a file of it; kinds.cpp lists the kinds
//     draw DRAWING WIDTHxHEIGHT LAYER...    a picture for the textures below. DRAWING among their layers stands for
//                                           its layers; with cut=DRAWING,X,Y they are the piece at that place.
//     NAMES frame FORMAT WIDTHxHEIGHT FILL EDGE [LAYER...]
//                                           nine textures of a box with round corners, row by row
#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "packing/kinds.h"

struct FileLine {
    std::string package;
    bool loose = false;
    std::string name;
    const DiscKind* kind = nullptr;
    DiscSource source = {};
    std::string place;  // list and line
};

// Sorted by packages. Throws when something is wrong with them.
std::vector<FileLine> ReadPackageLists(const std::filesystem::path& folder);
