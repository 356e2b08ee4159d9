/*
 * Plays cutscenes built in memory and two from the disc. MakeSkeleton turns a list of events into
 * a skeleton with one event per step, and Open packs it with a script and a small actor and opens
 * the scene above the state that was head. The tests then follow the actors' tasks and flags until
 * that state is head again. Others give the script reader damaged text, or check that a room is
 * unchanged after its scenes.
 */
#include "modes/cutscenes/cutScene.h"

#include "engine/actorTest.h"
#include "exploreTest.h"
#include "models/actorImage.h"
#include "modes/cutscenes/cutSceneActor.h"
#include "modes/cutscenes/spiderActor.h"
#include "resources/resourceManager.h"
#include "states/resetAndDisc.h"

namespace {

constexpr char kPackage[] = "cutscenes\\residential\\scene1";
// Both characters share a mesh but have groups of their own, so an event can hide or show one
// without the other.
constexpr char kScript[] =
    "CHARACTER { MESH \"man.obe\" NODE 2 DEFAULTANIM \"breathe\" GROUP 2 SHADOW SIMPLE }"
    "CHARACTER { MESH \"man.obe\" NODE 3 GROUP 3 }"
    "LIGHTING { GROUP 3 AMBIENTCOL 0.25 0.5 0.75 SHADOWDIR 0 2 0 }";

struct Event {
    int node;
    std::string text;
};

// A step for each event. In the third step the place of node 2 is 300 to the south of where it was.
ActorSource MakeSkeleton(const std::vector<Event>& events) {
    const std::vector<ActorKey> way = {{0, {100, 0, 0}}, {3, {100, 0, -300}}};
    ActorSource skeleton = {.nodes = {{.name = "root"},
                                      {.name = "node01", .parent = 0},
                                      {.name = "camera01", .parent = 0, .translation = {{0, {0, 90, -900}}}},
                                      {.name = "node02", .parent = 0, .translation = way},
                                      {.name = "node03", .parent = 0, .translation = {{0, {100, 0, 500}}}}}};
    int step = 0;
    // Node 0 stands for the root. The camera sits between node01 and node02, so node 2 is found at
    // index 3 and node 3 at index 4. The first event falls on step 1, and the segment ends one
    // step behind the last.
    for (const auto& [node, text] : events)
        skeleton.nodes[size_t(node ? node + 1 : 0)].events.push_back({++step, "ANIMEVENT", text});
    skeleton.segments = {{"scene", 0, step + 1}};
    return skeleton;
}

}  // namespace

class CutScenes : public GameTest {
  protected:
    void Open(std::vector<DiscFile> files) {
        // "breathe" and "wave" both start at 20, but only "wave" reaches the "validaction" at 35,
        // halfway to its end at 50.
        const ActorSource man = {
            .nodes = {{.name = "root",
                       .events = {{35, "ANIMEVENT", "validaction"}},
                       .batches = {ActorBox(10, 90, 10, {200, 0, 0})}},
                      {.name = "motion", .parent = 0, .translation = {{0, {}}, {10, {0, 0, -50}}, {20, {}}}},
                      {.name = "head", .parent = 1, .translation = {{0, {0, 180, 0}}}}},
            .segments = {{"walk", 0, 10}, {"breathe", 20, 30}, {"wave", 20, 50}}};
        files.push_back({"man.obe", "ACTR", StoreActor(man)});
        PutPackages({{kPackage, files}});
        Start();
        // Has to be noted before the scene opens, since IsOver compares the head with it.
        m_below = g_gameStateStack->m_head;
        OpenCutscene(0, 1);
    }
    void Open(const std::vector<Event>& events, const std::string& script = kScript) {
        Open({{"spider.obe", "ACTR", StoreActor(MakeSkeleton(events))},
              {"script.cut", "", {script.begin(), script.end()}}});
    }
    bool IsOver() const { return g_gameStateStack->m_head == m_below; }

    // The cast isn't checked, so this may be called only while the scene is head, not after it has
    // ended.
    static QGM_CutScene& Scene() { return *static_cast<QGM_CutScene*>(g_gameStateStack->m_head); }
    static bool Plays() { return Scene().GetState() == QGM_CUTSCENE_PLAY; }

    QGM_GameState* m_below = nullptr;
};

