/*
 * Turns lines of text into the grid of a room: which tiles are drawn and which are solid. Kinds
 * have to be added before the maps that use them, since a letter without a kind is taken for a
 * place. AddMap hands its rows to AddRow and their letters to AddColumn, which writes m_drawn and
 * m_solid together. The first map digs the room out of solid ground and then finds ground for its
 * places; later maps are laid over it. m_drawn points into m_letters, whose entries stay where
 * they are when letters are added.
 */
#include "rooms/tiles.h"

#include <algorithm>
#include <stdexcept>
#include <tuple>

#include "rooms/scriptTable.h"

constexpr char kNothing = '-';

static bool IsInRoom(int x, int z) { return x >= 0 && x < kRoomTiles && z >= 0 && z < kRoomTiles; }

// A plus is cut off before the numbers are read, while a minus stays as the sign of the first:
// "@a-1,0,2" is read as "-1,0,2". Any other third character leads to a lone 0 being read, and so
// to the error about three numbers. Plain "@a" keeps its step of zeros.
PlaceName::PlaceName(const std::string& text) {
    if (text.size() < 2 || text[0] != '@')
        throw std::runtime_error("'" + text + "' is no place: they look like @a");
    letter = text[1];
    if (text.size() == 2) return;
    const bool hasSign = text[2] == '+' || text[2] == '-';
    const std::vector<float> numbers = ReadNumbers(hasSign ? text.substr(text[2] == '+' ? 3 : 2) : "0");
    if (numbers.size() != step.size())
        throw std::runtime_error("'" + text + "' needs three numbers, as in @a+1,0,-2");
    std::ranges::copy(numbers, step.begin());
}

TileMap::TileMap() {
    // Solid is the state of whatever no map has touched, so the room is closed all around the
    // first map without walls being written.
    for (auto& slice : m_solid)
        for (auto& column : slice) std::ranges::fill(column, true);
}

// ---- Kinds

static void CheckFloor(const std::string& floor) {
    // The words carry the prefix FLOOR_, so "concrete" is looked up as FLOOR_CONCRETE. The prefix
    // has six characters, which the list in the error leaves out.
    std::string name = "FLOOR_" + floor, names;
    std::ranges::transform(name, name.begin(), [](char letter) { return char(std::toupper(letter)); });
    for (const _QGM_EnumDef& word : FindGroup('F')->Words()) {
        if (name == word.name) return;
        names += std::string(names.empty() ? "" : ", ") + (word.name + 6);
    }
    throw std::runtime_error("'" + floor + "' is no floor: they are " + names);
}

// Changes what the line names and leaves the rest, so that a room's letter can start from a kit's
// kind. firstWord skips the name, or the letter and the name.
static void ReadOptions(TileKind& kind, const TextLine& line, size_t firstWord) {
    if (const std::string* up = line.Find("up")) kind.up = ToWholeNumber(*up);
    if (const std::string* size = line.Find("size")) kind.size = ToNumber(*size);
    for (const auto& [name, value] : {std::pair("top", &kind.top),
                                      {"side", &kind.side},
                                      {"edge", &kind.edge},
                                      {"floor", &kind.floor},
                                      {"copy", &kind.copy}})
        if (const std::string* text = line.Find(name)) *value = *text;
    for (size_t i = firstWord; i < line.words.size(); ++i) {
        const std::string& word = line.words[i];
        // The last of several words wins: "open" undoes a "closed" that came with the kit's kind.
        if (word != "closed" && word != "open" && word != "water" && word != "posts")
            throw std::runtime_error("'" + word + "' means nothing to a tile");
        if (word == "water")
            kind.water = true;
        else if (word == "posts")
            kind.posts = true;
        else
            kind.closed = word == "closed";
    }
    if (kind.side.empty()) kind.side = kind.top;
    CheckFloor(kind.floor);
}

