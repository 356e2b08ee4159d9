// What the rooms of Vossa's Base watch beside their scripts. How they are solved on foot is another test.
#include "exploreTest.h"
#include "progress/gameData.h"
#include "resources/stringTable.h"

struct VossasBase : ExploreTest {
    static constexpr int kControlRoom = 7;

    // Dismisses the greeting, so that later talk is due to what the test does. A failed ASSERT
    // leaves this helper, not the test that called it.
    void EnterControlRoomAndBeGreeted() {
        EnterRoom(SAMPLE_DISC, QGM_LEVEL_VOSSABASE, kControlRoom);
        ASSERT_TRUE(RunUntil([] { return Player().m_talking; }));
        ASSERT_TRUE(PressUntil([] { return !Player().m_talking; }));
    }
};

TEST_F(VossasBase, TheLaboratorysLiftWaitsForThreeRobots) {
    constexpr int kLaboratory = 2;
    EnterRoom(SAMPLE_DISC, QGM_LEVEL_VOSSABASE, kLaboratory);
    const QGM_CollisionBlock& lift = *Room().m_collision.BlockFinder("lift ");
    const _TBVector3 below = lift.GetPosition();
    const auto stepOn = [&] {
        // First two tiles beside it, then right above it, so that he arrives anew at every call.
        for (const float aside : {-2 * kTile, 0.0f}) {
            Player().SetPosition(below + _TBVector3{0, 2 * kTile, aside}, QGM_POS_CURRENT);
            Frames(60);
        }
    };
    const struct {
        int robot;
        const char* missing;  // said before it is won, and again when X is pressed
    } cases[] = {{QGM_ROBOT_FENNET, "STR_LABORATORY_TEXT2"},
                 {QGM_ROBOT_DOUSEY, "STR_CONTROL_ROOM_TEXT4"},
                 {QGM_ROBOT_TOLVAR, "STR_CONTROL_ROOM_TEXT3"}};
    // A robot is won at the end of a round, so each round lacks the next one: with none the hint
    // is that of the first case, then that of the second, then that of the third.
    for (const auto& [robot, missing] : cases) {
        stepOn();
        EXPECT_TRUE(Player().m_talking) << "before robot " << robot;
        ASSERT_TRUE(PressUntil([] { return !Player().m_talking; }));
        // The array has four places and two are named; the other two are 0 and are compared as
        // well.
        const std::array<int32_t, 4> lines = {g_strings->StringNameToIndex(missing),
                                              g_strings->StringNameToIndex("STR_LABORATORY_TEXT3")};
        EXPECT_EQ(g_gameData.m_helpDialogs[QGM_LEVEL_VOSSABASE][kLaboratory], lines) << "before robot " << robot;
        Frames(60);
        EXPECT_EQ(lift.GetPosition(), below) << "before robot " << robot;
        g_gameData.m_garage.CollectRobot(robot, 1);
    }
    // One foot beside it is none too few.
    Player().SetPosition(below + _TBVector3{0, 2 * kTile, -100}, QGM_POS_CURRENT);
    // More than a tile, so that a small jolt doesn't pass for a ride.
    EXPECT_TRUE(RunUntil([&] { return lift.GetPosition().y > below.y + kTile; }, 300));
    EXPECT_FALSE(Player().m_talking);
}

TEST_F(VossasBase, TheLaboratoryOffersToBeginAnewOnceACrateIsLost) {
    constexpr int kLaboratory = 2;
    const _TBVector3 places[] = {{12, 6, 9}, {10, 6, 10}, {12, 6, 12}, {9, 7, 10}};  // in tiles
    for (const _TBVector3& lost : places) {  // at both walls, on top of another crate in the bath, on the counter
        // A fresh room for every place, since a lost crate would still be lost in the next round.
        EnterRoom(SAMPLE_DISC, QGM_LEVEL_VOSSABASE, kLaboratory);
        const auto speaksAfter = [this](const char* crate, _TBVector3 tile) {
            // Three numbers are tiles here, whereas the vector form used for the player takes
            // units, hence its kTile.
            Room().m_collision.BlockFinder(crate)->SetPosition(tile.x, tile.y, tile.z, QGM_POS_CURRENT);
            return RunUntil([] { return Player().m_talking; }, 120);
        };
        EXPECT_FALSE(speaksAfter("high crate", {10, 6, 12}));
        EXPECT_FALSE(speaksAfter("crate", {12, 6, 12}));
        // The crates stay where they are put. This one is moved once more below, so the silence
        // here shows that the talk comes from its new place.
        EXPECT_FALSE(speaksAfter("far crate", {12, 6, 10}));
        EXPECT_TRUE(speaksAfter("far crate", lost)) << lost.x << ", " << lost.z;
        End();
    }
}

