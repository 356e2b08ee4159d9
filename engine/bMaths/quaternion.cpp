/*
 * Makes, blends and converts unit quaternions. The slerps first pick b or -b through Counterpart;
 * Blend then takes the dot product for a cosine, which holds only for inputs of length 1.
 * Directions in both directions, and the way to Euler angles, pass through a matrix, while Compose
 * makes quaternions from Euler angles by multiplying one turn per axis.
 */
#include "bMaths/quaternion.h"

#include <cmath>

#include "bMaths/euler.h"
#include "bMaths/pi.h"

namespace {

float Dot(const float* a, const float* b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2] + a[3] * b[3]; }

// b or -b, which are the same orientation: the nearer to a, or the farther.
struct Counterpart {
    float q[4];

    Counterpart(const float* a, const float* b, bool nearer) {
        const float opposite[4] = {-b[0], -b[1], -b[2], -b[3]};
        // On a tie the opposite counts as the nearer, so exactly one of the two requests gets b
        // and the other -b. With a = (0, 0, 0, 1) and b = (0, 0, 0, -1) the distances are 4 and 0:
        // the nearer is -b.
        const bool isOppositeNearer = bmVectorSquaredDistance4(a, b) >= bmVectorSquaredDistance4(a, opposite);
        std::copy_n(isOppositeNearer == nearer ? opposite : b, 4, q);
    }
};

void Blend(float* dst, const float* a, const float* b, float t) {
    constexpr float kNearlyEqual = 1e-5f;
    const float dot = Dot(a, b);
    // Close to equal, the sine below would be near 0, and a dot product rounded above 1 would make
    // acos return NaN. Callers must keep the dot product away from -1, where the sine vanishes
    // too.
    if (1 - dot <= kNearlyEqual) return bmVectorLerp4(dst, a, b, t);
    const float angle = float(std::acos(double(dot)));
    const float whole = float(std::sin(double(angle)));
    const float ka = float(std::sin(double((1 - t) * angle))) / whole;
    const float kb = float(std::sin(double(t * angle))) / whole;
    bmVectorCombine4(dst, a, ka, b, kb);
}

void AxisRotation(float* q, int axis, float angle) {
    std::fill_n(q, 3, 0.0f);
    q[axis] = float(std::sin(double(angle / 2)));
    q[3] = float(std::cos(double(angle / 2)));
}

}  // namespace

// For a rotation matrix, trace + 1 is 4w², so root is 2w, and the differences of mirrored elements
// are 4wx, 4wy and 4wz. Either branch divides by a root of at least 1.
void bmMatrixToQuat(float* q, const float (*m)[4]) {
    const float trace = m[0][0] + m[1][1] + m[2][2];
    if (trace > 0) {
        const float root = std::sqrt(trace + 1);
        const float f = 0.5f / root;
        q[0] = (m[2][1] - m[1][2]) * f;
        q[1] = (m[0][2] - m[2][0]) * f;
        q[2] = (m[1][0] - m[0][1]) * f;
        q[3] = root / 2;
        return;
    }
    // The largest component comes first, since the others are divided by it.
    int i = m[1][1] > m[0][0] ? 1 : 0;
    if (m[2][2] > m[i][i]) i = 2;
    const int j = (i + 1) % 3, k = (i + 2) % 3;
    // This is 4q[i]² under the root. A half turn about X has the diagonal 1, -1, -1, so root is 2
    // and q becomes (1, 0, 0, 0).
    const float root = std::sqrt(m[i][i] - (m[j][j] + m[k][k]) + 1);
    const float f = 0.5f / root;
    q[i] = root / 2;
    q[j] = (m[i][j] + m[j][i]) * f;
    q[k] = (m[i][k] + m[k][i]) * f;
    q[3] = (m[k][j] - m[j][k]) * f;
}

void bmQuatXRotation(float* q, float angle) { AxisRotation(q, 0, angle); }
void bmQuatYRotation(float* q, float angle) { AxisRotation(q, 1, angle); }
void bmQuatZRotation(float* q, float angle) { AxisRotation(q, 2, angle); }

float bmQuatDot(const float* a, const float* b) { return Dot(a, Counterpart(a, b, true).q); }

void bmQuatSlerp(float* dst, const float* a, const float* b, float t) {
    Blend(dst, a, Counterpart(a, b, true).q, t);
}

void bmQuatSlerpLonger(float* dst, const float* a, const float* b, float t) {
    constexpr float kNearlyOpposite = 1e-5f;
    const Counterpart farther(a, b, false);
    // Near the opposite of a, Blend would divide by a sine close to 0.
    if (1 + Dot(a, farther.q) > kNearlyOpposite) return Blend(dst, a, farther.q, t);
    // Every way round is as long as any other, so take one.
    const float aside[4] = {-a[1], a[0], -a[3], a[2]};
    bmVectorCombine4(dst, a, std::sin((1 - t) * kPi / 2), aside, std::sin(t * kPi / 2));
}

