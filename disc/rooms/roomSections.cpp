#include "rooms/roomSections.h"

#include <algorithm>

#include "rooms/room.h"
#include "rooms/scriptTable.h"

namespace {

ScriptSection Make(const char* keyword, const std::string& name,
                   const std::vector<std::vector<std::string>>& fields) {
    ScriptSection section = {keyword, name, ""};
    for (const std::vector<std::string>& words : fields)
        section.fields.push_back({words[0], {words.begin() + 1, words.end()}, ""});
    return section;
}

// ---- Floors: few large areas, since each of them is near many blocks. Closed tiles belong to any.

class FloorMaker {
  public:
    explicit FloorMaker(const TileMap& tiles) : m_tiles(tiles) {}

    std::vector<ScriptSection> Make() {
        std::vector<ScriptSection> floors;
        for (int z = 0; z < kRoomTiles; ++z) {
            for (int x = 0; x < kRoomTiles; ++x) {
                const std::string floor = FloorAt(x, z);
                if (!floor.empty() && !m_done[x][z]) floors.push_back(Spread(x, z, floor));
            }
        }
        return floors;
    }

  private:
    std::string FloorAt(int x, int z) const {
        const TileKind* const kind = m_tiles.At({x, -1, z});
        return kind && !kind->closed ? kind->floor : "";
    }

    bool Fits(int x, int z, const std::string& floor) const {
        if (!m_tiles.IsInMap(x, z)) return false;
        const std::string here = FloorAt(x, z);
        return here.empty() || (here == floor && !m_done[x][z]);
    }

    ScriptSection Spread(int x, int z, const std::string& floor) {
        int width = 1, depth = 1;
        while (Fits(x + width, z, floor)) ++width;
        const auto rowFits = [&] {
            for (int i = 0; i < width; ++i)
                if (!Fits(x + i, z + depth, floor)) return false;
            return true;
        };
        while (rowFits()) ++depth;
        for (int i = 0; i < width; ++i)
            for (int j = 0; j < depth; ++j) m_done[x + i][z + j] = true;
        std::string material = "FLOOR_" + floor;
        std::ranges::transform(material, material.begin(), [](char letter) { return char(std::toupper(letter)); });
        const auto middle = [](int tile) { return std::to_string(tile * kTileSize + kTileSize / 2); };
        return ::Make("FLOOR", floor + ' ' + std::to_string(++m_count),
                      {{"BLOCKSIZE", std::to_string(width), std::to_string(kRoomTiles), std::to_string(depth)},
                       {"POSITION", middle(x), std::to_string(kRoomTiles * kTileSize / 2), middle(z)},
                       {"FLOORMATERIAL", material}});
    }

    const TileMap& m_tiles;
    bool m_done[kRoomTiles][kRoomTiles] = {};
    int m_count = 0;
};

// ---- Camera and light

// A room has one of each, and its own fields go before the kit's.
void JoinTwins(std::vector<ScriptSection>& script) {
    for (const char* keyword : {"EXPLORECAMERA", "SUN", "SHADOWPROJECTOR"}) {
        const auto first = std::ranges::find(script, keyword, &ScriptSection::keyword);
        if (first == script.end()) continue;
        for (auto next = first + 1; next != script.end();) {
            if (next->keyword != keyword) {
                ++next;
                continue;
            }
            for (const ScriptField& field : next->fields) {
                std::erase_if(first->fields,
                              [&](const ScriptField& other) { return other.keyword == field.keyword; });
                first->fields.push_back(field);
            }
            next = script.erase(next);
        }
    }
}

// The camera doesn't follow the player quite to the map's edges.
void AddCameraLimits(const TileMap& tiles, std::vector<ScriptSection>& script) {
    constexpr int kFromSides = 3, kFromNorth = 3, kFromSouth = 2;
    const auto camera = std::ranges::find(script, "EXPLORECAMERA", &ScriptSection::keyword);
    if (camera == script.end()) return;
    const auto [west, south, east, north] = tiles.Bounds();
    const auto add = [&](const char* field, int limit) {
        if (!camera->Find(field)) camera->fields.push_back({field, {std::to_string(limit)}, ""});
    };
    const int sides = std::min(kFromSides, (east - west) / 2), ends = std::min(kFromNorth, (north - south) / 2);
    for (const std::string view : {"CAM_", "CAM_OVER"}) {
        add((view + "WEST").c_str(), west + sides);
        add((view + "EAST").c_str(), east - sides);
        add((view + "SOUTH").c_str(), south + std::min(kFromSouth, ends));
        add((view + "NORTH").c_str(), north - ends);
    }
}

}  // namespace

void AddOwnSections(const TileMap& tiles, std::vector<ScriptSection>& script) {
    const auto quoted = [](const char* file) { return '"' + std::string(file) + '"'; };
    const std::vector<std::string> corner = {"WAYPOINTS", "1", "0", "0", "0"};
    script.push_back(Make("ACTOR", "room", {{"MESH", quoted(kGroundFile)}, corner}));
    script.push_back(Make("ACTOR", "shadow floor", {{"SHADOWMESH", "1"}, {"MESH", quoted(kShadowFile)}, corner}));
    for (const ScriptSection& floor : FloorMaker(tiles).Make()) script.push_back(floor);
    JoinTwins(script);
    AddCameraLimits(tiles, script);
}

std::vector<ScriptSection> Replace(std::vector<ScriptSection> script, const std::vector<ScriptSection>& changes) {
    std::erase_if(script, [&](const ScriptSection& section) {
        return std::ranges::any_of(changes, [&](const ScriptSection& change) {
            return change.name == section.name && change.keyword == section.keyword;
        });
    });
    std::ranges::remove_copy_if(changes, std::back_inserter(script),
                                [](const ScriptSection& change) { return change.fields.empty(); });
    return script;
}

std::vector<ScriptSection> InOrder(std::vector<ScriptSection> script) {
    std::ranges::stable_sort(script, {}, [](const ScriptSection& section) {
        return FindSection(section.keyword) - FindSection("PLAYER");
    });
    return script;
}
