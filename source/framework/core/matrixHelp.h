// Builds a transform step by step: each call appends one to m, which acts after what m did before.
// Angles are given in the order x, y, z whatever the name says, except for ZXRotation.
#pragma once

#include <type_traits>

#include "bMaths/matrix.h"

// m is both an operand and the output, so bmMatMultiply has to cope with that overlap. Order
// matters: after a scale by 2, a move by 1 takes x = 1 to 3; the other way round it ends at 4.
inline void bmMatCombine(float (*m)[4], const float (*next)[4]) { bmMatMultiply(m, next, m); }

// T is deduced from the signature of build alone. type_identity_t keeps the arguments out of it,
// so they convert to the builder's parameter types instead of having to match them exactly.
template <class... T>
void bmMatCombineBuilt(float (*m)[4], void (*build)(float (*)[4], T...), std::type_identity_t<T>... arguments) {
    float next[4][4];
    build(next, arguments...);
    bmMatCombine(m, next);
}

inline void bmMatCombineTranslate(float (*m)[4], float x, float y, float z) {
    bmMatCombineBuilt(m, bmMatTranslate, x, y, z);
}
inline void bmMatCombineScale(float (*m)[4], float x, float y, float z) {
    bmMatCombineBuilt(m, bmMatScale, x, y, z);
}
// Appends nothing: it swaps rows and columns of all that m holds so far. For a pure rotation that
// is the inverse.
inline void bmMatCombineTranspose(float (*m)[4]) { bmMatTranspose(m, m); }

inline void bmMatCombineXRotation(float (*m)[4], float x) { bmMatCombineBuilt(m, bmMatXRotation, x); }
inline void bmMatCombineYRotation(float (*m)[4], float y) { bmMatCombineBuilt(m, bmMatYRotation, y); }
inline void bmMatCombineZRotation(float (*m)[4], float z) { bmMatCombineBuilt(m, bmMatZRotation, z); }

inline void bmMatCombineXYRotation(float (*m)[4], float x, float y) { bmMatCombineBuilt(m, bmMatXYRotation, x, y); }
inline void bmMatCombineYXRotation(float (*m)[4], float x, float y) { bmMatCombineBuilt(m, bmMatYXRotation, x, y); }
inline void bmMatCombineXZRotation(float (*m)[4], float x, float z) { bmMatCombineBuilt(m, bmMatXZRotation, x, z); }
// Takes z before x, but hands them to the builder as x, z. Both are floats, so swapped arguments
// compile unnoticed: (m, 1, 2) turns by 1 about z and by 2 about x.
inline void bmMatCombineZXRotation(float (*m)[4], float z, float x) { bmMatCombineBuilt(m, bmMatZXRotation, x, z); }
inline void bmMatCombineYZRotation(float (*m)[4], float y, float z) { bmMatCombineBuilt(m, bmMatYZRotation, y, z); }
inline void bmMatCombineZYRotation(float (*m)[4], float y, float z) { bmMatCombineBuilt(m, bmMatZYRotation, y, z); }

inline void bmMatCombineXYZRotation(float (*m)[4], float x, float y, float z) {
    bmMatCombineBuilt(m, bmMatXYZRotation, x, y, z);
}
inline void bmMatCombineXZYRotation(float (*m)[4], float x, float y, float z) {
    bmMatCombineBuilt(m, bmMatXZYRotation, x, y, z);
}
inline void bmMatCombineYXZRotation(float (*m)[4], float x, float y, float z) {
    bmMatCombineBuilt(m, bmMatYXZRotation, x, y, z);
}
inline void bmMatCombineYZXRotation(float (*m)[4], float x, float y, float z) {
    bmMatCombineBuilt(m, bmMatYZXRotation, x, y, z);
}
inline void bmMatCombineZXYRotation(float (*m)[4], float x, float y, float z) {
    bmMatCombineBuilt(m, bmMatZXYRotation, x, y, z);
}
inline void bmMatCombineZYXRotation(float (*m)[4], float x, float y, float z) {
    bmMatCombineBuilt(m, bmMatZYXRotation, x, y, z);
}
