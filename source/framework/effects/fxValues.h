// Numbers that the kinds of effects share.
#pragma once

#include <cmath>
#include <numbers>

#include "bMaths/matrix.h"
#include "bMaths/pi.h"
#include "bMaths/random.h"
#include "bMaths/vector.h"

constexpr float kFxUnit = 250;  // in units of the world; scripts give lengths in it
constexpr float kFullTurn = 2 * std::numbers::pi_v<float>;

inline float fxRandom() { return bmRandShare(); }  // 0 to 1
inline float fxRandomSigned() { return 2 * fxRandom() - 1; }

// The value, up to half of the variation more or less: 0.5 gives 0.75 to 1.25 times the value.
inline float fxVary(float value, float variation) { return value * (1 + variation * (fxRandom() - 0.5f)); }

// Through three values as t goes from 0 to 1, levelling out at the middle one.
inline float fxCurve(float start, float middle, float end, float t) {
    if (t < 0.5f) return start + (middle - start) * std::sin(kPi * t);
    return middle + (end - middle) * (1 - std::cos(kPi * (t - 0.5f)));
}

// Along the z axis of a place, turned aside by two angles: about its y axis first, then about x.
inline void fxDirectionAhead(float* direction, float x, float y, const float (*orientation)[4]) {
    constexpr float kAhead[4] = {0, 0, 1, 0};
    direction[3] = 0;
    bmVectorRotateYX(direction, kAhead, y, x);
    bmMatMultiplyVector(orientation, direction);
}
