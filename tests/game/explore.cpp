/*
 * Plays the explore mode from outside: puts the player at doors, spikes, robots and bosses,
 * presses buttons and checks which room or screen follows and what the game data holds then. Much
 * of it is about what outlasts a room, as a restart, a battle or a saved game each keep something
 * different. Room and Player stand for the current room, so they are asked for anew after each
 * change. The last tests look for crashes and dead ends with random input and with scripts that
 * can't be read.
 */
#include "exploreTest.h"
#include "overlays/loadingScreen.h"
#include "progress/gameData.h"
#include "states/screens.h"

namespace {

constexpr int kGreenTown = QGM_LEVEL_RESIDENTIAL, kWorks = QGM_LEVEL_CONSTRUCTION;
constexpr int kGarage = 2, kLornaGarden = 3, kYard = 4, kMachineHall = 5;

}  // namespace

struct Explore : ExploreTest {
    void Enter(int district, int room) { EnterRoom(SAMPLE_DISC, district, room); }
    bool XIsAnswered() {
        Press(QGM_BUTTON_X);
        Frames(2);
        const bool isAnswered = Player().m_talking;
        // PressUntil comes first so that a talk is also closed when it began too late to count as
        // an answer; the other way round, it would be skipped and stay open for the next call.
        return PressUntil([] { return !Player().m_talking; }) && isAnswered;
    }
};

TEST_F(Explore, DoorsLeadThereAndBack) {
    Enter(kGreenTown, kLornaGarden);
    constexpr int kThere = kYard, kBack = kLornaGarden;
    // Each round starts in the room where the one before it ended, so the order of the pairs
    // matters.
    for (const auto& [room, from] : {std::pair{kThere, kBack}, {kBack, kThere}, {kThere, kBack}}) {
        SCOPED_TRACE(room);
        const QGM_CollisionBlock* exit =
            Room().m_collision.BlockFinder(room == kThere ? "to the yard" : "to the garden");
        PutPlayerAt(exit);
        // The exit takes only a player who faces it to within one radian: 2.0 and -1.1 are too far
        // aside, 0.9 is not. The accepted angle has to come last, since the wait below needs the
        // player to leave.
        for (const float aside : {2.0f, -1.1f, 0.9f}) {  // whoever only comes by stays
            Player().m_facing = exit->m_facing + aside;
            Frames(1);
            ASSERT_EQ(Player().m_exitRoom == room, std::abs(aside) < 1) << aside;
        }
        ASSERT_TRUE(AwaitNextRoom());
        EXPECT_EQ(Room().m_room, room);
        EXPECT_EQ(g_gameData.m_enteredFrom, from);
        const char* const door = room == kThere ? "to the garden" : "to the yard";
        // The player has to arrive near the door that leads back, not at the room's usual start.
        EXPECT_LT(bLength(Room().m_collision.BlockFinder(door)->GetPosition() - Player().GetPosition()), 3 * kTile);
    }
}

TEST_F(Explore, ZBeginsTheRoomAnew) {
    Enter(kGreenTown, kGarage);
    QGM_CollisionBlock* crate = Room().m_collision.BlockFinder("wood");
    ASSERT_TRUE(crate);
    const _TBVector3 place = crate->GetPosition();
    // The crate is moved by one tile, so that its return to the old place shows that the room was
    // really rebuilt.
    crate->SetPosition(place + _TBVector3(0, 0, kTile), QGM_POS_CURRENT);

    // Held on, it doesn't ask again once the player has declined.
    HostHoldPad(0, "z");
    ASSERT_TRUE(RunUntil([] { return Player().m_restartPromptOpen; }, 10));
    Press(QGM_BUTTON_B);
    Frames(30);
    EXPECT_FALSE(Player().m_restartPromptOpen || Player().m_talking);
    // The button has to be let go before a new hold can open the prompt again.
    HostHoldPad(0, "");
    Frames(2);

    Hold("z", 3);
    Press(QGM_BUTTON_A);
    ASSERT_TRUE(AwaitNextRoom());
    EXPECT_LT(bLength(Room().m_collision.BlockFinder("wood")->GetPosition() - place), 1);
}

