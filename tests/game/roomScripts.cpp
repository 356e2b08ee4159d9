/*
 * Tests the parser that builds a room from its script. The fixture starts the game in a real room
 * once, and Parse then empties that room and fills it from a text, leaving the parser's messages
 * in m_log. The tests check what kScript turns into, how saved progress changes it, and what is
 * logged about wrong scripts. The last one cuts and mixes kScript and demands that the game runs
 * on with exactly one message for each script that is refused.
 */
#include <random>

#include "blocks/blockSwitch.h"
#include "blocks/characterBlocks.h"
#include "gameTest.h"
#include "progress/gameData.h"
#include "resources/actorResource.h"
#include "resources/stringTable.h"
#include "room/explore.h"
#include "script/parserExplore.h"
#include "sound/sfxResource.h"

// Each section once, with most of what it may say.
constexpr char kScript[] = R"(
PLAYER "Player" { BLOCKSIZE 2 2 2 CAMERA 3 WAYPOINTS 1 4 1 4 FACEANGLE 90 }
BLOCK "lift" { MESH "lift.obe" BLOCKSIZE 2 1 2 SPEED 1.5 WAYPOINTS2 2 5 0 5 1 2 5 3 5 1 0 GRAVITY 0 ACTIVATED 1
    ENVMAP 1 RECIEVELIGHT 1 SCALE 1 2 1 ANIMQUEUE2 "open" 0 1.5 1 0 MATERIAL MATERIAL_METAL
    BLOCKSOUND "slide.wav" 1 0 200 1 1 BLOCKSTOPPEDSOUND "general\sfx" "thud.wav" 1 0 200 0 1
    NEWSWITCH STAND_ON STARTANIM OP_BOTH "lift" ACTIVE_ANY 2 0.5 "open" 1 50 0
    NEWSWITCH STOMP STARTEFFECT OP_PLAYER "dust" ACTIVE_ANY 0 0 2 500 250 500 0 0 0 1 "" SWITCH STAY_ON FLIPWP OP_BLOCK "lift" }
BLOCK "cube" { MOVETYPE ROLLABLE TOP BLUE FRONT YELLOW WAYPOINTS 1 8 1 8 0 USESWITCHONCE 3 COLLECTIBLENO 2
    COLORSWITCH STAND_ON ACTIVATE OP_BLOCK "lift" ACTIVE_RED }
DOOR "out" { WAYPOINTS 1 9 1 9 EXIT halden_garden WALKDIRECTION 3.14 LOCKED 1 }
DOOR "in" { WAYPOINTS 1 9 1 8 ENTRANCE halden_garden FACESOUTH }
NPC "someone" { MESH "ulmo.obe" WAYPOINTS 1 3 1 3 SPEECH "STR_EXPLORE_HELP_MOVE" 2 ROTATION 1.5 }
ROBOT "wild" { MESH "pimbly.obe" ROBOTNAME "PIMBLY" WAYPOINTS 1 6 1 9 ROTATION 0 SCALE 1 1 1 }
COLLECTIBLE "part" { MESH "part.obe" COLLECTIBLETYPE ROBOTPART COLLECTIBLENO 3 WAYPOINTS 1 7 1 7 ANIMATED "turn" }
FLOOR "lawn" { BLOCKSIZE 3 1 3 POSITION 625 375 625 FLOORMATERIAL FLOOR_GRASS }
FENCECOLLISION "fence" { FENCE 2 1 2 2 3 8 FENCESTART 0 0 0 FENCEEND 1 1 1 }
ACTOR "tree" { MESH "tree.obe" WAYPOINTS 1 4 0 6 ROTATION 0 1.57 0 EXITMARKER 100 ANIMQUEUE "wave" 0 1 0 }
EFFECT "steam" { EFFECTNAME "fumes" POSITION 500 250 500 ORIENTATION 0 0 0 1 TIMEON 2 TIMEOFF 1 NEVERENDING 1
    BLOCKSIZE 1 1 1 EFFECTSOUND "general\sfx" "steam.wav" 1 0 255 1 1 }
CAMERACASE "look" { POSITION 500 250 500 LOOKAT 0 0 100 FINALPOSITION 600 250 500 FINALLOOKAT 0 0 100 DELAY 1 CANBESKIPPED 0 }
EXPLORECAMERA "camera" { CAM_NORTH 20 CAM_OVERTOP 0 CAM_OVERSOUTH 0 DISTANCE 5 MINCAMANGLE 500 0 10 MAXCAMANGLE 2500 0 40
    FOGGY 1000 9000 10 20 30 LEVEL_ENVMAP "shine.bmp" }
