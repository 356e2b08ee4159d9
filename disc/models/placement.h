// Where something stands: grown, then turned, then moved.
// Turns are quaternions as the engine stores them. Angles are degrees: a positive one about x turns +y towards +z,
// about y +z towards +x, about z +x towards +y. z acts first, then x, then y.
#pragma once

#include <array>
#include <cmath>
#include <numbers>

#include "bMaths/quaternion.h"
#include "bMaths/vector3.h"

using Vector = _TBVector3;
using Quaternion = std::array<float, 4>;

inline Quaternion TurnBoth(const Quaternion& first, const Quaternion& second) {
    Quaternion both;
    bmQuatMultiply(both.data(), first.data(), second.data());
    return both;
}

inline Quaternion TurnBy(const Vector& degrees) {
    const auto about = [](int axis, float angle) {
        const float half = -angle * std::numbers::pi_v<float> / 360;
        Quaternion q = {0, 0, 0, std::cos(half)};
        q[axis] = std::sin(half);
        return q;
    };
    return TurnBoth(TurnBoth(about(2, degrees.z), about(0, degrees.x)), about(1, degrees.y));
}

// What looked along +z looks there, with its head up.
inline Quaternion TurnTowards(const Vector& way) {
    constexpr float kDegrees = 180 / std::numbers::pi_v<float>;
    return TurnBy(
        {-std::atan2(way.y, std::hypot(way.x, way.z)) * kDegrees, std::atan2(way.x, way.z) * kDegrees, 0});
}

inline Vector Turn(const Quaternion& turn, const Vector& v) {
    float m[3][4];
    bmQuatToMatrix33(m, turn.data());
    return Vector(m[0]) * v.x + Vector(m[1]) * v.y + Vector(m[2]) * v.z;
}

struct Placement {
    Vector at;
    Quaternion turn = {0, 0, 0, 1};
    float size = 1;

    Vector Put(const Vector& point) const { return at + Turn(turn, point * size); }
    Vector Take(const Vector& point) const {  // undoes Put
        return Turn({-turn[0], -turn[1], -turn[2], turn[3]}, point - at) / size;
    }
    // What stands so within something that stands here.
    Placement Put(const Placement& inner) const {
        return {Put(inner.at), TurnBoth(inner.turn, turn), size * inner.size};
    }
};

// Left and right swapped.
inline Vector Mirrored(const Vector& v) { return {-v.x, v.y, v.z}; }
inline Quaternion Mirrored(const Quaternion& q) { return {q[0], -q[1], -q[2], q[3]}; }
