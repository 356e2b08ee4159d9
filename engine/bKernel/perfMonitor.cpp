/*
 * Records the time spans of numbered events during a frame and draws the last finished frame as
 * bars. bPerfMonPrepare opens a frame, bkPerfMonStart and bkPerfMonEnd fill it, and bPerfMonFinish
 * closes it and copies it for bPerfMonDraw. bPerfMonRunning is set only while a monitor exists,
 * which lets the measuring calls use s_monitor without testing it.
 */
#include "bKernel/perfMonitor.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>
#include <utility>

#include "bDisplay/debugDraw.h"
#include "bDisplay/display.h"
#include "bDisplay/romFont.h"
#include "bKernel/heap.h"
#include "bKernel/text.h"
#include "bKernel/timer.h"

constexpr int kSamples = 120;
// Marks a sample without an end. Being the largest value, it gives way to the frame's duration in
// the std::min of bPerfMonFinish, so open samples end with the frame.
constexpr uint64_t kRunning = ~0ull;

namespace {

struct Sample {
    int event;
    uint64_t start, end;  // timer ticks since the frame began
};

struct Frame {
    uint64_t start = 0;
    uint64_t duration = 0;
    std::array<Sample, kSamples> samples;
    int count = 0;

    uint64_t Now() const { return bkTimerDelta(start, bkTimerRead()); }
    std::span<Sample> Samples() { return {samples.data(), size_t(count)}; }
};

struct Monitor {
    int events = 0;
    Frame frame;  // the running one
    Frame shown;
};

}  // namespace

static Monitor* s_monitor;
static int bPerfMonActive, bPerfMonRunning;

void bkPerfMonInit(int eventCount) {
    if (s_monitor) return;
    s_monitor = bkHeapNew<Monitor>(BHEAP_KERNEL);
    if (!s_monitor) return;
    s_monitor->events = eventCount;
    bPerfMonActive = 1;
}

void bkPerfMonShutdown() {
    // Ends a running frame first, because bPerfMonRunning must not outlive the monitor.
    bPerfMonFinish();
    if (s_monitor) bdFreeROMFont();
    bkHeapDelete(std::exchange(s_monitor, nullptr), "monitor");
    bPerfMonActive = 0;
}

void bkPerfMonEnable(int on) { bPerfMonActive = on; }

// ---- Measuring

void bkPerfMonStart(int event) {
    if (!bPerfMonRunning || event < 0 || event >= s_monitor->events) return;
    Frame& frame = s_monitor->frame;
    // Once a frame has 120 samples, further starts are dropped silently.
    if (frame.count < kSamples) frame.samples[frame.count++] = {event, frame.Now(), kRunning};
}

void bkPerfMonEnd(int event) {
    if (!bPerfMonRunning) return;
    // Closes every open sample of the event, so after two starts in a row one end closes both.
    for (Sample& sample : s_monitor->frame.Samples()) {
        if (sample.event == event && sample.end == kRunning) sample.end = s_monitor->frame.Now();
    }
}

void bPerfMonPrepare() {
    if (!s_monitor || !bPerfMonActive || bPerfMonRunning) return;
    s_monitor->frame.start = bkTimerRead();
    s_monitor->frame.count = 0;
    bPerfMonRunning = 1;
}

void bPerfMonFinish() {
    if (!bPerfMonRunning) return;
    Frame& frame = s_monitor->frame;
    frame.duration = frame.Now();
    for (Sample& sample : frame.Samples()) sample.end = std::min(sample.end, frame.duration);
    s_monitor->shown = frame;
    bPerfMonRunning = 0;
}

// ---- Drawing: a row for each event, with the frame's length in grey behind it

static void DrawRows(Frame& frame, int events) {
    constexpr int kRowHeight = 14, kLabelWidth = 56, kTextSize = 14;
    constexpr float kDisplayFrame = 160;  // pixels for the time between two pictures of the television
    constexpr GXColor kFrame = {60, 60, 60, 200}, kEvent = {200, 0, 0, 200}, kLimit = {255, 255, 0, 255};
    // With a halfWidth of 320, left is -224 and the labels begin 56 further left, at -280.
    const float left = float(kLabelWidth + 40 - bDisplayInfo.halfWidth), top = float(bDisplayInfo.halfHeight - 40);
    // Pixels per tick. At 60 Hz, a sixtieth of a second is 160 pixels wide and a thirtieth is 320,
    // where x() cuts off.
    const float scale = kDisplayFrame * float(bGetDisplayFrequency()) / float(bTimerFrequency);
    const auto x = [&](uint64_t ticks) { return left + std::min(float(ticks) * scale, 2 * kDisplayFrame); };

    for (int event = 0; event < events; ++event) {
        const float row = top - float(event * kRowHeight);
        bDrawPlainRectangle(left, row - kRowHeight + 2, x(frame.duration), row, kFrame);
        for (const Sample& sample : frame.Samples()) {
            if (sample.event != event) continue;
            bDrawPlainRectangle(x(sample.start), row - kRowHeight + 2, x(sample.end), row, kEvent);
        }
    }
    const float limit = left + kDisplayFrame, bottom = top - float(events * kRowHeight);
    bDrawPlainLine(bPlainVertex(limit, top, kLimit), bPlainVertex(limit, bottom, kLimit));
    for (int event = 0; event < events; ++event) {
        char16_t name[16];
        bkStringSprintf16(name, std::size(name), "Event %d", event);
        bdPrintROMFont(name, bkStringLength16(name), int(left) - kLabelWidth, int(top) - 3 - event * kRowHeight,
                       255, 255, 255, 255, kTextSize, nullptr);
    }
}

void bPerfMonDraw() {
    // The duration stays 0 until a first frame has been finished, so there is nothing to draw
    // before that.
    if (!s_monitor || !bPerfMonActive || !s_monitor->shown.duration) return;
    bBeginDebugPicture();
    DrawRows(s_monitor->shown, s_monitor->events);
    bEndDebugPicture();
}