SUN "sun" { AMBIENTCOL 0.5 0.6 0.7 SUNCOL 1 1 1 ORIENTATION 0.5 -1 0.2 1 }
SHADOWPROJECTOR "shadow" { ORIENTATION 0 2 0 1 }
DIALOGAREA "help" { POSITION 500 250 500 RADIUS 500 SAYONCE 1 AUTOMATIC 1 ACTIVATED 0 SPEECH 3 1 HELPERCAMERA "look" }
FADEAREA "shade" { POSITION 500 250 500 RADIUS 300 }
RESPAWN "start" { BLOCKSIZE 3 2 3 POSITION 1125 375 1125 RESPAWNNO 7 })";

class RoomScripts : public GameTest {
  protected:
    RoomScripts() {
        Start({.disc = SAMPLE_DISC, .blind = true}, {"mode", "explore", "district", "0", "room", "2"});
        // Parse reuses this room and its player, so both must be fully set up before a test
        // begins.
        EXPECT_TRUE(PressUntil([this] { return HeadIsRoom() && Room().m_initialised; }));
    }

    // Valid only while a room is on top of the stack, since the cast isn't checked.
    QGM_Explore& Room() { return *static_cast<QGM_Explore*>(g_gameStateStack->m_head); }
    template <class Block = QGM_CollisionBlock>
    Block* Find(const char* name) {
        // Null if no block has the name. The cast isn't checked here either, so Block must fit the
        // class the block was made as.
        return static_cast<Block*>(Room().m_collision.BlockFinder(name));
    }

    // In an empty room. Returns its result and leaves the log in m_log.
    int Parse(std::string_view script) {
        QGM_Explore& room = Room();
        // The player stays, as the room and the next script go on using him. The others leave in
        // Update below and not in Remove, so the list doesn't change under this loop.
        for (const auto& block : room.m_collision.m_blocks)
            if (block.get() != room.m_player) block->Remove();
        room.m_collision.Update(0);  // they leave
        // What an earlier script left here would otherwise be mixed with the new room's, and the
        // counts in the tests would be wrong.
        room.m_helpMarkers = {};
        room.m_fadeAreas = {};
        room.m_respawnAreas = {};
        room.m_exitMarkers = {};
        room.m_camera.m_settings = {};
        // GoogleTest allows one capture of stdout at a time. The running one is closed and its
        // text dropped, so that m_log holds only what is written during the parse.
        testing::internal::GetCapturedStdout();
        testing::internal::CaptureStdout();
        const int result = QGM_ParserExplore(&room).Parse(script);
        m_log = testing::internal::GetCapturedStdout();
        testing::internal::CaptureStdout();  // for the rest of the test
        return result;
    }

    std::string m_log;
};

