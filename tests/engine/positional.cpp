/*
 * Plays a looping tone at places around a listener at the origin and compares the loudness on the
 * left and right with expected levels. The fixture loads the tone and sets up the view first,
 * since the view places the listener. After a start or a move the tests let sound frames run
 * before they measure, and the loops stop one sound before they start the next.
 */
#include "bSound/positional.h"

#include "bDisplay/view.h"
#include "soundTest.h"

// The camera looks along -z from the origin.
class Positional : public SoundTest {
  protected:
    Positional() {
        StartSound({{"tone", "SAMP", StoreSample(Tone(9600, 500), kRate, false)}});
        tone = Load<_TBSample>("tone", BRES_SAMPLE);
        bdSetViewIdentity();
        bdSetupView();
    }

    _TBSample* tone;
};

TEST_F(Positional, PlacesASoundBySideAndDistance) {
    // Loudness does not fall in a straight line: half of the range gives 0.315, not 0.5. A sound
    // exactly at its maximum range is still heard (100 of 100), but one at 60 with a maximum of 50
    // is silent, though its minimum is 100.
    const struct {
        float x, z, minRange, maxRange;
        double left, right;
    } cases[] = {
        {0, 0, 0, 1000, 1, 0.98},      {0, -500, 0, 1000, 0.315, 0.31}, {800, 0, 700, 1000, 0, 0.52},
        {-800, 0, 700, 1000, 0.52, 0}, {100, 0, 100, 800, 0.5, 1},      {0, 0, 0, 0, 1, 0.98},
        {0, -100, 100, 100, 1, 0.98},  {0, 60, 100, 50, 0, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.x << ' ' << c.z << ' ' << c.minRange);
        const float position[4] = {c.x, 0, c.z, 0};
        const int channel = bsPlayPositionalSample(tone, position, 255, 0, BSAMPLE_LOOP, c.minRange, c.maxRange);
        // A sound out of range gets no channel at all, only a negative number.
        EXPECT_EQ(channel >= 0, c.left + c.right > 0);
        RunFrames(1);
        const Loudness heard = Listen();
        EXPECT_NEAR(heard.left, c.left, 0.03);
        EXPECT_NEAR(heard.right, c.right, 0.03);
        bsStopChannel(channel);
        RunFrames(1);
    }
}

TEST_F(Positional, IsSilentBeyondEqualRangesIn3DToo) {
    bSoundInfo.use3D = 1;
    for (const float z : {-90.0f, -110.0f}) {
        const float position[4] = {0, 0, z, 1};
        const int channel = bsPlayPositionalSample(tone, position, 255, 0, BSAMPLE_LOOP, 100, 100);
        RunFrames(1);
        EXPECT_NEAR(Listen().left, z > -100 ? 1 : 0, 0.03);
        bsStopChannel(channel);
        RunFrames(1);
    }
}

// Passes from left to right, nearest in the middle.
static void Drive(float* position, int argument, void* context) {
    position[0] += float(argument);
    position[2] = *static_cast<float*>(context);
}

TEST_F(Positional, HearsASoundMovePastTheListener) {
    for (int use3D : {0, 1}) {
        SCOPED_TRACE(use3D);
        bSoundInfo.use3D = use3D;
        const float start[4] = {-1300, 0, 0, 1};
        float z = -50;
        // The start, 1300 away, is beyond the range of 1200. The first update adds 20, which gives
        // the -1280 that x begins with.
        const int channel = bsPlayTrackingSample(tone, start, 255, 0, BSAMPLE_LOOP, Drive, &z, 0, 1200);
        ASSERT_GE(channel, 0) << "it may start out of range";
        std::vector<Loudness> way;
        for (int x = -1280; x <= 1280; x += 20) {
            bsUpdate(20);
            way.push_back(Listen(2));
        }
        const size_t middle = way.size() / 2;
        EXPECT_LT(way.front().left + way.back().right, 0.01);
        EXPECT_GT(way[middle].left, 0.85);
        EXPECT_GT(way[middle].right, 0.85);
        // Of the 129 measurements number 64 is at x = 0. This covers x from -1080 to -220 and, on
        // the other side, from 1100 to 240.
        for (size_t i = 10; i < middle - 10; ++i) {
            EXPECT_GT(way[i].left, way[i].right);
            EXPECT_GE(way[i + 1].left, way[i].left - 0.01);
            EXPECT_LT(way[way.size() - i].left, way[way.size() - i].right);
        }
        // Compares x = -640, coming nearer, with x = 640, going away.
        EXPECT_EQ(way[middle / 2].hertz > way[middle + middle / 2].hertz + 50, use3D == 1) << "its pitch falls";
        bsStopChannel(channel);
        RunFrames(2);
    }
}

TEST_F(Positional, FollowsTheCallersPositionAndNewRanges) {
    float position[4] = {0, 0, -900, 1};
    const int channel = bsPlayTrackingSample(tone, position, 255, 0, BSAMPLE_LOOP, nullptr, nullptr, 0, 1000);
    RunFrames(1);
    const double far = Listen().left;
    // Without a callback the channel follows the caller's own array, so the array has to outlive
    // the sound.
    position[2] = -100;
    bsUpdate(0);
    RunFrames(1);
    EXPECT_GT(Listen().left, far * 5);
    bsSetChannelRange(channel, 0, 50);
    bsUpdate(0);
    RunFrames(1);
    EXPECT_EQ(Listen().left, 0);
}
