/*
 * Turns the raw words of one section into finished sections, and finished sections into script
 * text. SectionReader makes one pass for each tile that "at" names: it fills m_section with the
 * fields of the kinds, then with the section's own, and sorts them into the table's order. The
 * table's letters steer the reading: each letter takes one or more words, checks them and appends
 * them to the field added last. Places become numbers on the way, which needs the flags of the
 * kinds and the positions read so far, so the order of these steps matters.
 */
#include "rooms/script.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "models/placement.h"
#include "packing/sources.h"
#include "rooms/scriptTable.h"

// ---- Sections

const ScriptField* ScriptSection::Find(const std::string& field) const {
    // Of a field that repeats this gives the first. The pointer leads into fields and is lost when
    // that vector changes.
    const auto found = std::ranges::find(fields, field, &ScriptField::keyword);
    return found == fields.end() ? nullptr : &*found;
}

// A field that is there but has too few values throws, since at() checks the number; only a
// missing field gives "".
std::string ScriptSection::Value(const std::string& field, size_t number) const {
    const ScriptField* const found = Find(field);
    return found ? found->values.at(number) : "";
}

float ScriptSection::Number(const std::string& field, float usual, size_t number) const {
    const std::string value = Value(field, number);
    return value.empty() ? usual : ToNumber(value);
}

// The first value is the count, so points begin at 1. A point takes 4 values in WAYPOINTS and 5 in
// WAYPOINTS2, of which the first three are the tile: "2 1 0 3 0 5 0 3 0" gives 1, 0, 3 and 5, 0,
// 3. A field with a single tile and nothing behind it fits too, as only three values must be left.
std::vector<Tile> ScriptSection::Way() const {
    std::vector<Tile> way;
    for (const auto& [name, step] : {std::pair("WAYPOINTS", 4), {"WAYPOINTS2", 5}}) {
        const ScriptField* const field = Find(name);
        for (size_t i = 1; field && i + 2 < field->values.size(); i += size_t(step)) {
            const auto part = [&](size_t axis) { return ToWholeNumber(field->values[i + axis]); };
            way.push_back({part(0), part(1), part(2)});
        }
    }
    return way;
}

// Rounds up and never goes below one tile: 2.5 counts as 3, and 0.4 or a missing BLOCKSIZE as 1.
Tile ScriptSection::Size() const {
    const auto part = [&](size_t axis) { return std::max(1, int(std::ceil(Number("BLOCKSIZE", 1, axis)))); };
    return {part(0), part(1), part(2)};
}

// Gives a line such as BLOCK "lift 2" { SPEED 3 WAYPOINTS 1 4 0 7 0 }. The name was stored without
// quotes and gets them back here; values that are texts still have theirs.
std::string WriteScript(const std::vector<ScriptSection>& sections) {
    std::string script;
    for (const ScriptSection& section : sections) {
        script += section.keyword + " \"" + section.name + "\" {";
        for (const ScriptField& field : section.fields) {
            script += ' ' + field.keyword;
            for (const std::string& value : field.values) script += ' ' + value;
        }
        script += " }\n";
    }
    return script;
}

// ---- Reading

namespace {

// to_string writes six decimals, so 2.5 comes as 2.500000 and is cut to 2.5. For 10 the zeros go
// as far as the point, and then the point; the zero before it stays.
std::string ToText(float number) {
    std::string text = std::to_string(number);
    text.erase(text.find_last_not_of('0') + 1);
    if (text.back() == '.') text.pop_back();
    return text;
}

bool IsNumber(const std::string& word) {
    return word.find_first_not_of("0123456789.-") == std::string::npos &&
           word.find_first_of("0123456789") != std::string::npos;
}

class SectionReader {
  public:
    SectionReader(const RawSection& raw, const BlockKinds& kinds, const TileMap& tiles)
        : m_raw(raw), m_kinds(kinds), m_tiles(tiles), m_row(FindSection(raw.keyword.text)) {
        if (!m_row) throw std::runtime_error("there is no section '" + raw.keyword.text + "'");
    }