TEST_F(RoomScripts, BuildTheRoom) {
    // The script has no entrance for 1, so the player starts at his own waypoint, tile 4, whose
    // middle is at 4.5 tiles.
    g_gameData.m_enteredFrom = 1;
    ASSERT_EQ(Parse(kScript), 1) << m_log;
    QGM_Explore& room = Room();

    const QGM_PlayerBlock& player = *room.m_player;
    EXPECT_EQ(player.m_at[QGM_POS_CURRENT].position.x, 4.5f * kTile);
    EXPECT_NEAR(player.m_halfSize.y, 0.7f * kTile, 1) << "his size is his own";
    EXPECT_EQ(room.m_camera.m_settings.facing, 2);

    const QGM_CollisionBlock& lift = *Find("lift");
    EXPECT_EQ(lift.m_waypoints.size(), 2u);
    EXPECT_EQ(lift.m_waypoints[0].speed, 2);
    // The box begins a little inside tile 5, by kTileGap.
    EXPECT_EQ(lift.m_at[QGM_POS_CURRENT].boxMin.x, 5 * kTile + kTileGap);
    EXPECT_EQ(lift.m_actor->m_scale[1], 2);
    ASSERT_EQ(lift.m_switches.size(), 3u);
    // ACTIVE_ANY 2 0.5 means two uses and an animation at half speed. The second switch has 0 uses
    // in the script, which stands for no limit and is kept as -1.
    EXPECT_EQ(lift.m_switches[0]->usesLeft, 2);
    EXPECT_EQ(lift.m_switches[0]->animSpeed, 0.5f);
    EXPECT_EQ(lift.m_switches[1]->usesLeft, -1) << "any number";
    // SWITCH STAY_ON ends up with the same trigger as a NEWSWITCH with STAND_ON.
    EXPECT_EQ(lift.m_switches[2]->trigger, QGM_TRIGGER_STANDON);
    EXPECT_EQ(Find("cube")->m_rollState, QGM_ROLL_BLUETOP_YELLOWZ);

    EXPECT_EQ(Find("out")->m_doorNumber, 0);
    EXPECT_EQ(Find("in"), nullptr) << "an entrance only places who comes in";
    EXPECT_EQ(Find<QGM_RobotBlock>("wild")->m_robot, QGM_ROBOT_PIMBLY);
    // POSITION is the middle of the first tile, not of the whole block: with 3 tiles of 250 the
    // middle lies one tile further, at 625 + 250.
    EXPECT_EQ(Find("lawn")->m_at[QGM_POS_CURRENT].position.x, 875);
    EXPECT_TRUE(Find("Fence 1"));
    EXPECT_EQ(room.m_exitMarkers.size(), 1u);
    // LOOKAT counts from POSITION, so 500 and 100 make 600.
    EXPECT_EQ(room.m_camera.m_cases[0].startLookAt.z, 600);
    EXPECT_EQ(room.m_camera.m_settings.overhead.top, 32) << "0 is no limit";
    EXPECT_EQ(room.m_camera.m_settings.overhead.south, 0);
    EXPECT_EQ(room.m_fogColour[2], 30);
    // The script's 0 2 0 is brought to length 1.
    EXPECT_EQ(room.m_shadowDirection[1], 1);
    EXPECT_EQ(room.HelpMarkerFinder("help")->m_armed, 0);
}

TEST_F(RoomScripts, KnowWhatHappenedBefore) {
    // The two masks count differently: collectible 2 is bit 1 here, while robot part 3 is bit 3 in
    // m_robotParts.
    g_gameData.m_collectibles[0][2] = 0b10;
    g_gameData.m_robotParts[0] = 0b1000;
    g_gameData.m_garage.m_collected[QGM_ROBOT_PIMBLY] = 1;
    g_gameData.m_enteredFrom = 0;
    ASSERT_EQ(Parse(kScript), 1) << m_log;
    Frames(2);
    for (const char* gone : {"cube", "part", "wild"}) EXPECT_EQ(Find(gone), nullptr) << gone;
    EXPECT_EQ(Room().m_player->m_at[QGM_POS_CURRENT].position.x, 9.5f * kTile) << "he comes through the door";

    // m_enteredFrom is still 0, so this also shows that a respawn goes before the door. The area
    // is 3 tiles wide from tile 4, which puts its middle at 5.5.
    g_gameData.m_respawn = 7;
    ASSERT_EQ(Parse(kScript), 1);
    EXPECT_EQ(Room().m_player->m_at[QGM_POS_CURRENT].position.x, 5.5f * kTile) << "he begins again where he was";
}

TEST_F(RoomScripts, BlocksAreFinishedByWhatTheyAre) {
    // A hazard with one waypoint collides with nothing. With a second one it meets other blocks
    // and gets the simple shadow.
    const struct {
        const char* fields;
        int collisionType, simpleShadow;
        const char* sound;
    } cases[] = {
        {"MOVETYPE SLIDING MATERIAL MATERIAL_CARDBOARD", QGM_COLLIDE_FULL, 0, "explore\\trolleywheels.wav"},
        {"MOVETYPE SLIDING MATERIAL MATERIAL_PLASTIC", QGM_COLLIDE_FULL, 0, "explore\\slide.wav"},
        {"BLOCKTYPE HAZARD WAYPOINTS 1 4 1 4 0", QGM_COLLIDE_NONE, 0, nullptr},
        {"BLOCKTYPE HAZARD WAYPOINTS 2 4 1 4 0 5 1 4 0", QGM_COLLIDE_BLOCKS, 1, nullptr},
        {"BUTTERFLY 1", QGM_COLLIDE_NONE, 0, nullptr},
        {"BLOCKTYPE 5", QGM_COLLIDE_NONE, 0, nullptr},
    };
    for (const auto& [fields, collisionType, simpleShadow, sound] : cases) {
        ASSERT_EQ(Parse("BLOCK \"x\" { " + std::string(fields) + " }"), 1) << m_log;
        const QGM_CollisionBlock& block = *Find("x");
        EXPECT_EQ(block.m_collisionType, collisionType) << fields;
        EXPECT_EQ(block.m_simpleShadow, simpleShadow) << fields;
        // No sound is treated as an empty name on both sides, so a missing and an unexpected sound
        // both fail here without a null being read.
        EXPECT_EQ(block.m_movingSound ? block.m_movingSound->m_name : "", sound ? sound : "") << fields;
    }
}

