// A stretch of time: a delay, then a way from 0 to 1. It is over until it begins, and without a duration at once.
#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>

struct QGM_TimeSpan {
    float seconds = 0;
    float delay = 0;  // that is left
    float way = 1;    // beyond 1 by what the last step was too long

    void Begin(float duration, float wait = 0) { seconds = duration, delay = wait, way = 0; }
    void End() { delay = 0, way = 1; }
    void Step(float time) {  // the delay ends with a step of its own
        if (delay > 0)
            delay -= time;
        else
            way = seconds > 0 ? way + time / seconds : 1;
    }
    bool IsOver() const { return way >= 1; }
    float Way() const { return std::min(way, 1.0f); }
};

// Ways from 0 to 1 that begin slowly, end slowly, or both.
inline float EaseIn(float way) { return 1 - std::cos(std::numbers::pi_v<float> / 2 * way); }
inline float EaseOut(float way) { return std::sin(std::numbers::pi_v<float> / 2 * way); }
inline float EaseInOut(float way) { return EaseOut(way) * EaseOut(way); }
