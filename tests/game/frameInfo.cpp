/*
 * Steps the frame clock by waiting for display retraces and checks what it makes of them: the
 * eased game speed, the frame time with its upper limit, and a forced frame rate. The fixture
 * calls Update once before a test begins, so that the first Frame has a moment to measure from.
 */
#include "core/frameInfo.h"

#include "bKernel/timer.h"
#include "console/vi.h"
#include "gameTest.h"

class FrameInfo : public testing::Test {
  protected:
    FrameInfo() {
        HostStart({});
        bInitTimer();
        m_frame.Update();
    }
    ~FrameInfo() { HostStop(); }

    void Frame(int retraces = 1) {
        for (int i = 0; i < retraces; ++i) VIWaitForRetrace();
        m_frame.Update();
    }

    QGM_FrameInfo m_frame;
};

TEST_F(FrameInfo, SpeedsEaseToTheirTargets) {
    m_frame.SetGameSpeed(0.2f, 2);
    // 60 frames are one of the two seconds, so the speed is halfway from 1 to 0.2, which is 0.6.
    for (int i = 0; i < 60; ++i) Frame();
    EXPECT_NEAR(m_frame.GetGameSpeed(), 0.6f, 0.01f);
    for (int i = 0; i < 70; ++i) Frame();
    EXPECT_EQ(m_frame.GetGameSpeed(), 0.2f);
    m_frame.SetGameSpeed(1, 0);
    Frame();
    EXPECT_EQ(m_frame.GetGameSpeed(), 1.0f);
}

TEST_F(FrameInfo, CountsRetracesUpToATwentiethOfASecond) {
    Frame();
    EXPECT_NEAR(m_frame.m_frameTime, 1 / 60.0f, 1e-4f);
    Frame(2);
    EXPECT_NEAR(m_frame.m_frameTime, 2 / 60.0f, 1e-4f);
    // 30 retraces are half a second, cut to 0.05.
    Frame(30);
    EXPECT_FLOAT_EQ(m_frame.m_frameTime, 0.05f);
}

// The flip's own wait is one of the retraces.
TEST_F(FrameInfo, HoldsToItsCap) {
    const struct {
        float retraces;
        float frameTime;
    } cases[] = {{1, 1 / 60.0f}, {2, 2 / 60.0f}, {3, 3 / 60.0f}};
    for (const auto& c : cases) {
        m_frame.ForceToXFrames(c.retraces);
        for (int i = 0; i < 4; ++i) Frame();
        EXPECT_NEAR(m_frame.m_frameTime, c.frameTime, 1e-4f) << c.retraces;
    }
}
