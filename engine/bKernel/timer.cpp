/*
 * Reads the system's tick counter and converts between ticks and times, frame rates and scanlines.
 * bInitTimer must run first, as the conversions and bkSleep use bTimerFrequency, the ticks in a
 * second, which is 0 until then. A stopwatch needs bkInitStopwatch once, then pairs of start and
 * stop.
 */
#include "bKernel/timer.h"

#include "bKernel/log.h"
#include "console/os.h"

uint64_t bTimerFrequency;

void bInitTimer() {
    bTimerFrequency = OSGetBusClock() / 4;
    bkPrintf("bInitTimer: Using *performance* timer (%.2f Khz)\n", static_cast<double>(bTimerFrequency) / 1000);
}

void bShutdownTimer() {}

uint64_t bkTimerRead() { return OSGetTime(); }

uint64_t bkTimerDelta(uint64_t start, uint64_t end) {
    return end >= start ? end - start : UINT64_MAX - start + end;
}

// Divides first, so a remainder is lost: at 1000500 ticks a second, 16 ms give 1000 * 16 = 16000.
uint64_t bTimerTicks(uint64_t milliseconds) { return bTimerFrequency / 1000 * milliseconds; }

float bkTimerToFPS(uint64_t frameTicks) {
    // Cut to hundredths: at 1000000 ticks a second, a frame of 16667 gives 5999 and so about
    // 59.99.
    return frameTicks ? static_cast<float>(bTimerFrequency * 100 / frameTicks) * 0.01f : 0.0f;
}

float bkTimerToScanlines(uint64_t ticks, int framesPerSecond, int linesPerFrame) {
    float frame = static_cast<float>(bTimerFrequency) / static_cast<float>(framesPerSecond);
    return static_cast<float>(ticks) / frame * static_cast<float>(linesPerFrame);
}

void bkSleep(int milliseconds, int yield) {
    uint64_t start = bkTimerRead();
    // A negative time made unsigned would wait almost without end.
    uint64_t wait = milliseconds > 0 ? bTimerTicks(milliseconds) : 0;
    do {
        if (yield) OSYieldThread();
    } while (bkTimerDelta(start, bkTimerRead()) < wait);
}

void bkInitStopwatch(_TBStopwatch* stopwatch, int period) { *stopwatch = {.period = period}; }

void bkStartStopwatch(_TBStopwatch* stopwatch) { stopwatch->start = bkTimerRead(); }

int bkStopStopwatch(_TBStopwatch* stopwatch) {
    stopwatch->accumulated += bkTimerDelta(stopwatch->start, bkTimerRead());
    // The old average stands until period runs are in. Dividing by count, not period, also makes a
    // period of 0 work: each stop then gives an average.
    if (++stopwatch->count < stopwatch->period) return 0;
    stopwatch->average = stopwatch->accumulated / stopwatch->count;
    stopwatch->accumulated = 0;
    stopwatch->count = 0;
    return 1;
}

// The year keeps two digits to fit its byte, so 2031 reads 31.
int bkReadClock(_TBClock* clock) {
    OSCalendarTime time;
    OSTicksToCalendarTime(OSGetTime(), &time);
    *clock = {.second = static_cast<uint8_t>(time.second),
              .minute = static_cast<uint8_t>(time.minute),
              .hour = static_cast<uint8_t>(time.hour),
              .day = static_cast<uint8_t>(time.day),
              .month = static_cast<uint8_t>(time.month),
              .year = static_cast<uint8_t>(time.year % 100)};
    return 1;
}
