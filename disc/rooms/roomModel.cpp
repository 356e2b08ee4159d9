/*
 * Builds the meshes of a room from its tiles, parts and script. MakeScenery writes what follows
 * from tiles and doors as further lines of model text, puts them under one node with the room's
 * own scenery, and lets ReadModel turn the lot into a model. MakeRoomMesh adds ground, light and
 * surroundings to that, while RoomPictures goes through an unlit model just for the names of its
 * pictures. Ground and surroundings are added to the model's first node.
 */
#include "rooms/roomModel.h"

#include <algorithm>
#include <numbers>

#include "models/modelActor.h"
#include "rooms/ground.h"

static bool HasPart(const Room& room, const std::string& name) {
    return std::ranges::any_of(
        room.parts, [&](const TextLine& line) { return line.words[0] == "part" && line.words.at(1) == name; });
}

// Makes a line of text rather than pieces, so that it is read like a line the room has itself. The
// position is in mesh units, not tiles, and the turn in degrees about the upright axis: 50, 0, 150
// and 90 give at=50.000000,0.000000,150.000000 turn=0,90,0.
static TextLine Copy(const std::string& part, const Vector& at, int turn, const std::string& place) {
    return ReadTextLine("copy " + part + " at=" + std::to_string(at.x) + ',' + std::to_string(at.y) + ',' +
                            std::to_string(at.z) + " turn=0," + std::to_string(turn) + ",0",
                        place);
}

// What stands on tiles: turned by quarters, so that a wood has no rows.
static void AddTileScenery(const Room& room, std::vector<TextLine>& scenery) {
    for (int x = 0; x < kRoomTiles; ++x) {
        for (int z = 0; z < kRoomTiles; ++z) {
            const TileKind* const kind = room.tiles.At({x, -1, z});
            if (!kind) continue;
            if (kind->posts) {
                // The same corner of the tile in which AddPosts puts the post's fence, so the two
                // must be moved together.
                const Vector corner = {float(x) + kPostWidth, float(room.tiles.Ground() + kind->up),
                                       float(z) + kPostWidth};
                scenery.push_back(Copy("post", corner * kTileSize, 0, "the tile " + kind->name));
            }
            if (kind->copy.empty()) continue;
            const Vector at = {float(x) + 0.5f, float(room.tiles.Ground() + kind->up), float(z) + 0.5f};
            // Depends on the tile alone, so each build turns it alike. Tile 0,0 gets 0 degrees,
            // 1,0 gets 7 % 4 * 90 = 270, and 0,1 gets 90.
            scenery.push_back(Copy(kind->copy, at * kTileSize, (x * 7 + z * 5) % 4 * 90, "the tile " + kind->name));
        }
    }
}

// Parts that a kit has for every room: one for its middle, and one for each edge of the map.
static void AddSurroundings(const Room& room, std::vector<TextLine>& scenery) {
    const auto bounds = room.tiles.Bounds();
    const float west = float(bounds[0]), south = float(bounds[1]), east = float(bounds[2]),
                north = float(bounds[3]);
    const float x = (west + east) / 2, z = (south + north) / 2, ground = float(room.tiles.Ground());
    const struct {
        const char* part;
        Vector at;
    } parts[] = {{"world", {x, ground, z}},
                 {"north", {x, ground, north}},
                 {"east", {east, ground, z}},
                 {"south", {x, ground, south}},
                 {"west", {west, ground, z}}};
    for (const auto& [part, at] : parts)
        if (HasPart(room, part)) scenery.push_back(Copy(part, at * kTileSize, 0, "the kit"));
}

// A kit may have a part "to_ROOM" for the doors to a room, so that all of them look alike.
static void AddDoors(const Room& room, std::vector<TextLine>& scenery) {
    constexpr float kDegrees = 180 / std::numbers::pi_v<float>;
    for (const ScriptSection& door : room.script) {
        const std::string to = door.keyword == "DOOR" ? door.Value("EXIT") : "";
        if (to.empty()) continue;
        // Falls back to the kit's plain door; without that too, the door gets no part.
        const std::string part = HasPart(room, "to_" + to) ? "to_" + to : "door";
        const Tile tile = door.Way()[0];
        const Vector at = {float(tile.x) + 0.5f, float(tile.y), float(tile.z) + 0.5f};
        // WALKDIRECTION is in radians and is rounded to quarter turns: 1.57 is about 90 degrees,
        // so one quarter, and the turn is 180 - 90 = 90; 4.71 gives three quarters and so -90.
        const int turn = 180 - int(std::lround(door.Number("WALKDIRECTION", 0) * kDegrees / 90)) * 90;
        if (HasPart(room, part)) scenery.push_back(Copy(part, at * kTileSize, turn, door.place));
    }
}

Model MakeScenery(const Room& room) {
    std::vector<TextLine> lines = room.parts;
    TextLine node = ReadTextLine("node room", "");
    node.inner = room.scenery;
    AddTileScenery(room, node.inner);
    AddSurroundings(room, node.inner);
    AddDoors(room, node.inner);
    lines.push_back(node);
    return ReadModel(lines);
}

// All but its light.
static Model MakeDarkModel(const Room& room) {
    Model model = MakeScenery(room);
    Ground(room.tiles).Join(model.nodes[0]);
    for (ModelPiece& piece : MakeOutside(room.tiles)) model.nodes[0].pieces.push_back(std::move(piece));
    return model;
}

std::vector<std::string> RoomPictures(const Room& room) {
    std::vector<std::string> pictures;
    for (const ModelNode& node : MakeDarkModel(room).nodes)
        for (const ModelPiece& piece : node.pieces) pictures.push_back(piece.picture);
    return pictures;
}

static Colour Under(const Colour& light, const Colour& colour) {
    return {colour.r * light.r, colour.g * light.g, colour.b * light.b, colour.a};
}

std::vector<uint8_t> MakeRoomMesh(const Room& room) {
    Model model = MakeScenery(room);
    // Counted before anything is added, for the rotation at the end: with 2 pieces of scenery, S S
    // G R O becomes G R O S S.
    const std::ptrdiff_t scenery = std::ssize(model.nodes[0].pieces);
    Ground ground(room.tiles);
    ground.AddTo(model.nodes[0]);
    // The ground must be in by now to be lit together with the scenery. Rims and outside come
    // later, so they get only the room's light colour.
    LightModel(model);
    std::vector<ModelPiece>& pieces = model.nodes[0].pieces;
    ground.Join(model.nodes[0]);
    for (const auto& make : {MakeRims, MakeOutside})
        for (ModelPiece& piece : make(room.tiles)) pieces.push_back(std::move(piece));
    for (ModelPiece& piece : pieces) piece.colour = Under(room.light, piece.colour);
    // What hides most is drawn first.
    std::rotate(pieces.begin(), pieces.begin() + scenery, pieces.end());
    return StoreModel(model);
}

std::vector<uint8_t> MakeShadowFloor(const Room& room) {
    Model model;
    model.nodes.push_back({"floor", -1, {}});
    Ground::ForShadows(room.tiles).Join(model.nodes[0]);
    return StoreModel(model);
}
