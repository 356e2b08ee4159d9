// Plumbrook by day: shops, and a puzzle before each.
#include "rooms/storyRoom.h"
#include "sound/sfxResource.h"

namespace {

// Each row names only a file, so the defaults of QGM_MovingTextureRow hold: no condition, no flow,
// and frames that follow the room's timer at speed 1. For both rooms that take these rows the
// files are looked up in what PackageOfRoom returns, so a picture added here has to be there for
// each of the two. The list stands above g_plumbrook because objects of one file are set up from
// top to bottom, and the table reads it while it is being filled.
const std::vector<QGM_MovingTextureRow> kTelevisions = {{"textures\\vn_tv1.gif"},
                                                        {"textures\\vn_tv2.gif"},
                                                        {"textures\\vn_tv3.gif"},
                                                        {"textures\\vn_tv4.gif"},
                                                        {"textures\\vn_tv5.gif"}};

// Its screens are heard all over the hall.
class QGM_VerrinHall : public QGM_StoryRoom {
  public:
    // Started in the constructor, the sound begins before Init has run. AddSound picks its package
    // by m_district, a member of the base class, so the call has to stay in the body, which runs
    // once the base is built. The hearing distance is given in tiles, unlike the places in the
    // table below.
    explicit QGM_VerrinHall(const char* name) : QGM_StoryRoom(name) {
        constexpr float kVolume = 0.6f, kHearing = 40;  // tiles
        AddSound("television.wav")->PlaySfx(kVolume, 1, 0, 1, nullptr, kHearing);
    }
};

// Whoever is across the water needs no hint about blocks any more.
class QGM_Road : public QGM_StoryRoom {
  public:
    using QGM_StoryRoom::QGM_StoryRoom;

    // The base class goes first, since its QGM_PlacedBlocks may finish the room in this very
    // frame, and then the hint falls silent in the same frame. LetOnlySpeak passes over markers
    // that have started or are passing; this doesn't look at that, and it also works in a room
    // finished on an earlier visit, where QGM_PlacedBlocks does nothing any more.
    void Update() override {
        QGM_StoryRoom::Update();
        if (!Runs() || !IsRoomFinished()) return;
        if (QGM_HelpMarker* hint = HelpMarkerFinder("DIALOG TIMED reuse blocks")) hint->SilenceForGood();
    }
};

}  // namespace

// A row's index is its room number, since FindRoomRow looks up kDistricts[district][room]: rows
// must not be sorted or left out. Read as such numbers, the digits of nearby come in pairs, as
// room 2 names 6 and room 6 names 2. Inner rows without member names are filled by position: for
// the Road, 3000.25 is one of the heights and 2500.25 is usedUp. So two blocks with their feet at
// 2500.25 bring the offer of a restart, unless they have just finished the room. Points and
// heights are compared exactly, so a block on its way between them doesn't count.
const QGM_RoomRow g_plumbrook[] = {
    {.name = "Pizza Exterior",
     .nearby = "12",
     .hopeless = {{"rolling block;A"},
                  {{2375, 4875}, {6625, 4875}, {3375, 5125}, {3875, 2875}, {4375, 2875}, {3375, 2875}}}},
    {.name = "Pizza Interior",
     .nearby = "0",
     .hopeless = {{"slide_trolley"},
                  {{5375, 4625},
                   {2125, 1625},
                   {1875, 4125},
                   {1875, 4375},
                   {1875, 3625},
                   {3125, 4625},
                   {3625, 2875},
                   {5625, 2875},
                   {4375, 4625},
                   {4125, 4625}}}},
    {.name = "Donut Exterior",
     .nearby = "036",
     .hopeless = {{"crate", "crate 2"}, {}, {500.25f}},
     .door = {.block = "door;A",
              .middle = {750, 0, 0},
              .radius = 1000,
              .opens = {"open", "slidedooropen.wav"},
              .closes = {"close", "slidedooropen.wav"},
              .speed = 0.7f,
              .pitch = 1.5f}},
    {.name = "Fitness Exterior",
     .nearby = "24",
     .barred = {{{3875, 625, 4125}, ZMIN}},  // a tower there would wall him in below the terrace
     .hopeless = {.blocks = {"push;A", "push;B", "push;C"},
                  .points = ReadPoints(9, 17,
                                       "xxxxx...xxxxxx\n"
                                       "x...........x\n"
                                       "x\n"
                                       "x...........x\n"
                                       "x............x\n"
                                       "x............x\n"
                                       "xx.xxxxxxxxxxx"),
                  .heights = {1000.25f, 250.25f},
                  .stacked = {{2625, 750.25f, 3125},
                              {2625, 750.25f, 4125},
                              {3375, 750.25f, 4125},
                              {3875, 750.25f, 3125},
                              {4375, 750.25f, 3125},
                              {4375, 750.25f, 4125},
                              {5125, 750.25f, 4125},
                              {5375, 750.25f, 3125}}}},
    {.name = "Car Park",
     .nearby = "35",
     .hopeless = {{"push1"},
                  {{2625, 3125},
                   {3125, 2625},
                   {3375, 3875},
                   {3625, 4625},
                   {3875, 2125},
                   {3875, 3125},
                   {3875, 3625},
                   {4125, 3375},
                   {4625, 2375},
                   {4875, 2125},
                   {4875, 5375},
                   {5125, 3625},
                   {5125, 4125}}},
     .placed = {{"push1"}, {{2625, 125, 4625}}, "across"}},  // the jump from there may cost a life
    {.name = "Verrin Interior",
     .nearby = "47",
     .open = OpenRoom<QGM_VerrinHall>,
     .hopeless = {{"parcel"},
                  ReadPoints(7, 18,
                             "xxxxxx\n"
                             "x....x\n"
                             "x....x\n"
                             "x....x\n"
                             "\n"
                             "\n"
                             ".........x\n"
                             "\n"
                             "x.....x..........x\n"
                             "x................x\n"
                             "x................x\n"
                             "x................x\n"
                             "xxxxxxxxxxxxxxxxxx")},
     .textures = kTelevisions},
    {.nearby = "2", .hopeless = {{"trunk"}, {{2875, 2625}, {6125, 3375}}}},  // the hotel
    {.name = "Road",
     .nearby = "5",
     .open = OpenRoom<QGM_Road>,
     .barred = {{{4625, 2875, 3125}, XMIN},
                {{4375, 2875, 3375}, ZMIN},
                {{4125, 2875, 3375}, ZMIN},
                {{3875, 2875, 3125}, XMAX}},
     // Along walls, one upon the other, or apart in the water.
     .hopeless = {{"block", "upper block"},
                  ReadPoints(10, 18,
                             "x..........x\n"
                             "x\n"
                             "x\n"
                             "x\n"
                             "x\n"
                             "x............x\n"
                             ".....x..x"),
                  {3000.25f},
                  2500.25f},
     .placed = {{"block", "upper block"}, {{4125, 2625, 5125}, {4125, 2625, 5375}}, "across", true},
     .textures = kTelevisions},
};
