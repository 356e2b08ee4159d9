/*
 * Builds rotation matrices from angles, inverts and decomposes affine matrices, aims one at a
 * target and prints one. The rotation builders all go through Rotate, which starts from the
 * identity and mixes rows in pairs, so row 3 and column 3 stay those of the identity. bmMatLookAt
 * relies on that and only has to put its position into row 3.
 */
#include "bMaths/matrix.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <initializer_list>
#include <numbers>

#include "bMaths/quaternion.h"
#include "bMaths/random.h"
#include "bMaths/vector3.h"

namespace {

enum Axis { X, Y, Z };

struct Turn {
    Axis axis;
    float angle;
};

// Each turn acts on a row vector before those listed earlier.
void Rotate(float (*m)[4], std::initializer_list<Turn> turns) {
    std::copy_n(&bIdentityMatrix[0][0], 16, &m[0][0]);
    for (const Turn& turn : turns) {
        const float c = std::cos(turn.angle), s = std::sin(turn.angle);
        // The two rows after the axis, counted in a circle: 1 and 2 for X, 2 and 0 for Y, 0 and 1
        // for Z.
        bmRow& first = bRow(m[(turn.axis + 1) % 3]);
        bmRow& second = bRow(m[(turn.axis + 2) % 3]);
        const bmRow old = first;
        first = old * c + second * s;
        second = second * c - old * s;
    }
}

}  // namespace

void bmMatXRotation(float (*m)[4], float angle) { Rotate(m, {{X, angle}}); }
void bmMatYRotation(float (*m)[4], float angle) { Rotate(m, {{Y, angle}}); }
void bmMatZRotation(float (*m)[4], float angle) { Rotate(m, {{Z, angle}}); }

void bmMatXYRotation(float (*m)[4], float x, float y) { Rotate(m, {{X, x}, {Y, y}}); }
void bmMatYXRotation(float (*m)[4], float x, float y) { Rotate(m, {{Y, y}, {X, x}}); }
void bmMatXZRotation(float (*m)[4], float x, float z) { Rotate(m, {{X, x}, {Z, z}}); }
void bmMatZXRotation(float (*m)[4], float x, float z) { Rotate(m, {{Z, z}, {X, x}}); }
void bmMatYZRotation(float (*m)[4], float y, float z) { Rotate(m, {{Y, y}, {Z, z}}); }
void bmMatZYRotation(float (*m)[4], float y, float z) { Rotate(m, {{Z, z}, {Y, y}}); }

void bmMatXYZRotation(float (*m)[4], float x, float y, float z) { Rotate(m, {{X, x}, {Y, y}, {Z, z}}); }
void bmMatXZYRotation(float (*m)[4], float x, float y, float z) { Rotate(m, {{X, x}, {Z, z}, {Y, y}}); }
void bmMatYXZRotation(float (*m)[4], float x, float y, float z) { Rotate(m, {{Y, y}, {X, x}, {Z, z}}); }
void bmMatYZXRotation(float (*m)[4], float x, float y, float z) { Rotate(m, {{Y, y}, {Z, z}, {X, x}}); }
void bmMatZXYRotation(float (*m)[4], float x, float y, float z) { Rotate(m, {{Z, z}, {X, x}, {Y, y}}); }
void bmMatZYXRotation(float (*m)[4], float x, float y, float z) { Rotate(m, {{Z, z}, {Y, y}, {X, x}}); }

