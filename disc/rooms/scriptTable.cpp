/*
 * Holds the tables that steer the reading of scripts, and the searches in them. A section's row
 * leads to its fields, and a field's letters say which values follow; a letter that stands for
 * words leads on to a group, and a switch's action to a row with further letters. Each search
 * compares whole words and gives null when nothing fits, which the reader takes as an answer and
 * not always as a mistake. The tables are constant and last as long as the program, so the
 * pointers to their rows may be kept.
 */
#include "rooms/scriptTable.h"

#include <algorithm>

// ---- Sections

static constexpr FieldRow kBlockFields[] = {
    {"ENVMAP", "b"},
    {"MESH", "m"},
    {"BLOCKTYPE", "K"},
    {"BLOCKSIZE", "nnn"},
    {"MOVETYPE", "M"},
    {"DESTRUCTTYPE", "Dn"},
    {"CONVEYORTYPE", "V"},
    {"SPEED", "n"},
    {"GRAVITY", "b"},
    {"COLLISIONTYPE", "X"},
    {"MATERIAL", "A"},
    {"ACTIVATED", "i"},
    {"WAYPOINTS", "#Wn"},  // more than one of them changes much of what stands above
    {"WAYPOINTS2", "#Wnn"},
    {"SCALE", "nnn"},
    {"ANIMATED", "bt"},
    {"ROTATION", "nnn"},
    {"TOP", "C"},
    {"FRONT", "C"},
    {"BLOCKSOUND", "snnnnn"},
    {"BLOCKSOUND2", "tsnnnnn"},
    {"BLOCKSTOPPEDSOUND", "tsnnnnn"},
    {"CYLINDER", "b"},
    {"SIMPLESHADOW", "b"},
    {"ANIMQUEUE", "tini", true},
    {"ANIMQUEUE2", "tinib", true},
    {"COLLECTIBLENO", "i"},
    {"WATERREACTIVE", "b"},
    {"USEMOTIONBONE", "b"},
    {"USESWITCHONCE", "i"},
    {"RECIEVELIGHT", "b"},
    {"BUTTERFLY", "i"},
    {"NEWSWITCH", "T*OtSin", true},
    {"COLORSWITCH", "TaOtS", true},
    {"SWITCH", "TaOt", true},
};
// "1W" wants the count as well: WAYPOINTS 1 4 0 7, or WAYPOINTS 1 @a. Unlike a block's waypoint,
// the tile has no number behind it.
static constexpr FieldRow kPlayerFields[] = {
    {"BLOCKSIZE", "nnn"}, {"CAMERA", "i"}, {"WAYPOINTS", "1W"}, {"FACEANGLE", "n"}};
// Fields with no letters, such as FACENORTH, take no values: that they are there is all they say.
// A word behind one must be the next field.
static constexpr FieldRow kDoorFields[] = {{"WAYPOINTS", "1W"}, {"ENTRANCE", "R"},      {"EXIT", "R"},
                                           {"FACENORTH", ""},   {"FACESOUTH", ""},      {"FACEEAST", ""},
                                           {"FACEWEST", ""},    {"WALKDIRECTION", "n"}, {"LOCKED", "b"}};
// The same keyword may take other values elsewhere: ANIMATED is a text here, but 0 or 1 and a text
// for a BLOCK. So a field must be looked up in its own section's row.
static constexpr FieldRow kCollectibleFields[] = {
    {"ENVMAP", "b"},          {"MESH", "m"},          {"WAYPOINTS", "1W"},  {"ANIMATED", "t"}, {"ROTATION", "nnn"},
    {"COLLECTIBLETYPE", "L"}, {"COLLECTIBLENO", "i"}, {"RECIEVELIGHT", "b"}};
// ROTATION is one number here and for a ROBOT; for a BLOCK, COLLECTIBLE or ACTOR it is three.
static constexpr FieldRow kNPCFields[] = {{"ENVMAP", "b"},      {"MESH", "m"},       {"SPEECH", "ki"},
                                          {"SCALE", "nnn"},     {"WAYPOINTS", "1W"}, {"ROTATION", "n"},
                                          {"RECIEVELIGHT", "b"}};
static constexpr FieldRow kRobotFields[] = {{"ENVMAP", "b"},    {"MESH", "m"},        {"SCALE", "nnn"},
                                            {"ROBOTNAME", "t"}, {"ROBOTNUMBER", "i"}, {"WAYPOINTS", "1W"},
                                            {"ROTATION", "n"},  {"RECIEVELIGHT", "b"}};
