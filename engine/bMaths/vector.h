// Vectors are arrays of four floats x, y, z, w; positions carry w = 1, directions w = 0.
// Plain functions read and write x, y, z and leave the destination's w alone; those ending in 4 treat all four
// alike. A destination may be one of the sources. Angles are radians; a positive one about X turns +y towards +z
// and about Y +z towards +x, but bmVectorRotateZ turns +x towards -y, against the sense of bmMatZRotation.
#pragma once

#include <cmath>

#include "bMaths/random.h"

inline constexpr float bIdentityVector[4] = {0, 0, 0, 1};

inline void bInitMaths() {}
inline void bShutdownMaths() {}

// The forms for three and for four components share these.
template <int n>
float bVectorSquaredDistance(const float* a, const float* b) {
    float sum = 0;
    for (int i = 0; i < n; i++) sum += (a[i] - b[i]) * (a[i] - b[i]);
    return sum;
}

template <int n>
float bVectorLength(const float* v) {
    float sum = 0;
    for (int i = 0; i < n; i++) sum += v[i] * v[i];
    return std::sqrt(sum);
}

template <int n>
float bVectorNorm(float* dst, const float* src) {
    const float length = bVectorLength<n>(src);
    for (int i = 0; i < n; i++) dst[i] = length == 0 ? src[i] : src[i] / length;
    return length;
}

template <int n>
void bVectorScaleToLength(float* dst, const float* src, float length) {
    const float old = bVectorLength<n>(src);
    const float scale = old == 0 ? 1 : length / old;
    for (int i = 0; i < n; i++) dst[i] = src[i] * scale;
}

template <int n>
void bVectorCombine(float* dst, const float* a, float sa, const float* b, float sb) {
    for (int i = 0; i < n; i++) dst[i] = a[i] * sa + b[i] * sb;
}

// Scales to length 1 and returns the old length; a zero vector is copied and 0 returned.
inline float bmVectorNorm(float* dst, const float* src) { return bVectorNorm<3>(dst, src); }
inline float bmVectorNorm4(float* dst, const float* src) { return bVectorNorm<4>(dst, src); }

// A zero vector is copied.
inline void bmVectorScaleToLength(float* dst, const float* src, float length) {
    bVectorScaleToLength<3>(dst, src, length);
}
inline void bmVectorScaleToLength4(float* dst, const float* src, float length) {
    bVectorScaleToLength<4>(dst, src, length);
}

inline float bmVectorSquaredDistance(const float* a, const float* b) { return bVectorSquaredDistance<3>(a, b); }
inline float bmVectorSquaredDistance4(const float* a, const float* b) { return bVectorSquaredDistance<4>(a, b); }
inline float bmVectorDistance(const float* a, const float* b) { return std::sqrt(bmVectorSquaredDistance(a, b)); }
inline float bmVectorDistance4(const float* a, const float* b) { return std::sqrt(bmVectorSquaredDistance4(a, b)); }
inline float bmVectorDistanceApprox(const float* a, const float* b) {
    return bmSqrtApprox(bmVectorSquaredDistance(a, b));
}

// a * sa + b * sb
inline void bmVectorCombine(float* dst, const float* a, float sa, const float* b, float sb) {
    bVectorCombine<3>(dst, a, sa, b, sb);
}
inline void bmVectorCombine4(float* dst, const float* a, float sa, const float* b, float sb) {
    bVectorCombine<4>(dst, a, sa, b, sb);
}

// t isn't clamped.
inline void bmVectorLerp(float* dst, const float* a, const float* b, float t) {
    bmVectorCombine(dst, a, 1 - t, b, t);
}
inline void bmVectorLerp4(float* dst, const float* a, const float* b, float t) {
    bmVectorCombine4(dst, a, 1 - t, b, t);
}

// Faces a viewer who sees a, b, c counter-clockwise; (0, 0, 0) when they lie on one line.
void bmVectorCalcNormal(float* dst, const float* a, const float* b, const float* c);

// Turn about the axes, and by the angles, in the order of the name.
void bmVectorRotateX(float* dst, const float* src, float x);
void bmVectorRotateY(float* dst, const float* src, float y);
void bmVectorRotateZ(float* dst, const float* src, float z);
void bmVectorRotateXY(float* dst, const float* src, float x, float y);
void bmVectorRotateXZ(float* dst, const float* src, float x, float z);
void bmVectorRotateYX(float* dst, const float* src, float y, float x);
void bmVectorRotateYZ(float* dst, const float* src, float y, float z);
void bmVectorRotateZX(float* dst, const float* src, float z, float x);
void bmVectorRotateZY(float* dst, const float* src, float z, float y);
void bmVectorRotateXYZ(float* dst, const float* src, float x, float y, float z);
void bmVectorRotateXZY(float* dst, const float* src, float x, float z, float y);
void bmVectorRotateYXZ(float* dst, const float* src, float y, float x, float z);
void bmVectorRotateYZX(float* dst, const float* src, float y, float z, float x);
void bmVectorRotateZXY(float* dst, const float* src, float z, float x, float y);
void bmVectorRotateZYX(float* dst, const float* src, float z, float y, float x);
