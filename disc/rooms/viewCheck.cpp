/*
 * Looks from the camera at every spot where the player can stand, and reports what hides him or
 * pushes him out of the picture. CheckView reads the camera's settings from the script, collects
 * the standing places from the tiles and the script, and sends them through one ViewChecker for
 * both views, zoomed and not. The checker tests lines of sight against tiles first and scenery
 * second. It remembers the rows it has reported, so one checker has to serve the whole room.
 */
#include "rooms/viewCheck.h"

#include <algorithm>
#include <optional>

#include "models/blockers.h"
#include "rooms/roomChecks.h"
#include "rooms/roomModel.h"
#include "scene/roomCamera.h"

namespace {

struct View {
    const char* name;
    QGM_CameraPlace (*see)(const QGM_CameraSettings& settings, _TBVector3 player, bool zoomed);
};
// The name ends the sentence of a mistake: "from the camera in the south".
constexpr View kViews[] = {{"in the south", SeeFromSide}, {"above", SeeFromAbove}};

// Later sections go over earlier ones. Some settings have two entries in the table, such as
// minSwing with MIN_SWING and MINCAMANGLE, so the order of the entries matters too.
QGM_CameraSettings ReadCamera(const std::vector<ScriptSection>& script) {
    QGM_CameraSettings camera;
    const struct {
        const char* field;
        float& value;
        size_t number = 0;
    } fields[] = {{"CAM_NORTH", camera.limits.north},     {"CAM_SOUTH", camera.limits.south},
                  {"CAM_EAST", camera.limits.east},       {"CAM_WEST", camera.limits.west},
                  {"CAM_TOP", camera.limits.top},         {"CAM_OVERNORTH", camera.overhead.north},
                  {"CAM_OVEREAST", camera.overhead.east}, {"CAM_OVERSOUTH", camera.overhead.south},
                  {"CAM_OVERWEST", camera.overhead.west}, {"CAM_OVERTOP", camera.overhead.top},
                  {"CAM_HEIGHT", camera.height},          {"TAR_HEIGHT", camera.targetHeight},
                  {"DISTANCE", camera.distance},          {"ANGLE", camera.yaw},
                  {"MIN_SWING", camera.minSwing},         {"MAX_SWING", camera.maxSwing},
                  {"MINCAMANGLE", camera.minSwingX, 0},   {"MINCAMANGLE", camera.minSwingZ, 1},
                  {"MINCAMANGLE", camera.minSwing, 2},    {"MAXCAMANGLE", camera.maxSwingX, 0},
                  {"MAXCAMANGLE", camera.maxSwingZ, 1},   {"MAXCAMANGLE", camera.maxSwing, 2}};
    for (const ScriptSection& section : script) {
        if (section.keyword != "EXPLORECAMERA") continue;
        // value is a reference into camera, so this fills in the settings although the table is
        // const. Number is also given what the setting held before.
        for (const auto& [field, value, number] : fields) value = section.Number(field, value, number);
    }
    CompleteCamera(camera);
    return camera;
}

// Where the way of a block leads into the ground there is the block. Nobody stands in water, below a danger, or in
// an open exit.
std::vector<Tile> StandingPlaces(const TileMap& tiles, const std::vector<ScriptSection>& script) {
    // Tiles where nobody stands, though the map alone would allow it.
    std::set<Tile> taken;
    for (const ScriptSection& section : script) {
        // A hazard counts if its way is a single entry; with a longer one it takes no tiles here.
        const bool isDanger = section.Value("BLOCKTYPE") == "HAZARD" && section.Way().size() == 1;
        const bool isExit = section.Find("EXIT") && !section.Find("LOCKED");
        if (!section.dug && !isDanger && !isExit) continue;
        // The tile is a copy, so a danger can walk it down: one at y=3 takes 3, 2, 1 and 0.
        for (Tile tile : TilesOnWay(section)) {
            taken.insert(tile);
            while (isDanger && --tile.y >= 0) taken.insert(tile);
        }
    }
    std::vector<Tile> places;
    // Column 70 is x=2, z=6.
    for (int column = 0; column < kRoomTiles * kRoomTiles; ++column) {
        const int x = column / kRoomTiles, z = column % kRoomTiles;
        for (int y = 0; y < kRoomTiles; ++y) {
            const TileKind* const ground = tiles.At({x, y - 1, z});
            // The player needs two free tiles above each other. Above the room counts as solid, so
            // the topmost tile is no place to stand.
            const bool isFree = !tiles.IsSolid({x, y, z}) && !tiles.IsSolid({x, y + 1, z});
            // ground is what is drawn right below, down to height -1 for y=0. It is null over a
            // cleared tile, so nobody stands above a hole.
            if (isFree && ground && !ground->water && !taken.contains({x, y, z})) places.push_back({x, y, z});
        }
    }
    return places;
}

// Without a row, as for scenery and the picture's edge, the mistake goes to the row in which the
// player stands.
struct Obstacle {
    std::string what;
    std::optional<int> row = {};  // of the map, if it is a tile
};

// Keeps references to the settings, the tiles and the mistakes, which have to outlive it. The
// scenery is turned into blockers once, as it is asked for every line of sight that the tiles
// leave open.
class ViewChecker {
  public:
    ViewChecker(const Room& room, const QGM_CameraSettings& camera, Mistakes& mistakes)
        : m_settings(camera),
          m_tiles(room.tiles),
          m_scenery(MakeBlockers(MakeScenery(room))),
          m_mistakes(mistakes) {}

