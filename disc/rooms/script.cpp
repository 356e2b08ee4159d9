#include "rooms/script.h"

#include <algorithm>
#include <stdexcept>

// ---- Words

static std::vector<ScriptWord> SplitWords(const std::vector<RoomLine>& lines) {
    std::vector<ScriptWord> words;
    for (const RoomLine& line : lines) {
        const std::string& text = line.text;
        for (size_t at = 0; (at = text.find_first_not_of(" ,\t", at)) != std::string::npos && text[at] != '#';) {
            const size_t start = at++;
            if (text[start] == '"') {
                at = text.find('"', at);
                if (at == std::string::npos) throw SourceError(line.place + ": a text doesn't end");
                ++at;
            } else if (text[start] != '{' && text[start] != '}') {
                at = std::min(text.find_first_of(text[start] == '@' ? " \t{}\"" : " ,\t{}\"", at), text.size());
            }
            words.push_back({text.substr(start, at - start), line.place});
        }
    }
    return words;
}

class WordReader {
  public:
    explicit WordReader(const std::vector<RoomLine>& lines) : m_words(SplitWords(lines)) {}

    bool AtEnd() const { return m_next == m_words.size(); }
    const ScriptWord& Next(const char* what) {
        if (AtEnd()) throw SourceError(m_words.back().place + ": " + what + " is missing");
        return m_words[m_next++];
    }
    std::vector<ScriptWord> Fields() {
        const ScriptWord& open = Next("a {");
        if (open.text != "{") throw SourceError(open.place + ": a { is missing before '" + open.text + "'");
        std::vector<ScriptWord> fields;
        for (;;) {
            const ScriptWord& word = Next("a }");
            if (word.text == "}") return fields;
            if (word.text == "{") throw SourceError(word.place + ": a } is missing before this {");
            fields.push_back(word);
        }
    }

  private:
    std::vector<ScriptWord> m_words;
    size_t m_next = 0;
};

void AddKinds(const std::vector<RoomLine>& lines, BlockKinds& kinds) {
    WordReader words(lines);
    while (!words.AtEnd()) {
        std::string name = words.Next("a name").text;
        const bool sunk = name == "sunk";
        if (sunk) name = words.Next("a name").text;
        kinds[name] = {sunk, words.Fields()};
    }
}

std::vector<ScriptSection> ReadScript(const std::vector<RoomLine>& lines) {
    std::vector<ScriptSection> sections;
    WordReader words(lines);
    while (!words.AtEnd()) {
        const ScriptWord& keyword = words.Next("a section");
        const ScriptWord& name = words.Next("a name");
        if (!name.IsText()) throw SourceError(name.place + ": " + keyword.text + " needs a name in quotes");
        sections.push_back({keyword.text, name.text, keyword.place, words.Fields()});
    }
    return sections;
}

// ---- Places

namespace {

std::string Number(float number) {
    std::string text = std::to_string(number);
    text.erase(text.find_last_not_of('0') + 1);
    if (text.back() == '.') text.pop_back();
    return text;
}

class Resolver {
  public:
    Resolver(const BlockKinds& kinds, TileMap& tiles) : m_kinds(kinds), m_tiles(tiles) {}

    std::vector<ScriptSection> Resolve(const ScriptSection& section) {
        const auto at = std::ranges::find(section.fields, "at", &ScriptWord::text);
        std::vector<ScriptSection> made;
        const size_t count = at == section.fields.end() ? 1 : Find(*(at + 1)).size();
        for (m_number = 0; m_number < count; ++m_number) {
            m_section = {section.keyword, section.name, section.place, {}};
            if (m_number) m_section.name.insert(m_section.name.size() - 1, ' ' + std::to_string(m_number + 1));
            m_sunk = false;
            AddFields(section.fields);
            made.push_back(m_section);
        }
        return made;
    }

  private:
    void AddFields(const std::vector<ScriptWord>& fields) {
        for (size_t i = 0; i < fields.size(); ++i) {
            const ScriptWord& word = fields[i];
            ReadingPlace(word.place, [&] {
                if (word.text == "like") {
                    AddKind(fields.at(++i).text);
                } else if (word.text == "at") {
                    AddPoint(fields.at(++i));
                } else if (word.text[0] == '@') {
                    AddTile(FindTile(word, m_section.fields.empty() ? 0 : 1), word, m_inWorld);
                } else {
                    if (std::isupper(word.text[0]))
                        m_inWorld = word.text == "POSITION" || word.text == "FINALPOSITION";
                    m_section.fields.push_back(word);
                }
            });
        }
    }

    void AddKind(const std::string& name) {
        const auto kind = m_kinds.find(name);
        if (kind == m_kinds.end()) throw std::runtime_error("there is no kind '" + name + "'");
        m_sunk |= kind->second.sunk;
        AddFields(kind->second.fields);
    }

    void AddPoint(const ScriptWord& word) {
        const Tile tile = Find(word).at(m_number);
        for (const char* text : {"WAYPOINTS", "1"}) m_section.fields.push_back({text, word.place});
        AddTile(tile, word, false);
        if (m_section.keyword == "BLOCK") m_section.fields.push_back({"0", word.place});
    }

    void AddTile(Tile tile, const ScriptWord& word, bool inWorld) {
        if (m_sunk) {
            --tile.y;
            m_tiles.Clear(tile);
        }
        for (const int part : {tile.x, tile.y, tile.z})
            m_section.fields.push_back(
                {inWorld ? Number((float(part) + 0.5f) * kTileSize) : std::to_string(part), word.place});
    }

    const std::vector<Tile>& Find(const ScriptWord& word) const {
        const auto place = m_tiles.Places().find(word.text[0]);
        if (word.text.size() != 1 || place == m_tiles.Places().end())
            throw SourceError(word.place + ": the map has no place '" + word.text + "'");
        return place->second;
    }

    // "@a" or "@a+1,0,-2"
    Tile FindTile(const ScriptWord& word, int) const {
        const std::vector<Tile>& tiles = Find({word.text.substr(1, 1), word.place});
        Tile tile = tiles.size() > m_number ? tiles[m_number] : tiles[0];
        if (word.text.size() > 2) {
            const std::vector<float> step = ReadNumbers(word.text.substr(word.text[2] == '+' ? 3 : 2));
            tile = {tile.x + int(step.at(0)), tile.y + int(step.at(1)), tile.z + int(step.at(2))};
        }
        return tile;
    }

    const BlockKinds& m_kinds;
    TileMap& m_tiles;
    ScriptSection m_section;
    size_t m_number = 0;  // of the place's tiles
    bool m_sunk = false, m_inWorld = false;
};

}  // namespace

std::vector<ScriptSection> Resolve(const std::vector<ScriptSection>& sections, const BlockKinds& kinds,
                                   TileMap& tiles) {
    std::vector<ScriptSection> made;
    Resolver resolver(kinds, tiles);
    for (const ScriptSection& section : sections)
        for (const ScriptSection& one : resolver.Resolve(section)) made.push_back(one);
    return made;
}

std::string WriteScript(const std::vector<ScriptSection>& sections) {
    std::string script;
    for (const ScriptSection& section : sections) {
        script += section.keyword + ' ' + section.name + " {";
        for (const ScriptWord& word : section.fields) script += ' ' + word.text;
        script += " }\n";
    }
    return script;
}