// The length of the first word decides: a longer one names a kind, a single character is a letter
// of the map that refers to a kind already known.
void TileMap::AddKind(const TextLine& line) {
    const std::string& first = line.words.at(0);
    if (first.size() > 1) {
        TileKind kind;
        kind.name = first;
        ReadOptions(kind, line, 1);
        if (kind.top.empty()) throw std::runtime_error("the tile '" + first + "' needs a picture, top=FILE");
        m_kinds[first] = kind;
        return;
    }
    if (first[0] == kNothing) throw std::runtime_error("a - stands for nothing, so it can't be a tile");
    const auto known = m_kinds.find(line.words.at(1));
    if (known == m_kinds.end()) throw std::runtime_error("there is no tile '" + line.words[1] + "'");
    // A copy, so the letter's options don't reach the kind itself or other letters made from it.
    TileKind kind = known->second;
    ReadOptions(kind, line, 2);
    m_letters[first[0]] = kind;
}

const TileKind* TileMap::Outside() const {
    const auto kind = m_kinds.find("outside");
    return kind == m_kinds.end() ? nullptr : &kind->second;
}

// ---- Maps

void TileMap::AddMap(const RoomSection& section, Mistakes& mistakes) {
    const bool first = !m_hasGround;
    // A later map without y lies at the height of the first one, because m_ground holds that by
    // then.
    int x = 0, y = m_ground, z = 0;
    ReadingLine(section.head, [&] {
        for (const auto& [name, value] : {std::pair("x", &x), {"y", &y}, {"z", &z}})
            if (const std::string* text = section.head.Find(name)) *value = ToWholeNumber(*text);
    });
    if (first) m_ground = y;
    m_hasGround = true;
    // The first line of text is the northernmost: three lines from z=0 get z=2, 1 and 0.
    const int north = z + int(section.lines.size()) - 1;
    int east = x;
    for (const RoomLine& line : section.lines) east = std::max(east, x + int(line.text.size()) - 1);
    if (!IsInRoom(x, z) || !IsInRoom(east, north))
        throw std::runtime_error("the map reaches out of the room's 32 x 32 tiles");
    for (size_t i = 0; i < section.lines.size(); ++i)
        mistakes.Try(section.lines[i].place, [&] { AddRow(section.lines[i], x, y, north - int(i), first); });
    if (first) PutPlacesOnGround(mistakes, section.head.place);
}

// Letters of tiles become places too, on top of the tile: with y=1 and up=2 that is y=3. Other
// letters stay at y, until PutPlacesOnGround moves those of the first map.
void TileMap::AddRow(const RoomLine& line, int x, int y, int z, bool first) {
    if (first) m_rowPlaces[z] = line.place;
    for (size_t i = 0; i < line.text.size(); ++i) {
        const char letter = line.text[i];
        if (letter == kNothing) continue;
        const int column = x + int(i);
        const auto kind = m_letters.find(letter);
        if (kind != m_letters.end()) AddColumn(kind->second, column, y, z, first);
        m_places[letter].push_back({column, y + (kind == m_letters.end() ? 0 : kind->second.up), z});
    }
}

// For the first map with y=1 and up=2, top is 3: heights -1 to 2 are drawn, and 0 to 2 are solid.
// As top is at least 0, height -1 is drawn in every column of that map, which IsInMap relies on. A
// later map begins just below its y, or at its own top tile if that is lower.
void TileMap::AddColumn(const TileKind& kind, int x, int y, int z, bool first) {
    const int top = y + kind.up;  // behind its highest tile
    if (top < 0 || top > kRoomTiles) throw std::runtime_error("'" + kind.name + "' reaches out of the room");
    if (first) {
        // The bounds begin inside out, 32 and 0, so that the first column replaces them. East and
        // north are one behind the last tile.
        m_bounds = {std::min(m_bounds[0], x), std::min(m_bounds[1], z), std::max(m_bounds[2], x + 1),
                    std::max(m_bounds[3], z + 1)};
        for (int i = 0; i < kRoomTiles; ++i) m_solid[x][i][z] = false;
    }
    for (int i = first ? -1 : std::min(y - 1, top - 1); i < top; ++i) {
        m_drawn[x][i + 1][z] = &kind;
        if (i >= 0) m_solid[x][i][z] = true;
    }
    // Solid up to the ceiling, but not drawn, so a closed tile stops the player without hiding
    // him.
    if (kind.closed)
        for (int i = std::max(top, 0); i < kRoomTiles; ++i) m_solid[x][i][z] = true;
}

