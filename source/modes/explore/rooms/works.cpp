// The Works: sewers, a plant and scaffolds. Cables move once they carry power.
#include <algorithm>
#include <array>

#include "blocks/blockSwitch.h"
#include "blocks/characterBlocks.h"
#include "progress/gameData.h"
#include "rooms/plantInt1.h"
#include "rooms/scaffold2.h"
#include "rooms/storyRoom.h"

namespace {

// The texture rows of g_works take a plain function of the room, so the member call is wrapped in
// one.
bool IsFinished(const QGM_StoryRoom& room) { return room.IsRoomFinished(); }

// The generator stands in another room, so this asks the saved progress and not the room's own
// blocks. The 2 is the place of "Sewer 2" in g_works; a row put in before it would make this ask
// about the wrong room. The district is that of the asking room, so it works only from within The
// Works.
bool GeneratorRuns(const QGM_StoryRoom& room) {
    constexpr int kSewer2 = 2;
    return g_gameData.m_roomFinished[size_t(room.m_district)][kSewer2];
}

// Looks the block up by name at each call and keeps no pointer. Without a block of that name the
// lift counts as standing.
bool LiftRuns(const QGM_StoryRoom& room) {
    const QGM_CollisionBlock* lift = room.m_collision.BlockFinder("lift1");
    return lift && lift->m_direction == QGM_DIRECTION_FORWARD;
}

// A belt that isn't found counts as standing, so BeltStands is true for it. Scaffold 2 hangs its
// belt texture on this and one of its cables on the opposite, so the two conditions never hold
// together.
bool BeltRuns(const QGM_StoryRoom& room) {
    const QGM_CollisionBlock* belt = room.m_collision.BlockFinder("conv1;B");
    return belt && belt->m_speed > 0;
}
bool BeltStands(const QGM_StoryRoom& room) { return !BeltRuns(room); }

// Three pipes close the gap in its pipeline, whichever lies where. They fit when they lie along it.
class QGM_Scaffold1 : public QGM_StoryRoom {
  public:
    using QGM_StoryRoom::QGM_StoryRoom;

    // In a finished room the names aren't looked up, and all the pointers stay NULL. Otherwise a
    // single missing block makes Init fail.
    int Init() override {
        if (!QGM_StoryRoom::Init()) return 0;
        return IsRoomFinished() || Know({{"roll1;A", m_pipes[0]},
                                         {"roll1;D", m_pipes[1]},
                                         {"roll1;E", m_pipes[2]},
                                         {"lift1;A", m_lift},
                                         {"timed_tip_switch", m_tip}});
    }
    void Update() override {
        QGM_StoryRoom::Update();
        // IsRoomFinished has to be asked before the pipes: in a room that was finished on entry
        // they are NULL, and IsInGap reads through them.
        if (!Runs() || IsRoomFinished() || !std::ranges::all_of(m_pipes, IsInGap)) return;
        // Fixed first, so that no pipe can be rolled out of the gap again once the lift has its
        // direction.
        for (QGM_CollisionBlock* pipe : m_pipes) Fix(pipe);
        m_lift->m_direction = QGM_DIRECTION_FORWARD;
        for (const auto& record : m_tip->m_switches) record->usesLeft = record->state = 0;
        m_camera.StartCameraCase("CameraCase-32", 4);
        LetOnlySpeak("steam");
        // The cast asks for the block of this name to be an NPC. If he is missing, the rest of the
        // ending still happens.
        if (QGM_CollisionBlock* ulmo = FindBlock("Ulmo"))
            static_cast<QGM_NPCBlock*>(ulmo)->SayOnly("STR_ULMO_SCAFFOLD_RUNS");
        // From here on the test at the top of Update is true, so the ending plays once.
        FinishRoom();
    }

  private:
    // The gap runs along x, through three places 250 apart. Both accepted states have red and blue
    // on top and in front, which leaves yellow to point along x. The position must equal one of
    // the places, so a pipe on its way from 3625 to 3875 doesn't count yet. Each pipe is tested
    // alone, and which one fills which place doesn't matter.
    static bool IsInGap(const QGM_CollisionBlock* pipe) {
        const _TBVector3 kGap[] = {{3625, 1875, 3125}, {3875, 1875, 3125}, {4125, 1875, 3125}};
        const bool liesAlong =
            pipe->m_rollState == QGM_ROLL_REDTOP_BLUEZ || pipe->m_rollState == QGM_ROLL_BLUETOP_REDZ;
        return liesAlong && std::ranges::count(kGap, pipe->m_at[QGM_POS_CURRENT].position);
    }

    std::array<QGM_CollisionBlock*, 3> m_pipes = {};
    QGM_CollisionBlock* m_lift = nullptr;
    QGM_CollisionBlock* m_tip = nullptr;  // for whoever takes long
};

}  // namespace

// A row's index is its room number, and the digits in nearby count the same way: "13" in the first
// row leads to Sewer1 and Plant Ext. The empty row keeps Scaffold 1 at 6 and Scaffold 2 at 7.
const QGM_RoomRow g_works[] = {
    {.name = "Sewer Entrance",
     .nearby = "13",
     .hopeless = {{"crate"},
                  ReadPoints(9, 8,
                             "xx...........x\n"
                             "..xxxxxxxxxxx")},
     .textures = {{"textures\\cons_eleccabler.gif", IsFinished}}},
    {.name = "Sewer1",
     .nearby = "02",
     .hopeless = {{"slide1", "slide2"},
                  ReadPoints(9, 19,
                             ".............x\n"
                             ".x........x.xx.x\n"
                             "x..............x\n"
                             "\n"
                             "\n"
                             "x..............x\n"
                             "\n"
                             "\n"
                             "x.........x....x\n"
                             "xx...x....x...xx")},
     .placed = {.blocks = {"slide1", "slide2"},  // trolleys dam the channel
                .places = {{4375, 375, 3625}, {4125, 375, 3625}},
                .marker = "still wheel"}},
    {.name = "Sewer 2", .nearby = "13", .textures = {{"textures\\cons_eleccable3.gif", IsFinished}}},
    {.name = "Plant Ext.",
     .nearby = "246",
     .barred = {{{1875, 1625, 5125}, XMIN}, {{1875, 1625, 4875}, XMIN}},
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
     .open = OpenRoom<QGM_PlantInt1>,
     .barred = {{{2625, 2875, 3375}, ZMIN}},  // off the lift it would fall down the stairs
     .textures = {{"textures\\convtop.gif"},
                  {"textures\\cons_eleccabler.gif"},
                  {.file = "textures\\cons_gootemp.bmp", .v = 1}}},
    {},  // a trial room
    {.name = "Scaffold 1",
     .nearby = "37",
     .open = OpenRoom<QGM_Scaffold1>,
     .textures = {{"textures\\cons_eleccabler.gif", IsFinished}, {.file = "textures\\cons_goo.bmp", .u = 1}}},
    {.name = "Scaffold 2",
     .nearby = "6",
     .open = OpenRoom<QGM_Scaffold2>,
     .barred = {{{1875, 2875, 4625}, XMAX},
                {{3625, 2875, 4625}, XMIN},
                {{1875, 2875, 4625}, XMIN},
                {{3625, 2875, 4625}, XMAX}},
     .textures = {{.file = "textures\\convtop.gif", .moves = BeltRuns, .speed = 5},
                  {"textures\\cons_eleccable2.gif", BeltStands},
                  {"textures\\cons_eleccabler.gif", IsFinished}}},
};
