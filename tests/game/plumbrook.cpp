// What Plumbrook's rooms watch beside their scripts. How they are solved on foot is another test.
#include <map>
#include <set>

#include "exploreTest.h"
#include "progress/gameData.h"
#include "resources/actorResource.h"
#include "rooms/storyRoom.h"
#include "walkMap.h"

namespace {

// These are the rooms' numbers in the district, passed to EnterRoom and used as an index into
// m_helpDialogs, so the order is fixed: HOTEL isn't entered by any test here, but it keeps ROAD at
// 7.
enum PlumbrookRoom { PIZZA_STREET, PIZZERIA, DONUT_BAR, GYM, CAR_PARK, VERRIN, HOTEL, ROAD };

}  // namespace

struct Plumbrook : ExploreTest {
    void Enter(int room) { EnterRoom(SAMPLE_DISC, QGM_LEVEL_PLUMBROOKDAY, room); }
    // The name must belong to a block of the present room, as the result is dereferenced at once.
    // Each call searches anew, so it finds the right block even after the room was built again.
    static QGM_CollisionBlock& Block(const char* name) { return *Room().m_collision.BlockFinder(name); }
};

TEST_F(Plumbrook, TheGlassDoorOpensForWhoComesNear) {
    Enter(DONUT_BAR);
    const auto plays = [](const char* anim) {
        QGM_ActorResource* door = Block("door;A").m_actor;
        return door->IsAnimPlaying(door->FindAnim(bkStringCRC(anim)));
    };
    // Each step expects another move than the one before it, so an animation left over from the
    // last step can't pass for the new one.
    for (const auto& [x, move] : {std::pair(12.0f, "open"), {8.0f, "close"}, {16.0f, "open"}}) {
        Player().SetPosition(x, 1, 16, QGM_POS_CURRENT);
        Frames(3);
        EXPECT_TRUE(plays(move)) << x;
    }
}

// Whoever falls beside them doesn't push them once more.
TEST_F(Plumbrook, BlocksThatLieInTheWaterFinishTheRoom) {
    const struct {
        int room;
        const char* hint;                                        // that helps no more
        std::vector<std::pair<const char*, _TBVector3>> blocks;  // tiles
    } kCases[] = {{CAR_PARK, "gap", {{"push1", {10, 1, 18}}}},
                  {ROAD, "crossing", {{"upper block", {14, 11, 20}}, {"block", {14, 11, 21}}}}};
    for (const auto& [room, hint, blocks] : kCases) {
        Enter(room);
        for (const auto& [name, tile] : blocks) {
            // Asked before each block is placed, so on the road it also shows that the upper block
            // alone doesn't finish the room.
            EXPECT_FALSE(Room().IsRoomFinished()) << name;
            Block(name).SetPosition(tile.x, tile.y, tile.z, QGM_POS_CURRENT);
            Frames(60);
        }
        EXPECT_TRUE(Room().IsRoomFinished()) << room;
        EXPECT_FALSE(Room().HelpMarkerFinder(hint)->m_armed) << hint;
        End();
    }
}

// He has been introduced before the battle, or hasn't.
TEST_F(Plumbrook, OnceARobotIsWonOnlyTheWayOnIsTold) {
    for (const bool isHeard : {true, false}) {
        Enter(ROAD);
        const QGM_HelpMarker& hint = *Room().HelpMarkerFinder("hoplin");
        // Both are references, so the checks after the battle read what it made of them.
        const auto& lines = hint.Lines();
        auto& lastLines = g_gameData.m_helpDialogs[QGM_LEVEL_PLUMBROOKDAY][ROAD];
        const int way = hint.m_afterBattle;
        // The way must differ from 0 and from the present line, or the comparisons below would
        // prove nothing.
        EXPECT_TRUE(way && lines[0] != way && !lines[1]);
        // Stands for a hint that was told last. If nobody heard it the entry stays 0, and the
        // battle mustn't put the way there.
        if (isHeard) lastLines = lines;
        PutPlayerAt(&Block("grubbet robot"));
        g_gameData.m_garage.CollectRobot(QGM_ROBOT_HOPLIN, 1);
        EndBattle(true);
        ASSERT_TRUE(PressUntil(CanWalk, 3000, {QGM_BUTTON_B}));
        EXPECT_EQ(lines, (std::array{way, 0, 0, 0}));
        EXPECT_EQ(lastLines[0], isHeard ? way : 0);
        End();
    }
}

TEST_F(Plumbrook, BlocksSideBySideInTheWaterAreLost) {
    Enter(ROAD);
    Block("block").SetPosition(14, 11, 20, QGM_POS_CURRENT);
    // One block in the water is no loss yet. The second then lands beside it at x 15, not behind
    // it at z 21, where the two would finish the room.
    Frames(120);
    EXPECT_FALSE(Player().m_talking);
    Block("upper block").SetPosition(15, 11, 20, QGM_POS_CURRENT);
    EXPECT_TRUE(RunUntil([] { return Player().m_talking; }, 120));
    EXPECT_FALSE(Room().IsRoomFinished());
    ASSERT_TRUE(PressUntil([] { return !Player().m_talking; }));
    EXPECT_EQ(g_gameData.m_helpDialogs[QGM_LEVEL_PLUMBROOKDAY][ROAD][0], 0) << "X offers a restart after it";
}

