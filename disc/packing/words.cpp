/*
 * Cuts source files into lines or words, turns words into numbers and puts the place into errors.
 * ReadWords builds on ReadLines, and both run their callbacks through ReadingPlace, so a callback
 * only has to throw.
 */
#include "packing/words.h"

#include <cmath>
#include <iomanip>
#include <sstream>

#include "packing/sources.h"

constexpr char kNoEscape = 0;  // names have backslashes

std::vector<std::string> Split(const std::string& text, char separator) {
    std::vector<std::string> parts;
    size_t start = 0;
    for (size_t end; (end = text.find(separator, start)) != std::string::npos; start = end + 1)
        parts.push_back(text.substr(start, end - start));
    parts.push_back(text.substr(start));
    return parts;
}

float ToNumber(const std::string& text) {
    size_t used = 0;
    float number = 0;
    try {
        number = std::stof(text, &used);
    } catch (const std::exception&) {
    }
    // A failed stof leaves used at 0, so this one check turns down words without a number,
    // trailing letters as in "12px", and also inf and nan.
    if (used == 0 || used != text.size() || !std::isfinite(number))
        throw std::runtime_error("'" + text + "' is no number");
    return number;
}

int ToWholeNumber(const std::string& text) {
    const float number = ToNumber(text);
    // A float holds whole numbers exactly up to 2^24, and the limit stays below that. "2.0" passes
    // as 2.
    if (number != std::floor(number) || std::abs(number) > 1e6f)
        throw std::runtime_error("'" + text + "' is no whole number");
    return int(number);
}

std::string PlaceOf(const std::filesystem::path& file, int line) {
    return file.filename().string() + ":" + std::to_string(line);
}

void ReadingPlace(const std::string& place, const std::function<void()>& read) {
    try {
        read();
    } catch (const SourceError&) {
        // This catch must come first: SourceError is a std::exception too, and further down it
        // would get a second place.
        throw;
    } catch (const std::out_of_range&) {
        throw SourceError(place + ": a word is missing");
    } catch (const std::exception& error) {
        throw SourceError(place + ": " + error.what());
    }
}

void ReadLines(const std::filesystem::path& file, const UseLine& read) {
    std::istringstream in(ReadText(file));
    int number = 0;
    for (std::string line; std::getline(in, line);) {
        const std::string place = PlaceOf(file, ++number);
        ReadingPlace(place, [&] { read(line, place); });
    }
}

void ReadWords(const std::filesystem::path& file, const UseWords& read) {
    std::vector<std::string> words;
    std::string first;
    const auto end = [&] {
        if (!words.empty()) ReadingPlace(first, [&] { read(words, first); });
        words.clear();
    };
    ReadLines(file, [&](const std::string& line, const std::string& place) {
        // A line without an indent hands over the words gathered so far, with the place of their
        // first line. The last ones have no such line after them and need the call at the end.
        if (line.empty() || !std::isspace(line[0])) end(), first = place;
        std::istringstream text(line);
        for (std::string word; text >> std::quoted(word, '"', kNoEscape) && word[0] != '#';) words.push_back(word);
    });
    end();
}
