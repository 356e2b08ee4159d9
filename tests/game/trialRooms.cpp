// The trial rooms of the sample disc: whatever stands in them does its work when the game runs them.
#include "bMaths/pi.h"
#include "blocks/blockSwitch.h"
#include "blocks/characterBlocks.h"
#include "gameTest.h"
#include "progress/battleInfo.h"
#include "resources/actorResource.h"
#include "resources/stringTable.h"
#include "room/explore.h"

// Runs whole rooms and reaches into them by block name. m_room is borrowed from the game state
// stack and goes stale when the room is left, so tests that leave a room clear it and call
// WaitForRoom again.
class TrialRooms : public GameTest {
  protected:
    // Also back into the room after a lost life.
    bool WaitForRoom() {
        return RunUntil([&] {
            // The cast gives null while another state is on top, and the wait goes on. A room
            // counts once it is initialised and the player can be moved.
            m_room = dynamic_cast<QGM_Explore*>(g_gameStateStack->m_head);
            return m_room && m_room->m_initialised && !m_room->m_player->m_controlsLocked;
        });
    }

    void Enter(int district, int room) {
        Start({.disc = SAMPLE_DISC, .blind = true}, {"mode", "explore", "district", std::to_string(district),
                                                     "room", std::to_string(room), "player", "lorna"});
        ASSERT_TRUE(WaitForRoom());
    }

    QGM_CollisionBlock& Block(const char* name) {
        QGM_CollisionBlock* const block = m_room->m_collision.BlockFinder(name);
        // A misspelt name ends the test with a message instead of a null reference. Where a block
        // is expected to be gone, the tests ask BlockFinder directly.
        if (!block) throw std::runtime_error(std::string("no block ") + name);
        return *block;
    }
    _TBVector3 Place(const char* name) { return Block(name).m_at[QGM_POS_CURRENT].position; }

    // Puts someone on top of a block, a little above it, and lets him stand there.
    void PutOn(QGM_CollisionBlock& who, const char* name, int frames = 60) {
        const QGM_BlockPlace& below = Block(name).m_at[QGM_POS_CURRENT];
        _TBVector3 place = below.position;
        // boxMax is a place in the room, not an offset. With a top at 100 and a half height of 20
        // the centre goes to 123, and he drops the last 3 units onto the block.
        place.y = below.boxMax.y + who.m_halfSize.y + 3;
        who.SetPosition(place, QGM_POS_CURRENT);
        Frames(frames);
    }

    QGM_Explore* m_room = nullptr;
};

TEST_F(TrialRooms, EverySwitchDoesItsAction) {
    Enter(0, 2);
    // Noted before any plate is stepped on, as the table compares with these heights.
    const float hanging = Place("hanging crate").y, low = Place("stopping lift").y;
    // The order counts: "switch the first" disables the switch of the first plate, so that one has
    // to be tried before it, and "finish" ends the room and comes last.
    const struct {
        const char* plate;
        std::function<bool()> works;
    } cases[] = {
        {"start, stop", [&] { return Block("lift").m_direction == QGM_DIRECTION_STOPPED; }},
        {"turn round", [&] { return Block("platform").m_direction == QGM_DIRECTION_REVERSE; }},
        {"next stop", [&] { return Place("stopping lift").y == low + kTile; }},
        {"run, rest", [&] { return Block("machine").m_actor->IsAnimPlaying() != 0; }},
        {"drop", [&] { return Place("hanging crate").y < hanging - kTile; }},
        {"turn the belt",
         [&] { return Block("belt").m_conveyor == QGM_CONVEYOR_WEST && Block("belt").m_speed == 4; }},
        {"let through", [&] { return Block("barrier").m_collisionType == QGM_COLLIDE_NONE; }},
        {"switch the first", [&] { return !Block("start, stop").m_switches[0]->enabled; }},
        {"lock the door", [&] { return Block("out").m_locked == 1; }},
        {"sparks", [&] { return m_room->m_roomFx.StopEffect("SwitchEffect") != 0; }},
        {"finish", [&] { return m_room->IsRoomFinished() != 0; }},
    };
    for (const auto& [plate, works] : cases) {
        // A condition that already held would prove nothing about its plate.
        EXPECT_FALSE(works()) << plate;
        PutOn(*m_room->m_player, plate, 150);
        EXPECT_TRUE(works()) << plate;
    }
    // The door was locked by a plate in the table above, so this has to follow the loop.
    PutOn(Block("wood"), "open the door");  // one for blocks
    EXPECT_EQ(Block("out").m_locked, 0);
}

