/*
 * Checks what a node's animation queue accepts, drops, copies and reports. StartPuppet sets how
 * many entries each queue holds; segments then go to one node and those below it or, with a null
 * node, to the whole tree. Run and Update move time on, after which the tests read the raw
 * entries, the frame reached or the text that the end callbacks gather in m_ends. Times are
 * counted in units of kTimePerFrame, and a start of -1 stands for the segment's own start.
 */
#include "bActor/animQueue.h"

#include "puppetTest.h"

class AnimQueues : public PuppetTest {
  protected:
    // The position isn't checked, so it must stay below the count given to StartPuppet.
    _TBAnimQueueEntry& Entry(const char* node, int position = 0) { return Node(node)->queue[position]; }
};

TEST_F(AnimQueues, FullOnesRefuseAndThoseBelowStillAccept) {
    StartPuppet(2);
    // Two entries fit, so arm and the hand below it take nod and on, and both refuse still.
    for (const char* segment : {"nod", "on", "still"})
        baQueueNodeAnimNormal(m_puppet, Node("arm"), Segment(segment), 0, -1, 0, nullptr, nullptr, 1);
    // Hand loses on but keeps nod. The walk then finds arm full and must still reach hand, where
    // it lands in slot 1.
    baFlushNodeQueue(m_puppet, Node("hand"), 0, 1);
    baQueueNodeAnimNormal(m_puppet, Node("arm"), Segment("walk"), 0, -1, 0, nullptr, nullptr, 1);
    EXPECT_EQ(Entry("arm", 1).segment1, Segment("on"));
    EXPECT_EQ(Entry("hand", 0).segment1, Segment("nod"));
    EXPECT_EQ(Entry("hand", 1).segment1, Segment("walk"));
}

TEST_F(AnimQueues, SomeNodesTakeNoPartOrPlayInsteadOfBlending) {
    StartPuppet(1);
    Node("hand")->flags |= BNODE_APART;
    baQueueNodeAnimBlendState(m_puppet, nullptr, Segment("nod"), 0, 21 * kTimePerFrame, 0.1f, BANIMFLAG_MOTIONPLAYS,
                              nullptr, nullptr, 1);
    EXPECT_EQ(Entry("arm").kind, BANIM_BLENDSTATE);
    EXPECT_EQ(Entry("motion").kind, BANIM_PLAY);
    EXPECT_EQ(Entry("arm").speed1, kTimePerFrame);
    // The start is an absolute time: nod runs from frame 20 to 30, so 21 is one frame into it.
    EXPECT_EQ(PlayedFrame("arm"), 21);

    const _TBActorAnimSegment* playing = nullptr;
    EXPECT_FALSE(baIsActorAnimPlaying(m_puppet, Node("hand"), 1, &playing));
    EXPECT_TRUE(baIsActorAnimPlaying(m_puppet, Node("arm"), 0, &playing));
    EXPECT_EQ(playing, Segment("nod"));
    baQueueNodeAnimNormal(m_puppet, Node("hand"), Segment("missing"), 0, -1, 0, nullptr, nullptr, 1);
    EXPECT_FALSE(baIsActorAnimPlaying(m_puppet, Node("hand"), 1, nullptr));
}

TEST_F(AnimQueues, NormalisedBlendsEndTogether) {
    StartPuppet(1);
    const _TBActorAnimSegment twice = {.start = 0, .end = 20 * kTimePerFrame};
    for (const bool longerFirst : {true, false}) {
        const _TBActorAnimSegment *first = &twice, *second = Segment("nod");
        if (!longerFirst) std::swap(first, second);
        baQueueNodeAnimBlendNormalised(m_puppet, nullptr, first, second, 512, -1, -1, 0, OnEnd, this, 1);
        Run(19.5f, 1);
        const _TBAnimQueueEntry& entry = Entry("root");
        // The shorter segment is stretched to the 20 frames of the longer. After 19.5 frames 0.5 /
        // 20 of one and 0.25 / 10 of the other are left, both 0.025, and the blend stands at 19.5
        // / 20 = 0.975.
        EXPECT_NEAR(float(first->end - entry.time1) / float(first->end - first->start), 0.025f, 0.001f);
        EXPECT_NEAR(float(second->end - entry.time2) / float(second->end - second->start), 0.025f, 0.001f);
        EXPECT_NEAR(entry.blend, 0.975f, 0.001f);
        Run(1, 1);
        EXPECT_EQ(m_ends, "root ");
        m_ends.clear();
    }
}