    std::vector<ScriptSection> Read() {
        std::vector<ScriptSection> sections;
        const auto at = std::ranges::find(m_raw.words, "at", &ScriptWord::text);
        // Only the letter counts here, so "at a+1,0,0" gives a; AddPoint deals with the step. An
        // "at" within a kind is not seen, so it does not multiply the section.
        if (at != m_raw.words.end() && at + 1 != m_raw.words.end()) m_letter = (at + 1)->text[0];
        const size_t count = m_letter ? m_tiles.Place(m_letter).size() : 1;
        for (m_number = 0; m_number < count; ++m_number) {
            std::string name = m_raw.name.Text();
            // The first section keeps the plain name; the others count from 2: "lift", "lift 2",
            // "lift 3".
            if (m_number) name += ' ' + std::to_string(m_number + 1);
            // Starts afresh for each tile, without fields and with all three flags off. The words
            // are read again each time, because their places depend on m_number.
            m_section = {m_raw.keyword.text, name, m_raw.keyword.place};
            ReadFields(m_raw.words);
            Sort();
            sections.push_back(m_section);
        }
        return sections;
    }

  private:
    // ---- Fields

    // Kinds come first: the section's own fields change them, and points must know whether it is sunk.
    void ReadFields(const std::vector<ScriptWord>& words) {
        for (size_t i = 0; i < words.size(); ++i)
            if (words[i].text == "like") ReadingPlace(words[i].place, [&] { ReadKind(words.at(i + 1).text); });
        // There is no step in the loop's head: whoever reads a word moves next past all that
        // belongs to it.
        for (size_t next = 0; next < words.size();) {
            const ScriptWord& word = words[next++];
            ReadingPlace(word.place, [&] {
                if (word.text == "like")
                    ++next;
                else if (word.text == "at")
                    AddPoint(words.at(next++));
                else
                    ReadField(word, words, next);
            });
        }
    }

    // A kind may itself be like others, since its words go through ReadFields too. The flags add
    // up: one sunk kind among several is enough.
    void ReadKind(const std::string& name) {
        const auto kind = m_kinds.find(name);
        if (kind == m_kinds.end()) throw std::runtime_error("there is no kind '" + name + "'");
        m_section.sunk |= kind->second.sunk;
        m_section.dug |= kind->second.dug;
        m_section.closed |= kind->second.closed;
        ReadFields(kind->second.words);
    }

    // Writes the field that "at" stands for. With a at 4, 1, 7, a BLOCK that is not sunk gets
    // WAYPOINTS 1 4 1 7 0: the count, the tile, and the number that its pattern wants behind each
    // tile. Sections with a single tile do without that last number.
    void AddPoint(const ScriptWord& word) {
        const bool inTiles = m_row->Find("WAYPOINTS");
        if (!inTiles && !m_row->Find("POSITION"))
            throw std::runtime_error("a " + m_section.keyword + " has no place");
        ScriptField field = {inTiles ? "WAYPOINTS" : "POSITION", {}, word.place};
        if (inTiles) field.values = {"1"};
        AddPlace('@' + word.text, inTiles ? 'W' : 'p', field.values);
        if (m_section.keyword == "BLOCK") field.values.push_back("0");
        m_section.fields.push_back(field);
    }

    void ReadField(const ScriptWord& word, const std::vector<ScriptWord>& words, size_t& next) {
        const FieldRow* const row = m_row->Find(word.text);
        if (!row) {
            // A surplus value ends up here as well, because the field before it has stopped
            // reading; so the message names that field too.
            const std::string last = m_section.fields.empty()
                                         ? ""
                                         : ", or '" + m_section.fields.back().keyword + "' has too many values";
            throw std::runtime_error("a " + m_section.keyword + " has no '" + word.text + "'" + last);
        }
        // The field must be in the list before its values are read, since ReadValue and Check work
        // on the last one.
        m_section.fields.push_back({word.text, {}, word.place});
        ReadValues(row->values, words, next);
    }

