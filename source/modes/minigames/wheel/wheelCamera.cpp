/*
 * Leads the eye round a fixed target, lower and closer as the time runs, until Update returns
 * false or Arrive puts it at its final place.
 */
#include "wheelCamera.h"

#include <algorithm>
#include <cmath>

bool QGM_WheelCamera::Update(float seconds) {
    constexpr float kSeconds = 10, kAngle = 0.92f * 2 * 3.14159265f;
    constexpr float kStartHeight = 400, kStartRadius = 300, kEndRadius = 250;
    m_seconds += seconds;
    const float way = m_seconds / kSeconds, radius = std::lerp(kStartRadius, kEndRadius, way);
    // At the start it is 400 above and 300 along z; after ten seconds level, 250 away and 0.92 of
    // a turn on.
    m_eye[0] = kTarget[0] + std::sin(kAngle * way) * radius;
    m_eye[1] = kTarget[1] + kStartHeight * (1 - way);
    m_eye[2] = kTarget[2] + std::cos(kAngle * way) * radius;
    return m_seconds <= kSeconds;
}

void QGM_WheelCamera::Arrive() {
    constexpr float kBehindTheRunners[] = {-423, -25, 37};  // between two wheels
    std::ranges::copy(kBehindTheRunners, m_eye);
}
