// BLOCK: whatever is pushed, carried, rides, breaks or hurts. Fields go to the block as they are read, since the
// way of a lift changes what was said before it and is changed by what is said behind it.
#include <algorithm>

#include "blocks/blockSwitch.h"
#include "resources/actorResource.h"
#include "room/explore.h"
#include "script/parserExplore.h"
#include "script/switchFields.h"
#include "sound/sfxResource.h"

namespace {

using Block = QGM_CollisionBlock;

// Further ones are still read, so that the parser keeps its place, but they are dropped.
constexpr size_t kMostAnims = 6;
// Each has one bit in the 32-bit word that IsCollected looks into.
constexpr int kMostCollectibles = 32;
constexpr float kFastest = 100;  // tiles a second
// The script gives these as numbers, so their order must stay.
enum MoveType { MOVE_NONE, MOVE_MOVABLE, MOVE_ROLLABLE, MOVE_SLIDING, MOVE_COUNT };

// A waypoint as the script says it, in tiles, kept so that ReadSize can add it anew.
struct Point {
    int tile[3];
    float delay, speed;
};

// Holds what can't go to the block at once: the mesh and the sounds are made only when the whole
// body is known, and the top colour means nothing without the front one.
struct BlockSection : QGM_ScriptMesh {
    // AddBlock sets it before the first field is read; every reader writes through it.
    Block* block;
    std::vector<Point> way;
    std::string defaultAnim;
    int moveType = MOVE_NONE;
    int topColour = -1;
    _ExpSound movingSound, stoppedSound;
};

// ---- Fields

template <auto kMember>
int Set(QGM_Parser& parser, BlockSection& section) {
    // With the member as a template argument, each plain field gets a function of the signature
    // that kFields wants.
    return ReadScriptValue(parser, section.block->*kMember);
}

// Accepts 0 to kCount - 1. The table passes the last allowed value plus one, so with
// QGM_CONVEYOR_WEST + 1 west is still accepted.
template <auto kMember, int kCount>  // of a table's rows
int SetIndex(QGM_Parser& parser, BlockSection& section) {
    return ReadScriptValue(parser, section.block->*kMember, 0, kCount - 1);
}

// A block with a mesh goes forward unless told otherwise. ACTIVATED writes the same member, so it
// has to stand behind MESH in the script, or it is lost.
int ReadMesh(QGM_Parser& parser, BlockSection& section) {
    section.block->m_direction = QGM_DIRECTION_FORWARD;
    return ReadScriptValue(parser, section.mesh);
}

void AddPoint(Block& block, const Point& point) {
    block.AddWaypoint(point.tile[0], point.tile[1], point.tile[2], point.delay, point.speed);
}

// Where a block stands in its tiles depends on its size.
int ReadSize(QGM_Parser& parser, BlockSection& section) {
    float size[3];
    for (float& side : size)
        if (!ReadScriptValue(parser, side, 0, kRoomTiles)) return 0;
    section.block->SetSize(size[0], size[1], size[2]);
    // The waypoints were placed for the old size, so they are thrown away and added again from the
    // tiles in section.way. Without this, WAYPOINTS before BLOCKSIZE would give other positions
    // than behind it.
    section.block->m_waypoints.clear();
    for (const Point& point : section.way) AddPoint(*section.block, point);
    return 1;
}

// Reads a count, then for each point its tile, its delay and, in WAYPOINTS2, its speed; without
// that the speed is 0. Each point goes to the block and to section.way, which must stay alike for
// ReadSize. A second such field appends to the first.
template <bool kHasSpeeds>
int ReadWay(QGM_Parser& parser, BlockSection& section) {
    int count = 0;
    if (!ReadScriptValue(parser, count)) return 0;
    for (int i = 0; i < count; ++i) {
        Point point = {};
        if (!ReadTile(parser, point.tile) || !ReadScriptValue(parser, point.delay)) return 0;
        if (kHasSpeeds && !ReadScriptValue(parser, point.speed, 0, kFastest)) return 0;
        AddPoint(*section.block, point);
        section.way.push_back(point);
    }
    return 1;
}

// People and robots have sections of their own.
int ReadKind(QGM_Parser& parser, BlockSection& section) {
    int kind = 0;
    if (!ReadScriptValue(parser, kind, QGM_BLOCK_NORMAL, QGM_BLOCK_BUTTERFLY)) return 0;
    // One range covers all the refused kinds, so it depends on the order of QGM_EBlockType.
    if (kind >= QGM_BLOCK_PLAYER && kind <= QGM_BLOCK_ROBOT) return parser.ReportUnexpected("a kind of block");
    section.block->m_kind = QGM_EBlockType(kind);
    return 1;
}

// A sliding block is pushable as well. The type itself is kept, since AddBlock picks the sound of
// sliding by it.
int ReadMoveType(QGM_Parser& parser, BlockSection& section) {
    if (!ReadScriptValue(parser, section.moveType, 0, MOVE_COUNT - 1)) return 0;
    section.block->m_pushable = section.moveType == MOVE_MOVABLE || section.moveType == MOVE_SLIDING;
    section.block->m_rollable = section.moveType == MOVE_ROLLABLE;
    section.block->m_sliding = section.moveType == MOVE_SLIDING;
    return 1;
}

// Takes two numbers, the type and then the crumble time; if the first is bad, the second isn't
// read.
int ReadDestructType(QGM_Parser& parser, BlockSection& section) {
    section.block->m_decaying = 0;
    return SetIndex<&Block::m_destructType, QGM_DESTRUCT_CRUMBLEBLOCK + 1>(parser, section) &&
           Set<&Block::m_crumbleTime>(parser, section);
}

int ReadSpeed(QGM_Parser& parser, BlockSection& section) {
    Block& block = *section.block;
    if (!ReadScriptValue(parser, block.m_speed, 0, kFastest)) return 0;
    block.m_savedSpeed = block.m_speed;
    return 1;
}

// Both values must be there even when the first is 0; the name is then read and ignored.
int ReadDefaultAnim(QGM_Parser& parser, BlockSection& section) {
    int isAnimated = 0;
    std::string anim;
    if (!ReadScriptValue(parser, isAnimated) || !ReadScriptValue(parser, anim)) return 0;
    if (isAnimated) section.defaultAnim = anim;
    return 1;
}

template <bool kHasQueue>
int ReadAnim(QGM_Parser& parser, BlockSection& section) {
    QGM_BlockAnim anim;
    if (!ReadScriptValue(parser, anim.name) || !ReadScriptValue(parser, anim.spare) ||
        !ReadScriptValue(parser, anim.speed) || !ReadScriptValue(parser, anim.count))
        return 0;
    if (kHasQueue && !ReadScriptValue(parser, anim.queued)) return 0;
    // A count of 0 becomes -1, and PlayOwnAnim loops whatever isn't exactly 1.
    if (anim.count == 0) anim.count = -1;
    if (section.block->m_anims.size() < kMostAnims) section.block->m_anims.push_back(anim);
    return 1;
}

// kAnyColour itself is allowed and means a colour that isn't known. TOP has to come before FRONT,
// which does the work for both.
int ReadTopColour(QGM_Parser& parser, BlockSection& section) {
    return ReadScriptValue(parser, section.topColour, 0, kAnyColour);
}

// Two equal colours, or one that isn't known, change nothing.
int ReadFrontColour(QGM_Parser& parser, BlockSection& section) {
    // Colours count red 0, yellow 1, blue 2. Top 0 and front 2 give QGM_ROLL_REDTOP_BLUEZ; top 1
    // and front 1 hit a -1 and leave the state as it was.
    constexpr int kStates[3][3] = {{-1, QGM_ROLL_REDTOP_YELLOWZ, QGM_ROLL_REDTOP_BLUEZ},  // top, front
                                   {QGM_ROLL_YELLOWTOP_REDZ, -1, QGM_ROLL_YELLOWTOP_BLUEZ},
                                   {QGM_ROLL_BLUETOP_REDZ, QGM_ROLL_BLUETOP_YELLOWZ, -1}};
    const int top = section.topColour;
    int front = 0;
    if (!ReadScriptValue(parser, front, 0, kAnyColour)) return 0;
    // Keeps the table from being read out of its bounds: the top is still -1 if no TOP was read,
    // and either may be kAnyColour.
    const bool areKnown = top >= 0 && top < kAnyColour && front < kAnyColour;
    Block& block = *section.block;
    if (areKnown && kStates[top][front] >= 0) block.m_rollState = kStates[top][front];
    // Set in every case, so that the block doesn't begin with a roll to another state pending.
    block.m_nextRollState = block.m_rollState;
    return 1;
}

// Here the script names only a file, and the package and folder are filled in. BLOCKSOUND2 names
// both itself; it writes the same movingSound, so the later of the two wins.
int ReadOwnSound(QGM_Parser& parser, BlockSection& section) {
    std::string file;
    section.movingSound.package = MiscPackageName(QGM_MISC_SFX);
    if (!ReadScriptValue(parser, file) || !ReadSound(parser, section.movingSound)) return 0;
    section.movingSound.sample = "explore\\" + file;
    return 1;
}

template <auto kSound>
int ReadPackedSound(QGM_Parser& parser, BlockSection& section) {
    _ExpSound& sound = section.*kSound;
    return ReadScriptValue(parser, sound.package) && ReadScriptValue(parser, sound.sample) &&
           ReadSound(parser, sound);
}

// The number behind the word is read past and not used. The kind, the collision and the shadow are
// overwritten, so fields that set them differently must follow this one.
int ReadButterfly(QGM_Parser& parser, BlockSection& section) {
    section.block->m_kind = QGM_BLOCK_BUTTERFLY;
    section.block->m_collisionType = QGM_COLLIDE_NONE;
    section.block->m_simpleShadow = 0;
    return SkipNumbers<1>(parser);
}

// 0 to 31 are the bits of a 32-bit word, and -1 names none of them.
int ReadUseOnceBit(QGM_Parser& parser, BlockSection& section) {
    return ReadScriptValue(parser, section.block->m_useOnceBit, -1, 31);
}

// The switch readers know only the block, so this hands them the one of the section.
template <int (*kRead)(QGM_Parser& parser, Block& block)>
int ReadSwitch(QGM_Parser& parser, BlockSection& section) {
    return kRead(parser, *section.block);
}

constexpr QGM_ScriptField<BlockSection> kFields[] = {
    {RoomWord("MESH"), ReadMesh},
    {RoomWord("BLOCKSIZE"), ReadSize},
    {RoomWord("BLOCKTYPE"), ReadKind},
    {RoomWord("MOVETYPE"), ReadMoveType},
    {RoomWord("DESTRUCTTYPE"), ReadDestructType},
    {RoomWord("CONVEYORTYPE"), SetIndex<&Block::m_conveyor, QGM_CONVEYOR_WEST + 1>},
    {RoomWord("SPEED"), ReadSpeed},
    {RoomWord("SCALE"), &BlockSection::scale},
    {RoomWord("WAYPOINTS"), ReadWay<false>},
    {RoomWord("WAYPOINTS2"), ReadWay<true>},
    {RoomWord("NEWSWITCH"), ReadSwitch<ReadNewSwitch>},
    {RoomWord("COLORSWITCH"), ReadSwitch<ReadColourSwitch>},
    {RoomWord("SWITCH"), ReadSwitch<ReadPlainSwitch>},
    {RoomWord("GRAVITY"), Set<&Block::m_gravity>},
    {RoomWord("ANIMATED"), ReadDefaultAnim},
    {RoomWord("ROTATION"), SkipField<3, BlockSection>},
    {RoomWord("ACTIVATED"), SetIndex<&Block::m_direction, QGM_DIRECTION_REVERSE + 1>},
    {RoomWord("TOP"), ReadTopColour},
    {RoomWord("FRONT"), ReadFrontColour},
    {RoomWord("ENVMAP"), &BlockSection::hasEnvironmentMap},
    {RoomWord("COLLISIONTYPE"), SetIndex<&Block::m_collisionType, QGM_COLLIDE_NONE + 1>},
    {RoomWord("BLOCKSOUND"), ReadOwnSound},
    {RoomWord("BLOCKSOUND2"), ReadPackedSound<&BlockSection::movingSound>},
    {RoomWord("BLOCKSTOPPEDSOUND"), ReadPackedSound<&BlockSection::stoppedSound>},
    {RoomWord("CYLINDER"), Set<&Block::m_cylinder>},
    {RoomWord("SIMPLESHADOW"), Set<&Block::m_simpleShadow>},
    {RoomWord("ANIMQUEUE"), ReadAnim<false>},
    {RoomWord("ANIMQUEUE2"), ReadAnim<true>},
    {RoomWord("COLLECTIBLENO"), SetIndex<&Block::m_collectibleNumber, kMostCollectibles + 1>},
    {RoomWord("WATERREACTIVE"), Set<&Block::m_waterReactive>},
    {RoomWord("USEMOTIONBONE"), Set<&Block::m_motionBone>},
    {RoomWord("USESWITCHONCE"), ReadUseOnceBit},
    {RoomWord("RECIEVELIGHT"), &BlockSection::receivesLight},
    {RoomWord("MATERIAL"), SetIndex<&Block::m_material, QGM_MATERIAL_COUNT>},
    {RoomWord("BUTTERFLY"), ReadButterfly},
};

// ---- The end of the section

_ExpSound SlidingSound(int material) {
    // Every material but these two rolls on wheels.
    const bool hasWheels = material != QGM_MATERIAL_NONE && material != QGM_MATERIAL_PLASTIC;
    return {.loop = 1,
            .tracked = 1,
            .package = MiscPackageName(QGM_MISC_SFX),
            .sample = hasWheels ? "explore\\trolleywheels.wav" : "explore\\slide.wav"};
}

// Runs last in AddBlock and overrides the collision and shadow that the script gave. A hazard that
// travels meets blocks, one that stays meets nothing. Wider than two tiles it is a basin: 3 tiles
// give a half-size of 1.5.
void MakeHazard(Block& block) {
    const bool isBasin = block.m_halfSize.x > kTile;  // its water comes and goes, and has no shadow
    block.m_pusher = 0;
    block.m_simpleShadow = block.Travels() && !isBasin;
    block.m_collisionType = block.Travels() ? QGM_COLLIDE_BLOCKS : QGM_COLLIDE_NONE;
}

// Starts only the first of the queue. It needs the actor, so it must follow GiveMesh; a block
// without a mesh has none.
void PlayOwnAnim(const Block& block) {
    if (!block.m_actor || block.m_anims.empty()) return;
    const QGM_BlockAnim& anim = block.m_anims[0];
    block.m_actor->PlayAnim(anim.name.c_str(), anim.count != 1, anim.queued, 1);
    block.m_actor->SetAnimSpeed(anim.speed);
}

}  // namespace