// With POSITION and no WAYPOINTS, "at" gives a floor a point in the room's units, not a tile.
static constexpr FieldRow kFloorFields[] = {{"BLOCKSIZE", "nnn"}, {"POSITION", "p"}, {"FLOORMATERIAL", "F"}};
// A FENCE takes two places, thus six numbers, and they may lie within a tile. There is neither
// WAYPOINTS nor POSITION, so "at" is refused. Sorting puts all FENCE fields before the first
// FENCESTART, and those before FENCEEND.
static constexpr FieldRow kFenceFields[] = {
    {"FENCE", "ww", true}, {"FENCESTART", "w", true}, {"FENCEEND", "w", true}};
// ANIMQUEUE and ANIMQUEUE2 do not repeat here as they do for a BLOCK: of several only the last is
// kept.
static constexpr FieldRow kActorFields[] = {{"ENVMAP", "b"},     {"SHADOWMESH", "b"},   {"MESH", "m"},
                                            {"ROTATION", "nnn"}, {"WAYPOINTS", "1W"},   {"RECIEVELIGHT", "b"},
                                            {"ANIMATED", "bt"},  {"ANIMQUEUE", "tini"}, {"ANIMQUEUE2", "tinib"},
                                            {"EXITMARKER", "i"}};
static constexpr FieldRow kEffectFields[] = {
    {"EFFECTNAME", "e"},  {"POSITION", "p"},         {"ORIENTATION", "nnnn"}, {"TIMEON", "n"},
    {"TIMEOFF", "n"},     {"TIMEOUT", "n"},          {"STARTDELAY", "n"},     {"NEVERENDING", "i"},
    {"BLOCKSIZE", "nnn"}, {"EFFECTSOUND", "tsniiii"}};
// A LOOKAT given as a place is stored relative to the position read last, so the script must name
// POSITION before it. FINALLOOKAT goes by FINALPOSITION, or by POSITION if no other has come
// since.
static constexpr FieldRow kCameraCaseFields[] = {{"POSITION", "p"},    {"LOOKAT", "l"},     {"FINALPOSITION", "p"},
                                                 {"FINALLOOKAT", "l"}, {"TRANSITION", "n"}, {"DELAY", "n"},
                                                 {"CANBESKIPPED", "b"}};
static constexpr FieldRow kCameraFields[] = {
    {"CAM_NORTH", "n"},     {"CAM_SOUTH", "n"},     {"CAM_EAST", "n"},      {"CAM_WEST", "n"},
    {"CAM_TOP", "n"},       {"CAM_OVERTOP", "n"},   {"CAM_OVERNORTH", "n"}, {"CAM_OVERSOUTH", "n"},
    {"CAM_OVEREAST", "n"},  {"CAM_OVERWEST", "n"},  {"CAM_HEIGHT", "n"},    {"TAR_HEIGHT", "n"},
    {"DISTANCE", "n"},      {"ANGLE", "n"},         {"MIN_SWING", "n"},     {"MAX_SWING", "n"},
    {"MINCAMANGLE", "nnn"}, {"MAXCAMANGLE", "nnn"}, {"LEVEL_ENVMAP", "t"},  {"FOGGY", "nnnnn"}};
// POSITION is three plain numbers here, so @a is refused as a value. "at a" still works, since it
// only asks whether there is a field of that name.
static constexpr FieldRow kLightFields[] = {
    {"AMBIENTCOL", "nnn"}, {"SUNCOL", "nnn"}, {"POSITION", "nnn"}, {"ORIENTATION", "nnnn"}};
// ACTIVATED is 0 or 1 here but a whole number for a BLOCK, so a 2 passes there and not here.
static constexpr FieldRow kDialogFields[] = {{"POSITION", "p"},  {"RADIUS", "n"},    {"SAYONCE", "b"},
                                             {"AUTOMATIC", "b"}, {"ACTIVATED", "b"}, {"HELPERCAMERA", "t"},
                                             {"SPEECH", "ki"}};
static constexpr FieldRow kRespawnFields[] = {{"BLOCKSIZE", "nnn"}, {"POSITION", "p"}, {"RESPAWNNO", "i"}};
static constexpr FieldRow kFadeFields[] = {{"POSITION", "p"}, {"RADIUS", "n"}};

// The number behind the fields is the row's most; rows without one keep the 1000 of SectionRow.
static constexpr SectionRow kSections[] = {
    {"PLAYER", kPlayerFields, 1},
    {"ACTOR", kActorFields},
    {"EXPLORECAMERA", kCameraFields, 1},
    {"SUN", kLightFields, 1},
    {"SHADOWPROJECTOR", kLightFields, 1},
    {"FLOOR", kFloorFields},
    {"FENCECOLLISION", kFenceFields},
    {"BLOCK", kBlockFields},
    {"DOOR", kDoorFields},
    {"COLLECTIBLE", kCollectibleFields},
    {"NPC", kNPCFields},
    {"ROBOT", kRobotFields},
    {"EFFECT", kEffectFields},
    {"CAMERACASE", kCameraCaseFields, 10},
    {"DIALOGAREA", kDialogFields, 9},  // of ten, one belongs to the room
    {"FADEAREA", kFadeFields, 4},
    {"RESPAWN", kRespawnFields, 8},
};

