/*
 * Takes a rotation matrix apart into angles about the three axes, for the six orders in which the
 * axes can follow one another. One template does the work: it gets the middle angle from a single
 * element, then the first angle, and the last from what remains once the first is undone.
 */
#include "bMaths/euler.h"

#include <algorithm>
#include <cmath>

namespace {

enum Axis { X, Y, Z };

void Store(float* angle, float value) {
    if (angle) *angle = value;
}

template <Axis first, Axis middle, Axis last>
int Factor(const float (*m)[4], float* x, float* y, float* z) {
    constexpr float kLowerPole = -1.5702964f;  // -pi/2 + 0.0005
    // 1 for the cyclic orders XYZ, YZX and ZXY, -1 for the other three, whose sines have the
    // opposite sign.
    constexpr float sign = (first + 1) % 3 == middle ? 1 : -1;
    // Indexed by axis, so each angle reaches its own pointer whatever the order.
    float* const angles[3] = {x, y, z};

    // Rounding may take the element slightly past 1, where asin is undefined.
    const float asMiddle = std::asin(std::clamp(sign * m[last][first], -1.0f, 1.0f));
    Store(angles[middle], asMiddle);
    if (asMiddle <= kLowerPole) {
        Store(angles[first], std::atan2(-m[first][middle], m[middle][middle]));
        Store(angles[last], 0);
        return 0;
    }

    // At the upper pole the first angle may be anything. The last one comes from what the first leaves of m, so
    // that together they are right.
    const float asFirst = std::atan2(-sign * m[last][middle], m[last][last]);
    const float c = std::cos(asFirst), s = sign * std::sin(asFirst);
    Store(angles[first], asFirst);
    Store(angles[last], std::atan2(sign * (m[first][middle] * c + m[first][last] * s),
                                   m[middle][middle] * c + m[middle][last] * s));
    return 1;
}

}  // namespace

int bmMatFactorXYZ(const float (*m)[4], float* x, float* y, float* z) { return Factor<X, Y, Z>(m, x, y, z); }
int bmMatFactorXZY(const float (*m)[4], float* x, float* y, float* z) { return Factor<X, Z, Y>(m, x, y, z); }
int bmMatFactorYXZ(const float (*m)[4], float* x, float* y, float* z) { return Factor<Y, X, Z>(m, x, y, z); }
int bmMatFactorYZX(const float (*m)[4], float* x, float* y, float* z) { return Factor<Y, Z, X>(m, x, y, z); }
int bmMatFactorZXY(const float (*m)[4], float* x, float* y, float* z) { return Factor<Z, X, Y>(m, x, y, z); }
int bmMatFactorZYX(const float (*m)[4], float* x, float* y, float* z) { return Factor<Z, Y, X>(m, x, y, z); }
