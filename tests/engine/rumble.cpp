/*
 * Plays rumble effects on pad 0 and reads the strength back from the pad's motor period. Effects
 * are added first, then Levels lets time pass in steps of 100 ms and calls bProcessRumble after
 * each, which is what moves the envelopes on. The switching of the motor itself is tested apart,
 * by feeding bUpdateRumble with frame times. Effects outlive a single check, so each one has to
 * run out or be stopped before the next is judged.
 */
#include "bInput/rumble.h"

#include <cstdlib>
#include <vector>

#include "playerPads.h"

class Rumble : public PlayerPads {
  protected:
    Rumble() {
        Play("2-2 1 off");
        bClearRumble();
        bProcessRumble();
    }

    // The motor's level, in percent, after each further tenth of a second.
    static std::vector<int> Levels(int count) {
        std::vector<int> levels;
        for (int i = 0; i < count; i++) {
            bkSleep(100, 0);
            bProcessRumble();
            uint64_t period = padInfo[0].motorPeriod;
            // Undoes the conversion from level to period: period 1 is 0 steps and 100 percent,
            // 32767 steps are 50 percent. For period 0 the subtraction wraps around, but the
            // result is then not used.
            int steps = static_cast<int>((period - 1) / (bTimerFrequency / 786420));
            levels.push_back(period ? (65535 - steps) * 100 / 65535 : 0);
        }
        return levels;
    }
};

TEST_F(Rumble, FollowsItsEnvelope) {
    // An attack of -1 splits what sustain leaves evenly into rise and fall: of 801 ms, 400 are
    // held and 200 remain on each side, hence 49, 99, four times 100, 50 and 0. The delay of 150
    // ends at the update at 200 ms and the 310 ms count from there, so 500 ms still has full
    // strength.
    struct {
        _TBRumbleBatchEffect effect;
        std::vector<int> levels;
    } cases[] = {
        {{.strength = 32767, .duration = 310, .sustain = 100}, {100, 100, 100, 0}},
        {{.strength = 32767, .duration = 310, .sustain = 100, .delay = 150}, {0, 100, 100, 100, 100, 0}},
        {{.strength = 32767, .duration = 801, .attack = -1, .sustain = 50}, {49, 99, 100, 100, 100, 100, 50, 0, 0}},
        {{.strength = 32767, .duration = 401, .attack = 100}, {24, 49, 74, 99, 0}},
        {{.strength = 32767, .duration = 0, .sustain = 100}, {0, 0}},
        {{.strength = 32767, .duration = 250, .sustain = 100, .style = 99}, {100, 100, 0}},
    };
    for (const auto& c : cases) {
        biAddRumbleBatchEffect(0, 1, &c.effect);
        std::vector<int> levels = Levels(static_cast<int>(c.levels.size()));
        for (size_t i = 0; i < levels.size(); i++) {
            EXPECT_NEAR(levels[i], c.levels[i], 1) << "case " << &c - cases << ", step " << i;
        }
    }
}

TEST_F(Rumble, AddsUpAndPauses) {
    // Eight effects of 6000 make 48000, which is held at full strength. A pad has no room for a
    // ninth, and there is no pad 4.
    for (int i = 0; i < 8; i++) EXPECT_TRUE(biAddRumbleEffect(0, 0, 6000, 450, 0, 100, 0, BRUMBLE_CONSTANT));
    EXPECT_FALSE(biAddRumbleEffect(0, 0, 6000, 450, 0, 100, 0, BRUMBLE_CONSTANT));
    EXPECT_FALSE(biAddRumbleEffect(4, 0, 6000, 450, 0, 100, 0, BRUMBLE_CONSTANT));
    EXPECT_EQ(Levels(1), std::vector{100});
    EXPECT_EQ(padInfo[0].motorPeriod, 1u);

    EXPECT_EQ(biPauseRumble(), 1);
    EXPECT_EQ(biPauseRumble(), 2);
    // A whole second passes, more than the effects last, yet none of it counts. Of 450 ms only 100
    // are used up, so three more steps sound after the second resume.
    EXPECT_EQ(Levels(10), std::vector<int>(10));
    EXPECT_EQ(biResumeRumble(), 1);
    EXPECT_EQ(biResumeRumble(), 0);
    EXPECT_EQ(Levels(4), (std::vector{100, 100, 100, 0}));

    biAddRumbleEffect(0, 0, 32767, 1000, 0, 100, 0, BRUMBLE_CONSTANT);
    Levels(1);
    biStopRumble(-1);
    EXPECT_EQ(Levels(2), (std::vector{0, 0}));
}

// A motor's share of time on grows with its level.
TEST_F(Rumble, PulsesTheMotor) {
    uint64_t frame = bTimerFrequency / 60;
    int lastShare = -1;
    // The levels must rise, since each share is compared with the one before; the -1 lets the 0 of
    // level 0 pass.
    for (int level : {0, 20000, 50000, 65535}) {
        ASSERT_TRUE(biFFSetParm(0, kMotorLevel, level));
        int share = 0;
        for (int i = 0; i < 600; i++) {
            bUpdateRumble(frame);
            share += padInfo[0].motorOn;
        }
        EXPECT_GT(share, lastShare) << level;
        lastShare = share;
    }
    EXPECT_EQ(lastShare, 600);
    EXPECT_FALSE(biFFSetParm(3, kMotorLevel, 65535));
}

TEST_F(Rumble, EndsWhileItsPadIsAway) {
    biAddRumbleEffect(0, 0, 32767, 150, 0, 100, 0, BRUMBLE_CONSTANT);
    EXPECT_EQ(Levels(1), std::vector{100});
    // The effect's 150 ms run out while the pad is gone, so it must not start again when the pad
    // comes back.
    for (int connected : {0, 1}) {
        NextFrame();
        bReadPhysicalInputDevices();
        EXPECT_EQ(padInfo[0].connected, connected);
        EXPECT_EQ(Levels(1), std::vector{0});
    }
}
