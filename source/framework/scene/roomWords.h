// The words of room scripts. The game reads them here, and whoever writes rooms checks them by the same tables, so
// this header needs nothing else of the game. A script is a list of sections: a keyword, a name in quotes, and
// fields between braces, each a keyword and its values. A keyword's code is its place in the table.
#pragma once

#include <iterator>
#include <string_view>

#include "core/enumDef.h"

// clang-format off
inline constexpr const char* g_exploreKeywords[] = {
    "{", "}", "BLOCK", "PLAYER", "ACTOR", "EFFECT", "DOOR", "NPC", "ROBOT", "FENCE", "COLLECTIBLE",
    "CAMERACASE", "HELPERCAMERA", "RESPAWN", "CAMERA", "MESH", "BLOCKSIZE", "BLOCKTYPE", "MOVETYPE",
    "DESTRUCTTYPE", "CONVEYORTYPE", "SPEED", "SCALE", "WAYPOINTS", "WAYPOINTS2", "NEWSWITCH", "COLORSWITCH",
    "SWITCH", "GRAVITY", "ANIMATED", "ROTATION", "LOOKAT", "ACTIVATED", "TOP", "FRONT", "ENVMAP", "SHADOWMESH",
    "COLLISIONTYPE", "AUTOMATIC", "BLOCKSOUND", "BLOCKSOUND2", "BLOCKSTOPPEDSOUND", "CYLINDER", "SIMPLESHADOW",
    "CANBESKIPPED", "FACEANGLE", "ANIMQUEUE", "ANIMQUEUE2", "EFFECTNAME", "POSITION", "ORIENTATION", "TIMEOUT",
    "TIMEON", "TIMEOFF", "SPEECH", "EXPLORECAMERA", "CAM_NORTH", "CAM_SOUTH", "CAM_EAST", "CAM_WEST", "CAM_TOP",
    "CAM_HEIGHT", "TAR_HEIGHT", "DISTANCE", "ANGLE", "MIN_SWING", "MAX_SWING", "MINCAMANGLE", "MAXCAMANGLE",
    "CAM_OVERTOP", "CAM_OVERNORTH", "CAM_OVERSOUTH", "CAM_OVEREAST", "CAM_OVERWEST", "FINALPOSITION",
    "FINALLOOKAT", "ENTRANCE", "EXIT", "FACENORTH", "FACESOUTH", "FACEEAST", "FACEWEST", "ROBOTNAME",
    "ROBOTNUMBER", "COLLECTIBLENO", "FENCESTART", "FENCEEND", "FENCECOLLISION", "RADIUS", "DIALOGAREA",
    "RESPAWNNO", "SHADOWPROJECTOR", "COLLECTIBLETYPE", "WATERREACTIVE", "FADEAREA", "EXITMARKER",
    "WALKDIRECTION", "LOCKED", "TRANSITION", "DELAY", "USEMOTIONBONE", "SAYONCE", "AMBIENTCOL", "SUNCOL",
    "STARTDELAY", "LEVEL_ENVMAP", "USESWITCHONCE", "FOGGY", "NEVERENDING", "RECIEVELIGHT", "MATERIAL", "FLOOR",
    "FLOORMATERIAL", "SUN", "BUTTERFLY", "EFFECTSOUND"};