const SectionRow* FindSection(const std::string& keyword) {
    const auto* row = std::ranges::find(kSections, keyword, &SectionRow::keyword);
    return row == std::end(kSections) ? nullptr : row;
}

// Null also tells the reader that a word may be a value. A new field therefore takes its keyword
// away from the values of that section: in a BLOCK, the word SPEED always ends the field before
// it.
const FieldRow* SectionRow::Find(const std::string& field) const {
    const auto row = std::ranges::find(fields, field, &FieldRow::keyword);
    return row == fields.end() ? nullptr : &*row;
}

// ---- Groups of words

static constexpr WordGroup kGroups[] = {
    {'M', "NONE", "SLIDING"},
    {'D', "STOMPABLE", "CRUMBLINGBLOCK"},
    {'C', "RED", "ANY"},
    {'K', "NORMAL", "WATER"},
    {'V', "NORTH", "WEST"},
    {'T', "STAND_ON", "STOMP"},
    {'S', "ACTIVE_RED", "ACTIVE_ANY"},
    {'A', "MATERIAL_NONE", "MATERIAL_CARDBOARD"},
    {'F', "FLOOR_CONCRETE", "FLOOR_DIRT"},
    {'O', "OP_BOTH", "OP_BLOCK"},
    {'a', "FLIPWP", "STARTCUTSCENE"},
    {'*', "FLIPWP", "STARTCUTSCENE"},
    {'L', "PLAYERHEALTH", "BATTERYINCREASE"},
    {'X', "COLBLOCK", "COLFULL"},
    {'R', "halden_garden", "control_room"},
};

// Letters such as n, i and b have no group, and Check then tests for numbers. A new group needs a
// letter that the reader does not use already. The * is both: its word is checked against the
// group, and what the action takes is read as well, while a has the same words and reads nothing
// more.
const WordGroup* FindGroup(char letter) {
    const auto* group = std::ranges::find(kGroups, letter, &WordGroup::letter);
    return group == std::end(kGroups) ? nullptr : group;
}

// A group is a stretch of the game's table, so whatever stands between its first and last word
// belongs to it. Both must be in that table, the first not behind the last.
std::span<const _QGM_EnumDef> WordGroup::Words() const {
    const auto find = [](std::string_view word) {
        return std::ranges::find_if(g_exploreEnumerations,
                                    [&](const _QGM_EnumDef& def) { return word == def.name; });
    };
    // The last word is included: with first at 10 and last at 13 the group has 4 words.
    return {find(first), find(last) + 1};
}

// ---- Switches

static constexpr ActionRow kActions[] = {
    {"ACTIVATE", TARGET_BLOCK},
    {"FLIPWP", TARGET_BLOCK},
    {"NEXTWP", TARGET_BLOCK},
    {"MOVEWP", TARGET_BLOCK},
    {"STARTANIM", TARGET_BLOCK, "tini"},
    {"ENDANIM", TARGET_BLOCK},
    {"TOGGLEGRAV", TARGET_BLOCK},
    {"CONVSPEED", TARGET_BLOCK, "n"},
    {"CONVDIR", TARGET_BLOCK},
    {"BLOCKCOLLISION", TARGET_BLOCK},
    {"TOGGLESWITCH", TARGET_BLOCK},
    {"TOGGLEEXIT", TARGET_EXIT},
    {"ENDEFFECT", TARGET_ROOMEFFECT},
    {"PLAYSOUND", TARGET_SOUND, "n", true},
    {"STOPSOUND", TARGET_SOUND, "i", true},
    {"STARTEFFECT", TARGET_EFFECT, "npnnnnt", true},
    {"CAMERASWITCH", TARGET_CAMERA, "n", true},
    {"FINISHLEVEL", TARGET_NONE, "i", true},
    {"TOGGLEHELPER", TARGET_HELPER, "i", true},
    {"BOSSBATTLE", TARGET_NONE, "i", true},
    {"STARTCUTSCENE", TARGET_NONE, "i", true},
};

// Rows that name no values have the "i" of ActionRow, so CONVDIR takes one whole number while
// STARTANIM takes four values.
const ActionRow* FindAction(const std::string& word) {
    const auto* row = std::ranges::find(kActions, word, &ActionRow::word);
    return row == std::end(kActions) ? nullptr : row;
}