TEST_F(TrialRooms, ColoursOpenTheirGates) {
    Enter(0, 2);
    // One height serves for the three gates, which all start level; an open gate lies one tile
    // lower.
    const float closed = Place("gate 1").y;
    const struct {
        const char *plate, *gate;
        int state;
    } cases[] = {{"red", "gate 3", QGM_ROLL_REDTOP_BLUEZ},
                 {"yellow", "gate 2", QGM_ROLL_YELLOWTOP_REDZ},
                 {"blue", "gate 1", QGM_ROLL_BLUETOP_REDZ}};
    for (const auto& [plate, gate, state] : cases) {
        // Two states further on is another colour on top. The present and the next state are set
        // together, so that no roll is left unfinished between them.
        Block("cube").m_rollState = Block("cube").m_nextRollState = (state + 2) % QGM_ROLL_COUNT;
        PutOn(Block("cube"), plate, 120);
        EXPECT_EQ(Place(gate).y, closed) << "another colour opens " << gate;
        // The cube stays where it lies, so its colour alone makes the difference.
        Block("cube").m_rollState = Block("cube").m_nextRollState = state;
        Frames(120);
        EXPECT_EQ(Place(gate).y, closed - kTile) << gate;
    }
}

TEST_F(TrialRooms, DangersCostALife) {
    Enter(3, 5);
    for (const char* danger : {"spikes 2", "sweeper", "water 1", "col - steam"}) {
        const int lives = g_gameData.m_lives = 4;
        // Waits no frames here, as the life may be lost at once and the loop below watches for it.
        PutOn(*m_room->m_player, danger, 0);
        EXPECT_TRUE(RunUntil([&] { return g_gameData.m_lives < lives; }, 600)) << danger;
        // The room is entered anew after a lost life, and the old pointer must not be used again.
        // Without the 200 frames WaitForRoom could still find the room he is about to leave.
        m_room = nullptr;
        Frames(200);  // until he has left
        ASSERT_TRUE(WaitForRoom()) << danger;
        EXPECT_EQ(g_gameData.m_lives, lives - 1) << danger;
    }
}

TEST_F(TrialRooms, PickupsCount) {
    Enter(3, 5);
    g_gameData.m_lives = 3;
    // A reference into the game data, so that the lambda below sees any change a pickup makes to
    // this room's hint.
    int32_t& hint = g_gameData.m_helpDialogs[3][5][0];
    const int32_t roomHint = hint = g_strings->StringNameToIndex("STR_TRIAL_WELCOME1");
    const auto take = [&](const char* thing) {
        PutOn(*m_room->m_player, thing, 30);
        // A pickup that was taken is removed from the room, so here a null is the right answer.
        EXPECT_EQ(m_room->m_collision.BlockFinder(thing), nullptr) << thing;
        PressUntil([&] { return !m_room->m_player->m_talking; });  // some are explained
        EXPECT_EQ(hint, roomHint) << "X forgets the room for " << thing;
    };
    take("life");
    EXPECT_EQ(g_gameData.m_lives, 4);
    take("part");
    // The parts are kept as bits: the one lying here sets bit 3, which is 8.
    EXPECT_EQ(g_gameData.m_robotParts[3], 1 << 3);
    g_gameData.m_flags |= QGM_STORY_BATTERYEXPLAINED;  // or the first one opens the team page
    int& energy = g_gameData.m_garage.m_battery;
    energy = 0;
    // Well above the sum of 5 + 10 + 25 + 50 = 90, so that the limit does not hide a charge that
    // was counted wrongly.
    g_gameData.m_garage.m_batteryMax = 200;
    for (const char* charge : {"energy 5", "energy 10", "energy 25", "energy 50"}) take(charge);
    EXPECT_EQ(energy, 90);
}

