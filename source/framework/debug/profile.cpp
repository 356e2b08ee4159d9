/*
 * Measures the frame and a few named stretches of code in timer ticks, and draws them as text and
 * bars. StartFrame empties the timers, StartTimer and StopTimer fill them during the frame, and
 * StopFrame works out the frame time; drawing has to come before the next StartFrame. Ticks turn
 * into display frames through m_ticksPerFrame, which StopFrame sets, so StopTimer goes by the
 * value of the frame before.
 */
#include "debug/profile.h"

#include <algorithm>

#include "bDisplay/texture.h"
#include "bKernel/timer.h"
#include "core/displaySettings.h"
#include "core/frameInfo.h"
#include "core/renderStates.h"
#include "core/screenSpace.h"
#include "debug/debugDisplay.h"

namespace {

constexpr QGM_Colour timerColours[] = {{0, 0, 127},   {0, 127, 0},   {127, 0, 0},   {127, 60, 0},
                                       {127, 127, 0}, {127, 0, 127}, {0, 100, 127}, {80, 80, 80}};
constexpr int kBarColours = 6;
constexpr QGM_Colour kYellow = {100, 100, 0};
constexpr float kPeakHoldSeconds = 2;

float HalfWidth() { return float(g_displaySettings.m_width) / 2; }

}  // namespace

void QGM_TimerProfile::StartFrame() {
    for (Timer& timer : m_timers) timer = {};
    m_frameStart = bkTimerRead();
}

void QGM_TimerProfile::StopFrame() {
    m_frameEnd = bkTimerRead();
    m_ticksPerFrame = float(bTimerFrequency / (g_displaySettings.m_palMode ? 50 : 60));
    m_frameTime = float(m_frameEnd - m_frameStart) / m_ticksPerFrame;
}

// Slots fill from the front and are emptied all together, so no match can lie behind a free one.
// Returns -1 if the name is unknown and may not be added, or if no slot is left.
int QGM_TimerProfile::FindTimer(const char* name, bool create) {
    const NameCRC crc = bkStringCRC(name);
    for (int i = 0; i < kTimers; ++i) {
        if (m_timers[i].crc == crc) return i;
        if (m_timers[i].crc != NameCRC{} || !create) continue;
        m_timers[i].crc = crc;
        m_timers[i].name = name;
        return i;
    }
    return -1;
}

int QGM_TimerProfile::StartTimer(const char* name) {
    const int index = FindTimer(name, true);
    if (index < 0) return -1;
    Timer& timer = m_timers[index];
    // A third interval isn't recorded: the timer doesn't run, and its StopTimer returns 0.
    if (timer.count == kIntervals) return index;
    timer.running = true;
    timer.start[timer.count] = bkTimerRead();
    return index;
}

float QGM_TimerProfile::StopTimer(const char* name) {
    const int index = FindTimer(name, false);
    if (index < 0 || !m_timers[index].running) return 0;
    Timer& timer = m_timers[index];
    timer.running = false;
    const int interval = timer.count++;
    timer.stop[interval] = bkTimerRead();
    // With 10,000,000 ticks to a display frame, 50,000 ticks give 5.
    return float(timer.stop[interval] - timer.start[interval]) * 1000 / m_ticksPerFrame;
}

float QGM_TimerProfile::Total(const Timer& timer) const {
    uint64_t ticks = 0;
    for (int i = 0; i < timer.count; ++i) ticks += timer.stop[i] - timer.start[i];
    return float(ticks) * 1000 / m_ticksPerFrame;
}

// ---- Display

void QGM_TimerProfile::DrawFrameTimeOnly() {
    Print(20 - HalfWidth(), 170, kYellow, "Frame Time: %.4f", m_frameTime);
}

void QGM_TimerProfile::Draw() {
    DrawFrameTimeOnly();
    float y = 145;
    for (const Timer& timer : m_timers) {
        const float total = Total(timer);
        // A total equal to the threshold is left out too. DrawBars makes the same choice and also
        // moves down by 20 for each timer shown, which keeps the bars level with their names.
        if (total <= float(g_timerThreshold)) continue;
        Print(20 - HalfWidth(), y, kYellow, "%s(%d)", timer.name.c_str(), timer.count);
        Print(HalfWidth() - 50, y, kYellow, "[%d]", int(total));
        y -= 20;
    }
    UpdatePeak();
    DrawBars();
}

// A longer frame shows at once; the scale shrinks again only after a while.
void QGM_TimerProfile::UpdatePeak() {
    // Rounds up to whole display frames: 0.8 gives 1 and 2.3 gives 3. The result is at least 1, so
    // DrawBars can divide by it.
    const int frames = int(m_frameTime + 1);
    m_peakHold -= g_frame.m_frameTime;
    // Only a longer frame starts the two seconds anew; one as long as the peak doesn't.
    if (frames > m_peakFrames) m_peakHold = kPeakHoldSeconds;
    if (frames > m_peakFrames || m_peakHold <= 0) m_peakFrames = frames;
}

// The strip's width stands for the display frames of the peak.
void QGM_TimerProfile::DrawBars() {
    QGM_RenderStates states({{BRENDERSTATE_DEPTHWRITE, 0},
                             {BRENDERSTATE_DEPTHCOMPARE, BDEPTH_ALWAYS},
                             {BRENDERSTATE_BLENDING, 1},
                             {BRENDERSTATE_BLENDMODE, BBLEND_ALPHA}});
    QGM_ScreenSpace space;
    bdSetTexture(0, nullptr);

    // On a display 640 wide the strip is 480 wide and runs from -220 to 260.
    const float left = 100 - HalfWidth(), width = 2 * HalfWidth() - 160;
    DrawScreenQuad(left, -150, left + width, 150, 0, {.a = 16});
    // One line more than there are frames, so that both ends are marked.
    for (int i = 0; i <= m_peakFrames; ++i) {
        const float x = left + width * float(i) / float(m_peakFrames);
        DrawScreenQuad(x, -150, x + 1, 150, 0, {255, 0, 0});
    }
    // With a peak of 2 and a strip of 480, one display frame takes up 240.
    const float pixelsPerTick = width / (m_ticksPerFrame * float(m_peakFrames));
    auto place = [&](uint64_t ticks) { return left + float(ticks - m_frameStart) * pixelsPerTick; };
    float y = 125;
    for (const Timer& timer : m_timers) {
        if (Total(timer) <= float(g_timerThreshold)) continue;
        for (int i = 0; i < timer.count; ++i) {
            // The colour tells a timer's first interval from its second, not one timer from
            // another.
            QGM_Colour colour = timerColours[i % kBarColours];
            colour.a = 175;
            DrawScreenQuad(place(timer.start[i]), y, place(timer.stop[i]), y + 16, 0, colour);
        }
        y -= 20;
    }
}
