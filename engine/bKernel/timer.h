// One 64-bit counter measures time everywhere; bTimerFrequency is its ticks per second.
#pragma once

#include <cstdint>

extern uint64_t bTimerFrequency;

struct _TBStopwatch {
    uint64_t average = 0;  // of the last full period
    uint64_t accumulated = 0;
    uint64_t start = 0;
    int32_t count = 0;
    int32_t period = 0;
};

struct _TBClock {
    uint8_t second, minute, hour;
    uint8_t day, month, year;  // from 1; the year modulo 100
};

void bInitTimer();
void bShutdownTimer();

uint64_t bkTimerRead();
uint64_t bkTimerDelta(uint64_t start, uint64_t end);
uint64_t bTimerTicks(uint64_t milliseconds);
float bkTimerToFPS(uint64_t frameTicks);
float bkTimerToScanlines(uint64_t ticks, int framesPerSecond, int linesPerFrame);
void bkSleep(int milliseconds, int yield);

void bkInitStopwatch(_TBStopwatch* stopwatch, int period);
void bkStartStopwatch(_TBStopwatch* stopwatch);
int bkStopStopwatch(_TBStopwatch* stopwatch);  // 1 when a period is full and the average new

int bkReadClock(_TBClock* clock);
