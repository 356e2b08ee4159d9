/*
 * Checks how an update moves the puppet through its queues. Play, Blend and BlendState queue
 * segments on the whole tree, Run splits a stretch of frames into steps, and the fixture gathers
 * events in m_events, distance covered in m_way and ended entries in m_ends. These three add up
 * until a test clears them, so the table of cases empties them and flushes the queues between
 * runs. The later tests look at single steps: time left over, blends, callbacks that change the
 * queues, and nodes that follow others.
 */
#include "bActor/animUpdate.h"

#include "bMaths/quaternion.h"
#include "puppetTest.h"

class AnimUpdates : public PuppetTest {
  protected:
    AnimUpdates() { StartPuppet(3); }

    // Both segments begin at their own start, and the rate is the share of the blend gained per
    // frame: 0.2 takes five frames.
    void Blend(const char* from, const char* to, float rate, uint32_t flags, int repeats = 1) {
        baQueueNodeAnimBlend(m_puppet, nullptr, Segment(from), Segment(to), 0, 0, -1, -1, rate, flags, nullptr,
                             nullptr, repeats);
    }
    void BlendState(const char* to, float rate, uint32_t flags) {
        baQueueNodeAnimBlendState(m_puppet, nullptr, Segment(to), 0, -1, rate, flags, nullptr, nullptr, 1);
    }
};

TEST_F(AnimUpdates, EventsAndWaysDontDependOnTheFrameRate) {
    // Walk covers -10 along z per frame with events at 0, 4 and 10; nod covers 5 along x per frame
    // with events at 20 and 30. Thus 33 frames of looped walk give three full rounds, one more 0
    // and -330. Where one entry starts on the frame at which the last one ended, the event there
    // counts once.
    const struct {
        const char* name;
        std::function<void()> queue;
        float frames;
        const char* events;
        std::vector<float> way;
    } cases[] = {
        {"loop", [&] { Play("walk", BANIMFLAG_LOOP); }, 33, "0 4 10 0 4 10 0 4 10 0 ", {0, 0, -330}},
        {"backwards", [&] { Play("walk", BANIMFLAG_LOOP, 1, -1024); }, 33, "10 4 0 10 4 0 10 4 0 10 ", {0, 0, 330}},
        {"seam on a frame", [&] { Play("nod"), Play("on"); }, 18, "20 30 ", {50, 0, 0}},
        {"repeats, then another",
         [&] { Play("walk", 0, 2), Play("nod"); },
         40,
         "0 4 10 0 4 10 20 30 ",
         {50, 0, -200}},
        {"there and back", [&] { Play("nod"), Play("nod", 0, 1, -1024); }, 40, "20 30 20 ", {0, 0, 0}},
        {"from a pose", [&] { BlendState("walk", 0.15f, BANIMFLAG_LOOP); }, 17, "0 4 10 0 4 ", {0, 0, -170}},
        {"into another", [&] { Blend("walk", "nod", 0.2f, BANIMFLAG_PLAYON); }, 20, "20 30 ", {37.5f, 0, -25}},
        {"half into another", [&] { Blend("walk", "nod", 0.05f, 0), Play("on"); }, 18, "20 30 ", {12.5f, 0, -75}},
        {"still", [&] { Play("still", BANIMFLAG_LOOP); }, 30, "50 ", {0, 0, 0}},
    };
    // A blend weights the way too. At rate 0.2, walk counts for 2.5 of the five blended frames,
    // -25, and nod for 2.5 plus five full ones, 37.5. At 0.05 the segments end after ten frames
    // with the blend at one half: walk counts for 7.5 frames, -75, and nod for 2.5, 12.5.
    for (const auto& c : cases) {
        // The step of 60 is longer than any case, so a single update has to cross every seam and
        // repeat.
        for (const float step : {0.3f, 1.0f, 2.5f, 7.0f, 60.0f}) {
            SCOPED_TRACE(c.name + (", steps of " + std::to_string(step)));
            c.queue();
            Run(c.frames, step);
            EXPECT_EQ(m_events, c.events);
            EXPECT_TRUE(Near(m_way, c.way, 1));
            baFlushNodeQueue(m_puppet, nullptr, 1, 0);
            m_events.clear();
            std::ranges::fill(m_way, 0.0f);
        }
    }
}

