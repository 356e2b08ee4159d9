/*
 * Reads lines of keys and texts and makes two things of them: a binary table of the texts, and an
 * enum that numbers their keys. Both go through ReadLines, so a key's number is the place of its
 * entry in the table as long as both get the same source. A bad line or a repeated key throws, and
 * nothing is made.
 */
#include "texts.h"

#include <algorithm>
#include <set>
#include <sstream>
#include <stdexcept>

#include "bytes.h"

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
    return std::all_of(text.begin(), text.end(), [](char letter) { return letter >= ' ' && letter <= '~'; });
}

// The game's reader knows a key by its first letter and its end by a blank.
static bool IsKey(const std::string& key) {
    return key.size() < 128 && key.starts_with('S') && key.find_first_of(" \t,{}") == std::string::npos;
}

static Line ReadLine(const std::string& line) {
    const size_t equals = line.find('=');
    if (equals == std::string::npos) throw std::runtime_error("no '=' in '" + line + "'");
    // Only the first '=' splits the line, so the text may have more of them.
    Line result{Trim(line.substr(0, equals)), "", Trim(line.substr(equals + 1))};
    // The bracket has to go before IsKey sees the key, which allows no blanks: S_HI [hi.wav]
    // leaves S_HI and the speech hi.wav.
    if (const size_t bracket = result.key.find('['); bracket != std::string::npos) {
        result.speech = Trim(result.key.substr(bracket + 1, result.key.find(']') - bracket - 1));
        result.key = Trim(result.key.substr(0, bracket));
    }
    if (!IsKey(result.key)) throw std::runtime_error("'" + result.key + "' is no key");
    if (!IsDrawable(result.text)) throw std::runtime_error("the fonts can't draw the text of " + result.key);
    return result;
}

static std::vector<Line> ReadLines(const DiscSource& source) {
    std::vector<Line> lines;
    std::set<std::string> keys;
    for (const std::filesystem::path& file : TextFiles(source.File())) {
        std::istringstream in(ReadText(file));
        for (std::string text; std::getline(in, text);) {
            text = Trim(text);
            if (text.empty() || text[0] == '#') continue;
            lines.push_back(ReadLine(text));
            // The set spans all files of the source, so a key can't come back in another file
            // either.
            if (!keys.insert(lines.back().key).second)
                throw std::runtime_error("there are two " + lines.back().key);
        }
    }
    return lines;
}

DiscData MakeStringTable(const DiscSource& source) {
    const std::vector<Line> lines = ReadLines(source);
    // Offsets count from the start of the table: 48 bytes of head, then 16 for each line. With two
    // lines the texts begin at 80; if the first is Hi, it takes 6 bytes with its closing zero, and
    // its speech stands at 86.
    const size_t textStart = 48 + 16 * lines.size();
    Bytes entries, texts;
    for (const Line& line : lines) {
        entries.U32(uint32_t(textStart + texts.Size()));
        entries.U32(uint32_t(line.text.size()));
        for (char letter : line.text) texts.U16(uint8_t(letter));
        texts.U16(0);
        entries.U32(line.speech.empty() ? 0 : uint32_t(textStart + texts.Size()));
        entries.U32(0);
        // The padding keeps the next text, which has 16-bit letters, at an even offset.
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
    for (const Line& line : ReadLines(source)) text += "    " + line.key + " = " + std::to_string(number++) + ",\n";
    text += "};\n";
    return {{text.begin(), text.end()}};
}
