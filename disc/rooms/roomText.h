// The text of a room or kit: sections, each with the indented lines below its head. kits/shared.txt explains them.
#pragma once

#include "models/modelText.h"

struct RoomLine {
    std::string text;  // without the indent that the section's lines have in common
    std::string place;
};

struct RoomSection {
    TextLine head;
    std::vector<RoomLine> lines;
};

std::vector<RoomSection> ReadRoomText(const std::filesystem::path& file);
