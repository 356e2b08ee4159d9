/*
 * Computes triangle normals and turns vectors about the axes. The bmVectorRotate functions only
 * list their turns; Rotate applies them one after another to a local copy and stores three
 * components at the end, so dst may be src and its w is kept.
 */
#include "bMaths/vector.h"

#include <algorithm>
#include <initializer_list>

#include "bMaths/vector3.h"

void bmVectorCalcNormal(float* dst, const float* a, const float* b, const float* c) {
    const _TBVector3 second(b);
    // The cross product of the edges a to b and b to c. For (0, 0, 0), (1, 0, 0), (0, 1, 0) it is
    // (0, 0, 1), and swapping two corners flips it.
    bUnit(bCross(second - _TBVector3(a), _TBVector3(c) - second)).Store(dst);
}

namespace {

enum Axis { X, Y, Z };

struct Turn {
    Axis axis;
    float angle;
};

// For each axis the component that a positive angle turns away from, and the one it turns towards.
constexpr int kTurned[3][2] = {{Y, Z}, {Z, X}, {Y, X}};

// The first turn listed acts first, the reverse of the builders in matrix.cpp. Quarter turns about
// X and then Y take +y to +z and on to +x, whereas bmMatXYRotation leaves it at +z.
void Rotate(float* dst, const float* src, std::initializer_list<Turn> turns) {
    float v[3] = {src[X], src[Y], src[Z]};
    for (const Turn& turn : turns) {
        const float c = float(std::cos(double(turn.angle)));
        const float s = float(std::sin(double(turn.angle)));
        float& from = v[kTurned[turn.axis][0]];
        float& to = v[kTurned[turn.axis][1]];
        // Both new components need the old value of from.
        const float old = from;
        from = old * c - to * s;
        to = to * c + old * s;
    }
    std::copy_n(v, 3, dst);
}

}  // namespace

void bmVectorRotateX(float* dst, const float* src, float x) { Rotate(dst, src, {{X, x}}); }
void bmVectorRotateY(float* dst, const float* src, float y) { Rotate(dst, src, {{Y, y}}); }
void bmVectorRotateZ(float* dst, const float* src, float z) { Rotate(dst, src, {{Z, z}}); }

void bmVectorRotateXY(float* dst, const float* src, float x, float y) { Rotate(dst, src, {{X, x}, {Y, y}}); }
void bmVectorRotateXZ(float* dst, const float* src, float x, float z) { Rotate(dst, src, {{X, x}, {Z, z}}); }
// The angles follow the name here, y before x, unlike bmMatYXRotation, which takes x first.
void bmVectorRotateYX(float* dst, const float* src, float y, float x) { Rotate(dst, src, {{Y, y}, {X, x}}); }
void bmVectorRotateYZ(float* dst, const float* src, float y, float z) { Rotate(dst, src, {{Y, y}, {Z, z}}); }
void bmVectorRotateZX(float* dst, const float* src, float z, float x) { Rotate(dst, src, {{Z, z}, {X, x}}); }
void bmVectorRotateZY(float* dst, const float* src, float z, float y) { Rotate(dst, src, {{Z, z}, {Y, y}}); }

void bmVectorRotateXYZ(float* dst, const float* src, float x, float y, float z) {
    Rotate(dst, src, {{X, x}, {Y, y}, {Z, z}});
}
void bmVectorRotateXZY(float* dst, const float* src, float x, float z, float y) {
    Rotate(dst, src, {{X, x}, {Z, z}, {Y, y}});
}
void bmVectorRotateYXZ(float* dst, const float* src, float y, float x, float z) {
    Rotate(dst, src, {{Y, y}, {X, x}, {Z, z}});
}
void bmVectorRotateYZX(float* dst, const float* src, float y, float z, float x) {
    Rotate(dst, src, {{Y, y}, {Z, z}, {X, x}});
}
void bmVectorRotateZXY(float* dst, const float* src, float z, float x, float y) {
    Rotate(dst, src, {{Z, z}, {X, x}, {Y, y}});
}
void bmVectorRotateZYX(float* dst, const float* src, float z, float y, float x) {
    Rotate(dst, src, {{Z, z}, {Y, y}, {X, x}});
}
