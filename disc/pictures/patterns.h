// Lines that stand for many. {a,b,c} stands for each of its words, {01..14} for each number from 01 to 14, and
// {robots.voice} for each word in the column "voice" of robots.txt, whose first line names the columns. Several of
// them in a line go on in step. A * in the name of a source file stands for each file that fits, and every other *
// of the line for the same part of its name.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

using WordList = std::vector<std::string>;

// Sources begin at that word and lie in the folder.
std::vector<WordList> Expand(const WordList& words, size_t firstSource, const std::filesystem::path& folder);