// The body is read in full before anything is loaded, because the fields may come in many orders
// and the mesh, the sounds and the collision depend on several of them.
int QGM_ParserExplore::AddBlock(const std::string& name) {
    Block& block = *new Block(&m_explore->m_collision, QGM_BLOCK_NORMAL);
    block.m_name = name;
    BlockSection section;
    section.block = &block;
    if (!ReadBody(kFields, section)) return 0;
    // Asked only now because the number stands in the body, and before the mesh and sounds, which
    // a removed block doesn't need.
    if (IsCollected(block.m_collectibleNumber)) {  // broken in an earlier visit
        block.Remove();
        return 1;
    }

    GiveMesh(&block, section, section.defaultAnim.empty() ? nullptr : section.defaultAnim.c_str());
    // Replaces a sound given by BLOCKSOUND. The material may stand anywhere in the body, so it is
    // sure only here.
    if (section.moveType == MOVE_SLIDING) section.movingSound = SlidingSound(block.m_material);
    if (!section.movingSound.sample.empty()) block.m_movingSound = MakeSound(&block, section.movingSound);
    if (!section.stoppedSound.sample.empty()) block.m_stoppedSound = MakeSound(&block, section.stoppedSound);
    // With a single waypoint it has nowhere to travel, so its sound plays from the start. For one
    // that slides or has a longer way, nothing is started here.
    if (block.m_movingSound && block.m_waypoints.size() == 1 && !block.m_sliding)
        block.m_movingSound->PlayLoadedSfx();

    block.CalculateNewDirection();
    // Overrides COLLISIONTYPE, whatever the script said.
    if (block.m_kind == QGM_BLOCK_WATER || block.m_kind == QGM_BLOCK_COLLECTIBLE)
        block.m_collisionType = QGM_COLLIDE_NONE;
    PlayOwnAnim(block);
    if (block.m_kind == QGM_BLOCK_HAZARD) MakeHazard(block);
    return 1;
}