// Whoever pushes it stands behind it, and can climb over it to get there.
TEST_F(Plumbrook, RoomsKnowEachPlaceFromWhichTheirBlockIsLost) {
    using Tile = std::pair<int, int>;
    const struct {
        int room;
        const char* block;
        Tile start, goal;
        std::map<Tile, Tile> walkways;  // where they take it
    } kCases[] = {
        {CAR_PARK, "push1", {15, 10}, {10, 18}, {}},
        {VERRIN, "parcel", {11, 16}, {21, 15}, {{{9, 14}, {9, 9}}, {{9, 10}, {9, 9}}, {{21, 10}, {21, 15}}}}};
    for (const auto& [room, block, start, goal, walkways] : kCases) {
        Enter(room);
        // The map shall show the room without the block, since the search moves it from tile to
        // tile itself.
        Block(block).Remove();
        const WalkMap map(Room());
        const auto isFree = [&](Tile tile) { return map.CanStand({tile.first, 1, tile.second}); };
        const auto add = [](std::vector<Tile>& tiles, Tile tile) {
            // A tile is listed once, which ends both loops below even where the block can be
            // pushed in a circle.
            if (!std::ranges::count(tiles, tile)) tiles.push_back(tile);
        };

        std::vector<Tile> reached = {start}, saved = {goal};
        std::map<Tile, std::vector<Tile>> before;  // where it can come from
        for (size_t i = 0; i < reached.size(); ++i) {
            // Taken as a copy and by index, because add may move the vector's memory while it is
            // being walked.
            const auto [x, z] = reached[i];
            for (const auto& [east, north] : {Tile(1, 0), {-1, 0}, {0, 1}, {0, -1}}) {
                Tile next{x + east, z + north};
                // To push east from 15, 10 the player stands on 14, 10 and the block goes to 16,
                // 10, so both must be free. The goal is let through even if nobody can stand on
                // it.
                if (!isFree({x - east, z - north}) || (!isFree(next) && next != goal)) continue;
                // A walkway carries the block on, so the push is noted for the tile where it ends:
                // in VERRIN one onto 21, 10 arrives at 21, 15, which is the goal.
                if (const auto way = walkways.find(next); way != walkways.end()) next = way->second;
                before[next].push_back({x, z});
                // A block at the goal isn't pushed any further.
                if (next != goal) add(reached, next);
            }
        }
        for (size_t i = 0; i < saved.size(); ++i)
            for (const Tile& tile : before[saved[i]]) add(saved, tile);

        std::set<Tile> lost, known;
        for (const Tile& tile : reached)
            if (!std::ranges::count(saved, tile)) lost.insert(tile);
        // The points are turned into tiles to be comparable. Equal sets mean that the table lacks
        // no lost tile and names none from which the goal can still be reached.
        for (const auto& [x, z] : FindRoomRow(QGM_LEVEL_PLUMBROOKDAY, room).hopeless.points)
            known.insert({TileAt(x), TileAt(z)});
        EXPECT_EQ(known, lost) << block;
        End();
    }
}

// Both places are tried in one run: at good the room keeps silent, at lost it speaks and can be
// begun anew.
struct HopelessPlace {
    const char* name;
    int room;
    const char* block;
    _TBVector3 good, lost;  // tiles
};

struct PlumbrookPuzzles : Plumbrook, testing::WithParamInterface<HopelessPlace> {};

TEST_P(PlumbrookPuzzles, BeginAnewWhenNothingElseHelps) {
    const auto& [name, room, block, good, lost] = GetParam();
    Enter(room);
    // Kept from the untouched room, to tell after the restart that the block is back.
    const float start = Block(block).GetPosition().x;
    Block(block).SetPosition(good.x, good.y, good.z, QGM_POS_CURRENT);
    Frames(60);
    EXPECT_FALSE(Player().m_talking);
    Block(block).SetPosition(lost.x, lost.y, lost.z, QGM_POS_CURRENT);
    ASSERT_TRUE(RunUntil([] { return Player().m_talking; }, 120));
    // Z accepts while the text is still shown, and the room is then entered again.
    Press(QGM_BUTTON_Z);
    ASSERT_TRUE(AwaitNextRoom());
    EXPECT_EQ(Block(block).GetPosition().x, start);
}

const HopelessPlace kHopeless[] = {
    {"PizzaStreet", PIZZA_STREET, "rolling block;A", {10, 1, 19}, {9, 1, 19}},
    {"Pizzeria", PIZZERIA, "slide_trolley", {20, 1, 18}, {21, 1, 18}},
    {"Gym", GYM, "push;B", {10, 2, 12}, {10, 1, 10}},
    {"CarPark", CAR_PARK, "push1", {15, 1, 11}, {15, 1, 12}},
    {"Road", ROAD, "upper block", {14, 11, 14}, {14, 12, 16}},
};
// GoogleTest takes only letters, digits and underscores in these names, so the ones in kHopeless
// have no spaces.
INSTANTIATE_TEST_SUITE_P(, PlumbrookPuzzles, testing::ValuesIn(kHopeless),
                         [](const auto& test) { return test.param.name; });
