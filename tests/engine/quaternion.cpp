/*
 * Checks the quaternion functions against the matrix functions and against angles worked out by
 * hand. Results are compared part by part, so their sign counts as well, although q and -q are the
 * same rotation. Several calls write over one of their inputs, which has to work.
 */
#include "bMaths/quaternion.h"

#include "bMaths/pi.h"
#include "near.h"

namespace {

testing::AssertionResult NearQuat(const float* actual, const float* expected) {
    return Near(actual, {expected, expected + 4});
}

}  // namespace

TEST(Quaternion, MatrixTurnsTheOppositeWay) {
    float q[4], actual[4][4], expected[4][4];
    bmQuatXRotation(q, 0.6f);
    bmQuatToMatrix(actual, q);
    bmMatXRotation(expected, -0.6f);
    EXPECT_TRUE(Near(actual[0], {expected[0], expected[0] + 16}));

    bmEulerToQuatXYZ(q, 0.3f, 0.5f, 0.7f);
    bmQuatToMatrix(actual, q);
    bmMatXYZRotation(expected, 0.3f, 0.5f, 0.7f);
    // The transpose undoes all three turns at once. Negated angles alone would not do, since the
    // order would have to be reversed too.
    bmMatTranspose(expected, expected);
    EXPECT_TRUE(Near(actual[0], {expected[0], expected[0] + 16}));
}

TEST(Quaternion, FirstFactorActsFirst) {
    float a[4], b[4], ma[4][4], mb[4][4], product[4][4], expected[4][4];
    bmQuatXRotation(a, 0.6f);
    bmQuatYRotation(b, 0.9f);
    bmQuatToMatrix(ma, a);
    bmQuatToMatrix(mb, b);
    // As matrices the first factor stands on the right, so a * b matches mb * ma.
    bmMatMultiply(expected, mb, ma);
    bmQuatMultiply(a, a, b);
    bmQuatToMatrix(product, a);
    EXPECT_TRUE(Near(product[0], {expected[0], expected[0] + 16}));
}

TEST(Quaternion, MatrixAndBackWhicheverPartIsLargest) {
    // A different part is the largest in each of the first four. The last is a half turn, whose
    // fourth part is 0, so nothing may be divided by it.
    const float cases[][4] = {{1, 2, 2, 4}, {8, 1, -2, 0.5f}, {1, 8, -2, 0.5f}, {1, -2, 8, 0.5f}, {1, 1, 0, 0}};
    for (const auto& q : cases) {
        float m[4][4], unit[4], back[4];
        bmQuatToMatrix(m, q);  // any length will do
        bmMatrixToQuat(back, m);
        bmQuatNorm(unit, q);
        EXPECT_TRUE(NearQuat(back, unit));
    }
}

TEST(Quaternion, SlerpTakesTheShorterArcAndLongerTheOther) {
    float a[4], b[4], opposite[4], d[4], expected[4];
    bmQuatYRotation(a, 0.2f);
    bmQuatYRotation(b, 1.2f);
    for (int i = 0; i < 4; i++) opposite[i] = -b[i];
    bmQuatYRotation(expected, 0.5f);
    // Both ends are the same rotation, so 0.3 of the way from 0.2 to 1.2 is 0.5 for either. The
    // dot product is that of half the angle and comes out positive even for the negated end.
    for (const float* end : {b, opposite}) {
        bmQuatSlerp(d, a, end, 0.3f);
        EXPECT_TRUE(NearQuat(d, expected));
        EXPECT_FLOAT_EQ(bmQuatDot(a, end), std::cos(0.5f));
    }
    // The other way round is 2 * pi - 1 long and runs backwards.
    bmQuatYRotation(expected, 0.2f - 0.3f * (2 * kPi - 1));
    bmQuatSlerpLonger(d, a, b, 0.3f);
    EXPECT_TRUE(NearQuat(d, expected));
}

TEST(Quaternion, FixedSpeedEndsExactlyOnTheTarget) {
    float a[4], b[4], d[4], expected[4];
    bmQuatZRotation(a, 0);
    bmQuatZRotation(b, 1);
    bmQuatZRotation(expected, 0.1f);
    // The result is the angle that was left before the step: 1 at first, and 0 once on the target.
    EXPECT_NEAR(bmQuatSlerpAtFixedSpeed(d, a, b, 0.1f), 1, 1e-5f);
    EXPECT_TRUE(NearQuat(d, expected));
    // A step of 5 is more than the whole way and must stop at b, exactly and not just nearly.
    bmQuatSlerpAtFixedSpeed(a, a, b, 5);
    EXPECT_TRUE(std::equal(a, a + 4, b));
    EXPECT_EQ(bmQuatSlerpAtFixedSpeed(a, a, b, 0), 0);
}

TEST(Quaternion, AxisAndAngle) {
    // The fourth part of `beyond` is no cosine, and it has no axis; the result is then the y axis
    // with an angle of 0.
    const float rotation[4] = {0, 0.6f, 0.8f, 2.5f}, beyond[4] = {0, 0, 0, 2};
    float q[4], back[4];
    bmRotationToQuat(q, rotation);
    bmQuatToRotation(back, q);
    EXPECT_TRUE(NearQuat(back, rotation));
    bmQuatToRotation(back, beyond);
    EXPECT_TRUE(Near(back, {0, 1, 0, 0}));
}

TEST(Quaternion, Directions) {
    const float right[4] = {1, 0, 0}, slanted[4] = {2, -3, 6};
    float q[4], direction[4], angle;
    bmDirectionToQuat(q, right, 0);
    EXPECT_TRUE(Near(q, {0, std::sqrt(0.5f), 0, std::sqrt(0.5f)}));
    bmQuatToDirection(direction, q, &angle);
    EXPECT_TRUE(Near(direction, {1, 0, 0, 1}));
    // A half turn may come back with either sign.
    EXPECT_NEAR(std::abs(angle), kPi, 1e-5f);
    bmDirectionToQuat(q, slanted, 0.4f);
    bmQuatToDirection(direction, q, nullptr);
    EXPECT_TRUE(Near(direction, {2 / 7.0f, -3 / 7.0f, 6 / 7.0f, 1}));
}

TEST(Quaternion, EulerAnglesRebuildTheMatrix) {
    const float q[4] = {0.3f, -0.5f, 0.8f, 1.7f};
    float x, y, z, expected[4][4], rebuilt[4][4];
    bmQuatToMatrix(expected, q);
    EXPECT_EQ(bmQuatToEulerYXZ(q, &x, &y, &z), 1);
    bmMatYXZRotation(rebuilt, x, y, z);
    EXPECT_TRUE(Near(rebuilt[0], {expected[0], expected[0] + 16}));
}
