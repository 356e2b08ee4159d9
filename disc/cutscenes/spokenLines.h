// What is said in plays. The disc's speech is made from it, apart from the scenes.
#pragma once

#include "models/modelText.h"

constexpr char kCastFile[] = "cast.txt";  // lies among the plays

struct PlayLine {
    std::string name;  // of the file with the voice, without its ending
    std::string who, sentence, place;
};
std::vector<PlayLine> SpokenLinesOf(const std::filesystem::path& play);

// "halden: WORDS", behind a "meanwhile" or not.
bool IsSpoken(const TextLine& line);