TEST_F(Explore, LivesAreLostUntilTheGameIsOver) {
    Enter(kWorks, kMachineHall);
    // The last life still buys another try: the spikes take it from 1 to 0 and the room begins
    // anew. Only the next death, at 0, ends the game.
    g_gameData.m_lives = 1;
    PutPlayerAt(Room().m_collision.BlockFinder("spikes"));
    ASSERT_TRUE(AwaitNextRoom());
    EXPECT_EQ(g_gameData.m_lives, 0);

    PutPlayerAt(Room().m_collision.BlockFinder("spikes"));
    ASSERT_TRUE(RunUntil([] { return HeadIs("Death"); }));
    ASSERT_TRUE(PressUntil([] { return HeadIs("Front End"); }));
    CreateExplore();  // who goes on has all of them again
    EXPECT_EQ(g_gameData.m_lives, 5);
}

TEST_F(Explore, ABeatenRobotIsGoneAndTheGameOffersToSave) {
    Enter(kWorks, kMachineHall);
    PutPlayerAt(Room().m_collision.BlockFinder("Parrow"));
    ASSERT_TRUE(RunUntil([] { return Room().IsBattleStarting(); }, 20));
    ASSERT_TRUE(RunUntil([] { return HeadIs("Battle"); }));
    EXPECT_EQ(g_battleInfo->m_opponent, QGM_ROBOT_PARROW);
    // The battle is on top of the stack and the room waits right below it. Its address is kept to
    // show that after a won battle the same room goes on, instead of a new one being made.
    const QGM_Explore* room =
        &static_cast<QGM_Explore&>(*g_gameStateStack->m_states[g_gameStateStack->m_count - 2]);
    EndBattle(true);
    ASSERT_TRUE(HeadIs("Post Battle Save"));
    ASSERT_TRUE(PressUntil(CanWalk, 3000, {QGM_BUTTON_B}));
    EXPECT_EQ(&Room(), room);
    EXPECT_FALSE(Room().m_collision.BlockFinder("Parrow"));
    EXPECT_TRUE(Room().m_collision.BlockFinder("Hemmet"));
}

TEST_F(Explore, ALostBattleBeginsTheRoomAnew) {
    Enter(kWorks, kMachineHall);
    // Values that tell the two apart: the battery belongs to the game and keeps its 77, while the
    // time in the room starts from 0 again.
    g_gameData.m_garage.m_battery = 77;
    Room().m_timeInRoom = 1000;
    PutPlayerAt(Room().m_collision.BlockFinder("Hemmet"));
    EndBattle(false);
    ASSERT_TRUE(AwaitNextRoom());
    EXPECT_LT(Room().m_timeInRoom, 100);
    EXPECT_TRUE(Room().m_collision.BlockFinder("Hemmet"));
    EXPECT_EQ(g_gameData.m_garage.m_battery, 77);
}

TEST_F(Explore, ABeatenBossEndsTheDistrict) {
    Enter(kWorks, kMachineHall);
    for (const bool won : {false, true}) {
        // The lost battle of the first round replaces the room, so the boss has to be looked up in
        // each round.
        QGM_CollisionBlock* boss = Room().m_collision.BlockFinder("boss");
        boss->StandOnSwitch(boss->m_switches[0].get());
        EndBattle(won);
        // Only a lost battle leads to a new room; after the won one there is nothing to wait for
        // here.
        ASSERT_TRUE(won || AwaitNextRoom());
    }
    EXPECT_TRUE(g_gameData.m_districtOpen[QGM_LEVEL_PLUMBROOKNIGHT]);
    ASSERT_TRUE(RunUntil([] { return HeadIs("Post Boss Save"); }));
    EXPECT_EQ(g_gameData.m_room, -1);  // so that the saved game leads on
    ASSERT_TRUE(PressUntil([] { return HeadIs("Next Level"); }, 3000, {QGM_BUTTON_B}));
    ASSERT_TRUE(RunUntil([] { return !HeadIs("Next Level"); }));
    EXPECT_EQ(g_gameData.m_district, QGM_LEVEL_PLUMBROOKNIGHT);
}

