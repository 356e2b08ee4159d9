// Points against an endless cylinder, seen along its axis: offsets and moves lie at right angles to that.
#pragma once

#include <algorithm>
#include <cmath>

#include "bMaths/vector3.h"

// The part of v at right angles to the axis, a vector of length 1.
inline _TBVector3 bAcross(_TBVector3 v, _TBVector3 axis) { return v - axis * bDot(v, axis); }

// When a point enters and leaves the cylinder, counted in moves from where it is. False when it stays outside.
inline bool bCrossEndlessCylinder(_TBVector3 offset, _TBVector3 move, float radius, float* entry, float* exit) {
    const float outside = bDot(offset, offset) - radius * radius;
    const float speed = bDot(move, move);  // squared, as the distance above
    if (speed == 0) {
        *entry = -INFINITY, *exit = INFINITY;
        return outside <= 0;
    }
    const float middle = -bDot(offset, move) / speed;
    const _TBVector3 nearest = offset + move * middle;
    const float square = radius * radius - bDot(nearest, nearest);
    if (square < 0) return false;
    // A slow point's times are so long that their difference would tell nothing: the nearer comes from the product.
    const float further = middle + std::copysign(std::sqrt(square / speed), middle);
    const float nearer = further != 0 ? outside / speed / further : 0;
    *entry = std::min(nearer, further);
    *exit = std::max(nearer, further);
    return true;
}