// A place has the lowest ground beside it, and lends it to places beside itself. Water is the last choice: what
// stands at its edge isn't in it.
void TileMap::PutPlacesOnGround(Mistakes& mistakes, const std::string& map) {
    // Pointers into the lists of m_places, which mustn't grow while these are in use.
    std::vector<std::pair<char, Tile*>> open;
    for (auto& [letter, tiles] : m_places)
        if (!m_letters.contains(letter))
            for (Tile& tile : tiles) open.push_back({letter, &tile});
    // Compared from left to right, false before true: dry ground three tiles high comes before
    // water at -1.
    const auto rank = [](const TileKind& kind) { return std::tuple(kind.water, kind.up, kind.posts); };
    // Each round settles the one place with the best neighbour of them all, and its column can
    // then lend ground to the next. Taking places in their order instead could let high ground
    // spread into a patch that low ground also touches.
    while (!open.empty()) {
        const TileKind* lowest = nullptr;
        size_t next = 0;
        for (size_t i = 0; i < open.size(); ++i) {
            const Tile& tile = *open[i].second;
            for (const auto& [x, z] : {std::pair(-1, 0), {1, 0}, {0, -1}, {0, 1}}) {
                // Null beside the map, and for places that have no ground yet.
                const TileKind* const beside = At({tile.x + x, -1, tile.z + z});
                if (beside && !beside->closed && (!lowest || rank(*beside) < rank(*lowest)))
                    lowest = beside, next = i;
            }
        }
        if (!lowest) {
            for (const auto& [letter, tile] : open)
                mistakes.Add(map, std::string("'") + letter + "' is no tile, and has no ground beside it");
            return;
        }
        Tile& tile = *open[next].second;
        AddColumn(*lowest, tile.x, m_ground, tile.z, true);
        tile.y = m_ground + lowest->up;
        open.erase(open.begin() + std::ptrdiff_t(next));
    }
}

// ---- Tiles

const std::vector<Tile>& TileMap::Place(char letter) const {
    const auto place = m_places.find(letter);
    if (place == m_places.end()) throw std::runtime_error(std::string("the map has no place '") + letter + "'");
    return place->second;
}

const TileKind* TileMap::At(const Tile& tile) const {
    if (!IsInRoom(tile.x, tile.z) || tile.y < -1 || tile.y >= kRoomTiles) return nullptr;
    return m_drawn[tile.x][tile.y + 1][tile.z];
}

bool TileMap::IsSolid(const Tile& tile) const {
    return !IsInRoom(tile.x, tile.z) || tile.y < 0 || tile.y >= kRoomTiles || m_solid[tile.x][tile.y][tile.z];
}

bool TileMap::IsInMap(int x, int z) const { return At({x, -1, z}); }

// Height -1 can't be cleared, so a column with a hole in it still belongs to the map.
void TileMap::Clear(const Tile& tile) {
    if (!IsInRoom(tile.x, tile.z) || tile.y < 0 || tile.y >= kRoomTiles) return;
    m_solid[tile.x][tile.y][tile.z] = false;
    m_drawn[tile.x][tile.y + 1][tile.z] = nullptr;
}

void TileMap::Close(const Tile& tile) {
    if (IsInRoom(tile.x, tile.z) && tile.y >= 0 && tile.y < kRoomTiles) m_solid[tile.x][tile.y][tile.z] = true;
}

// Looks at points about 10 units apart, some 25 to a tile, so a corner cut by less may be missed.
// The end itself isn't looked at, and a way shorter than 10 has no points and finds nothing.
std::optional<Tile> TileMap::FindObstacle(const Vector& from, const Vector& to) const {
    constexpr float kStep = 10;
    const Vector way = to - from;
    const int steps = int(bLength(way) / kStep);
    for (int i = 0; i < steps; ++i) {
        const Vector point = (from + way * (float(i) / float(steps))) / kTileSize;
        // Rounding down matters below zero: a cast alone would put -0.5 into tile 0.
        const Tile tile = {int(std::floor(point.x)), int(std::floor(point.y)), int(std::floor(point.z))};
        if (At(tile)) return tile;
    }
    return std::nullopt;
}