TEST_F(Explore, TheStorysEndIsSavedBeforeTheCredits) {
    Enter(QGM_LEVEL_VOSSABASE, 0);
    // Finishes the district directly, without a battle against its boss.
    Room().m_bossTrigger.DistrictFinished();
    Frames(2);
    for (const char* screen : {"Save After Vastor", "Credits", "Front End"}) {
        ASSERT_TRUE(HeadIs(screen)) << screen;
        // The result isn't checked here, because the next round fails if the screen is still the
        // same.
        PressUntil([=] { return !HeadIs(screen); });
    }
}

TEST_F(Explore, ASavedGameGoesOnAtTheSameEntrance) {
    Enter(kGreenTown, kLornaGarden);
    PutPlayerAt(Room().m_collision.BlockFinder("to the yard"));
    ASSERT_TRUE(AwaitNextRoom());
    const _TBVector3 place = Player().GetPosition();
    g_gameData.m_lives = 2;
    QGM_GameSlotData saved;
    // The copy is made after the player came through the door, so it has to hold the entrance as
    // well as the room.
    saved.CopyFrom(g_gameData);

    Room().RequestShutdown();
    // The saved data is put back only once the old room is gone, so that the two don't mix.
    ASSERT_TRUE(RunUntil([] { return !HeadIsRoom(); }));
    g_gameData.CopyFrom(saved);
    CreateExplore();
    ASSERT_TRUE(RunUntil(CanWalk));
    EXPECT_EQ(Room().m_room, kYard);
    EXPECT_LT(bLength(Player().GetPosition() - place), 1);
    EXPECT_EQ(g_gameData.m_lives, 2);
}

// Far from all that the messenger still has to say.
TEST_F(Explore, XRepeatsWhatWasSaidInThisGame) {
    Enter(kGreenTown, kLornaGarden);
    const auto answers = [this] {
        // The spot is out of reach of the messenger's lines, so a talk can only come from the
        // button.
        Player().SetPosition(25, 1, 9, QGM_POS_CURRENT);
        Frames(400);  // until the messenger has left
        return XIsAnswered();
    };
    EXPECT_FALSE(answers());
    Player().SetPosition(5, 1, 9, QGM_POS_CURRENT);  // where he came in
    Frames(60);
    Press(QGM_BUTTON_X);
    ASSERT_TRUE(RunUntil([] { return Player().m_talking; }, 60));
    ASSERT_TRUE(PressUntil([] { return !Player().m_talking; }));
    EXPECT_TRUE(answers());

    // The saved game brings back what was heard, so X is answered again. The fresh one starts in
    // the same room without any of it, and must not repeat lines from the game played before.
    QGM_GameSlotData saved, fresh;
    saved.CopyFrom(g_gameData);
    fresh.m_cutsceneNumbers = {};
    fresh.m_room = kLornaGarden;
    for (const auto& [game, isHeard] : {std::pair{&saved, true}, {&fresh, false}}) {
        Room().RequestShutdown();
        ASSERT_TRUE(RunUntil([] { return !HeadIsRoom(); }));
        g_gameData.CopyFrom(*game);
        CreateExplore();
        ASSERT_TRUE(RunUntil(CanWalk));
        EXPECT_EQ(answers(), isHeard);
    }
}

TEST_F(Explore, XSpeaksOfZWhileABlockMayBeLost) {
    constexpr int kLornaGarage = 5;
    Enter(kGreenTown, kLornaGarage);
    // The other markers are silenced so that none of them starts a talk that would pass for an
    // answer to X.
    for (const auto& marker : Room().m_helpMarkers)
        if (marker && marker != Room().m_helpMarkers[0]) marker->SilenceForGood();
    Frames(400);  // until the messenger has left
    EXPECT_FALSE(XIsAnswered());
    // Moving the cube is what gives X something to say; once the room counts as finished, the same
    // cube no longer matters.
    Room().m_collision.BlockFinder("cube")->SetPosition(8, 1, 12, QGM_POS_CURRENT);
    EXPECT_TRUE(XIsAnswered());
    Frames(60);
    g_gameData.m_roomFinished[kGreenTown][kLornaGarage] = 1;
    EXPECT_FALSE(XIsAnswered());
}