int bmMatInverse(float (*dst)[4], const float (*src)[4]) {
    const float terms[6] = {src[0][0] * src[1][1] * src[2][2],  src[0][1] * src[1][2] * src[2][0],
                            src[0][2] * src[1][0] * src[2][1],  -src[0][2] * src[1][1] * src[2][0],
                            -src[0][1] * src[1][0] * src[2][2], -src[0][0] * src[1][2] * src[2][1]};
    // Summed apart by sign, so that positive - negative is the total magnitude against which the
    // determinant is measured.
    float positive = 0, negative = 0;
    for (float term : terms) (term >= 0 ? positive : negative) += term;

    // Compared with its own terms, so that a tiny but sound matrix still has an inverse.
    constexpr float kSmallest = 1e-15f;
    const float determinant = positive + negative;
    if (determinant == 0 || std::abs(determinant / (positive - negative)) < kSmallest) return 0;

    // All of src that is needed gets copied before dst is written, so both may be the same matrix.
    const _TBVector3 rows[3] = {_TBVector3(src[0]), _TBVector3(src[1]), _TBVector3(src[2])};
    const _TBVector3 translation(src[3]);
    for (int i = 0; i < 3; i++) {
        // Column i of the inverse is the cross product of the other two rows over the determinant.
        // For a scale by 2, column 0 is (4, 0, 0) / 8, which gives 0.5.
        const _TBVector3 column = bCross(rows[(i + 1) % 3], rows[(i + 2) % 3]) * (1 / determinant);
        dst[0][i] = column.x, dst[1][i] = column.y, dst[2][i] = column.z;
        dst[3][i] = -bDot(translation, column);
    }
    dst[0][3] = dst[1][3] = dst[2][3] = 0;
    dst[3][3] = 1;
    return 1;
}

void bmMatDecompose(const float (*m)[4], float* translation, float* scale, float* quaternion) {
    _TBVector3 axes[3];
    float rotation[3][4];
    for (int i = 0; i < 3; i++) {
        axes[i] = _TBVector3(m[i]);
        for (int j = 0; j < i; j++) axes[i] = axes[i] - axes[j] * bDot(axes[i], axes[j]);
        // bmSqrtApprox gives a tiny number for 0, so a zero row isn't divided by zero below.
        scale[i] = bmSqrtApprox(bDot(axes[i], axes[i]));
        axes[i] = axes[i] / scale[i];
    }
    // A quaternion can't hold a mirroring, but flipping all three axes turns one into a rotation.
    // Scale (1, 1, -1) comes out as (-1, -1, -1) with a half turn about Z.
    const float side = bDot(axes[0], bCross(axes[1], axes[2])) < 0 ? -1 : 1;
    for (int i = 0; i < 3; i++) {
        scale[i] *= side;
        (axes[i] * side).Store(rotation[i]);
    }
    scale[3] = 1;
    std::copy_n(m[3], 3, translation);
    translation[3] = 1;
    bmMatrixToQuat(quaternion, rotation);
}

void bmMatLookAt(float (*m)[4], const float* eye, const float* target, float roll) {
    constexpr float kQuarterTurn = std::numbers::pi_v<float> / 2;
    const _TBVector3 away = _TBVector3(eye) - _TBVector3(target);
    // Straight above or below the target, atan2 of two zeros would depend on their signs, so the
    // yaw is fixed.
    const float yaw = away.x == 0 && away.z == 0 ? kQuarterTurn : std::atan2(away.z, away.x);
    // In that case the approximate root is tiny but not 0, and the pitch becomes a quarter turn up
    // or down.
    const float pitch = std::atan(away.y / bmSqrtApprox(away.x * away.x + away.z * away.z));
    // Copied before m is written, since eye may be a row of m.
    const _TBVector3 position(eye);
    bmMatYXZRotation(m, pitch, -(yaw + kQuarterTurn), roll);
    position.Store(m[3]);
}

char* bmMatShow(const float (*m)[4], char* buffer, size_t size) {
    size_t length = 0;
    // snprintf returns the length the whole line needs even when it is cut off, so length can pass
    // size; the loop must end before size - length wraps round.
    for (int i = 0; i < 4 && length < size; i++) {
        length += std::snprintf(buffer + length, size - length, "[ % 3.3f % 3.3f % 3.3f % 3.3f ]\n", m[i][0],
                                m[i][1], m[i][2], m[i][3]);
    }
    return buffer;
}