// With two robots in a room, the one that is met counts.
TEST_F(TrialRooms, PeopleTalkAndRobotsFight) {
    Enter(3, 5);
    QGM_PlayerBlock& player = *m_room->m_player;
    // One tile in front of Ulmo; pushing the stick towards him makes him the target, and B begins
    // the talk.
    player.SetPosition(Place("Ulmo") + _TBVector3(0, 0, -kTile), QGM_POS_CURRENT);
    Hold("stick=0,1", 30);
    EXPECT_EQ(player.m_target, &Block("Ulmo"));
    Press(QGM_BUTTON_B);
    EXPECT_TRUE(player.m_talking);
    EXPECT_TRUE(PressUntil([&] { return !player.m_talking; }));
    for (const float aside : {0.7f, 2.0f}) {  // in tiles: he looks past him
        player.SetPosition(Place("Ulmo") + _TBVector3(aside * kTile, 0, -kTile), QGM_POS_CURRENT);
        Frames(30);
        // At 0.7 tiles aside the player is still ready to talk, at 2 tiles no longer.
        EXPECT_EQ(player.m_action == QGM_PLAYER_TALK, aside < 1);
    }
    // A robot needs no button: touching it starts the battle.
    PutOn(player, "Parrow", 30);
    EXPECT_TRUE(m_room->IsBattleStarting());
    EXPECT_TRUE(RunUntil([] { return HeadIs("Battle"); }));
    EXPECT_EQ(g_battleInfo->m_opponent, QGM_ROBOT_PARROW);
}

// Marit, whom X calls, waits for the end.
TEST_F(TrialRooms, TalksEndAlsoForWhoWalksOnMeanwhile) {
    Enter(3, 5);
    QGM_PlayerBlock& player = *m_room->m_player;
    // Present and previous zone are made equal, so that it does not look as if he had just walked
    // in.
    player.m_triggerZone = player.m_previousTriggerZone = QGM_ZONE_BOSS;
    for (const char* stick : {"0,-1", "1,0", "0,1", "-1,0"}) {
        player.SetPosition(Place("Ulmo") + _TBVector3(0, 0, -1.3f * kTile), QGM_POS_CURRENT);
        // This angle looks along +z, to where Ulmo stands.
        player.m_facing = kPi;
        Frames(30);
        ASSERT_EQ(player.m_action, QGM_PLAYER_TALK) << stick;
        // B and the stick go down together. The talk has to begin and the player has to keep
        // facing Ulmo, whichever way the stick points.
        Hold(std::string("b stick=") + stick, 10);
        EXPECT_TRUE(player.m_talking) << stick;
        EXPECT_NEAR(player.m_facing, kPi, 0.1f) << stick;
        Press(QGM_BUTTON_X);
        // X would call Marit in this zone, but must not do so while Ulmo is talking.
        EXPECT_FALSE(m_room->m_bossTrigger.m_dialogRunning) << stick;
        EXPECT_TRUE(PressUntil([&] { return !player.m_talking; })) << stick;
    }
}

TEST_F(TrialRooms, MaritEndsAlsoWhereAHintWaits) {
    Enter(3, 5);
    QGM_PlayerBlock& player = *m_room->m_player;
    player.m_triggerZone = player.m_previousTriggerZone = QGM_ZONE_BOSS;
    Press(QGM_BUTTON_X);
    ASSERT_TRUE(player.m_talking);
    QGM_HelpMarker* hint = m_room->AddHelpMarker();
    // The marker lies right where the player stands, with a wide radius, so he is within its reach
    // while Marit talks.
    hint->m_position = player.m_at[QGM_POS_CURRENT].position;
    hint->m_radius = 500;
    Frames(400);
    EXPECT_TRUE(PressUntil([&] { return !player.m_talking; }));
}

// What he says would belong to the scene, and end with it.
TEST_F(TrialRooms, NobodyBeginsToTalkUnderAScene) {
    Enter(3, 5);
    QGM_PlayerBlock& player = *m_room->m_player;
    player.SetPosition(Place("Ulmo") + _TBVector3(0, 0, -kTile), QGM_POS_CURRENT);
    player.m_facing = kPi;
    Frames(30);
    static_cast<QGM_NPCBlock&>(Block("Ulmo")).m_talkOnApproach = 1;
    QGM_GameState* scene = g_gameStateStack->PushState<QGM_ResourceGameState>("Scene");
    // Called by hand, so that the attempt is certain to happen while the scene is on top.
    player.SetAction();
    EXPECT_FALSE(player.m_talking);
    scene->RequestShutdown();
    // The talk is put off, not dropped: once the scene has gone it begins without a press.
    EXPECT_TRUE(RunUntil([&] { return player.m_talking; }, 60));
}

