/*
 * Adds the script sections that follow from a room's tiles, and lays changes over a script.
 * AddOwnSections does the first: it appends actors for the meshes, then floors, water and posts,
 * joins sections that may exist only once, and sets the camera's limits on the one that is left.
 * Floors and water both come from AreaFinder, which covers like tiles with rectangles. Replace and
 * InOrder work on whole scripts and need no tiles.
 */
#include "rooms/roomSections.h"

#include <algorithm>
#include <functional>

#include "rooms/room.h"
#include "rooms/scriptTable.h"

namespace {

ScriptSection Make(const char* keyword, const std::string& name,
                   const std::vector<std::vector<std::string>>& fields) {
    // The first word of each list is the field's keyword and the rest its values, so no list may
    // be empty. Places stay empty, as no line of a file stands behind them.
    ScriptSection section = {keyword, name, ""};
    for (const std::vector<std::string>& words : fields)
        section.fields.push_back({words[0], {words.begin() + 1, words.end()}, ""});
    return section;
}

// ---- Floors and water: few large areas, since each of them is near many blocks

struct Area {
    std::string what;
    // In tiles, from the corner with the smallest x and z.
    int x, z, width, depth;
};

// Goes over the tiles row by row and lets each one that isn't covered yet grow into a rectangle,
// first along x, then along z. Rows AAB and AAA give A with 2 x 2 tiles, B with one, and another A
// with the last one. m_done stays set, so a finder can be used once.
class AreaFinder {
  public:
    // What lies on a tile: "" is nothing, and kAny belongs to its neighbours.
    using Look = std::function<std::string(int x, int z)>;
    static constexpr char kAny[] = "any";

    explicit AreaFinder(const Look& look) : m_look(look) {}

    std::vector<Area> Find() {
        std::vector<Area> areas;
        for (int z = 0; z < kRoomTiles; ++z) {
            for (int x = 0; x < kRoomTiles; ++x) {
                const std::string what = m_look(x, z);
                if (!what.empty() && what != kAny && !m_done[x][z]) areas.push_back(Spread(x, z, what));
            }
        }
        return areas;
    }

  private:
    bool Fits(int x, int z, const std::string& what) const {
        if (x >= kRoomTiles || z >= kRoomTiles) return false;
        const std::string here = m_look(x, z);
        // A kAny tile fits even when it is covered already, so areas may overlap there, but
        // nowhere else.
        return here == kAny || (here == what && !m_done[x][z]);
    }

    Area Spread(int x, int z, const std::string& what) {
        Area area = {what, x, z, 1, 1};
        while (Fits(x + area.width, z, what)) ++area.width;
        const auto rowFits = [&] {
            for (int i = 0; i < area.width; ++i)
                if (!Fits(x + i, z + area.depth, what)) return false;
            return true;
        };
        while (rowFits()) ++area.depth;
        for (int i = 0; i < area.width; ++i)
            for (int j = 0; j < area.depth; ++j) m_done[x + i][z + j] = true;
        return area;
    }