TEST_F(CutScenes, WaitForWhoeverActsAndEndByThemselves) {
    Open({{2, "facenode 3 0"},
          {2, "anim wave"},
          {2, "walkto 0.1"},
          {0, "wait 2"},
          {3, "hidegroup 2"},
          {0, "showgroup 3"}});
    ASSERT_TRUE(RunUntil(Plays));
    // The first character of the script, the one on node 2.
    const QGM_CutSceneActor& walker = *Scene().m_actors[0];
    EXPECT_EQ(walker.m_position[2], 0);

    Frames(2);
    EXPECT_TRUE(walker.HasTasks(QGM_TASK_ANIM) && walker.HasTasks(QGM_TASK_TURN) && walker.HasTasks(QGM_TASK_MOVE));
    ASSERT_TRUE(RunUntil([&] { return !walker.HasTasks(); }, 200));
    EXPECT_NEAR(walker.m_position[2], -300, 6);
    EXPECT_NEAR(walker.m_position[0], 100, 3);
    // "wait 2" holds the skeleton back as long as the walker has tasks. Once they are done, only
    // the last two events are left, so the end is a few frames away.
    ASSERT_TRUE(RunUntil([] { return Scene().m_skeleton->CutSceneEnded(); }, 3));
    EXPECT_FALSE(walker.m_flags & QGM_ACTOR_DRAWN);
    EXPECT_EQ(Scene().m_ambientColour[1], 0.5f);
    // The script gives 0 2 0; the direction is brought to length 1.
    EXPECT_EQ(Scene().m_shadowDirection[1], 1);
    EXPECT_TRUE(RunUntil([&] { return IsOver(); }, 120));
}

// Even for somebody who has nothing else to do.
TEST_F(CutScenes, WaitForTheMomentThatCounts) {
    Open({{2, "anim wave"}, {2, "clearqueue"}, {0, "waitvalid 2"}, {3, "hidegroup 2"}, {0, "wait 3"}});
    ASSERT_TRUE(RunUntil(Plays));
    const QGM_CutSceneActor& waving = *Scene().m_actors[0];
    Frames(10);
    EXPECT_TRUE(waving.m_flags & QGM_ACTOR_DRAWN);
    ASSERT_TRUE(RunUntil([&] { return !(waving.m_flags & QGM_ACTOR_DRAWN); }, 10));
    // The scene went on at the "validaction" inside the wave and did not wait for the wave to
    // finish.
    EXPECT_FALSE(waving.HasAnimEnded());
}

TEST_F(CutScenes, EndAtStartOnceTheirFirstSecondIsOver) {
    Open({{2, "facenode 3 100"}, {0, "wait 2"}, {0, "hidegroup 1"}});
    ASSERT_TRUE(RunUntil(Plays));
    // This press comes too early and has no effect. The second comes after 70 frames, more than a
    // second, and ends the scene.
    Press(QGM_BUTTON_START);
    Frames(50);
    ASSERT_FALSE(IsOver());
    Frames(20);
    Press(QGM_BUTTON_START);
    EXPECT_TRUE(RunUntil([&] { return IsOver(); }, 3));
}

// None of these may hold up the game for longer than a scene of three seconds takes.
TEST_F(CutScenes, LeaveOutWhatCannotBePlayed) {
    const std::string script = kScript;
    const std::vector<uint8_t> text(script.begin(), script.end());
    const auto skeleton = [](const std::vector<Event>& events) {
        return DiscFile{"spider.obe", "ACTR", StoreActor(MakeSkeleton(events))};
    };
    // Arguments are missing, unknown or out of range. The waits stand between them so that a task
    // which never ended would hold the scene beyond the frames allowed below.
    const std::vector<Event> nonsense = {{2, "walkto"},          {2, "anim unheardof"}, {2, "lookatnode 77"},
                                         {2, "runto 0"},         {2, "clearqueue"},     {0, "waitvalid 2"},
                                         {2, "attachtochar 3"},  {0, "hidegroup 3"},    {2, "lookatnode 3"},
                                         {0, "wait 2"},          {2, "facenode -5 x"},  {0, "wait 9999999999"},
                                         {0, "cameracut 31"},    {2, "speech nothing"}, {0, "waitvalid 2"},
                                         {0, "speech nothing"},  {3, "runto 0"},        {2, "attachtochar 2 no"},
                                         {0, "camerapan 1 0 0"}, {2, "defaultanim"},    {0, "setgroup"},
                                         {0, "wait 2"}};
    const std::vector<DiscFile> cases[] = {
        {skeleton({})},                            // no script
        {{"script.cut", "", text}},                // no skeleton
        {skeleton({}), {"script.cut", "", text}},  // no steps
        {skeleton(nonsense), {"script.cut", "", text}},
        {skeleton(nonsense), {"script.cut", "", {'X'}}},
    };
    for (size_t i = 0; i < std::size(cases); ++i) {
        SCOPED_TRACE(i);
        Open(cases[i]);
        EXPECT_TRUE(RunUntil([&] { return IsOver(); }, 400));
        OpenCutscene(0, 2);  // which isn't on the disc
        EXPECT_TRUE(RunUntil([&] { return IsOver(); }, 10));
        End();
    }
}

