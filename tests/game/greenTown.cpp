// The rules of Green Town's rooms, with everything put where it matters. How they are solved on foot is another
// test.
#include "exploreTest.h"
#include "progress/gameData.h"
#include "rooms/haldenLounge.h"

namespace {

// The values are room numbers, used to enter a room and as the second index of m_roomFinished.
// Number 2 is left out, so the yard is 4 and the garage 5.
enum GreenTownRoom { GARDEN, LOUNGE, LORNA_GARDEN = 3, YARD, GARAGE };

}  // namespace

// Puts blocks and the player straight to where a rule applies, instead of walking there. A failed
// ASSERT in one of these helpers leaves only the helper, and the test itself goes on.
struct GreenTown : ExploreTest {
    void Enter(int room) { EnterRoom(SAMPLE_DISC, QGM_LEVEL_RESIDENTIAL, room); }

    // Throws for a name the room doesn't have, so the test fails with that name instead of
    // following a null pointer. The block belongs to the current room and has to be looked up
    // again after a change of rooms.
    static QGM_CollisionBlock& Block(const std::string& name) {
        QGM_CollisionBlock* const block = Room().m_collision.BlockFinder(name.c_str());
        if (!block) throw std::runtime_error("no block " + name);
        return *block;
    }
    static void PutBox(int box, float x, float y, float z) {
        Block("StackBlock0" + std::to_string(box)).SetPosition(x, y, z, QGM_POS_CURRENT);
    }
    static void PutPlayerOn(const char* block) {
        // The player is put a tile and a quarter above the block's own position, not into the
        // block.
        Player().SetPosition(Block(block).m_at[QGM_POS_CURRENT].position + _TBVector3(0, 1.25f * kTile, 0),
                             QGM_POS_CURRENT);
    }
    // After the scene, and the words about the boxes.
    void EnterLounge() {
        Enter(LOUNGE);
        Player().SetPosition(14, 1, 14, QGM_POS_CURRENT);
        ASSERT_TRUE(RunUntil([] { return Player().m_talking; }, 120));
        ASSERT_TRUE(PressUntil([] { return !Player().m_talking; }));
    }
    // Through the scene and the battle that follows it.
    void Fight(bool won) {
        ASSERT_TRUE(PressUntil([] { return HeadIs("Battle"); }, 3000, {QGM_BUTTON_A, QGM_BUTTON_B}));
        EndBattle(won);
        if (won) g_gameData.m_garage.CollectRobot(g_battleInfo->m_opponent, 1);
        // A battle that is still starting would be taken for the next one when a test fights
        // twice.
        ASSERT_TRUE(PressUntil([] { return CanWalk() && !Room().IsBattleStarting(); }, 3000, {QGM_BUTTON_B}));
    }
};

TEST_F(GreenTown, TheCrateStaysWhereItWasPushed) {
    Enter(GARDEN);
    Block("DoorBlockingCrate").SetPosition(9, 1, 13, QGM_POS_CURRENT);
    Frames(2);
    // Leads into the same room again, so the crate's place must have outlived the room it was
    // pushed in.
    Room().ChangeArea(GARDEN, QGM_LEVEL_RESIDENTIAL, kNoExit);
    ASSERT_TRUE(AwaitNextRoom());
    EXPECT_EQ(Block("DoorBlockingCrate").GetPosition().x, 2375);
}

TEST_F(GreenTown, SomebodyWaitsNextDoorUntilStrunnIsWon) {
    Enter(GARDEN);
    g_gameData.m_roomFinished[0][LOUNGE] = 1;
    // The garden is entered anew for each value. First Strunn isn't won and somebody must speak,
    // then he is and nobody may.
    for (const int8_t isWon : {0, 1}) {
        g_gameData.m_roomFinished[0][LORNA_GARDEN] = isWon;
        Room().ChangeArea(GARDEN, QGM_LEVEL_RESIDENTIAL, kNoExit);
        ASSERT_TRUE(AwaitNextRoom());
        const auto speaks = [] {
            return std::ranges::any_of(Room().m_helpMarkers, [](const auto& marker) {
                // The speaker is known by an armed marker with this radius, not by a name.
                return marker && marker->m_armed && marker->m_radius == 20000;
            });
        };
        // When nobody speaks this runs to its limit, which is what proves the silence.
        EXPECT_EQ(RunUntil(speaks, 32 * 60), !isWon);
    }
}

