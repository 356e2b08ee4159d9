// Quaternions are four floats x, y, z, w. bmQuatToMatrix and bmMatrixToQuat undo each other, but pair an angle with
// the opposite one of the matrix builders: the matrix of bmQuatXRotation(a) is bmMatXRotation(-a).
// bmQuatMultiply(dst, a, b) is a * b: a acts first. A destination may be one of the sources.
#pragma once

#include <algorithm>

#include "bMaths/matrix.h"
#include "bMaths/vector.h"

inline constexpr float bIdentityQuaternion[4] = {0, 0, 0, 1};

// Writes the nine rotation elements only. The quaternion may have any length but 0.
inline void bmQuatToMatrix33(float (*m)[4], const float* q) {
    const float x = q[0], y = q[1], z = q[2], w = q[3];
    const float s = 2 / (x * x + y * y + z * z + w * w);
    m[0][0] = 1 - s * (y * y + z * z), m[0][1] = s * (x * y - w * z), m[0][2] = s * (x * z + w * y);
    m[1][0] = s * (x * y + w * z), m[1][1] = 1 - s * (x * x + z * z), m[1][2] = s * (y * z - w * x);
    m[2][0] = s * (x * z - w * y), m[2][1] = s * (y * z + w * x), m[2][2] = 1 - s * (x * x + y * y);
}

inline void bmQuatToMatrix(float (*m)[4], const float* q) {
    bmQuatToMatrix33(m, q);
    m[0][3] = m[1][3] = m[2][3] = m[3][0] = m[3][1] = m[3][2] = 0;
    m[3][3] = 1;
}

void bmMatrixToQuat(float* q, const float (*m)[4]);

inline void bmQuatMultiply(float* dst, const float* a, const float* b) {
    const float product[4] = {a[3] * b[0] + a[0] * b[3] + a[1] * b[2] - a[2] * b[1],
                              a[3] * b[1] - a[0] * b[2] + a[1] * b[3] + a[2] * b[0],
                              a[3] * b[2] + a[0] * b[1] - a[1] * b[0] + a[2] * b[3],
                              a[3] * b[3] - a[0] * b[0] - a[1] * b[1] - a[2] * b[2]};
    std::copy_n(product, 4, dst);
}

void bmQuatXRotation(float* q, float angle);
void bmQuatYRotation(float* q, float angle);
void bmQuatZRotation(float* q, float angle);

// A zero quaternion stays zero.
inline void bmQuatNorm(float* dst, const float* q) { bmVectorNorm4(dst, q); }

// The dot product of a with the nearer of b and -b: never negative.
float bmQuatDot(const float* a, const float* b);

void bmQuatSlerp(float* dst, const float* a, const float* b, float t);
// Takes the longer way round.
void bmQuatSlerpLonger(float* dst, const float* a, const float* b, float t);
// Turns from a towards b by maxAngle at most and returns the angle that lay between them.
float bmQuatSlerpAtFixedSpeed(float* dst, const float* a, const float* b, float maxAngle);

// A rotation is an axis x, y, z and an angle in the fourth float. bmRotationToQuat takes the axis as it is, so it
// must have length 1.
void bmQuatToRotation(float* rotation, const float* q);
void bmRotationToQuat(float* q, const float* rotation);

// The direction that q faces, and its roll when angle isn't NULL.
void bmQuatToDirection(float* direction, const float* q, float* angle);
void bmDirectionToQuat(float* q, const float* direction, float roll);

// The product of the three axis quaternions in the order of the name; angles always in the order x, y, z.
void bmEulerToQuatXYZ(float* q, float x, float y, float z);
void bmEulerToQuatXZY(float* q, float x, float y, float z);
void bmEulerToQuatYXZ(float* q, float x, float y, float z);
void bmEulerToQuatYZX(float* q, float x, float y, float z);
void bmEulerToQuatZXY(float* q, float x, float y, float z);
void bmEulerToQuatZYX(float* q, float x, float y, float z);

// The angles from which the matrix builder of the same name makes the matrix of q, so they don't undo
// bmEulerToQuat. Results as for bmMatFactorXYZ.
int bmQuatToEulerXYZ(const float* q, float* x, float* y, float* z);
int bmQuatToEulerXZY(const float* q, float* x, float* y, float* z);
int bmQuatToEulerYXZ(const float* q, float* x, float* y, float* z);
int bmQuatToEulerYZX(const float* q, float* x, float* y, float* z);
int bmQuatToEulerZXY(const float* q, float* x, float* y, float* z);
int bmQuatToEulerZYX(const float* q, float* x, float* y, float* z);
