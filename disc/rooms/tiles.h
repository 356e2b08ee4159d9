// The tiles that a room's ground and walls are made of, and where they lie: kits/shared.txt explains how they are
// written. Tiles are counted from the room's corner: x to the east, y up, z to the north.
#pragma once

#include <array>
#include <map>
#include <optional>

#include "models/placement.h"
#include "rooms/mistakes.h"
#include "rooms/roomText.h"

constexpr int kRoomTiles = 32;  // along each axis
constexpr int kTileSize = 250;
constexpr float kPostWidth = 0.07f;  // tiles

struct Tile {
    int x = 0, y = 0, z = 0;

    auto operator<=>(const Tile&) const = default;
};

// "@a" or "@a+1,0,-2"
struct PlaceName {
    char letter = 0;
    std::array<float, 3> step = {};  // in tiles

    explicit PlaceName(const std::string& text);
};

struct TileKind {
    std::string name = "";
    int up = 0;           // from the ground to its top
    bool closed = false;  // nobody gets onto it
    bool water = false;
    bool posts = false;  // the player walks between them, and what he pushes doesn't fit
    std::string top = "", side = "";
    float size = 2 * kTileSize;  // of the pictures
    std::string edge = "";       // the colour of its rim
    std::string floor = "concrete";
    std::string copy = "";  // a part of the scenery that stands on it
};

class TileMap {
  public:
    TileMap();

    // A line of a section "tiles": of a kit, NAME OPTIONS; of a room, LETTER NAME OPTIONS.
    void AddKind(const TextLine& line);
    void AddMap(const RoomSection& section, Mistakes& mistakes);

    // What is seen in a tile; null for air. y may be -1: the ground below the lowest tiles.
    const TileKind* At(const Tile& tile) const;
    bool IsSolid(const Tile& tile) const;
    void Clear(const Tile& tile);  // for what is sunk into the ground
    void Close(const Tile& tile);  // nobody gets in; it can't be seen
    bool IsInMap(int x, int z) const;
    std::optional<Tile> FindObstacle(const Vector& from, const Vector& to) const;  // the first tile on the way
    int Ground() const { return m_ground; }
    const std::string& RowPlace(int z) const { return m_rowPlaces[z]; }  // in its file
    const TileKind* Outside() const;  // what lies around the map, if the kit has such a tile

    // By letter, in the order of the map's rows. Tiles have theirs too: there it is the place on top.
    const std::vector<Tile>& Place(char letter) const;
    std::array<int, 4> Bounds() const { return m_bounds; }  // west, south, and behind the last ones east and north

  private:
    void AddRow(const RoomLine& line, int x, int y, int z, bool first);
    void AddColumn(const TileKind& kind, int x, int y, int z, bool first);
    void PutPlacesOnGround(Mistakes& mistakes, const std::string& map);

    std::map<std::string, TileKind> m_kinds;
    std::map<char, TileKind> m_letters;
    std::map<char, std::vector<Tile>> m_places;
    std::string m_rowPlaces[kRoomTiles];
    int m_ground = 1;  // the lowest tile above it
    bool m_hasGround = false;
    std::array<int, 4> m_bounds = {kRoomTiles, kRoomTiles, 0, 0};
    const TileKind* m_drawn[kRoomTiles][kRoomTiles + 1][kRoomTiles] = {};
    bool m_solid[kRoomTiles][kRoomTiles][kRoomTiles] = {};
};
