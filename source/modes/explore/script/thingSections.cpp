// Doors, what can be collected, and what can't be seen: floors of their own material and fences.
#include <algorithm>

#include "bMaths/pi.h"
#include "progress/gameData.h"
#include "resources/actorResource.h"
#include "room/explore.h"
#include "script/parserExplore.h"

namespace {

constexpr int kMostCollectibles = 32;

// WAYPOINTS and WAYPOINTS2 of whatever has one place: whatever the count, one point follows.
template <class Record>
int ReadOnlyPlace(QGM_Parser& parser, Record& record) {
    // The count is skipped, not checked, so a section with more points than one would leave the
    // rest unread for the next field.
    return SkipNumbers<1>(parser) && ReadTile(parser, record.tile);
}
template <class Record>
int ReadOnlyPlace2(QGM_Parser& parser, Record& record) {
    // WAYPOINTS2 has one more number behind the tile. It is consumed so that the next field word
    // is found.
    return ReadOnlyPlace(parser, record) && SkipNumbers<1>(parser);
}

// ---- DOOR

struct Door {
    int tile[3] = {};
    int room = 0;
    bool isEntrance = false, isExit = false;
    float facing = -1;  // of who comes in; negative: not said
    float walkDirection = 0;
    int locked = 0;
};

template <bool Door::*kWay>
int ReadRoom(QGM_Parser& parser, Door& door) {
    // ENTRANCE and EXIT share the room number and differ only in the flag that the template
    // argument picks. With both in one section, the later number stays.
    door.*kWay = true;
    return ReadScriptValue(parser, door.room, 0, kRoomsPerLevel - 1);
}

template <int kQuarters>
int Face(QGM_Parser&, Door& door) {
    // The word alone says it all, so nothing is read from the parser. FACEEAST gives pi / 2 and
    // FACENORTH pi. FACESOUTH gives 0, which is why "not said" has to be negative.
    door.facing = float(kQuarters) * kPi / 2;
    return 1;
}

constexpr QGM_ScriptField<Door> kDoorFields[] = {
    {RoomWord("WAYPOINTS"), ReadOnlyPlace<Door>},
    {RoomWord("WAYPOINTS2"), ReadOnlyPlace2<Door>},
    {RoomWord("ENTRANCE"), ReadRoom<&Door::isEntrance>},
    {RoomWord("EXIT"), ReadRoom<&Door::isExit>},
    {RoomWord("FACENORTH"), Face<2>},
    {RoomWord("FACESOUTH"), Face<0>},
    {RoomWord("FACEEAST"), Face<1>},
    {RoomWord("FACEWEST"), Face<3>},
    {RoomWord("WALKDIRECTION"), &Door::walkDirection},
    {RoomWord("LOCKED"), &Door::locked},
};

// ---- COLLECTIBLE

struct Collectible : QGM_ScriptMesh {
    int tile[3] = {};
    std::string anim;
    int type = QGM_COLLECT_LIFE;
    int number = 0;
};

// ROTATION is accepted but has no effect: its three numbers are skipped.
constexpr QGM_ScriptField<Collectible> kCollectibleFields[] = {
    {RoomWord("WAYPOINTS"), ReadOnlyPlace<Collectible>},
    {RoomWord("WAYPOINTS2"), ReadOnlyPlace2<Collectible>},
    {RoomWord("MESH"), &Collectible::mesh},
    {RoomWord("ANIMATED"), &Collectible::anim},
    {RoomWord("ROTATION"), SkipField<3, Collectible>},
    {RoomWord("COLLECTIBLETYPE"), &Collectible::type, 0, QGM_COLLECT_COUNT - 1},
    {RoomWord("COLLECTIBLENO"), &Collectible::number, 0, kMostCollectibles},
    {RoomWord("ENVMAP"), &Collectible::hasEnvironmentMap},
    {RoomWord("RECIEVELIGHT"), &Collectible::receivesLight},
};

// ---- FLOOR and FENCECOLLISION

struct Floor {
    float size[3] = {1, 1, 1};
    float position[3] = {};
    int material = 0;
};

constexpr int kFloorMaterials = 8;

constexpr QGM_ScriptField<Floor> kFloorFields[] = {
    {RoomWord("BLOCKSIZE"), &Floor::size},
    {RoomWord("POSITION"), &Floor::position},
    {RoomWord("FLOORMATERIAL"), &Floor::material, 0, kFloorMaterials - 1},
};

// The field readers get only the parser and this record, so the collision system travels in it.
// The count gives each fence its own name.
struct Fences {
    QGM_CollisionSystem* system;
    int count = 0;
};

// Makes its block at once instead of waiting for the end of the section, so fences read before a
// faulty one stay in the room.
int ReadFence(QGM_Parser& parser, Fences& fences) {
    constexpr float kBefore = 0.002f;  // so that it doesn't count as standing in a tile
    float low[3], high[3];
    for (float& side : low)
        if (!ReadScriptValue(parser, side, -kFarthestTile, kFarthestTile)) return 0;
    // Each high side must be at least the low one, so a size can't be negative.
    for (int axis = 0; axis < 3; ++axis)
        if (!ReadScriptValue(parser, high[axis], low[axis], kFarthestTile)) return 0;

    auto* fence = new QGM_CollisionBlock(fences.system, QGM_BLOCK_NORMAL);
    fence->m_name = "Fence " + std::to_string(++fences.count);
    fence->m_direction = QGM_DIRECTION_FORWARD;
    fence->SetSize(high[0] - low[0], high[1] - low[1], high[2] - low[2]);
    // Only the position moves, not the size, so the whole fence shifts: a low side of 3 is placed
    // at 2.998.
    fence->SetPosition(low[0] - kBefore, low[1] - kBefore, low[2] - kBefore, QGM_POS_CURRENT);
    fence->m_fence = 1;
    fence->m_gravity = 0;
    return 1;
}

constexpr QGM_ScriptField<Fences> kFenceFields[] = {
    {RoomWord("FENCE"), ReadFence},
    {RoomWord("FENCESTART"), SkipField<3, Fences>},
    {RoomWord("FENCEEND"), SkipField<3, Fences>},
};

}  // namespace