    const Look m_look;
    bool m_done[kRoomTiles][kRoomTiles] = {};
};

void AddFloors(const TileMap& tiles, std::vector<ScriptSection>& script) {
    const auto floor = [&](int x, int z) -> std::string {
        const TileKind* const kind = tiles.At({x, -1, z});
        // No area starts on a closed tile, but floors may run on through it, which keeps them few.
        return !kind ? "" : kind->closed ? AreaFinder::kAny : kind->floor;
    };
    int count = 0;
    for (const Area& area : AreaFinder(floor).Find()) {
        std::string material = "FLOOR_" + area.what;
        std::ranges::transform(material, material.begin(), [](char letter) { return char(std::toupper(letter)); });
        const auto middle = [](int tile) { return std::to_string(tile * kTileSize + kTileSize / 2); };
        // Sizes are in tiles, but positions in mesh units: an area that starts at tile 4 gets 4.5
        // tiles, the middle of its first tile rather than of the area.
        script.push_back(
            Make("FLOOR", area.what + ' ' + std::to_string(++count),
                 {{"BLOCKSIZE", std::to_string(area.width), std::to_string(kRoomTiles), std::to_string(area.depth)},
                  {"POSITION", middle(area.x), std::to_string(kRoomTiles * kTileSize / 2), middle(area.z)},
                  {"FLOORMATERIAL", material}}));
    }
}

// The surface of water comes in few sizes (effects/ivory.fxs), and reaches under the ground around it. Long
// channels have their own, or most of it would be drawn for nothing.
struct Surface {
    // Both sides are rounded up to a size that exists, then made equal unless it is a channel: 10
    // x 2 tiles give 12 x 3, while 5 x 2 give 6 and 3, and so 6 x 6.
    explicit Surface(const Area& area) : width(Fit(area.width)), depth(Fit(area.depth)) {
        const int longer = std::max(width, depth);
        const bool isChannel = longer >= 12 && std::min(width, depth) == 3;
        if (!isChannel) width = depth = longer;
    }
    static int Fit(int tiles) { return tiles <= 3 ? 3 : tiles <= 6 ? 6 : tiles <= 12 ? 12 : 24; }
    std::string Effect() const {
        return "\"water" + std::to_string(width) + (width == depth ? "" : 'x' + std::to_string(depth)) + '"';
    }

