/*
 * Turns indented text into a tree of TextLines. ReadModelText feeds a file line by line to
 * TextLines::Add, which hangs each line below the last one that is indented less, and which calls
 * ReadModelText again for a "use". Those who read the lines later do so inside ReadingLine, which
 * relies on Find having noted each option they know.
 */
#include "models/modelText.h"

#include <algorithm>
#include <sstream>
#include <stdexcept>

#include "packing/sources.h"

bool TextLine::Has(const std::string& word) const {
    return std::find(words.begin(), words.end(), word) != words.end();
}

const std::string* TextLine::Find(const std::string& option) const {
    asked.insert(option);
    const auto found = options.find(option);
    return found == options.end() ? nullptr : &found->second;
}

TextLine ReadTextLine(const std::string& text, const std::string& place) {
    TextLine line;
    line.place = place;
    std::istringstream in(text);
    for (std::string word; in >> word && word[0] != '#';) {
        // The first sign divides, so a=b=c gives the option a the value b=c. Of an option given
        // twice the last value stays.
        const size_t equals = word.find('=');
        if (equals == std::string::npos)
            line.words.push_back(word);
        else
            line.options[word.substr(0, equals)] = word.substr(equals + 1);
    }
    return line;
}

static void Share(std::vector<TextLine>& lines) {
    for (TextLine& line : lines) {
        line.shared = true;
        Share(line.inner);
    }
}

void TextLines::Add(const std::string& text, const std::string& place) {
    TextLine line = ReadTextLine(text, place);
    // Blank lines and comments end here, before m_indents changes, so a comment at the margin
    // doesn't close a block.
    if (line.words.empty()) return;
    const size_t indent = text.find_first_not_of(' ');
    while (!m_indents.empty() && m_indents.back() >= indent) m_indents.pop_back();
    // One indent is left for each line that this one lies under, so their number is the way down
    // the tree. After indents 0, 2, 4 a line at 2 leaves just the 0 and goes into the last top
    // line.
    std::vector<TextLine>* owner = &m_lines;
    for (size_t i = 0; i < m_indents.size(); ++i) owner = &owner->back().inner;
    m_indents.push_back(indent);
    if (line.words[0] == "use") {
        std::vector<TextLine> used;
        ReadingLine(line, [&] { used = ReadModelText(m_folder / line.words.at(1)); });
        Share(used);
        owner->insert(owner->end(), used.begin(), used.end());
        // The "use" line itself isn't stored. If its indent stayed, the way down would go one step
        // too deep for the next line.
        m_indents.pop_back();
    } else {
        owner->push_back(std::move(line));
    }
}

std::vector<TextLine> ReadModelText(const std::filesystem::path& file) {
    std::istringstream in(ReadText(file));
    TextLines lines(file.parent_path());
    int number = 0;
    for (std::string text; std::getline(in, text);) lines.Add(text, PlaceOf(file, ++number));
    return lines.Take();
}

void ReadingLine(const TextLine& line, const std::function<void()>& read) {
    ReadingPlace(line.place, [&] {
        read();
        // This has to follow read(), which fills line.asked.
        for (const auto& [option, value] : line.options) {
            if (!line.asked.contains(option)) throw std::runtime_error("'" + option + "' means nothing here");
        }
    });
}

std::vector<float> ReadNumbers(const std::string& text) {
    std::vector<float> numbers;
    for (const std::string& part : Split(text, ',')) numbers.push_back(ToNumber(part));
    return numbers;
}
