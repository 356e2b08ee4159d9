// What the rooms of the Works watch beside their scripts. How they are solved on foot is another test.
#include "exploreTest.h"
#include "progress/gameData.h"
#include "resources/stringTable.h"

struct Works : ExploreTest {
    // The name must exist in the room that is loaded now, since the result is dereferenced at
    // once.
    static QGM_CollisionBlock& Block(const char* name) { return *Room().m_collision.BlockFinder(name); }
};

// The second ride is the point: a lift that works once and then stays put would pass the first
// round and run out of time in the next.
TEST_F(Works, TheLiftForTwoTakesThemMoreThanOnce) {
    constexpr int kYard = 3;
    EnterRoom(SAMPLE_DISC, QGM_LEVEL_CONSTRUCTION, kYard);
    const QGM_CollisionBlock& lift = Block("lift1");
    const float below = lift.GetPosition().y;
    // Sets him two tiles above the place, so that he comes down on it.
    const auto stand = [](_TBVector3 place) {
        Player().SetPosition(place + _TBVector3{0, 2 * kTile, 0}, QGM_POS_CURRENT);
    };
    // The crate goes on one half of the lift, and the player is later put on the other, half a
    // tile to the opposite side of its middle.
    Block("crate").SetPosition(lift.GetPosition() + _TBVector3{kTile / 2, 1.5f * kTile, 0}, QGM_POS_CURRENT);
    for (int ride = 0; ride < 2; ++ride) {
        stand(lift.GetPosition() - _TBVector3{kTile / 2, 0, 0});
        EXPECT_TRUE(RunUntil([&] { return lift.GetPosition().y > below + 1.9f * kTile; }, 300)) << ride;
        stand(Block("lift, come").GetPosition());
        // Back to within 1 of where it began, so the next ride starts under the same conditions.
        EXPECT_TRUE(RunUntil([&] { return lift.GetPosition().y < below + 1; }, 300)) << ride;
    }
}

TEST_F(Works, TheClawStartsForWhoeverWaitsOnItsPlate) {
    constexpr int kPlant = 4;
    EnterRoom(SAMPLE_DISC, QGM_LEVEL_CONSTRUCTION, kPlant);
    const QGM_CollisionBlock &claw = Block("trolley"), &drop = Block("switch(drop)"), &move = Block("switch(move)");
    const _TBVector3 home = claw.GetPosition();
    // He ends on the second plate and stays there, which is the waiting that the claw has to
    // answer below.
    for (const QGM_CollisionBlock* plate : {&drop, &move}) {  // the first crate is lost, and a new one comes
        Player().SetPosition(plate->GetPosition() + _TBVector3{0, 450, 0}, QGM_POS_CURRENT);
        Frames(60);
    }
    // After both plates the claw must not have moved yet; otherwise the next check could pass for
    // a start that came too early.
    EXPECT_EQ(claw.GetPosition(), home);
    EXPECT_TRUE(RunUntil([&] { return bLength(claw.GetPosition() - home) > kTile; }, 2000));
}

TEST_F(Works, TrolleysThatDamTheChannelSilenceItsHints) {
    constexpr int kChannel = 1;
    EnterRoom(SAMPLE_DISC, QGM_LEVEL_CONSTRUCTION, kChannel);
    const auto speaks = [](const char* marker) { return Room().HelpMarkerFinder(marker)->m_armed != 0; };
    EXPECT_TRUE(speaks("arrival") && !speaks("still wheel"));
    // Puts the two trolleys side by side, at 17 and 16, without pushing them there; the room then
    // gets 60 frames to notice.
    Block("slide1").SetPosition(17, 1, 14, QGM_POS_CURRENT);
    Block("slide2").SetPosition(16, 1, 14, QGM_POS_CURRENT);
    Frames(60);
    EXPECT_TRUE(!speaks("arrival") && speaks("still wheel"));
}

TEST_F(Works, XKnowsThatTheBeltStandsStill) {
    constexpr int kScaffold = 7;
    EnterRoom(SAMPLE_DISC, QGM_LEVEL_CONSTRUCTION, kScaffold);
    // A reference, not a copy: the second check has to see what the room writes on being entered
    // again.
    const auto& lastLines = g_gameData.m_helpDialogs[QGM_LEVEL_CONSTRUCTION][kScaffold];
    Room().HelpMarkerFinder("arrival")->MakeThisPrevDialog();
    EXPECT_EQ(lastLines[0], g_strings->StringNameToIndex("STR_SCAFFOLD2_TEXT1"));
    // The puzzle bit must be set before the change of room, because the text is expected to differ
    // once the same room is entered anew.
    g_gameData.m_puzzleState[0] |= QGM_PUZZLE_FIRSTPIPE;
    Room().ChangeArea(kScaffold, QGM_LEVEL_CONSTRUCTION, kNoExit);
    ASSERT_TRUE(AwaitNextRoom());
    EXPECT_EQ(lastLines[0], g_strings->StringNameToIndex("STR_SCAFFOLD2_TEXT6"));
}
