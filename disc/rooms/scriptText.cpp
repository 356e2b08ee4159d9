/*
 * Cuts lines into words and gathers these into sections or kinds. SplitWords runs once, when a
 * WordReader is made; Next then hands the words out in order, and Body takes those between a pair
 * of braces, which cannot be nested. What the words mean is not looked at here.
 */
#include "rooms/scriptText.h"

#include <algorithm>

static std::vector<ScriptWord> SplitWords(const std::vector<RoomLine>& lines) {
    std::vector<ScriptWord> words;
    for (const RoomLine& line : lines) {
        const std::string& text = line.text;
        // Commas part words as blanks do, so "1,2,3" gives three. A # ends the line only where a
        // word would begin.
        for (size_t at = 0; (at = text.find_first_not_of(" ,\t", at)) != std::string::npos && text[at] != '#';) {
            const size_t start = at++;
            // The quotes stay on, since IsText tells a text by them. A text must end on its own
            // line.
            if (text[start] == '"') {
                at = text.find('"', at);
                if (at == std::string::npos) throw SourceError(line.place + ": a text lacks its second quote");
                // A brace needs no blanks around it: "{SPEED 2}" gives four words.
                ++at;
            } else if (text[start] != '{' && text[start] != '}') {
                const bool isPlace = text[start] == '@' || (!words.empty() && words.back().text == "at");
                const char* const ends = isPlace ? " \t{}\"" : " ,\t{}\"";  // "@a+1,0,0" is one word
                at = std::min(text.find_first_of(ends, at), text.size());
            }
            words.push_back({text.substr(start, at - start), line.place});
        }
    }
    return words;
}

namespace {

class WordReader {
  public:
    explicit WordReader(const std::vector<RoomLine>& lines) : m_words(SplitWords(lines)) {}

    bool AtEnd() const { return m_next == m_words.size(); }
    const ScriptWord& Next(const char* what) {
        // The message needs a last word, so AtEnd must be asked before the first Next, as both
        // callers do.
        if (AtEnd()) throw SourceError(m_words.back().place + ": " + what + " is missing behind this");
        return m_words[m_next++];
    }
    std::vector<ScriptWord> Body() {
        const ScriptWord& open = Next("a {");
        if (open.text != "{") throw SourceError(open.place + ": a { is missing before '" + open.text + "'");
        std::vector<ScriptWord> words;
        for (;;) {
            const ScriptWord& word = Next("a }");
            if (word.text == "}") return words;
            if (word.text == "{") throw SourceError(word.place + ": a } is missing before this {");
            words.push_back(word);
        }
    }

  private:
    std::vector<ScriptWord> m_words;
    size_t m_next = 0;
};

}  // namespace

std::vector<RawSection> ReadSections(const std::vector<RoomLine>& lines) {
    std::vector<RawSection> sections;
    WordReader words(lines);
    while (!words.AtEnd()) {
        const ScriptWord& keyword = words.Next("a section");
        const ScriptWord& name = words.Next("a name");
        if (!name.IsText()) throw SourceError(name.place + ": '" + keyword.text + "' needs a name in quotes");
        sections.push_back({keyword, name, words.Body()});
    }
    return sections;
}

void ReadKinds(const std::vector<RoomLine>& lines, BlockKinds& kinds) {
    WordReader words(lines);
    while (!words.AtEnd()) {
        std::string name = words.Next("a name").text;
        // Each of the three words in front of a name makes the kind dug, so none of them can
        // itself be a kind's name.
        const bool sunk = name == "sunk", closed = name == "closed", dug = sunk || closed || name == "dug";
        if (dug) name = words.Next("a name").text;
        // A kind read later replaces one of the same name, also one from an earlier call.
        kinds[name] = {sunk, dug, closed, words.Body()};
    }
}
