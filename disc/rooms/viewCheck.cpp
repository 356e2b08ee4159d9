#include "rooms/viewCheck.h"

#include <algorithm>
#include <optional>

#include "models/blockers.h"
#include "rooms/roomChecks.h"
#include "rooms/roomModel.h"
#include "scene/roomCamera.h"

namespace {

constexpr float kChest = 200, kHead = 310;  // above his feet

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
        for (const auto& [field, value, number] : fields) value = section.Number(field, value, number);
    }
    CompleteCamera(camera);
    return camera;
}

// Where the way of a block leads into the ground there is the block. Nobody stands in water, or below a danger.
std::vector<Tile> StandingPlaces(const TileMap& tiles, const std::vector<ScriptSection>& script) {
    std::set<Tile> taken;
    for (const ScriptSection& section : script) {
        const bool isDanger = section.Value("BLOCKTYPE") == "HAZARD" && section.Way().size() == 1;
        if (!section.dug && !isDanger) continue;
        for (Tile tile : TilesOnWay(section)) {
            taken.insert(tile);
            while (isDanger && --tile.y >= 0) taken.insert(tile);
        }
    }
    std::vector<Tile> places;
    for (int column = 0; column < kRoomTiles * kRoomTiles; ++column) {
        const int x = column / kRoomTiles, z = column % kRoomTiles;
        for (int y = 0; y < kRoomTiles; ++y) {
            const TileKind* const ground = tiles.At({x, y - 1, z});
            const bool isFree = !tiles.IsSolid({x, y, z}) && !tiles.IsSolid({x, y + 1, z});
            if (isFree && ground && !ground->water && !taken.contains({x, y, z})) places.push_back({x, y, z});
        }
    }
    return places;
}

class ViewChecker {
  public:
    ViewChecker(const Room& room, Mistakes& mistakes)
        : m_tiles(room.tiles), m_scenery(MakeBlockers(MakeScenery(room))), m_mistakes(mistakes) {}

    // One mistake for each row of the map is enough.
    void Check(const Tile& tile, const char* view, const QGM_CameraPlace& camera, _TBVector3 player) {
        const std::optional<Tile> obstacle = m_tiles.FindObstacle(camera.Position(), player);
        std::string what;
        if (!IsInPicture(camera, player))
            what = "the edge of the picture";
        else if (obstacle)
            what = "'" + m_tiles.At(*obstacle)->name + "' at x=" + std::to_string(obstacle->x);
        else if (IsBehindScenery(camera.Position(), player))
            what = "the scenery";
        const int row = obstacle ? obstacle->z : tile.z;
        if (what.empty() || !m_rows.insert(row).second) return;
        m_mistakes.Add(m_tiles.RowPlace(row), what + " hides the player at x=" + std::to_string(tile.x) +
                                                  " y=" + std::to_string(tile.y) + " z=" + std::to_string(tile.z) +
                                                  " from the camera " + view);
    }

  private:
    bool IsBehindScenery(_TBVector3 camera, _TBVector3 player) const {
        const float distance = bLength(player - camera);
        const _TBVector3 way = (player - camera) / distance;
        return std::ranges::any_of(m_scenery, [&](const Blocker& blocker) {
            bool inside = false;
            return Hit(blocker, camera, way, distance, inside) < distance && inside;
        });
    }

    const TileMap& m_tiles;
    const std::vector<Blocker> m_scenery;
    Mistakes& m_mistakes;
    std::set<int> m_rows;
};

}  // namespace

void CheckView(const Room& room, Mistakes& mistakes) {
    const QGM_CameraSettings camera = ReadCamera(room.script);
    ViewChecker checker(room, mistakes);
    for (const Tile& tile : StandingPlaces(room.tiles, room.script)) {
        const _TBVector3 feet = _TBVector3(float(tile.x) + 0.5f, float(tile.y), float(tile.z) + 0.5f) * kTileSize;
        for (const bool zoomed : {false, true}) {
            for (const float height : {kChest, kHead}) {
                const _TBVector3 seen = feet + _TBVector3(0, height, 0);
                checker.Check(tile, "in the south", SeeFromSide(camera, feet, zoomed), seen);
                checker.Check(tile, "above", SeeFromAbove(camera, feet, zoomed), seen);
            }
        }
    }
}