// Wherever a damaged file ends, and whatever its words are.
TEST_F(CutScenes, ReadDamagedScripts) {
    const std::string script =
        "ROOM { PACKAGE 999 MESH \"a\" } ROBOT { PACKAGE GARNO MESH \"garno.obe\" NODE 4 SHADOW COMPLEX }" +
        std::string(kScript);
    EXPECT_EQ(ReadCutSceneScript(script, "script.cut").size(), 4);
    const std::string stray = "MESH { \"a\" } ROBOT { ROOM MESH \"b\" SHADOW \"c\" }";
    // The mesh "a" stands outside any section and is dropped, and the stray words inside ROBOT
    // don't keep it from getting its mesh "b".
    EXPECT_EQ(ReadCutSceneScript(stray + script, "script.cut").at(0).mesh, "b");
    // Nothing is expected of the result here or in the loop below; the reader only has to return
    // for each text.
    for (size_t length = 0; length < script.size(); ++length)
        ReadCutSceneScript(script.substr(0, length), "script.cut");
    for (size_t i = 0; i < script.size(); ++i) {
        std::string damaged = script;
        // Six characters take turns by position: a quote replaces character 0, an opening brace
        // character 1, a 9 character 4.
        damaged[i] = "\"{}-9 "[i % 6];
        ReadCutSceneScript(damaged, "script.cut");
    }
}

// A robot's light stands as its size wants it. The script may say otherwise behind that.
TEST_F(CutScenes, MeasureShadowsInTiles) {
    const auto sections = ReadCutSceneScript(
        "ROBOT { PACKAGE CALAMOR SHADOW SIMPLE SHADOWWIDTH 1 SHADOWLENGTH 2 }"
        "ROBOT { SHADOW SIMPLE PACKAGE CALAMOR SHADOWOFFSET 1 SHADOWFOV 1.2 }",
        "script.cut");
    // A tile is 250 units, so width 1 and length 2 become 250 and 500. The offset of 4375 comes
    // from the robot, as the first section names none. In the second an offset of 1 gives 750, and
    // 1.2 for the field of view gives 0.4.
    ASSERT_EQ(sections.size(), 2);
    EXPECT_EQ(sections[0].shadowWidth, 250);
    EXPECT_EQ(sections[0].shadowLength, 500);
    EXPECT_EQ(sections[0].shadowOffset, 4375);
    EXPECT_EQ(sections[1].shadowOffset, 750);
    EXPECT_FLOAT_EQ(sections[1].shadowFov, 0.4f);
}

// ---- Those of the disc

struct ScenesOfTheDisc : ExploreTest {
    static constexpr std::pair<int, int> kScenes[] = {{0, 2},
                                                      {1, 3}};  // the room of Green Town, and the scene there

    static bool Plays() {
        // The cast is checked here, because the room may still be head while the scene is on its
        // way.
        const auto* const scene = dynamic_cast<QGM_CutScene*>(g_gameStateStack->m_head);
        return scene && scene->GetState() == QGM_CUTSCENE_PLAY;
    }
    void Begin(int scene) {
        Room().TriggerCutscene(scene);
        // A failed assertion leaves only this function; the test that called it goes on.
        ASSERT_TRUE(RunUntil(Plays)) << scene;
    }
};

TEST_F(ScenesOfTheDisc, GiveTheRoomBackAsItWas) {
    constexpr int kLongest = 60 * 60;
    for (const auto& [room, scene] : kScenes) {
        SCOPED_TRACE(scene);
        EnterRoom(SAMPLE_DISC, 0, room);
        // Taken once before the three runs, so that anything a scene moved or left loaded shows up
        // after it, even if each run adds only a little.
        const _TBVector3 place = Player().GetPosition();
        const int resources = g_resourceManager->m_resources.Count();
        for (const bool toItsEnd : {true, false, false}) {
            Begin(scene);
            // 61 frames in room 0 and 361 in room 1, both past the first second, in which START
            // does not end a scene.
            Frames(61 + 300 * room);
            if (toItsEnd)
                g_diskErrorDetected = 1;  // somebody has opened the cover and closed it
            else
                Press(QGM_BUTTON_START);
            ASSERT_TRUE(RunUntil(CanWalk, kLongest));
            EXPECT_EQ(Player().GetPosition(), place);
            EXPECT_FALSE(Room().m_paused);
            EXPECT_EQ(g_resourceManager->m_resources.Count(), resources);
        }
        End();
    }
}
