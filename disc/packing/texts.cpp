/*
 * Turns lines of text into the game's binary string table and into an enum of their keys.
 * ReadTexts gathers and checks the lines of all files in the sorted order of TextFiles. Both
 * makers use it, so the number of a key in the enum is the place of its entry in the table, as
 * long as both get the same folder.
 */
#include "packing/texts.h"

#include <algorithm>
#include <map>
#include <stdexcept>

#include "packing/bytes.h"
#include "packing/words.h"

struct Line {
    std::string key;
    std::string speech;
    std::string text;
};

static std::string Trim(const std::string& text) {
    const size_t first = text.find_first_not_of(" \t\r");
    return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(" \t\r") - first + 1);
}

// The game's fonts have the printable letters of ASCII.
static bool IsDrawable(const std::string& text) {
    // Bytes above 127 fail whether char is signed or not, so UTF-8 letters are turned down, and so
    // are tabs within a text.
    return std::all_of(text.begin(), text.end(), [](char letter) { return letter >= ' ' && letter <= '~'; });
}

// The game's reader knows a key by its first letter and its end by a blank.
static bool IsKey(const std::string& key) {
    return key.size() < 128 && key.starts_with('S') && key.find_first_of(" \t,{}") == std::string::npos;
}

static Line ToLine(const std::string& line) {
    // Cut at the first '=', so a text may hold more of them: "S_A [a.wav] = x=1" gives the key
    // S_A, the speech a.wav and the text x=1.
    const size_t equals = line.find('=');
    if (equals == std::string::npos) throw std::runtime_error("no '=' in '" + line + "'");
    Line result{Trim(line.substr(0, equals)), "", Trim(line.substr(equals + 1))};
    if (const size_t bracket = result.key.find('['); bracket != std::string::npos) {
        result.speech = Trim(result.key.substr(bracket + 1, result.key.find(']') - bracket - 1));
        result.key = Trim(result.key.substr(0, bracket));
    }
    if (!IsKey(result.key)) throw std::runtime_error("'" + result.key + "' is no key");
    if (!IsDrawable(result.text)) throw std::runtime_error("the fonts can't draw the text of " + result.key);
    return result;
}

static std::vector<Line> ReadTexts(const std::filesystem::path& folder) {
    std::vector<Line> lines;
    std::map<std::string, std::string> places;
    const auto add = [&](const std::string& untrimmed, const std::string& place) {
        const std::string text = Trim(untrimmed);
        if (text.empty() || text[0] == '#') return;
        lines.push_back(ToLine(text));
        const Line& line = lines.back();
        const auto [known, isNew] = places.emplace(line.key, place);
        if (!isNew) throw std::runtime_error("there are two " + line.key + ", the other at " + known->second);
        if (!line.speech.empty()) NoteName({line.speech, place});
    };
    for (const std::filesystem::path& file : TextFiles(folder)) ReadLines(file, add);
    return lines;
}

std::set<std::string> TextKeys(const std::filesystem::path& folder) {
    std::set<std::string> keys;
    for (const Line& line : ReadTexts(folder)) keys.insert(line.key);
    return keys;
}

DiscData MakeStringTable(const DiscSource& source) {
    const std::vector<Line> lines = ReadTexts(source.File());
    // The header takes 36 + 4 + 8 bytes and each entry 16. With two lines the texts begin at 80;
    // "Hi" takes 6 bytes with its closing zero, so without speech the next text begins at 86.
    const size_t textStart = 48 + 16 * lines.size();
    Bytes entries, texts;
    for (const Line& line : lines) {
        entries.U32(uint32_t(textStart + texts.Size()));
        entries.U32(uint32_t(line.text.size()));
        for (char letter : line.text) texts.U16(uint8_t(letter));
        texts.U16(0);
        entries.U32(line.speech.empty() ? 0 : uint32_t(textStart + texts.Size()));
        entries.U32(0);
        // Letters are two bytes wide, so a speech name of odd length is padded to keep the next
        // text at an even place.
        if (!line.speech.empty()) texts.Text(line.speech), texts.PadTo(2);
    }
    Bytes out;
    out.Zeros(36);
    out.U32(uint32_t(lines.size()));
    out.Zeros(8);
    out.Data(entries.Take());
    out.Data(texts.Take());
    return {out.Take()};
}

DiscData MakeKeyHeader(const DiscSource& source) {
    std::string text = "enum {\n";
    int number = 0;
    for (const Line& line : ReadTexts(source.File()))
        text += "    " + line.key + " = " + std::to_string(number++) + ",\n";
    text += "};\n";
    return {{text.begin(), text.end()}};
}
