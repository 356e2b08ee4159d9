/*
 * Plays lip sync lines on the nodes of a small actor and checks the poses that result. The fixture
 * places the actor with three lines in its package, one of them cut short. A test sets up a
 * controller, attaches it with a line to a node and lets time pass, after which the node's
 * controller turns the current frame into a rotation, an offset or morph weights. Positions count
 * 1024 to the second and lines run at 60 frames a second, so 120 frames end at 2048.
 */
#include "bSound/lipSync.h"

#include "actorTest.h"
#include "bKernel/timer.h"
#include "near.h"
#include "sounds/sounds.h"

class LipSync : public InstanceTest {
  protected:
    // Its values rise by one each frame; the second track has extra values.
    static std::vector<uint8_t> TwoTracks(int frames) {
        std::vector<uint8_t> first(frames), bytes;
        for (int i = 0; i < frames; ++i) first[i] = uint8_t(i);
        bytes = StoreLipSync(first);
        // Marks the file as having a second track, whose nine bytes a frame follow the first
        // track.
        bytes[0x27] = 0xC;
        for (int i = 0; i < frames; ++i)
            for (int extra = 0; extra < 9; ++extra) bytes.push_back(uint8_t(i / 2 + extra));
        return bytes;
    }

    LipSync() {
        std::vector<uint8_t> broken = TwoTracks(120);
        // One byte too few for the last frame, which is enough for the loader to refuse the file.
        broken.pop_back();
        ActorPrim lips = {.vertices = std::vector<ActorVertex>(3)};
        lips.vertices[0].targets = {{{0, 1, 0}}, {{1, 0, 0}}};
        Place({.nodes = {{.name = "head"},
                         {.name = "jaw", .parent = 0},
                         {.name = "lips", .batches = {{.prims = {lips}}}}}},
              {{"line", "LIPS", StoreLipSync(std::vector<uint8_t>(120, 255))},
               {"tracks", "LIPS", TwoTracks(120)},
               {"broken", "LIPS", broken}});
        m_jaw = Node("jaw");
        m_line = LoadLine("line");
    }

    _TBLipSync* LoadLine(const char* name) {
        return static_cast<_TBLipSync*>(bLoadResource(m_package, name, BRES_LIPSYNC, kDefaultResourceGroup));
    }

    // Lets time pass, then has the animation update call the controllers.
    void Wait(int milliseconds) {
        bkSleep(milliseconds, 0);
        // A controller that reaches the end of its line takes itself off the node, so the pointer
        // may be null here.
        if (m_jaw->controller) m_jaw->controller(m_instance, m_jaw, m_jaw->controllerContext);
        baPrepActorInstance(m_instance, BPREP_NODES);
    }

    _TBActorNodeInstance* m_jaw = nullptr;
    _TBLipSync* m_line = nullptr;
};

TEST_F(LipSync, ReadsItsTracksAtATime) {
    _TBLipSync* tracks = LoadLine("tracks");
    ASSERT_NE(tracks, nullptr);
    int value, value2, extra[kLipSyncExtraValues];
    EXPECT_TRUE(bsGetLipSyncData(tracks, 1024, &value, &value2, extra));
    EXPECT_EQ(value, 60);
    // Frame 60 of the second track holds 30 to 38. The first byte, 30, makes value2, and the other
    // eight go to extra, so extra[7] is 38.
    EXPECT_EQ(value2, 30 * 43);
    EXPECT_EQ(extra[7], 38);
    EXPECT_FALSE(bsGetLipSyncData(tracks, 2048, &value, &value2, extra));
    EXPECT_EQ(value + value2 + extra[7], 0);
    EXPECT_TRUE(bsGetLipSyncData(m_line, 0, &value, &value2, nullptr));
    // A line without a second track reports -1, which differs from a track whose value is 0.
    EXPECT_EQ(value2, -1);
    EXPECT_TRUE(Contains(LogOf([&] { EXPECT_EQ(LoadLine("broken"), nullptr); }), "is damaged"));
}