// What a script may write in place of a number.
inline constexpr _QGM_EnumDef g_exploreEnumerations[] = {
    // MOVETYPE
    {"NONE", 0}, {"MOVABLE", 1}, {"ROLLABLE", 2}, {"SLIDING", 3},
    // DESTRUCTTYPE
    {"STOMPABLE", 1}, {"CRUMBLING", 2}, {"CRUMBLINGBLOCK", 3},
    // TOP and FRONT
    {"RED", 0}, {"YELLOW", 1}, {"BLUE", 2}, {"ANY", 3},
    // BLOCKTYPE
    {"NORMAL", 0}, {"HAZARD", 4}, {"WATER", 4},
    // CONVEYORTYPE
    {"NORTH", 1}, {"EAST", 2}, {"SOUTH", 3}, {"WEST", 4},
    // truth
    {"FALSE", 0}, {"TRUE", 1},
    // ways
    {"YOYO", 0}, {"LOOP", 1},
    // blending
    {"NOTBLENDED", 0}, {"BLENDED", 1},
    // switches: triggers
    {"STAND_ON", 1}, {"STAY_ON", 2}, {"STOMP", 3},
    // colours
    {"ACTIVE_RED", 0}, {"ACTIVE_YELLOW", 1}, {"ACTIVE_BLUE", 2}, {"ACTIVE_ANY", 3},
    // MATERIAL
    {"MATERIAL_NONE", 0}, {"MATERIAL_WOOD", 1}, {"MATERIAL_PLASTIC", 2}, {"MATERIAL_METAL", 3},
    {"MATERIAL_CARDBOARD", 4},
    // FLOORMATERIAL
    {"FLOOR_CONCRETE", 0}, {"FLOOR_CARPET", 1}, {"FLOOR_SAND", 2}, {"FLOOR_METAL", 3}, {"FLOOR_WOOD", 4},
    {"FLOOR_TILE", 5}, {"FLOOR_GRASS", 6}, {"FLOOR_DIRT", 7},
    // switches: users
    {"OP_BOTH", 2}, {"OP_PLAYER", 0}, {"OP_BLOCK", 1},
    // switches: actions
    {"FLIPWP", 1}, {"NEXTWP", 2}, {"ACTIVATE", 0}, {"MOVEWP", 3}, {"STARTANIM", 4}, {"ENDANIM", 5},
    {"ANIMSPEED", 6}, {"TOGGLEGRAV", 7}, {"TOGGLEEXIT", 22}, {"CONVDIR", 9}, {"CONVSPEED", 8},
    {"REVERSECONV", 15}, {"ENDEFFECT", 10}, {"PLAYSOUND", 11}, {"STOPSOUND", 12}, {"STARTEFFECT", 13},
    {"WAYSPEED", 14}, {"FINISHLEVEL", 17}, {"CAMERASWITCH", 16}, {"TOGGLESWITCH", 19}, {"TOGGLEHELPER", 20},
    {"BOSSBATTLE", 21}, {"BLOCKCOLLISION", 18}, {"STARTCUTSCENE", 23},
    // COLLECTIBLETYPE
    {"PLAYERHEALTH", 0}, {"ROBOTCHARGE5", 1}, {"ROBOTCHARGE10", 2}, {"ROBOTCHARGE25", 3}, {"ROBOTCHARGE50", 6},
    {"ROBOTPART", 4}, {"BATTERYINCREASE", 5},
    // never reached: keywords count first
    {"PLAYER", 1}, {"NPC", 0},
    // COLLISIONTYPE
    {"COLBLOCK", 1}, {"COLNONE", 3}, {"COLPLAYER", 2}, {"COLFULL", 0},
    // rooms, by their number within the district
    {"halden_garden", 0}, {"halden_lounge", 1}, {"halden_garage", 2}, {"lorna_garden", 3}, {"lorna_yard", 4},
    {"lorna_garage", 5}, {"test1", 6}, {"test2", 7},
    {"pizza_ext", 0}, {"pizza_int", 1}, {"donut_ext", 2}, {"fitness_ext", 3}, {"car_park", 4},
    {"verrin_int", 5}, {"hotel_int", 6}, {"road", 7},
    {"shopping_ext", 0}, {"shopping_int", 1}, {"cinema_ext", 2}, {"cinema_int", 3}, {"charge_station", 4},
    {"battery_tanks", 5}, {"gleewick_ext", 6}, {"gleewick_int", 7},
    {"sewer_ent", 0}, {"sewer1", 1}, {"sewer2", 2}, {"plant_ext", 3}, {"plant_int1", 4}, {"plant_int2", 5},
    {"scaffold1", 6}, {"scaffold2", 7},
    {"scrap_yard", 0}, {"tunnel", 1}, {"laboratory", 2}, {"shaft1", 3}, {"shaft2", 4}, {"side_room1", 5},
    {"side_room2", 6}, {"control_room", 7},
};
// clang-format on

static_assert(std::size(g_exploreKeywords) == 116 && std::size(g_exploreEnumerations) == 124);

// The code of a keyword, looked up while the program is built.
consteval int RoomWord(std::string_view word) {
    int code = 0;
    while (g_exploreKeywords[code] != word) ++code;  // a word that isn't there ends the build
    return code;
}

// Keywords that begin a section. All others begin a field.
inline constexpr int g_exploreSections[] = {RoomWord("BLOCK"),         RoomWord("PLAYER"),
                                            RoomWord("ACTOR"),         RoomWord("EFFECT"),
                                            RoomWord("DOOR"),          RoomWord("NPC"),
                                            RoomWord("ROBOT"),         RoomWord("COLLECTIBLE"),
                                            RoomWord("CAMERACASE"),    RoomWord("RESPAWN"),
                                            RoomWord("DIALOGAREA"),    RoomWord("FADEAREA"),
                                            RoomWord("EXPLORECAMERA"), RoomWord("SHADOWPROJECTOR"),
                                            RoomWord("SUN"),           RoomWord("FLOOR"),
                                            RoomWord("FENCECOLLISION")};
