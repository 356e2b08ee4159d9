// Text in lines, where what belongs to a line is indented below it. Words of the form KEY=VALUE are its options; a
// word that begins with # ends the line. "use FILE" puts the lines of another file in its place.
#pragma once

#include <filesystem>
#include <map>
#include <stdexcept>
#include <string>
#include <vector>

struct TextLine {
    std::vector<std::string> words;
    std::map<std::string, std::string> options;
    std::vector<TextLine> inner;
    std::string place;    // file and number
    bool shared = false;  // came from another file

    bool Has(const std::string& word) const;
    const std::string* Find(const std::string& option) const;  // NULL when it isn't there
};

std::vector<TextLine> ReadModelText(const std::filesystem::path& file);

struct ModelTextError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Runs what reads the line, and adds the line's place to what it throws.
template <typename Read>
void ReadingLine(const TextLine& line, const Read& read) {
    try {
        read();
    } catch (const ModelTextError&) {
        throw;
    } catch (const std::out_of_range&) {
        throw ModelTextError(line.place + ": a word is missing");
    } catch (const std::runtime_error& error) {
        throw ModelTextError(line.place + ": " + error.what());
    }
}

// "1,2.5,3"
std::vector<float> ReadNumbers(const std::string& text);