TEST_F(LipSync, MovesAJawUntilTheLineIsOver) {
    _TBLipSyncController controller;
    bsSetupLipSyncController(&controller, 0, BLIPSYNC_XYZ, 1, 0, 0, 0, 0.1f, 0, 55, 205, 0);
    bsAttachLipSyncToNode(m_line, m_jaw, &controller);
    Wait(500);
    // The rotation counts what exceeds 55, so 255 gives 200 / 255 of a quarter turn. The offset
    // counts what exceeds 205, so 50 * 0.1 = 5 along y.
    const float angle = 200.0f / 255 * float(M_PI / 2);
    const float cosine = std::cos(angle);
    EXPECT_TRUE(Near(&m_jaw->world[1][1], {cosine}));
    EXPECT_TRUE(Near(m_jaw->world[3], {0, 5, 0, 1}));
    EXPECT_NEAR(bsGetLipSyncPosition(&controller), 512, 20);

    bsPauseLipSync(&controller, 1);
    Wait(5000);
    EXPECT_NEAR(bsGetLipSyncPosition(&controller), 512, 20);
    bsPauseLipSync(&controller, 0);
    // Only 500 + 1400 ms have been played, as the pause doesn't count. That is 1946 of 2048, and
    // the next 200 ms pass the end.
    Wait(1400);
    EXPECT_TRUE(Near(m_jaw->world[3], {0, 5, 0, 1}));
    Wait(200);
    EXPECT_EQ(bsGetLipSyncPosition(&controller), -1);
    EXPECT_EQ(m_jaw->controller, nullptr);
    EXPECT_TRUE(Near(m_jaw->world[0], {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}));
}

TEST_F(LipSync, StartsAgainOnANodeThatItDrives) {
    _TBLipSyncController controller, above;
    for (_TBLipSyncController* c : {&controller, &above})
        bsSetupLipSyncController(c, 0, BLIPSYNC_XYZ, 1, 0, 0, 0, 0, 0, 0, 0, 0);
    bsAttachLipSyncToNode(m_line, m_jaw, &controller);
    bsAttachLipSyncToNode(m_line, m_jaw, &above);
    Wait(1500);
    // Attaching a controller again restarts its line. Without that, 3000 ms would have passed the
    // end at 2048 instead of giving 1536.
    for (_TBLipSyncController* c : {&controller, &above}) bsAttachLipSyncToNode(m_line, m_jaw, c);
    Wait(1500);
    EXPECT_NEAR(bsGetLipSyncPosition(&controller), 1536, 20);
    // Controllers on a node form a stack, and only the topmost can be taken off, so the order of
    // these two calls matters.
    EXPECT_EQ(bsRemoveLipSyncFromNode(m_jaw, &controller), 0) << "another one lies above";
    EXPECT_EQ(bsRemoveLipSyncFromNode(m_jaw, &above), 1);
    bsSetupLipSyncController(&controller, 0, BLIPSYNC_XYZ, 1, 0, 0, 0, 0, 0, 0, 0, 0);
    bsAttachLipSyncToNode(m_line, m_jaw, &controller);
    Wait(500);
    EXPECT_NEAR(bsGetLipSyncPosition(&controller), 512, 20) << "set up anew for the next line";
    EXPECT_EQ(bsRemoveLipSyncFromNode(m_jaw, &controller), 1);
    EXPECT_EQ(m_jaw->controller, nullptr);
}

TEST_F(LipSync, ShapesLipsFromBothTracks) {
    _TBActorNodeInstance* lips = Node("lips");
    _TBLipSyncController controller;
    bsSetupLipSyncTargetController(&controller, 0, 1, 2, 9, 2, 1, 100);
    bsAttachLipSyncToNode(LoadLine("tracks"), lips, &controller);
    // 1005 ms are 1029 units, just past the start of frame 60, where the first track holds 60 and
    // the second 30.
    bkSleep(1005, 0);
    lips->controller(m_instance, lips, lips->controllerContext);
    const _TBMorphList& list = lips->morphList;
    ASSERT_GE(list.count, 1u);
    EXPECT_EQ(list.target[0], 1);
    EXPECT_NEAR(list.weight[0], (60 - 9) * 2 / 255.0, 0.01);
    EXPECT_TRUE(list.count == 1 || list.weight[1] == 0) << "30 is below the threshold";
    bkSleep(1000, 0);
    // Called directly because the return value counts: 0 tells that the line is over, at 2005 ms
    // or 2053 units.
    EXPECT_EQ(lips->controller(m_instance, lips, lips->controllerContext), 0);
    EXPECT_EQ(list.count, 0u) << "the lips close when the line is over";
}
