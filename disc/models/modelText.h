// Text in lines, where what belongs to a line is indented below it. Words of the form KEY=VALUE are its options; a
// word that begins with # ends the line. "use FILE" puts the lines of another file in its place.
#pragma once

#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "packing/words.h"

struct TextLine {
    std::vector<std::string> words;
    std::map<std::string, std::string> options;
    std::vector<TextLine> inner;
    std::string place;    // file and number
    bool shared = false;  // came from another file

    bool Has(const std::string& word) const;
    const std::string* Find(const std::string& option) const;  // NULL when it isn't there

    mutable std::set<std::string> asked = {};  // the options that were looked for
};

TextLine ReadTextLine(const std::string& text, const std::string& place);

std::vector<TextLine> ReadModelText(const std::filesystem::path& file);

// Puts lines together that come one by one. What they use lies in the folder.
class TextLines {
  public:
    explicit TextLines(const std::filesystem::path& folder) : m_folder(folder) {}

    void Add(const std::string& text, const std::string& place);
    std::vector<TextLine> Take() { return std::move(m_lines); }

  private:
    std::filesystem::path m_folder;
    std::vector<TextLine> m_lines;
    std::vector<size_t> m_indents;  // of the last line and of those that it belongs to
};

// Runs what reads the line, and adds the line's place to what it throws. An option that nobody looks for is a
// mistake.
void ReadingLine(const TextLine& line, const std::function<void()>& read);

// "1,2.5,3"
std::vector<float> ReadNumbers(const std::string& text);
