/*
 * Splits a text into sections: a line at the left edge opens one, and the indented lines after it
 * join the one opened last.
 */
#include "rooms/roomText.h"

#include <sstream>
#include <stdexcept>

#include "packing/sources.h"

std::vector<RoomSection> ReadRoomText(const std::filesystem::path& file) {
    std::vector<RoomSection> sections;
    size_t indent = 0;
    ReadLines(file, [&](const std::string& line, const std::string& place) {
        const size_t start = line.find_first_not_of(' ');
        if (start == std::string::npos) return;
        if (start == 0) {
            // Only a # at the left edge is dropped here; an indented one stays among the lines.
            if (line[0] == '#') return;
            sections.push_back({ReadTextLine(line, place), {}});
            return;
        }
        if (sections.empty()) throw std::runtime_error("an indented line belongs to a section, and there is none");
        std::vector<RoomLine>& lines = sections.back().lines;
        // If the first line is indented by 4, one indented by 6 keeps 2 spaces.
        if (lines.empty()) indent = start;
        if (start < indent) throw std::runtime_error("the line begins left of the section's first one");
        lines.push_back({line.substr(indent, line.find_last_not_of(' ') + 1 - indent), place});
    });
    return sections;
}
