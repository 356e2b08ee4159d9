// The Works: sewers, a plant and scaffolds. Cables move once they carry power.
#include "progress/gameData.h"
#include "rooms/storyRoom.h"

namespace {

bool IsFinished(const QGM_StoryRoom& room) { return room.IsRoomFinished(); }

bool GeneratorRuns(const QGM_StoryRoom& room) {
    constexpr int kSewer2 = 2;
    return g_gameData.m_roomFinished[size_t(room.m_district)][kSewer2];
}

bool LiftRuns(const QGM_StoryRoom& room) {
    const QGM_CollisionBlock* lift = room.m_collision.BlockFinder("lift1");
    return lift && lift->m_direction == QGM_DIRECTION_FORWARD;
}

}  // namespace

const QGM_RoomRow g_works[] = {
    {.name = "Sewer Entrance", .nearby = "13", .textures = {{"textures\\cons_eleccabler.gif", IsFinished}}},
    {.name = "Sewer1", .nearby = "02"},
    {.name = "Sewer 2", .nearby = "13", .textures = {{"textures\\cons_eleccable3.gif", IsFinished}}},
    {.name = "Plant Ext.",
     .nearby = "246",
     .door = {.block = "shutter_mesh;A",
              .middle = {0, 0, -500},
              .radius = 750,
              .opens = {"opening", "shutteropen.wav"},
              .closes = {"closing", "shutterclose.wav"}},
     .textures = {{"textures\\cons_eleccable2.gif"},
                  {"textures\\cons_eleccabler.gif", LiftRuns},
                  {"textures\\cons_eleccable3.gif", GeneratorRuns}}},
    {.name = "Plant Internal 1",
     .nearby = "3",
     .textures = {{"textures\\convtop.gif"},
                  {"textures\\cons_eleccabler.gif"},
                  {.file = "textures\\cons_gootemp.bmp", .v = 1}}},
    {},  // a trial room
    {.name = "Scaffold 1",
     .nearby = "37",
     .textures = {{"textures\\cons_eleccabler.gif", IsFinished}, {.file = "textures\\cons_goo.bmp", .u = 1}}},
    {.name = "Scaffold 2",
     .nearby = "6",
     .textures = {{"textures\\cons_eleccable2.gif", IsFinished}, {"textures\\cons_eleccabler.gif", IsFinished}}},
};
