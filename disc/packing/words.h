// The words that sources are written in.
#pragma once

#include <filesystem>
#include <functional>
#include <stdexcept>
#include <string>
#include <vector>

std::vector<std::string> Split(const std::string& text, char separator);
float ToNumber(const std::string& text);  // throws when it is none
int ToWholeNumber(const std::string& text);

// A mistake in the sources that already says where it is.
struct SourceError : std::runtime_error {
    using std::runtime_error::runtime_error;
};
std::string PlaceOf(const std::filesystem::path& file, int line);

// Runs what reads or makes something, and adds the place to what it throws.
void ReadingPlace(const std::string& place, const std::function<void()>& read);

using UseLine = std::function<void(const std::string& line, const std::string& place)>;
void ReadLines(const std::filesystem::path& file, const UseLine& read);

// The words of each line that has some. An indented line goes on with the line before; a word that begins with #
// ends its line. Words in quotes may hold blanks.
using UseWords = std::function<void(const std::vector<std::string>& words, const std::string& place)>;
void ReadWords(const std::filesystem::path& file, const UseWords& read);