// The gate is shut again when the room begins anew.
TEST_F(Explore, XDoesNotPraiseWhatIsLostAgain) {
    Enter(kGreenTown, kLornaGarden);
    const auto linesOf = [](const char* marker) { return Room().HelpMarkerFinder(marker)->Lines(); };
    // A reference into the game data, so the check at the end sees what the restart has written
    // there.
    auto& lastLines = g_gameData.m_helpDialogs[kGreenTown][kLornaGarden];
    lastLines = linesOf("open gate");
    g_gameData.m_roomState[kGreenTown][kLornaGarden] = -1;  // all have spoken
    Room().Restart();
    ASSERT_TRUE(AwaitNextRoom());
    EXPECT_EQ(lastLines, linesOf("stomping"));
}

// Whatever is pressed at whatever moment.
TEST_F(Explore, RandomPlayersLoseNoRoom) {
    Enter(kWorks, kMachineHall);
    g_gameData.SetFlag(QGM_STORY_BATTERYEXPLAINED, 1);
    constexpr const char* kButtons[] = {"a", "b", "x", "y", "z", "l", "r", "start", "a b", "b y", "z start", ""};
    // A fixed seed gives the same presses on each run with the same C library, so a failure can be
    // repeated.
    std::srand(1);
    for (int i = 0; i < 200; ++i) {
        // Stick values from -1.0 to 1.0 in steps of 0.1: 0 to 20, less 10, divided by 10.
        const auto random = [] { return float(std::rand() % 21 - 10) / 10; };
        char inputs[64];
        std::snprintf(inputs, sizeof inputs, "stick=%.1f,%.1f %s", random(), random(),
                      kButtons[size_t(std::rand()) % std::size(kButtons)]);
        Hold(inputs, std::rand() % 20);
        // The stack must not run empty, and the lines below rely on its head.
        ASSERT_TRUE(g_gameStateStack->m_head);
        // Any other screen is told to end, and from the front end a new game is started, so that
        // most presses reach a room.
        if (!HeadIsRoom() && !HeadIs("Front End")) g_gameStateStack->m_head->RequestShutdown();
        if (HeadIs("Front End")) CreateExplore();
    }
}

// ---- Rooms that can't be played

struct BrokenRooms : ExploreTest {
    // Returns the log.
    std::string Try(const char* script) {
        PutPackages(
            {{"levels\\residential\\halden_garage", {{"script.cbs", "", {script, script + std::strlen(script)}}}}});
        Start({}, {"mode", "explore", "room", "2"});
        // The room does come up, and then has to leave by itself, without any press.
        EXPECT_TRUE(PressUntil([] { return HeadIsRoom(); }));
        EXPECT_TRUE(RunUntil([] { return !HeadIsRoom(); }));
        return End();
    }
};

TEST_F(BrokenRooms, AreLeftWithOneLine) {
    const struct {
        const char* script;
        const char* line;
    } kCases[] = {{"PLAYER \"Player\" { FACEANGLE", "script.cbs, line 1"},
                  {"PLAYER \"Player\" { }\nCRATE \"a\" { }", "script.cbs, line 2"},
                  {"PLAYER \"Player\" { }\nBLOCK \"a\" { JUMP 3 }", "script.cbs, line 2"}};
    for (const auto& [script, line] : kCases) {
        const std::string log = Try(script);
        EXPECT_NE(log.find(line), std::string::npos) << script << '\n' << log;
        // The first and the last match are the same, so the line stands in the log exactly once.
        EXPECT_EQ(log.find(line), log.rfind(line)) << script;
    }
}