    // ---- Values

    void ReadValues(std::string_view letters, const std::vector<ScriptWord>& words, size_t& next) {
        // What an action takes stands behind the whole pattern, not behind the action. For
        // "T*OtSin" with STARTANIM, the words for O, t, S, i and n come first, then those for
        // "tini". An action given as a number, or one outside the table, takes one whole number.
        std::string after;
        for (size_t i = 0; i < letters.size(); ++i) {
            if (letters[i] == '#' || letters[i] == '1') {
                ReadPoints(letters.substr(i), words, next);
                break;
            }
            const std::string value = ReadValue(letters[i], words, next);
            if (letters[i] == '*') after = FindAction(value) ? FindAction(value)->values : "i";
        }
        if (!after.empty()) ReadValues(after, words, next);
    }

    // The count is kept as a value like the others. With "#Wn" and a count of 2 the letters W, n,
    // W, n are read; a count of 0 ends the field.
    void ReadPoints(std::string_view letters, const std::vector<ScriptWord>& words, size_t& next) {
        const int count = ToWholeNumber(ReadValue('i', words, next));
        if (letters[0] == '1' && count != 1) throw std::runtime_error("a " + m_section.keyword + " has one point");
        for (int i = 0; i < count; ++i)
            for (const char letter : letters.substr(1)) ReadValue(letter, words, next);
    }

    std::string ReadValue(char letter, const std::vector<ScriptWord>& words, size_t& next) {
        ScriptField& field = m_section.fields.back();
        const auto missing = [&] {
            return std::runtime_error("'" + field.keyword + "' needs more values" +
                                      (next < words.size() ? " before '" + words[next].text + "'" : ""));
        };
        // A word that names a field of this section cannot be a value, so a field that is too
        // short is noticed here and does not swallow the next one.
        if (next == words.size() || m_row->Find(words[next].text)) throw missing();
        const bool isPoint = std::string_view("Wwpl").find(letter) != std::string_view::npos;
        if (isPoint && words[next].text[0] == '@') {
            AddPlace(words[next++].text, letter, field.values);
            return "";
        }
        for (int i = 0; i < (isPoint ? 3 : 1); ++i) {
            if (next == words.size()) throw missing();
            const ScriptWord& word = words[next++];
            // Coordinates written as numbers are stored as they stand: they are neither lowered
            // for a sunk block nor turned into points of the room. Those of a W must be whole.
            Check(isPoint ? letter == 'W' ? 'i' : 'n' : letter, word);
            field.values.push_back(word.text);
        }
        return field.values.back();
    }

    void Check(char letter, const ScriptWord& word) const {
        const std::string& field = m_section.fields.back().keyword;
        const bool wantsText = std::string_view("tmsek").find(letter) != std::string_view::npos;
        if (wantsText != word.IsText())
            throw std::runtime_error("'" + field + "' needs " + (wantsText ? "a text in quotes" : "a number") +
                                     ", not " + word.text);
        if (wantsText) {
            // Only the noted name gets the folder in front; the value in the script stays as it
            // was written.
            if (letter == 's') NoteName({(field == "BLOCKSOUND" ? "explore\\" : "") + word.Text(), word.place});
            if (letter == 'e' || letter == 'k') NoteName({word.Text(), word.place});
        } else if (const WordGroup* group = FindGroup(letter)) {
            CheckWord(*group, word.text);
        } else if (letter == 'n') {
            if (!IsNumber(word.text)) throw std::runtime_error("'" + word.text + "' is no number");
        } else if (std::ranges::none_of(g_exploreEnumerations, [&](auto& def) { return word.text == def.name; })) {
            const int number = ToWholeNumber(word.text);
            if (letter == 'b' && number != 0 && number != 1) throw std::runtime_error("'" + field + "' is 0 or 1");
        }
    }