TEST_F(TrialRooms, OfTwoPeopleTheOneAnswersWhomHeLooksAt) {
    Enter(3, 5);
    QGM_PlayerBlock& player = *m_room->m_player;
    // Both stand 1.1 tiles ahead and 0.7 to either side, about 32 degrees off the middle.
    const _TBVector3 north = player.m_at[QGM_POS_CURRENT].position + _TBVector3(0, 0, 1.1f * kTile);
    const std::pair<const char*, float> people[] = {{"Ulmo", -0.7f}, {"Sazzo", 0.7f}};
    for (const auto& [name, aside] : people)
        Block(name).SetPosition(north + _TBVector3(aside * kTile, 0, 0), QGM_POS_CURRENT);
    for (const auto& [name, aside] : people) {
        // Turns by 0.175, about 10 degrees, towards one of them. He looks straight at neither, so
        // the smaller angle has to decide.
        player.m_facing = kPi - aside / 4;
        Frames(2);
        EXPECT_EQ(player.m_target, &Block(name));
    }
}

TEST_F(TrialRooms, TheButtonThatLeadsBackMovesNoBlock) {
    Enter(0, 2);
    QGM_PlayerBlock& player = *m_room->m_player;
    const _TBVector3 place = Block("cardboard 2").GetPosition();
    // Stands beside the box on its -x side and looks along +x, so a push would raise the box's x.
    player.SetPosition(place + _TBVector3(-kTile, player.m_halfSize.y + 3, 0), QGM_POS_CURRENT);
    player.m_facing = kPi / 2;
    Frames(30);
    ASSERT_EQ(player.m_action, QGM_PLAYER_PUSH);
    QGM_GameState* garage = g_gameStateStack->PushState<QGM_ResourceGameState>("Garage");
    // B goes down while the garage is on top and stays down as it closes. That press belongs to
    // the garage and must not turn into a push.
    HostHoldPad(0, "b");
    Frames(2);
    garage->RequestShutdown();
    Hold("b", 60);
    EXPECT_EQ(Block("cardboard 2").GetPosition().x, place.x) << "what left the garage";
    Hold("z", 3);
    ASSERT_TRUE(player.m_restartPromptOpen);
    // The same for the restart prompt: B closes it, and holding on for 40 frames must not move the
    // box.
    Hold("b", 40);
    EXPECT_FALSE(player.m_restartPromptOpen);
    EXPECT_EQ(Block("cardboard 2").GetPosition().x, place.x);
    Hold("b", 40);
    EXPECT_GT(Block("cardboard 2").GetPosition().x, place.x) << "the next press counts";
}

TEST_F(TrialRooms, DoorsAreWalkedThroughThereAndBack) {
    Enter(0, 2);
    g_gameData.m_roomFinished[0][4] = 1;  // else its garage is closed
    m_room->ChangeArea(4, 0, kNoExit);
    ASSERT_TRUE(RunUntil([] {  // the new room may lie where the old one lay
        const auto* room = dynamic_cast<const QGM_Explore*>(g_gameStateStack->m_head);
        return room && room->m_room == 4;
    }));
    ASSERT_TRUE(WaitForRoom());
    // Walked in this order, as the second door is in the room behind the first. The offset puts
    // him on the near side of the door, and the stick leads through it.
    const struct {
        const char *door, *stick;
        float before;
    } cases[] = {{"to the garage", "stick=0,1", -kTile}, {"to the yard", "stick=0,-1", kTile}};
    for (const auto& [door, stick, before] : cases) {
        const int room = m_room->m_room;
        m_room->m_player->SetPosition(Place(door) + _TBVector3(0, kTile / 2, before), QGM_POS_CURRENT);
        HostHoldPad(0, stick);
        // The room he leaves is given up, so the wait looks at the number in the game data
        // instead.
        m_room = nullptr;
        EXPECT_TRUE(RunUntil([&] { return g_gameData.m_room != room; })) << door;
        // Let go before the new room takes input, or he would walk on in there.
        HostHoldPad(0, "");
        ASSERT_TRUE(WaitForRoom()) << door;
        EXPECT_EQ(g_gameData.m_enteredFrom, room);
    }
}
