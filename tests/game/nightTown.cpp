// What Night Town's rooms watch beside their scripts. How they are solved on foot is another test.
#include "exploreTest.h"
#include "progress/gameData.h"

namespace {

// Without a value of its own the last one follows CHARGE_STATION and is 5. The numbers go to
// EnterRoom as they are.
enum NightTownRoom { BEHIND_THE_MALL, CHARGE_STATION = 4, BATTERY_TANKS };

}  // namespace

struct NightTown : ExploreTest {
    void Enter(int room) { EnterRoom(SAMPLE_DISC, QGM_LEVEL_PLUMBROOKNIGHT, room); }
    static QGM_CollisionBlock& Block(const char* name) { return *Room().m_collision.BlockFinder(name); }
    // Skips all pushing and walking: the block is set down one tile above the plate's origin, and
    // five frames then pass in which the room can notice it.
    void PutOn(QGM_CollisionBlock& block, const char* plate) {
        block.SetPosition(Block(plate).m_at[QGM_POS_CURRENT].position + _TBVector3(0, kTile, 0), QGM_POS_CURRENT);
        Frames(5);
    }
    // Joins the names of markers that are armed and have a positive radius, in the order of the
    // array, each followed by ", ". The separator stands after the last name too, so expected
    // strings must end with it. Empty places in the array are skipped.
    static std::string WhoSpeaks() {
        std::string names;
        for (const auto& marker : Room().m_helpMarkers)
            if (marker && marker->m_armed && marker->m_radius > 0) names += marker->m_name + ", ";
        return names;
    }
};

TEST_F(NightTown, OneTrolleyMayBeLostOnceTheThirdBayIsDone) {
    for (const bool isDone : {false, true}) {
        Enter(BEHIND_THE_MALL);
        // With bay 3 covered, losing the first trolley must pass 120 frames in silence, and the
        // talk begins once the second is lost as well. Otherwise the first loss is enough.
        if (isDone) PutOn(Block("other trolley"), "bay 3");
        Frames(60);
        Block("trolley").SetPosition(17, 1, 13, QGM_POS_CURRENT);  // between the bins
        EXPECT_EQ(RunUntil([] { return Player().m_talking; }, 120), !isDone);
        Block("other trolley").SetPosition(16, 1, 12, QGM_POS_CURRENT);
        EXPECT_TRUE(RunUntil([] { return Player().m_talking; }, 120));
        End();
    }
}

TEST_F(NightTown, CubesStayWhereTheyShowTheRightColour) {
    Enter(CHARGE_STATION);
    // The red cube with blue on top stays neither on the red socket nor on the blue one, so cube,
    // socket and roll must all fit. The green cube counts as right with yellow on top.
    const struct {
        const char *cube, *socket;
        int rollState;
        bool stays;
    } cases[] = {{"Charge_Block(Red);A", "Switch_Red;A", QGM_ROLL_BLUETOP_REDZ, false},
                 {"Charge_Block(Red);A", "Switch_Blue;A", QGM_ROLL_BLUETOP_REDZ, false},
                 {"Charge_Block(Red);A", "Switch_Red;A", QGM_ROLL_REDTOP_BLUEZ, true},
                 {"Charge_Block(Green);A", "Switch_Green;A", QGM_ROLL_YELLOWTOP_REDZ, true}};
    for (const auto& [name, socket, rollState, stays] : cases) {
        QGM_CollisionBlock& cube = Block(name);
        cube.m_rollState = cube.m_nextRollState = rollState;
        PutOn(cube, socket);
        EXPECT_EQ(cube.CanBePushed(), !stays) << name << " on " << socket;
    }
    // The red and the green cube rest by now, but the blue and the yellow one were never placed.
    EXPECT_FALSE(Room().IsRoomFinished());
}

