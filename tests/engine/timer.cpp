/*
 * Tests timer differences, their conversion to frame rates and scanlines, and a stopwatch that
 * averages over a fixed number of runs.
 */
#include "bKernel/timer.h"

#include <gtest/gtest.h>

#include "console/host.h"

namespace {

class Timer : public testing::Test {
  protected:
    Timer() {
        HostStart({});
        bInitTimer();
    }
    ~Timer() { HostStop(); }
};

TEST_F(Timer, SurvivesAWrap) {
    EXPECT_EQ(bkTimerDelta(5, 4), UINT64_MAX - 1);
    EXPECT_EQ(bkTimerDelta(5, 9), 4u);
}

TEST_F(Timer, Converts) {
    EXPECT_EQ(bkTimerToFPS(0), 0.0f);
    EXPECT_NEAR(bkTimerToFPS(bTimerFrequency / 60), 60.0f, 0.001f);
    // Half of a 60 Hz frame is half of its 525 lines.
    EXPECT_NEAR(bkTimerToScanlines(bTimerFrequency / 120, 60, 525), 262.5f, 0.01f);
}

TEST_F(Timer, StopwatchAveragesAPeriod) {
    _TBStopwatch stopwatch;
    bkInitStopwatch(&stopwatch, 4);
    for (int i = 1; i <= 8; i++) {
        bkStartStopwatch(&stopwatch);
        bkSleep(i * 10, i % 2);
        EXPECT_EQ(bkStopStopwatch(&stopwatch), i % 4 == 0);
        // The average changes when a period of four ends: 10 to 40 ms give 25, 50 to 80 give 65.
        double mean = i < 4 ? 0 : i < 8 ? 25 : 65;
        EXPECT_NEAR(static_cast<double>(stopwatch.average), mean * bTimerTicks(1), bTimerTicks(1) / 10) << i;
    }
}

}  // namespace