    // From the middle of the tile to its sides: a quarter of it away he touches what stands on the next one. One
    // mistake for each row of the map is enough.
    void Check(const Tile& tile, const View& view, bool zoomed) {
        constexpr struct {
            const char* where;
            float x, z;
        } kPlaces[] = {{" at", 0, 0},
                       {" in the west of", -0.25f, 0},
                       {" in the east of", 0.25f, 0},
                       {" in the south of", 0, -0.25f},
                       {" in the north of", 0, 0.25f}};
        for (const auto& [where, x, z] : kPlaces) {
            const _TBVector3 feet =
                _TBVector3(float(tile.x) + 0.5f + x, float(tile.y), float(tile.z) + 0.5f + z) * kTileSize;
            const QGM_CameraPlace camera = view.see(m_settings, feet, zoomed);
            const bool isInMiddle = x == 0 && z == 0;
            // The edge of the picture is tested from the middle of the tile alone; if he is well
            // inside it there, the search for obstacles follows as for the sides.
            const std::optional<Obstacle> obstacle = isInMiddle && IsAtEdge(camera, feet)
                                                         ? Obstacle{"the edge of the picture"}
                                                         : FindObstacle(camera, feet);
            if (!obstacle) continue;
            // The row of the tile that hides him, not of the one he stands on, since the mistake
            // should point to the wall.
            const int row = obstacle->row.value_or(tile.z);
            // The set is shared by both views, both zooms and all places, so a row speaks up once
            // and then stays silent for the whole room.
            if (!m_rows.insert(row).second) continue;
            m_mistakes.Add(m_tiles.RowPlace(row),
                           obstacle->what + " hides the player" + where + " x=" + std::to_string(tile.x) +
                               " y=" + std::to_string(tile.y) + " z=" + std::to_string(tile.z) +
                               " from the camera " + view.name);
        }
    }

  private:
    static bool IsAtEdge(const QGM_CameraPlace& camera, _TBVector3 feet) {
        constexpr float kChest = 200, kChin = 310;
        return !IsInPicture(camera, feet + _TBVector3(0, kChest, 0)) ||
               !IsInPicture(camera, feet + _TBVector3(0, kChin, 0));
    }

    // Nothing, if enough is seen of his chest and his head.
    std::optional<Obstacle> FindObstacle(const QGM_CameraPlace& camera, _TBVector3 feet) const {
        // Nine points around the chest and nine around the head, in a square that faces the
        // camera. ahead has length 1 and right has 45, at right angles, so up gets 45 as well.
        constexpr float kChest = 220, kHead = 350, kAside = 45;
        constexpr int kEnough = 4;  // of 18 points
        const _TBVector3 ahead = bUnit(camera.offset), right = bUnit(bCross({0, 1, 0}, ahead)) * kAside,
                         up = bCross(ahead, right);
        std::optional<Obstacle> last;
        // The fourth visible point ends the search. If the loops run out, at least 15 of the 18
        // points were hidden, so last holds an obstacle.
        int seen = 0;
        for (const float height : {kChest, kHead}) {
            for (const float x : {-1, 0, 1}) {
                for (const float y : {-1, 0, 1}) {
                    const _TBVector3 point = feet + _TBVector3(0, height, 0) + right * x + up * y;
                    if (std::optional<Obstacle> obstacle = FindObstacle(camera.Position(), point))
                        last = std::move(obstacle);
                    else if (++seen == kEnough)
                        return std::nullopt;
                }
            }
        }
        return last;
    }

    std::optional<Obstacle> FindObstacle(_TBVector3 camera, _TBVector3 point) const {
        // FindObstacle of the tiles stops at drawn tiles alone, so At can't be null here.
        if (const std::optional<Tile> tile = m_tiles.FindObstacle(camera, point))
            return Obstacle{"'" + m_tiles.At(*tile)->name + "' at x=" + std::to_string(tile->x), tile->z};
        const float distance = bLength(point - camera);
        const _TBVector3 way = (point - camera) / distance;
        const bool isBehindScenery = std::ranges::any_of(m_scenery, [&](const Blocker& blocker) {
            bool inside = false;  // backs aren't drawn
            // Hit has to run before inside is read, which && guarantees. A hit at distance or
            // beyond lies behind the player and doesn't count.
            return Hit(blocker, camera, way, distance, inside) < distance && !inside;
        });
        return isBehindScenery ? std::optional(Obstacle{"the scenery"}) : std::nullopt;
    }

    const QGM_CameraSettings& m_settings;
    const TileMap& m_tiles;
    const std::vector<Blocker> m_scenery;
    Mistakes& m_mistakes;
    std::set<int> m_rows;
};

}  // namespace

// A tile is seen from up to 20 camera places, five spots in two views and two zooms, with at most
// 18 lines of sight for each.
void CheckView(const Room& room, Mistakes& mistakes) {
    const QGM_CameraSettings camera = ReadCamera(room.script);
    ViewChecker checker(room, camera, mistakes);
    for (const Tile& tile : StandingPlaces(room.tiles, room.script))
        for (const bool zoomed : {false, true})
            for (const View& view : kViews) checker.Check(tile, view, zoomed);
}
