// How long the frames take, and up to two named stretches of code within each. Lengths are in display frames: 1 is
// exactly one.
#pragma once

#include <cstdint>
#include <string>

#include "bKernel/crc.h"

class QGM_TimerProfile {
  public:
    void StartFrame();  // after the flip; forgets the timers
    void StopFrame();
    float GetFrameTime() const { return m_frameTime; }

    // Two intervals of each timer count in a frame.
    int StartTimer(const char* name);   // -1 when two others are in use
    float StopTimer(const char* name);  // the interval in thousandths of a display frame

    void Draw();
    void DrawFrameTimeOnly();

  private:
    static constexpr int kTimers = 2, kIntervals = 2;

    struct Timer {
        NameCRC crc{};  // 0: free
        std::string name;
        uint64_t start[kIntervals] = {}, stop[kIntervals] = {};
        int count = 0;  // of finished intervals
        bool running = false;
    };

    int FindTimer(const char* name, bool create);
    float Total(const Timer& timer) const;
    void UpdatePeak();
    void DrawBars();

    Timer m_timers[kTimers];
    uint64_t m_frameStart = 0, m_frameEnd = 0;
    float m_frameTime = 0;
    int m_peakFrames = 1;  // that a frame has taken lately
    float m_peakHold = 0;
    float m_ticksPerFrame = 10'000'000;
};

inline QGM_TimerProfile g_timers;
inline int g_timerThreshold = 5;  // thousandths of a frame; shorter timers aren't shown