// X repeats them by their numbers, and 0 is none.
TEST_F(RoomScripts, NeverSayTheFirstText) { EXPECT_EQ(g_strings->StrLen(0), 0); }

TEST_F(RoomScripts, SayWhatIsWrongAndWhere) {
    const struct {
        const char *script, *mistake;
    } cases[] = {
        {"\nBLOCK \"x\" {\n RADIUS 1 }", "line 3: there is 'RADIUS' where a field of this section should be"},
        {"MESH \"x\" {}", "line 1: there is 'MESH' where a section should be"},
        {"BLOCK x {}", "line 1: there is 'x' where a name in quotes should be"},
        {"BLOCK \"x\" { BLOCKTYPE 2 }", "line 1: there is '2' where a kind of block should be"},
        {"BLOCK \"x\" { MATERIAL 5 }", "line 1: there is '5' where a number from 0 to 4 should be"},
        {"BLOCK \"x\" { USESWITCHONCE 32 }", "line 1: there is '32' where a number from -1 to 31 should be"},
        {"ROBOT \"x\" { ROBOTNUMBER 46 }", "line 1: there is '46' where a number from 0 to 45 should be"},
        {"ROBOT \"x\" { ROBOTNAME \"NOBODY\" }",
         "line 1: there is '\"NOBODY\"' where the name of a robot should be"},
        {"DOOR \"x\" { EXIT 8 }", "line 1: there is '8' where a number from 0 to 7 should be"},
        {"DOOR \"x\" { WAYPOINTS 2 1 1 1 2 2 2 }", "line 1: there is '2' where a field of this section should be"},
        {"BLOCK \"x\" { MESH \"y }", "line 1: a text in quotes isn't closed"},
    };
    for (const auto& [script, mistake] : cases) {
        EXPECT_EQ(Parse(script), 0) << script;
        // The whole log is compared, so a second message after the first mistake would fail too.
        // The path is that of the room the fixture entered, whatever text is parsed.
        EXPECT_EQ(m_log, "QGM_Parser: *** levels\\residential\\halden_garage\\script.cbs, " + std::string(mistake) +
                             " ***\n");
    }
    std::string many;
    for (int i = 0; i < 11; ++i) many += "CAMERACASE \"x\" {}\n";
    EXPECT_EQ(Parse(many), 0);
    EXPECT_NE(m_log.find("line 11: there is"), m_log.npos) << m_log;
}

// Whatever a script says, the game goes on, and the log has one line about it.
TEST_F(RoomScripts, SurviveBeingCutAndMixedUp) {
    // An ASSERT in a lambda leaves only the lambda, so the scripts after a failed one are still
    // tried.
    const auto check = [&](const std::string& script) {
        const int result = Parse(script);
        size_t lines = 0;
        // The search goes on one character after each match, or it would find the same place
        // forever.
        for (size_t at = 0; (at = m_log.find("script.cbs, line", at)) != m_log.npos; ++at) ++lines;
        ASSERT_EQ(lines, result ? 0u : 1u) << m_log << script;
        // A frame runs what the parser has built, which after a mistake may be half a room.
        Frames(1);
        ASSERT_TRUE(HeadIsRoom());
    };
    const std::string script = kScript;
    // Steps of 13 characters cut through names, numbers and quotes alike, and length 0 is the
    // empty script.
    for (size_t length = 0; length < script.size(); length += 13) check(script.substr(0, length));

    std::vector<std::string> words;
    std::istringstream in(script);
    for (std::string word; in >> word;) words.push_back(word);
    // The fixed seed gives the same mixtures in every run, so a failure can be repeated. A plain
    // remainder is used below because the standard distributions may differ between libraries.
    std::mt19937 random(1);
    for (int round = 0; round < 300; ++round) {
        std::vector<std::string> mixed = words;
        // Rounds 0, 1 and 2 replace one, two and three words, and so on in turn. Each starts from
        // the untouched words and not from the mixture before it.
        for (int i = 0; i < 1 + round % 3; ++i) mixed[random() % words.size()] = words[random() % words.size()];
        std::string text;
        for (const std::string& word : mixed) text += word + ' ';
        check(text);
    }
}