TEST_F(NightTown, TheLastCellSilencesAllHintsAboutCells) {
    Enter(CHARGE_STATION);
    const struct {
        const char *cube, *socket;
        int rollState;
    } cells[] = {{"Charge_Block(Red);A", "Switch_Red;A", QGM_ROLL_REDTOP_BLUEZ},
                 {"Charge_Block(Blue);A", "Switch_Blue;A", QGM_ROLL_BLUETOP_REDZ},
                 {"Charge_Block(Yellow);A", "Switch_Yellow;A", QGM_ROLL_YELLOWTOP_REDZ},
                 {"Charge_Block(Green);A", "Switch_Green;A", QGM_ROLL_YELLOWTOP_REDZ}};
    for (const auto& [name, socket, rollState] : cells) {
        // Runs before each placing, so even with three cubes in place the last hint must not yet
        // stand alone.
        EXPECT_NE(WhoSpeaks(), "all cells, ");
        QGM_CollisionBlock& cube = Block(name);
        cube.m_rollState = cube.m_nextRollState = rollState;
        PutOn(cube, socket);
    }
    Room().HelpMarkerFinder("cell")->m_armed = 1;  // by the plate, when the cube rests a picture later
    // No frame has passed since the marker was armed, and WhoSpeaks also asks for a positive
    // radius. Thus "cell" can be silent here only because its radius is not positive.
    EXPECT_EQ(WhoSpeaks(), "all cells, ");
}

TEST_F(NightTown, AnythingButThePlayerHoldsTheBridge) {
    Enter(BATTERY_TANKS);
    QGM_CollisionBlock& bridge = Block("Bridge");
    const float sunk = bridge.GetPosition().y;
    PutOn(Player(), "Battery_Lift_Button");
    Frames(60);
    EXPECT_EQ(bridge.GetPosition().y, sunk);
    // The player leaves first, so that whatever happens next is the work of the crate alone.
    Player().SetPosition(8, 11, 10, QGM_POS_CURRENT);
    PutOn(Block("crate"), "Battery_Lift_Button");
    Frames(90);
    EXPECT_EQ(bridge.GetPosition().y, sunk + kTile);
    Block("crate").SetPosition(10, 11, 10, QGM_POS_CURRENT);
    Frames(90);
    EXPECT_EQ(bridge.GetPosition().y, sunk);
}

TEST_F(NightTown, TheTanksOpenAlsoForWhoeverHasOrlick) {
    Enter(BATTERY_TANKS);
    g_gameData.m_garage.CollectRobot(QGM_ROBOT_ORLICK, 1);
    // The robot was collected after the room had been entered, so the room is started again to be
    // set up with that knowledge.
    Room().Restart();
    ASSERT_TRUE(AwaitNextRoom());
    PutOn(Block("yellow_slide_block"), "Battery_Button(Yellow)");
    // BlockFinder goes by this exact name, which is spelled differently from the yellow one.
    PutOn(Block("blue_slide_block"), "Batter_Button(Blue)");
    EXPECT_TRUE(Room().IsRoomFinished());
    EXPECT_EQ(WhoSpeaks(), "orlick, both cells, ");
}

TEST_F(NightTown, WhoeverMeetsOrlickOnHisWayHasOpenedTheDoorForGood) {
    Enter(BATTERY_TANKS);
    PutOn(Block("yellow_slide_block"), "Battery_Button(Yellow)");
    PutOn(Block("blue_slide_block"), "Batter_Button(Blue)");
    const QGM_CollisionBlock& orlick = Block("ORLICK_PICKUP");
    ASSERT_TRUE(RunUntil([&] { return orlick.GetPosition().z < 20 * kTile; }, 300));
    ASSERT_FALSE(Room().IsRoomFinished());
    PutPlayerAt(&orlick);
    EndBattle(false);
    ASSERT_TRUE(RunUntil(CanWalk));
    EXPECT_TRUE(Room().IsRoomFinished());
    // Looks the block up anew and so does not depend on the reference from before the battle. The
    // limit lies one tile beyond the 20 that he had passed when they met.
    EXPECT_LT(Block("ORLICK_PICKUP").GetPosition().z, 19 * kTile);
}