float bmQuatSlerpAtFixedSpeed(float* dst, const float* a, const float* b, float maxAngle) {
    // Rounding can push the dot product of equal orientations just above 1, where acos returns
    // NaN.
    const double dot = std::clamp(bmQuatDot(a, b), -1.0f, 1.0f);
    // Doubled because quaternions lie half as far apart as the orientations they stand for. For 90
    // degrees between them and a maxAngle of 30, the slerp goes a third of the way.
    const float angle = float(2 * std::acos(dot));
    if (angle > maxAngle) {
        bmQuatSlerp(dst, a, b, maxAngle / angle);
    } else {
        std::copy_n(b, 4, dst);
    }
    return angle;
}

void bmQuatToRotation(float* rotation, const float* q) {
    const float angle = 2 * std::acos(std::clamp(q[3], -1.0f, 1.0f));
    const float s = std::sin(angle / 2);
    // At w = 1 there is no turn and so no axis to recover; Y stands in to keep the axis at length
    // 1.
    if (s == 0) {
        rotation[0] = 0, rotation[1] = 1, rotation[2] = 0;
    } else {
        for (int i = 0; i < 3; i++) rotation[i] = q[i] / s;
        bmVectorNorm(rotation, rotation);
    }
    rotation[3] = angle;
}

void bmRotationToQuat(float* q, const float* rotation) {
    const float half = rotation[3] / 2;
    const float s = std::sin(half);
    for (int i = 0; i < 3; i++) q[i] = rotation[i] * s;
    q[3] = std::cos(half);
}

void bmQuatToDirection(float* direction, const float* q, float* angle) {
    float turned[4], m[3][4];
    // The half turn acts before q and takes +z to -z, so row 2 of the matrix is where q takes -z.
    // The identity faces (0, 0, -1).
    bmQuatXRotation(turned, kPi);
    bmQuatMultiply(turned, turned, q);
    bmQuatToMatrix33(m, turned);
    std::copy_n(m[2], 3, direction);
    direction[3] = 1;
    if (angle) *angle = std::atan2(m[0][0], m[1][0]);
}

// Finds the yaw and pitch that take -z to direction, the same facing that bmQuatToDirection reads
// back. Only ratios of the components count, so direction may have any length but 0.
void bmDirectionToQuat(float* q, const float* direction, float roll) {
    const float x = direction[0], y = direction[1], z = direction[2];
    float yaw = std::atan2(z, x) + kPi / 2;
    // Brings the yaw back into -pi to pi: for direction (-1, 0, 0) it goes from 3/2 pi to -pi/2.
    if (yaw > kPi) yaw -= 2 * kPi;
    const float pitch = std::atan2(y, std::sqrt(x * x + z * z));
    float m[4][4];
    bmMatYXZRotation(m, pitch, -yaw, roll);
    bmMatrixToQuat(q, m);
}

namespace {

// angles is indexed by axis, while first, second and third give the order in which the turns act.
void Compose(float* q, int first, int second, int third, const float (&angles)[3]) {
    float turns[3][4];
    for (int axis = 0; axis < 3; axis++) AxisRotation(turns[axis], axis, angles[axis]);
    bmQuatMultiply(q, turns[first], turns[second]);
    bmQuatMultiply(q, q, turns[third]);
}

}  // namespace

void bmEulerToQuatXYZ(float* q, float x, float y, float z) { Compose(q, 0, 1, 2, {x, y, z}); }
void bmEulerToQuatXZY(float* q, float x, float y, float z) { Compose(q, 0, 2, 1, {x, y, z}); }
void bmEulerToQuatYXZ(float* q, float x, float y, float z) { Compose(q, 1, 0, 2, {x, y, z}); }
void bmEulerToQuatYZX(float* q, float x, float y, float z) { Compose(q, 1, 2, 0, {x, y, z}); }
void bmEulerToQuatZXY(float* q, float x, float y, float z) { Compose(q, 2, 0, 1, {x, y, z}); }
void bmEulerToQuatZYX(float* q, float x, float y, float z) { Compose(q, 2, 1, 0, {x, y, z}); }

namespace {

template <auto factor>
int FactorMatrix(const float* q, float* x, float* y, float* z) {
    float m[4][4];
    bmQuatToMatrix(m, q);
    return factor(m, x, y, z);
}

}  // namespace

int bmQuatToEulerXYZ(const float* q, float* x, float* y, float* z) {
    return FactorMatrix<bmMatFactorXYZ>(q, x, y, z);
}
int bmQuatToEulerXZY(const float* q, float* x, float* y, float* z) {
    return FactorMatrix<bmMatFactorXZY>(q, x, y, z);
}
int bmQuatToEulerYXZ(const float* q, float* x, float* y, float* z) {
    return FactorMatrix<bmMatFactorYXZ>(q, x, y, z);
}
int bmQuatToEulerYZX(const float* q, float* x, float* y, float* z) {
    return FactorMatrix<bmMatFactorYZX>(q, x, y, z);
}
int bmQuatToEulerZXY(const float* q, float* x, float* y, float* z) {
    return FactorMatrix<bmMatFactorZXY>(q, x, y, z);
}
int bmQuatToEulerZYX(const float* q, float* x, float* y, float* z) {
    return FactorMatrix<bmMatFactorZYX>(q, x, y, z);
}