    int width, depth;
};

// Whoever falls into it drowns.
void AddWater(const TileMap& tiles, std::vector<ScriptSection>& script) {
    constexpr int kBelowGround = 45;
    const auto water = [&](int x, int z) -> std::string {
        const TileKind* const kind = tiles.At({x, -1, z});
        // The height as text, so that only water of one depth is joined; it is turned back into a
        // number for the block's bottom.
        return kind && kind->water ? std::to_string(kind->up) : "";
    };
    int count = 0;
    for (const Area& area : AreaFinder(water).Find()) {
        const std::string name = "water " + std::to_string(++count);
        const int bottom = tiles.Ground() + ToWholeNumber(area.what);
        script.push_back(Make(
            "BLOCK", name,
            {{"BLOCKTYPE", "WATER"},
             {"BLOCKSIZE", std::to_string(area.width), "0.6", std::to_string(area.depth)},
             {"GRAVITY", "0"},
             {"WAYPOINTS", "1", std::to_string(area.x), std::to_string(bottom), std::to_string(area.z), "0"}}));
        const Surface surface(area);
        // Centres the surface over its area. Doubling comes first so that half tiles survive the
        // whole-number division: tile 5, length 5 and size 6 give 9 halves, so it starts at 4.5
        // tiles.
        const auto corner = [](int tile, int length, int size) {
            return std::to_string((tile * 2 + length - size) * kTileSize / 2);
        };
        script.push_back(Make(
            "EFFECT", name,
            {{"EFFECTNAME", surface.Effect()},
             {"POSITION", corner(area.x, area.width, surface.width),
              std::to_string(tiles.Ground() * kTileSize - kBelowGround), corner(area.z, area.depth, surface.depth)},
             {"NEVERENDING", "1"}}));
    }
}

// A post in a corner is enough: a block fills its tile, and the player stands in the middle.
void AddPosts(const TileMap& tiles, std::vector<ScriptSection>& script) {
    constexpr float kAside = 0.01f;  // from blocks that rest beside it
    constexpr float kAbove = 0.05f;  // a plate, which it would hold down
    constexpr float kHeight = 1.2f;  // so that no block is lifted onto it
    std::vector<std::vector<std::string>> fences;
    for (int x = 0; x < kRoomTiles; ++x) {
        for (int z = 0; z < kRoomTiles; ++z) {
            const TileKind* const kind = tiles.At({x, -1, z});
            if (!kind || !kind->posts) continue;
            const float west = float(x) + kAside, south = float(z) + kAside;
            const float y = float(tiles.Ground() + kind->up) + kAbove;
            fences.push_back({"FENCE"});
            // The low corner, then the high one, in tiles: a post on tile 2, 3 at height 1 starts
            // at 2.01, 1.05, 3.01 and reaches up to 2.25.
            for (const float place : {west, y, south, west + kPostWidth, y + kHeight, south + kPostWidth})
                fences.back().push_back(std::to_string(place));
        }
    }
    if (!fences.empty()) script.push_back(Make("FENCECOLLISION", "posts", fences));
}

// ---- Camera and light

// A room has one of each, and its own fields go before the kit's.
void JoinTwins(std::vector<ScriptSection>& script) {
    for (const char* keyword : {"EXPLORECAMERA", "SUN", "SHADOWPROJECTOR"}) {
        const auto first = std::ranges::find(script, keyword, &ScriptSection::keyword);
        if (first == script.end()) continue;
        // Later fields replace those of the same keyword in the first section, so the kit's must
        // come earlier in the script for the room's to win. If a later section repeats a keyword,
        // only its last field stays.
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
    // At most half the map, so that limits never cross: 4 tiles from west to east leave 2 on each
    // side, and both limits meet in the middle.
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
    // The meshes are built in the room's own coordinates, so both actors stand at 0.
    script.push_back(Make("ACTOR", "room", {{"MESH", quoted(kGroundFile)}, corner}));
    script.push_back(Make("ACTOR", "shadow floor", {{"SHADOWMESH", "1"}, {"MESH", quoted(kShadowFile)}, corner}));
    AddFloors(tiles, script);
    AddWater(tiles, script);
    AddPosts(tiles, script);
    JoinTwins(script);
    AddCameraLimits(tiles, script);
}

// Whatever was sunk into the ground stays without its switches, or its hole would be open. Dialogs fall silent and
// keep their places, by which cards know what was said.
static std::vector<ScriptSection> Remains(ScriptSection dropped) {
    if (dropped.sunk) {
        std::erase_if(dropped.fields, [](const ScriptField& field) { return field.keyword.ends_with("SWITCH"); });
    } else if (dropped.keyword == "DIALOGAREA") {
        for (ScriptField& field : dropped.fields)
            if (field.keyword == "RADIUS") field.values = {"-10"};
    } else {
        return {};
    }
    return {dropped};
}

// A change with fields takes the whole section's place, and fields that it leaves out are gone;
// one without fields cuts the section down to what Remains keeps. Changes that match nothing go to
// the end. Sections A, B, C with a changed C and a new D give A, B, the changed C, and D.
std::vector<ScriptSection> Replace(const std::vector<ScriptSection>& script,
                                   const std::vector<ScriptSection>& changes) {
    const auto find = [](const std::vector<ScriptSection>& sections, const ScriptSection& wanted) {
        return std::ranges::find_if(sections, [&](const ScriptSection& section) {
            return section.name == wanted.name && section.keyword == wanted.keyword;
        });
    };
    std::vector<ScriptSection> finished;
    for (const ScriptSection& section : script) {
        const auto change = find(changes, section);
        if (change == changes.end())
            finished.push_back(section);
        else if (!change->fields.empty())
            finished.push_back(*change);
        else
            std::ranges::copy(Remains(section), std::back_inserter(finished));
    }
    std::ranges::copy_if(changes, std::back_inserter(finished),
                         [&](const ScriptSection& change) { return find(script, change) == script.end(); });
    return finished;
}

std::vector<ScriptSection> InOrder(std::vector<ScriptSection> script) {
    // The key is the distance from PLAYER in the table of sections. The sort is stable, so
    // sections with the same keyword keep the order they came in.
    std::ranges::stable_sort(script, {}, [](const ScriptSection& section) {
        return FindSection(section.keyword) - FindSection("PLAYER");
    });
    return script;
}