TEST_F(VossasBase, OnlyACrateKeepsTheWindOff) {
    constexpr int kShaft = 3;
    EnterRoom(SAMPLE_DISC, QGM_LEVEL_VOSSABASE, kShaft);
    QGM_CollisionBlock& crate = *Room().m_collision.BlockFinder("crate");
    const _TBVector3 inTheWind =
        Room().m_collision.BlockFinder("south wind 3")->GetPosition() + _TBVector3{0, 300, 0};
    // Without the crate first, since it stays in the wind once it is put there.
    for (const bool isSheltered : {false, true}) {
        // He is blown towards smaller z, so the crate stands two tiles to the other side, between
        // him and the wind.
        if (isSheltered) crate.SetPosition(inTheWind + _TBVector3{0, 75, 2 * kTile}, QGM_POS_CURRENT);
        Player().SetPosition(inTheWind + _TBVector3{0, 150, 0}, QGM_POS_CURRENT);
        Frames(90);
        // Positive when blown: from z 1000 to 400 is 600. Sheltered, he may not move by a whole
        // unit either way.
        const float blown = inTheWind.z - Player().GetPosition().z;
        EXPECT_TRUE(isSheltered ? std::abs(blown) < 1 : blown > 2 * kTile) << blown;
    }
}

TEST_F(VossasBase, VastorCountsUntilTheWayUpToHimIsOpen) {
    EnterRoom(SAMPLE_DISC, QGM_LEVEL_VOSSABASE, kControlRoom);
    for (int robot = QGM_ROBOT_GORRAK; robot <= QGM_ROBOT_TOLVAR; ++robot)
        g_gameData.m_garage.m_collected[robot] = 1;
    // Two vents are too few, and the last 0 shows that the answer isn't remembered from the round
    // before.
    for (const int vents : {0, int{QGM_PUZZLE_VENT1 | QGM_PUZZLE_VENT2}, int{QGM_PUZZLE_VENTS}, 0}) {
        g_gameData.m_puzzleState[0] = vents;
        EXPECT_EQ(Room().m_bossTrigger.AllRobotsDefeated(), vents == QGM_PUZZLE_VENTS) << vents;
    }
}

// On a later visit, and in a loaded game, where all else was heard.
TEST_F(VossasBase, InTheControlRoomXTellsWhatIsLeftToDo) {
    EnterRoom(SAMPLE_DISC, QGM_LEVEL_VOSSABASE, kControlRoom);
    for (const auto& [done, text] : {std::pair<int, const char*>{QGM_PUZZLE_VENT1, "STR_CONTROL_ROOM_TEXT11"},
                                     {QGM_PUZZLE_VENT1 | QGM_PUZZLE_LASER1, "STR_CONTROL_ROOM_TEXT12"},
                                     {QGM_PUZZLE_VENTS, "STR_CONTROL_ROOM_TEXT5"}}) {
        // The state must be in place before ChangeArea, as the hint is read right after entering;
        // X isn't pressed at all here.
        g_gameData.m_puzzleState[0] = done;
        g_gameData.m_roomState[QGM_LEVEL_VOSSABASE][kControlRoom] = -1;
        // Cleared, so that the hint read below can't be the one of the round before.
        g_gameData.m_helpDialogs = {};
        Room().ChangeArea(kControlRoom, QGM_LEVEL_VOSSABASE, kNoExit);
        ASSERT_TRUE(AwaitNextRoom());
        EXPECT_EQ(g_gameData.m_helpDialogs[QGM_LEVEL_VOSSABASE][kControlRoom][0],
                  g_strings->StringNameToIndex(text));
    }
}