TEST_F(AnimUpdates, TheWayIsThatOfThePlacedInstance) {
    m_puppet->position[0] = 500;
    for (int i = 0; i < 3; ++i) m_puppet->scale[i] = float(i + 1);
    bmEulerToQuatXYZ(m_puppet->orientation, 0.3f, 1, 0);
    baPrepActorInstance(m_puppet, 0);
    Play("walk");
    Run(20, 1);
    // Walk ends after 10 of the 20 frames, hence -100. The last element is 0 so that the world
    // matrix turns and scales the way but doesn't add the position.
    float way[4] = {0, 0, -100, 0};
    bmMatMultiplyVector(m_puppet->world, way);
    EXPECT_TRUE(Near(m_way, {way[0], way[1], way[2]}, 0.1f));
}

TEST_F(AnimUpdates, TheRestOfAStepGoesToTheNextEntry) {
    for (const float start : {9.4f, 9.8f, 0.0f})
        baQueueNodeAnimNormal(m_puppet, nullptr, Segment("walk"), 0, int(start * kTimePerFrame), 0, nullptr,
                              nullptr, 1);
    // The frame is spent as 0.6 on the first entry, 0.2 on the second and 0.2 on the third. Update
    // counts each entry it plays on each node: three entries on four nodes.
    EXPECT_EQ(Update(1), 3 * 4);
    EXPECT_NEAR(PlayedFrame("hand"), 0.2f, 0.01f);
    EXPECT_NEAR(Node("hand")->translation[0], 0.2f, 0.01f);
}

TEST_F(AnimUpdates, AnEndIsReportedOnceForTheNodeThatWasAskedFor) {
    baQueueNodeAnimNormal(m_puppet, Node("arm"), Segment("nod"), 0, -1, 0, OnEnd, this, 3);
    // Three rounds of ten frames end at 30. Neither the rounds before the last nor the hand, which
    // plays along below arm, may report an end.
    Run(29, 1);
    EXPECT_EQ(m_ends, "");
    Run(3, 1);
    EXPECT_EQ(m_ends, "arm ");
    // -1 means that nothing plays, while the pose stays where the animation left it.
    EXPECT_EQ(PlayedFrame("hand"), -1);
    EXPECT_EQ(PosedFrame("hand"), 30) << "stays at the end";
    EXPECT_EQ(Update(1), 0);
}

TEST_F(AnimUpdates, ABlendEasesInAndGoesOnWithoutAPause) {
    baSetNodeFrame(m_puppet, nullptr, 50 * kTimePerFrame, 1);
    BlendState("walk", 0.25f, 0);
    _TBActorNodeInstance* const hand = Node("hand");
    float last = 50;
    for (int frame = 1; frame <= 4; ++frame) {
        Update(1);
        EXPECT_LT(hand->translation[0], last);
        last = hand->translation[0];
    }
    // Four steps of 0.25 complete the blend. Walk has been running meanwhile, so the hand arrives
    // at its frame 4 and not at 0.
    EXPECT_NEAR(last, 4, 0.01f);
    Update(1);
    EXPECT_NEAR(hand->translation[0], 5, 0.01f);
}

