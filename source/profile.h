/*
 * Takes the start and stop of a frame and measures nothing.
 */
#pragma once

class QGM_TimerProfile {
  public:
    void StartFrame() {}
    void StopFrame() {}
};

inline QGM_TimerProfile g_timers;