TEST_F(GreenTown, TheLoungeOffersToBeginAnewOnce) {
    EnterLounge();
    PutBox(1, 20, 1, 18);  // that is hopeless for an upper box only
    Frames(60);
    EXPECT_FALSE(Player().m_talking);
    // Here a lower box is stuck as well, so the offer has to come.
    PutBox(1, 21, 1, 19);
    ASSERT_TRUE(RunUntil([] { return Player().m_talking; }, 120));
    Press(QGM_BUTTON_Z);
    ASSERT_TRUE(AwaitNextRoom());
    // The room was loaded again, and the box is back on a tile where it may stand.
    EXPECT_EQ(BlockOnInvalidTile(&Block("StackBlock01")), 0);
}

TEST_F(GreenTown, FourBoxesInTheCornerSendTheVanAway) {
    EnterLounge();
    // Boxes 1 and 2 stand on the floor at z 13 and 14, and box 3 on top of box 1. Box 4 on top of
    // box 2 completes the square of two by two, and three boxes must not be enough.
    for (const int box : {1, 2, 3}) PutBox(box, 24, box < 3 ? 1.f : 2.f, box == 2 ? 14.f : 13.f);
    Frames(10);
    EXPECT_FALSE(Room().IsRoomFinished());
    PutBox(4, 24, 2, 14);
    Frames(10);
    EXPECT_TRUE(Room().IsRoomFinished());
    const float van = Block("CAR;A").GetPosition().z;
    PutPlayerOn("Completed Switch;A");
    Frames(120);
    EXPECT_GT(Block("CAR;A").GetPosition().z, van + kTile);
    // The garden has a van of its own under another name, which has to stand where the one from
    // the lounge drove.
    Room().ChangeArea(GARDEN, QGM_LEVEL_RESIDENTIAL, LOUNGE);
    ASSERT_TRUE(AwaitNextRoom());
    EXPECT_GT(Block("Car;A").GetPosition().z, 25 * kTile);  // on the street
}

TEST_F(GreenTown, WhoeverLosesTheFirstLessonMeetsStrunnAgain) {
    Enter(LORNA_GARDEN);
    // The defeat comes first, because the room must stay open after it for the second fight.
    for (const bool won : {false, true}) {
        PutPlayerOn("scene");
        Fight(won);
        EXPECT_EQ(Room().IsRoomFinished(), won);
        EXPECT_EQ(Room().m_collision.BlockFinder("STRUNN_PICKUP") != nullptr, !won);
    }
}

TEST_F(GreenTown, MowletSpeaksBeforeHeFights) {
    Enter(YARD);
    // Without a collision the player can't touch Mowlet and start the battle before the talk.
    EXPECT_EQ(Block("MOWLET_PICKUP").m_collisionType, QGM_COLLIDE_NONE);
    for (const bool won : {false, true}) {
        Player().SetPosition(13, 1, 12, QGM_POS_CURRENT);
        ASSERT_TRUE(RunUntil([] { return Player().m_talking; }, 120));
        EXPECT_FALSE(Room().IsBattleStarting());
        Fight(won);
        EXPECT_EQ(Room().IsRoomFinished(), won);
    }
}

TEST_F(GreenTown, ThreeRobotsEndTheDistrict) {
    Enter(GARAGE);
    // Two robots and the finished yard are given here, so the one won in the garage is the third.
    for (const int robot : {QGM_ROBOT_STRUNN, QGM_ROBOT_MOWLET}) g_gameData.m_garage.CollectRobot(robot, 1);
    g_gameData.m_roomFinished[0][YARD] = 1;
    for (const bool won : {false, true}) {
        Player().SetPosition(18, 1, 13, QGM_POS_CURRENT);
        Fight(won);
        EXPECT_EQ(Room().m_collision.BlockFinder("OSSARY_PICKUP") != nullptr, !won);
        const QGM_HelpMarker& hint = *Room().HelpMarkerFinder("ossary, open cage");
        EXPECT_EQ(hint.Lines()[0] == hint.m_afterBattle, won);
    }
    // Leaving the garage after the victory leads to the cut scene instead of the yard.
    Room().ChangeArea(YARD, QGM_LEVEL_RESIDENTIAL, GARAGE);
    ASSERT_TRUE(RunUntil([] { return HeadIs("CutScene"); }));
    ASSERT_TRUE(PressUntil([] { return HeadIs("Post Boss Save"); }, 3000, {QGM_BUTTON_B}));
    EXPECT_EQ(g_gameData.m_districtOpen[QGM_LEVEL_PLUMBROOKDAY], 1);
    ASSERT_TRUE(PressUntil([] { return HeadIs("Donut Exterior"); }, 6000, {QGM_BUTTON_B}));
}