TEST_F(VossasBase, InTheControlRoomAPressedButtonIsNoLongerSpokenOf) {
    EnterControlRoomAndBeGreeted();
    // Answers with the first hint noted once the talk is over. It uses EXPECT because ASSERT can't
    // stand in a function that returns a value.
    const auto ask = [this] {
        Press(QGM_BUTTON_X);
        EXPECT_TRUE(Player().m_talking);
        EXPECT_TRUE(PressUntil([] { return !Player().m_talking; }));
        Frames(60);
        return g_gameData.m_helpDialogs[QGM_LEVEL_VOSSABASE][kControlRoom][0];
    };
    const auto goOnto = [this](const char* block) {
        const _TBVector3 place = Room().m_collision.BlockFinder(block)->m_at[QGM_POS_CURRENT].position;
        Player().SetPosition(place + _TBVector3{0, 1.5f * kTile, 0}, QGM_POS_CURRENT);
        Frames(60);
    };
    // A block, its hint before and its hint after it is pressed. Both rows share one visit, so the
    // first button has been pressed already when the second row begins.
    for (const auto& [button, before, after] :
         {std::array{"Laser_stomp1;A", "STR_CONTROL_ROOM_TEXT9", "STR_CONTROL_ROOM_TEXT13"},
          {"Laser_stomp1", "STR_CONTROL_ROOM_TEXT7", "STR_CONTROL_ROOM_TEXT12"}}) {
        goOnto(button);
        EXPECT_EQ(ask(), g_strings->StringNameToIndex(before)) << button;
        goOnto("section_1_block");  // whose hint he doesn't ask for
        goOnto(button);
        // This presses the button. goOnto alone has put him on it before and left the old hint.
        Hold("a", 15);
        Hold("b", 90);
        EXPECT_EQ(ask(), g_strings->StringNameToIndex(after)) << button;
    }
}

TEST_F(VossasBase, TheControlRoomOffersToBeginAnewOnceAVentIsOutOfReach) {
    struct Place {
        const char* block;
        _TBVector3 tile;
    };
    const struct {
        Place harmless, lost;
    } cases[] = {{{"section 3 block ", {9, 5, 8}}, {"section 3 block ", {10, 5, 9}}},
                 {{"section_2_block", {23, 5, 11}}, {"section_2_block", {25, 5, 11}}},
                 {{"section_2_block", {22, 5, 11}}, {"section_2_block", {21, 5, 10}}},
                 // Upon another cube, until the third one is no step any more.
                 {{"section_2_block", {24, 6, 10}}, {"section_2_block;A", {23, 4, 12}}}};
    for (const auto& [harmless, lost] : cases) {
        // Entered anew, as a cube from the last case would still lie there, and with the greeting
        // over, or it would pass for the hint.
        EnterControlRoomAndBeGreeted();
        const auto speaksAt = [&](const Place& place) {
            const auto& [x, y, z] = place.tile;
            Room().m_collision.BlockFinder(place.block)->SetPosition(x, y, z, QGM_POS_CURRENT);
            return RunUntil([] { return Player().m_talking; }, 120);
        };
        EXPECT_FALSE(speaksAt(harmless)) << harmless.block;
        EXPECT_TRUE(speaksAt(lost)) << lost.block << " at " << lost.tile.x;
        End();
    }
}

TEST_F(VossasBase, NobodyLeavesTheLastLiftBeforeTheFight) {
    EnterRoom(SAMPLE_DISC, QGM_LEVEL_VOSSABASE, kControlRoom);
    g_gameData.m_puzzleState[0] = QGM_PUZZLE_VENTS;
    g_gameData.SetFlag(QGM_STORY_DARNOBEATEN, 1);
    // The flag and the vents are set first, so that the room is entered with them.
    Room().ChangeArea(kControlRoom, QGM_LEVEL_VOSSABASE, kNoExit);
    ASSERT_TRUE(AwaitNextRoom());
    const QGM_CollisionBlock& lift = *Room().m_collision.BlockFinder("lift_to_cut_scene");
    Player().SetPosition(lift.GetPosition() + _TBVector3{0, 2 * kTile, 0}, QGM_POS_CURRENT);
    ASSERT_TRUE(PressUntil([&] { return lift.m_moving; }));
    Frames(30);
    // The attempt to leave: he pushes to one side with a held while the lift is under way. The
    // battle must begin all the same.
    Hold("stick=1,0 a", 60);
    EXPECT_TRUE(RunUntil([] { return HeadIs("Battle"); }, 300));
}
