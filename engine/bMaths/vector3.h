// Values with operators for formulas. Interfaces take float arrays: _TBVector3(array) reads x, y, z and Store
// writes them, leaving w alone.
#pragma once

#include <cmath>

struct _TBVector3 {
    float x = 0, y = 0, z = 0;

    _TBVector3() = default;
    _TBVector3(float x, float y, float z) : x(x), y(y), z(z) {}
    explicit _TBVector3(const float* v) : x(v[0]), y(v[1]), z(v[2]) {}

    void Store(float* dst) const { dst[0] = x, dst[1] = y, dst[2] = z; }
    bool operator==(const _TBVector3&) const = default;
};

inline _TBVector3 operator-(_TBVector3 a) { return {-a.x, -a.y, -a.z}; }
inline _TBVector3 operator+(_TBVector3 a, _TBVector3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
inline _TBVector3 operator-(_TBVector3 a, _TBVector3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
inline _TBVector3 operator*(_TBVector3 a, float s) { return {a.x * s, a.y * s, a.z * s}; }
inline _TBVector3 operator/(_TBVector3 a, float s) { return {a.x / s, a.y / s, a.z / s}; }

inline float bDot(_TBVector3 a, _TBVector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline _TBVector3 bCross(_TBVector3 a, _TBVector3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline float bLength(_TBVector3 a) { return std::sqrt(bDot(a, a)); }

// A zero vector stays as it is.
inline _TBVector3 bUnit(_TBVector3 a) {
    const float length = bLength(a);
    return length == 0 ? a : a / length;
}
