// Matrices are four rows of four floats for row vectors: v' = v * m, rows 0 to 2 are the images of the axes and row
// 3 is the translation. bmMatMultiply(dst, a, b) is b * a: b acts first. Rotation builders take their angles in the
// order x, y, z whatever their name, and the last-named axis acts first. A positive angle about X turns +y towards
// +z, about Y +z towards +x, about Z +x towards +y.
#pragma once

#include <cstddef>

inline constexpr float bIdentityMatrix[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
inline constexpr float bZeroMatrix[4][4] = {};

// Four floats that the processor handles at once; arrays of floats may be read and written through it.
typedef float bmRow __attribute__((vector_size(16), aligned(4), may_alias));
inline const bmRow& bRow(const float* v) { return *reinterpret_cast<const bmRow*>(v); }
inline bmRow& bRow(float* v) { return *reinterpret_cast<bmRow*>(v); }

// v * m over four components.
inline void bmMatMultiplyVector2(float* dst, const float (*m)[4], const float* v) {
    bRow(dst) = bRow(m[0]) * v[0] + bRow(m[1]) * v[1] + bRow(m[2]) * v[2] + bRow(m[3]) * v[3];
}
inline void bmMatMultiplyVector(const float (*m)[4], float* v) { bmMatMultiplyVector2(v, m, v); }

// b * a; dst may be either.
inline void bmMatMultiply(float (*dst)[4], const float (*a)[4], const float (*b)[4]) {
    float product[4][4];
    for (int i = 0; i < 4; i++) bmMatMultiplyVector2(product[i], a, b[i]);
    for (int i = 0; i < 4; i++) bRow(dst[i]) = bRow(product[i]);
}

inline void bmMatTranspose(float (*dst)[4], const float (*src)[4]) {
    const bmRow rows[4] = {bRow(src[0]), bRow(src[1]), bRow(src[2]), bRow(src[3])};
    for (int i = 0; i < 4; i++) bRow(dst[i]) = bmRow{rows[0][i], rows[1][i], rows[2][i], rows[3][i]};
}

inline void bmMatTranslate(float (*m)[4], float x, float y, float z) {
    for (int i = 0; i < 3; i++) bRow(m[i]) = bRow(bIdentityMatrix[i]);
    bRow(m[3]) = bmRow{x, y, z, 1};
}

inline void bmMatScale(float (*m)[4], float x, float y, float z) {
    bRow(m[0]) = bmRow{x, 0, 0, 0};
    bRow(m[1]) = bmRow{0, y, 0, 0};
    bRow(m[2]) = bmRow{0, 0, z, 0};
    bRow(m[3]) = bmRow{0, 0, 0, 1};
}

// The orientation of src, its rows scaled, with a translation of its own. dst may be src.
inline void bmMatTransOrScale(float (*dst)[4], float x, float y, float z, const float (*src)[4], float sx, float sy,
                              float sz) {
    const float scale[3] = {sx, sy, sz};
    for (int i = 0; i < 3; i++) {
        bRow(dst[i]) = bmRow{src[i][0] * scale[i], src[i][1] * scale[i], src[i][2] * scale[i], 0};
    }
    bRow(dst[3]) = bmRow{x, y, z, 1};
}

// The orientation of src with a translation of its own. With dst as src only the translation changes.
inline void bmMatTransOr(float (*dst)[4], float x, float y, float z, const float (*src)[4]) {
    if (dst == src) {
        dst[3][0] = x, dst[3][1] = y, dst[3][2] = z;
    } else {
        bmMatTransOrScale(dst, x, y, z, src, 1, 1, 1);
    }
}

void bmMatXRotation(float (*m)[4], float angle);
void bmMatYRotation(float (*m)[4], float angle);
void bmMatZRotation(float (*m)[4], float angle);

void bmMatXYRotation(float (*m)[4], float x, float y);
void bmMatYXRotation(float (*m)[4], float x, float y);
void bmMatXZRotation(float (*m)[4], float x, float z);
void bmMatZXRotation(float (*m)[4], float x, float z);
void bmMatYZRotation(float (*m)[4], float y, float z);
void bmMatZYRotation(float (*m)[4], float y, float z);

void bmMatXYZRotation(float (*m)[4], float x, float y, float z);
void bmMatXZYRotation(float (*m)[4], float x, float y, float z);
void bmMatYXZRotation(float (*m)[4], float x, float y, float z);
void bmMatYZXRotation(float (*m)[4], float x, float y, float z);
void bmMatZXYRotation(float (*m)[4], float x, float y, float z);
void bmMatZYXRotation(float (*m)[4], float x, float y, float z);

// Takes src as affine: column 3 isn't read. 0 with dst unchanged when src has no inverse.
int bmMatInverse(float (*dst)[4], const float (*src)[4]);

// Writes four floats to each. Scales are approximate (bmSqrtApprox); a mirroring matrix reports all three negative.
void bmMatDecompose(const float (*m)[4], float* translation, float* scale, float* quaternion);

// Stands at eye with its +z axis, unlike a view's, towards target.
void bmMatLookAt(float (*m)[4], const float* eye, const float* target, float roll);

// Four lines of text, cut off at the end of the buffer.
char* bmMatShow(const float (*m)[4], char* buffer, size_t size);
template <size_t size>
char* bmMatShow(const float (*m)[4], char (&buffer)[size]) {
    return bmMatShow(m, buffer, size);
}