    static void CheckWord(const WordGroup& group, const std::string& text) {
        std::string names;
        for (const _QGM_EnumDef& word : group.Words()) {
            if (text == word.name || text == std::to_string(word.value)) return;
            names += std::string(names.empty() ? "" : ", ") + word.name;
        }
        // Every group takes 0 and NONE, whether or not they are among its words.
        if (text != "0" && text != "NONE") throw std::runtime_error("'" + text + "' is none of " + names);
    }

    // ---- Places

    void AddPlace(const std::string& text, char letter, std::vector<std::string>& values) const {
        const PlaceName name(text);
        const std::vector<Tile>& tiles = m_tiles.Place(name.letter);
        const bool isOne = tiles.size() == 1;
        // A letter with one tile serves all the sections. One with several must have as many as
        // the letter of "at", and they are paired by number: the second section takes the second
        // tile of each.
        if (!isOne && (!m_letter || tiles.size() != m_tiles.Place(m_letter).size()))
            throw std::runtime_error(std::string("the map has several tiles '") + name.letter + "', so '" + text +
                                     "' could be any");
        const Tile& tile = tiles[isOne ? 0 : m_number];
        Vector at =
            Vector{float(tile.x), float(tile.y), float(tile.z)} + Vector{name.step[0], name.step[1], name.step[2]};
        // Only W is lowered, after the step: a sunk block at height 1 goes to 0.
        if (letter == 'W' && m_section.sunk) --at.y;
        if (letter == 'p' || letter == 'l') at = InRoom(at);
        // A point to look at is stored as seen from its position: from 10, 5, 10 the point 10, 2,
        // 14 becomes 0, -3, 4. Both must be in the room's units by then.
        if (letter == 'l') at = at - LastPoint();
        for (const float part : {at.x, at.y, at.z}) {
            if (letter == 'W' && part != std::floor(part))
                throw std::runtime_error("'" + text + "' is no whole tile");
            values.push_back(ToText(part));
        }
    }

    // The middle of the player who stands in the tile; for effects the floor.
    Vector InRoom(const Vector& tile) const {
        constexpr float kPlayersMiddle = 0.7f;
        const float up = m_section.keyword == "EFFECT" ? 0 : kPlayersMiddle;
        // Tile 2, 0, 3 gives 2.5, 0.7, 3.5 times kTileSize, and for an EFFECT 2.5, 0, 3.5.
        return (tile + Vector{0.5f, up, 0.5f}) * kTileSize;
    }

    // Searches backwards from the field being read, so FINALLOOKAT finds FINALPOSITION before
    // POSITION. This goes by the order in the script, as Sort comes later.
    Vector LastPoint() const {
        for (size_t i = m_section.fields.size(); i-- > 0;) {
            const ScriptField& field = m_section.fields[i];
            if (!field.keyword.ends_with("POSITION")) continue;
            return {ToNumber(field.values[0]), ToNumber(field.values[1]), ToNumber(field.values[2])};
        }
        throw std::runtime_error("a position must stand before the point that is looked at from there");
    }

    // In the table's order. Of a field that was given twice the last one counts, as in the game.
    void Sort() {
        std::vector<ScriptField> sorted;
        for (const FieldRow& row : m_row->fields) {
            for (const ScriptField& field : m_section.fields) {
                if (field.keyword != row.keyword) continue;
                if (!row.repeats && !sorted.empty() && sorted.back().keyword == row.keyword) sorted.pop_back();
                sorted.push_back(field);
            }
        }
        m_section.fields = sorted;
    }

    // The reader only refers to these three, so they must outlive it; the sections it returns are
    // copies.
    const RawSection& m_raw;
    const BlockKinds& m_kinds;
    const TileMap& m_tiles;
    const SectionRow* m_row;
    char m_letter = 0;    // of "at"
    size_t m_number = 0;  // of its tiles
    ScriptSection m_section;
};

}  // namespace

std::vector<ScriptSection> ReadSection(const RawSection& section, const BlockKinds& kinds, const TileMap& tiles) {
    return SectionReader(section, kinds, tiles).Read();
}
