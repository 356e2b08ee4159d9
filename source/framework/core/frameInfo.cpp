/*
 * Measures each frame and derives from it the times by which the game moves. Update waits for the
 * cap, turns the time since the last call into a rate and a length, and steps the two speeds; the
 * other functions set the cap or the target of a speed.
 */
#include "core/frameInfo.h"

#include <algorithm>
#include <cmath>

#include "bKernel/timer.h"
#include "console/vi.h"

namespace {

constexpr float kFullRate = 60;
constexpr float kSlowestRate = 20;  // a longer frame counts as this one, so that nothing jumps

int RetracesIn(uint64_t ticks) { return int(std::lround(double(ticks) * kFullRate / double(bTimerFrequency))); }

// Every flip waits for one retrace, which paces the game. A lower cap waits here for those in front of it.
void WaitForCap(float maxFps, uint64_t lastTime) {
    // At a cap of 30 this is 2, so a frame that took one retrace waits for one more; at 60 there
    // is no wait.
    const int retraces = int(std::lround(kFullRate / maxFps));
    const int passed = RetracesIn(bkTimerDelta(lastTime, bkTimerRead()));
    for (int retrace = std::max(passed, 1); retrace < retraces; ++retrace) VIWaitForRetrace();
}

}  // namespace

void QGM_FrameInfo::Update() {
    if (m_firstFrame) {
        m_firstFrame = false;
        m_lastTime = bkTimerRead();
        return;
    }
    WaitForCap(m_maxFps, m_lastTime);
    m_fps = std::max(bkTimerToFPS(bkTimerDelta(m_lastTime, bkTimerRead())), kSlowestRate);
    if (m_slowStepping) bkSleep(500, 1);  // not part of the frame
    m_lastTime = bkTimerRead();
    if (m_keepWorst) m_maxFps = std::min(m_maxFps, m_fps);

    m_frameTime = m_timeScale / m_fps;
    m_playerFrameTime = m_frameTime * m_player.speed;
    m_gameFrameTime = m_frameTime * m_game.speed;
    m_totalTime += m_frameTime;

    const float speedBefore = m_game.speed;
    // The speeds step after they were used, so a change shows in the times of the next frame.
    m_game.Step(m_frameTime);
    m_player.Step(m_frameTime);
    m_gameSpeedChanged = m_game.speed != speedBefore;
}

void QGM_FrameInfo::MaintainWorstFPS() {
    m_keepWorst = true;
    m_maxFps = m_fps;
}

void QGM_FrameInfo::MaintainBestFPS() {
    m_keepWorst = false;
    m_maxFps = kFullRate;
}

void QGM_FrameInfo::ForceToXFrames(float retraces) { m_maxFps = kFullRate / retraces; }

void QGM_FrameInfo::Speed::Approach(float newTarget, float seconds) {
    target = newTarget;
    // From 1 to 0.5 in 2 seconds the rate is -0.25 a second. Without a time it is 0, and the next
    // Step jumps to the target.
    rate = seconds > 0 ? (target - speed) / seconds : 0;
}

void QGM_FrameInfo::Speed::Step(float seconds) {
    speed += rate * seconds;
    const bool arrived = rate > 0 ? speed >= target : speed <= target;
    if (rate != 0 && !arrived) return;
    speed = target;
    rate = 0;
}