// An entrance only places the player who comes from there.
int QGM_ParserExplore::AddDoor(const std::string& name) {
    Door door;
    if (!ReadBody(kDoorFields, door)) return 0;
    // Only the door that leads to the room he came from touches the player. A respawn other than
    // -1 keeps the place he has, but the facing is still taken from the door.
    if (g_gameData.m_enteredFrom == door.room) {
        if (door.isEntrance && g_gameData.m_respawn == -1) PlacePlayer(door.tile);
        if (door.facing >= 0) m_explore->m_player->m_facing = door.facing;
    }
    // A door marked as both entrance and exit gets no block either.
    if (door.isEntrance) return 1;

    // What is neither entrance nor exit still gets a block, of the normal kind and without
    // collision.
    auto* block = new QGM_CollisionBlock(&m_explore->m_collision, door.isExit ? QGM_BLOCK_EXIT : QGM_BLOCK_NORMAL);
    block->m_name = name;
    block->m_pushable = block->m_gravity = 0;
    if (door.isExit) block->SetSize(0.6f, 0.6f, 0.6f);
    block->AddWaypoint(door.tile[0], door.tile[1], door.tile[2], 0, 0);
    block->m_doorNumber = door.room;
    block->m_facing = door.walkDirection;
    block->m_locked = door.locked;
    // What stood on an exit would shut him in. Before it, he climbs over it.
    block->m_collisionType = door.isExit ? QGM_COLLIDE_BLOCKS : QGM_COLLIDE_NONE;
    return 1;
}

// Looks only at the two kinds that have bit masks per district; other kinds give false.
static bool IsTaken(const Collectible& thing, int district, int room) {
    // One bit per room: with a mask of 8, room 3 is taken, since 8 >> 3 & 1 is 1.
    const int battery = g_gameData.m_batteryPowerUps[district];
    // The mask keeps the shift below 32. Part 1 uses bit 1 and part 32 uses bit 0, so the numbers
    // 1 to 32 each have a bit of their own.
    if (thing.type == QGM_COLLECT_ROBOTPART) return g_gameData.m_robotParts[district] >> (thing.number & 31) & 1;
    return thing.type == QGM_COLLECT_BATTERY && battery >> room & 1;
}

int QGM_ParserExplore::AddCollectible(const std::string& name) {
    Collectible thing;
    if (!ReadBody(kCollectibleFields, thing)) return 0;
    const bool isPart = thing.type == QGM_COLLECT_ROBOTPART;
    // Parts skip IsCollected because they have their own mask, while a battery has to pass both
    // tests. What is gone already counts as success and leaves no block.
    if (IsTaken(thing, m_explore->m_district, m_explore->m_room) || (!isPart && IsCollected(thing.number)))
        return 1;

    auto* block = new QGM_CollisionBlock(&m_explore->m_collision, QGM_BLOCK_COLLECTIBLE);
    block->m_name = name;
    block->SetSize(0.4f, 0.4f, 0.4f);
    block->AddWaypoint(thing.tile[0], thing.tile[1], thing.tile[2], 0, 0);
    block->m_collectibleType = thing.type;
    block->m_collectibleNumber = thing.number;
    block->m_gravity = 0;
    block->m_collisionType = QGM_COLLIDE_NONE;
    block->m_simpleShadow = 1;
    block->m_direction = QGM_DIRECTION_FORWARD;
    // The cast to unsigned char matters: tolower is undefined for negative values other than EOF,
    // which a plain char can hold.
    std::ranges::transform(thing.anim, thing.anim.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    // A null animation tells GiveMesh that the section named none.
    GiveMesh(block, thing, thing.anim.empty() ? nullptr : thing.anim.c_str());
    return 1;
}

int QGM_ParserExplore::AddFloorMaterial(const std::string& name) {
    Floor floor;
    if (!ReadBody(kFloorFields, floor)) return 0;
    auto* block = new QGM_CollisionBlock(&m_explore->m_collision, QGM_BLOCK_FLOOR);
    block->m_name = name;
    block->m_collisionType = QGM_COLLIDE_NONE;
    block->m_gravity = 0;
    block->m_material = floor.material;
    block->SetSize(floor.size[0], floor.size[1], floor.size[2]);
    const auto [x, y, z] = floor.position;
    // POSITION is the middle of the first tile, and the block grows from there towards higher x
    // and z. With a size of 3 the centre moves by (3 - 1) * kTile / 2, one tile; with a size of 1
    // it stays. The height isn't shifted.
    block->SetPosition({x + (floor.size[0] - 1) * kTile / 2, y, z + (floor.size[2] - 1) * kTile / 2},
                       QGM_POS_CURRENT);
    return 1;
}

int QGM_ParserExplore::AddFence(const std::string&) {
    // One section may hold many FENCE fields, and their numbering starts again at 1 with each
    // section.
    Fences fences{&m_explore->m_collision};
    return ReadBody(kFenceFields, fences);
}
