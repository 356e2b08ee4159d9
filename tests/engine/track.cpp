/*
 * Evaluates small hand-made animation tracks at chosen times, then poses a puppet's nodes through
 * the blend functions, and compares both with exact expected values. A raw number in a key becomes
 * a value as raw * scale + bias. In the puppet tests the order of calls matters, since a call may
 * build on the pose that the one before it left.
 */
#include "bActor/track.h"

#include "puppetTest.h"

constexpr float kHalf = 0.70710678f;

TEST(AnimTracks, StayAtTheirEndsAndMoveBetweenKeys) {
    const _TBAnimKey3 keys[] = {{2, {0, 10, 0}}, {4, {100, 20, 0}}, {8, {200, 0, 0}}};
    const _TBAnimTrack3 track = {.keys = keys, .bias = {5}, .scale = {0.5f, 1, 1}};
    const struct {
        // Frame 2.5 lies a quarter of the way from key 2 to key 4: x = 5 + 0.5 * 25 = 17.5, y = 10
        // + 0.25 * 10 = 12.5. Frames before 2 or after 8 hold the nearest key.
        float frame, x, y;
    } cases[] = {{-3, 5, 10}, {0, 5, 10},    {2, 5, 10},  {2.5f, 17.5f, 12.5f},
                 {4, 55, 20}, {7, 92.5f, 5}, {8, 105, 0}, {99, 105, 0}};
    for (const auto& c : cases) {
        float out[3];
        baEvalAnimTrack3(out, &track, int32_t(c.frame * kTimePerFrame));
        EXPECT_TRUE(Near(out, {c.x, c.y, 0})) << c.frame;
    }
    // Without keys there is nothing to evaluate, and the output must keep its old contents.
    const _TBAnimTrack3 empty;
    float untouched[3] = {1, 2, 3};
    baEvalAnimTrack3(untouched, &empty, 0);
    EXPECT_TRUE(Near(untouched, {1, 2, 3}));
}

TEST(AnimTracks, TurnTheShorterWayRound) {
    const _TBAnimKey4 keys[] = {{0, {0, 0, 0, 2}}, {2, {0, 0, 0, 0}}};  // the same turn, once negative
    // The bias makes w 1 and -1. A plain blend halfway would give 0, so one key's sign has to be
    // turned first.
    const _TBAnimTrack4 track = {.keys = keys, .bias = {0, 0, 0, -1}, .scale = {1, 1, 1, 1}};
    float out[4];
    baEvalAnimTrack4(out, &track, kTimePerFrame);
    EXPECT_TRUE(Near(out, {0, 0, 0, 1}));
}

TEST(AnimTracks, MorphTargetsKeepTheirWeightsWhenTheyChangePlaces) {
    const _TBAnimKeyTarget3 keys[] = {{0, {10, 20, 0}, {7, 3, 0}}, {4, {60, 40, 80}, {3, 9, 5}}};
    const _TBAnimTrackTarget3 track = {.keys = keys, .scale = {0.01f, 0.01f, 0.01f}};
    // Weights are matched by target, not by place. At frame 2 target 3 is halfway from 20 to 60,
    // so 40 * 0.01 = 0.4, while target 7 fades towards 0 and 9 and 5 rise from 0.
    const struct {
        int frame;
        std::vector<int> targets;
        std::vector<float> weights;
    } cases[] = {{0, {7, 3, 0, 0, 0, 0}, {0.1f, 0.2f, 0, 0, 0, 0}},
                 {2, {7, 3, 9, 5, 0, 0}, {0.05f, 0.4f, 0.2f, 0.4f, 0, 0}},
                 {4, {3, 9, 5, 0, 0, 0}, {0.6f, 0.4f, 0.8f, 0, 0, 0}}};
    for (const auto& c : cases) {
        float weights[kMaxMorphTargets];
        uint8_t targets[kMaxMorphTargets];
        baEvalAnimTrackTarget3(weights, targets, &track, c.frame * kTimePerFrame);
        EXPECT_TRUE(Near(weights, c.weights)) << c.frame;
        EXPECT_EQ(std::vector<int>(targets, targets + kMaxMorphTargets), c.targets) << c.frame;
    }
}

class NodePoses : public PuppetTest {
  protected:
    NodePoses() { StartPuppet(0); }
};

TEST_F(NodePoses, WeightsCountInProportion) {
    const int32_t rest = 0, quarter = 10 * kTimePerFrame;
    baSetNodeBlendMulti(m_puppet, nullptr, rest, 2, quarter, 2, 0, 0, 1);
    EXPECT_TRUE(
        Near(Node("arm")->orientation, {0, 0, std::sin(float(M_PI / 8)), std::cos(float(M_PI / 8))}, 1e-4f));
    EXPECT_TRUE(Near(Node("hand")->translation, {5, 0, 0}, 1e-3f));
    // The negative weight counts as nothing: 1 part rest and 3 parts quarter give 10 * 3 / 4 =
    // 7.5.
    baSetNodeBlendMulti(m_puppet, nullptr, rest, 1, quarter, 2, rest, -5, quarter, 1, 1);
    EXPECT_TRUE(Near(Node("hand")->translation, {7.5f, 0, 0}, 1e-3f));
    // With no weight at all the last pose stays.
    baSetNodeBlendMulti(m_puppet, nullptr, rest, 0, rest, 0, rest, 0, 1);
    EXPECT_TRUE(Near(Node("hand")->translation, {7.5f, 0, 0}, 1e-3f));
}

TEST_F(NodePoses, BlendsStartFromTheSavedPose) {
    const _TBActorNodeInstance *arm = Node("arm"), *hand = Node("hand");
    baSetNodeBlendTargetValue(m_puppet, nullptr, 10 * kTimePerFrame, 1, 1);
    EXPECT_TRUE(Near(arm->orientation, {0, 0, kHalf, kHalf}, 1e-4f));
    baSetNodeBlendTarget(m_puppet, nullptr, 50 * kTimePerFrame, 1);
    // Each value blends from the saved 10 towards 50, not from the previous result, so 0 leads
    // back to 10.
    for (const float blend : {0.5f, 0.25f, 0.0f}) {
        baSetNodeBlendValue(m_puppet, nullptr, blend, 1);
        EXPECT_TRUE(Near(hand->translation, {10 + 40 * blend, 0, 0}, 1e-3f));
    }
}