TEST_F(AnimQueues, NormalisedBlendsGoOnAsPlaysWhenTheyRepeat) {
    StartPuppet(1);
    for (int frames = 2; frames <= 30; ++frames) {
        const _TBActorAnimSegment segment = {.start = 0, .end = frames * kTimePerFrame};
        baQueueNodeAnimBlendNormalised(m_puppet, nullptr, &segment, &segment, 0, -1, -1, 0, nullptr, nullptr, 3);
        // The first pass takes as many frames as the segment is long, so one more leads to frame 1
        // of the second pass. The only entry must by then have turned from a blend into a play.
        Run(frames + 1.0f, 1);
        ASSERT_TRUE(bPlayingEntry(Node("root"))) << frames;
        EXPECT_EQ(bPlayingEntry(Node("root"))->kind, BANIM_PLAY);
        EXPECT_NEAR(PlayedFrame("root"), 1, 0.01f) << frames;
        // The entry points to the local segment, so it has to go before the segment does.
        baFlushNodeQueue(m_puppet, nullptr, 1, 0);
    }
}

TEST_F(AnimQueues, WhatAFlushCallbackQueuesPlays) {
    StartPuppet(2);
    Play("walk"), Play("nod"), Update(12);
    Play("on");
    m_onFlush = [&] {
        m_onFlush = nullptr;
        Play("still", BANIMFLAG_LOOP);
    };
    baFlushNodeQueue(m_puppet, Node("root"), 0, 0);
    // The walk ended by itself after 10 of the 12 frames; nod and on are the two that the flush
    // drops, marked by the exclamation mark.
    EXPECT_EQ(m_ends, "root root! root! ");
    Update(1);
    EXPECT_EQ(PlayedFrame("root"), 50);
}

TEST_F(AnimQueues, CopiesGoOnLikeTheirSource) {
    StartPuppet(2);
    _TBActorInstance* const twin = bInitActorInstance(nullptr, m_puppet->actor, 1);
    Play("walk"), Play("nod", BANIMFLAG_LOOP), Update(13);
    baCopyAnimQueue(twin, nullptr, m_puppet, nullptr, 1);
    const _TBActorNodeInstance* const hand = baFindNode(twin->rootNodeInstance, "hand");
    // Hand's x equals the frame it is posed at. Walk takes 10 of the 13 frames, which leaves nod
    // at 20 + 3, and the twin shows this before its own first update.
    EXPECT_TRUE(Near(hand->translation, {23, 0, 0}, 0.01f));
    baUpdateNodes(twin, twin->rootNodeInstance, 2, nullptr);
    EXPECT_TRUE(Near(hand->translation, {25, 0, 0}, 0.01f));
    baFreeActorInstance(twin);
}

TEST_F(AnimQueues, WithoutEntriesNothingPlays) {
    StartPuppet(0);
    baSetNodeFrame(m_puppet, nullptr, 7 * kTimePerFrame, 1);
    Play("nod");
    EXPECT_EQ(Update(1), 0);
    baFlushNodeQueue(m_puppet, nullptr, 1, 0);
    baSetAnimSpeed(Node("root"), 1, 512, 0, 0, 0, 1);
    EXPECT_FALSE(baIsActorAnimPlaying(m_puppet, nullptr, 1, nullptr));
    // With no room to queue anything, the pose set by hand must survive the update, the flush and
    // the change of speed.
    EXPECT_EQ(baGetNodeFrame(m_puppet, Node("hand")), 7 * kTimePerFrame);
}