TEST_F(AnimUpdates, BlendsKeepThePaceOfGameTime) {
    _TBActorNodeInstance* const hand = Node("hand");
    for (const float step : {1.0f, 0.2f, 3.0f}) {
        baSetNodeFrame(m_puppet, nullptr, 0, 1);
        BlendState("still", 0.1f, BANIMFLAG_LOOP);
        Run(2.99f, step);
        // The blend starts from the pose reached so far, and its share grows by 0.1 per frame.
        // After three frames 0.9 * 0.8 * 0.7 = 0.504 of the distance is left, which puts the hand
        // at about 24.8 of 50 whatever the step.
        EXPECT_NEAR(hand->translation[0], 50 * (1 - 0.9f * 0.8f * 0.7f), 1) << step;
        const float place = hand->translation[0];
        // As each update blends from the last pose, one without any time must not bring the hand
        // closer.
        for (int i = 0; i < 10; ++i) Update(0);
        EXPECT_EQ(hand->translation[0], place);
        baFlushNodeQueue(m_puppet, nullptr, 1, 0);
    }
}

TEST_F(AnimUpdates, ReceiversMayReplaceWhatPlays) {
    Play("walk");
    Play("nod");
    m_onEvent = [&] {
        // The receiver is called for the events at 0 and 4 too; only the third call replaces the
        // queues, and the later event at 30 no longer matches.
        if (m_events != "0 4 10 ") return;
        baFlushNodeQueue(m_puppet, nullptr, 1, 0);
        Play("on", BANIMFLAG_LOOP);
    };
    Update(15);
    // Root's walk is complete when the receiver runs, so it is reported as a normal end after the
    // flush, while its nod is dropped. Arm and hand lose both of their entries.
    EXPECT_EQ(m_ends, "root! motion! arm! arm! hand! hand! root ") << "only the root's walk was over";
    // Five of the 15 frames are left after the walk, but they aren't spent on what the receiver
    // queued: it starts at 30 and moves with the next update.
    for (const char* node : {"root", "motion", "arm", "hand"}) EXPECT_EQ(PlayedFrame(node), 30) << node;
    Update(1);
    for (const char* node : {"root", "motion", "arm", "hand"}) EXPECT_EQ(PlayedFrame(node), 31) << node;
    EXPECT_EQ(m_events, "0 4 10 30 ");
}

TEST_F(AnimUpdates, ANodeFollowsAnotherUnlessThatLeadsBack) {
    _TBActorNodeInstance *arm = Node("arm"), *hand = Node("hand"), *motion = Node("motion");
    baQueueNodeAnimNormal(m_puppet, motion, Segment("nod"), 0, -1, BANIMFLAG_LOOP, nullptr, nullptr, 1);
    baQueueNodeAnimBlendToNode(m_puppet, arm, motion, 0.3f, 0, OnEnd, this);
    // Three steps of 0.3 reach 0.9, so the blend is still on; the fourth completes it, and hand
    // then plays what motion plays.
    Run(3, 1);
    EXPECT_EQ(m_ends, "");
    EXPECT_NEAR(PlayedFrame("hand"), 23, 0.01f);
    Update(1);
    EXPECT_EQ(m_ends, "arm ");
    EXPECT_EQ(bPlayingEntry(hand)->kind, BANIM_PLAY);

    baFlushNodeQueue(m_puppet, nullptr, 1, 0);
    m_ends.clear();
    baQueueNodeAnimBlendToNode(m_puppet, arm, hand, 0.3f, 0, OnEnd, this);
    Update(1);
    // Hand takes its animation from arm, so arm can't follow it. The entry ends with the first
    // update instead of waiting for good.
    EXPECT_EQ(m_ends, "arm ") << "below itself";
    baQueueNodeAnimBlendToNode(m_puppet, hand, motion, 0.3f, 0, OnEnd, this);
    baQueueNodeAnimBlendToNode(m_puppet, motion, Node("root"), 0.3f, 0, OnEnd, this);
    Node("root")->flags |= BNODE_APART;
    baQueueNodeAnimBlendToNode(m_puppet, Node("root"), motion, 0.3f, 0, OnEnd, this);
    Update(1);
    // Root and motion follow each other, and hand follows motion into that circle. All three must
    // end within one update; the first name is left from the check before.
    EXPECT_EQ(m_ends, "arm root motion hand ") << "round in a circle";
}
