/*
 * Checks the vector, random number and conversion helpers against exact results, including zero
 * vectors, points on one line and numbers beyond an integer's range. Several calls use one array
 * as input and output, so the functions must allow that.
 */
#include "bMaths/vector.h"

#include <numbers>

#include "near.h"

constexpr float kQuarterTurn = std::numbers::pi_v<float> / 2;

TEST(Vector, NormLeavesWAlone) {
    float v[4] = {3, 4, 12, 9};
    EXPECT_EQ(bmVectorNorm(v, v), 13);
    EXPECT_TRUE(Near(v, {3 / 13.0f, 4 / 13.0f, 12 / 13.0f, 9}));

    // The output's own w of 9 stays, and the 7 isn't copied. A zero vector gives zeros instead of
    // a division by zero.
    const float zero[4] = {0, 0, 0, 7};
    EXPECT_EQ(bmVectorNorm(v, zero), 0);
    EXPECT_TRUE(Near(v, {0, 0, 0, 9}));

    float four[4] = {1, 2, 3, 4};
    const float length = std::sqrt(30.0f);
    EXPECT_FLOAT_EQ(bmVectorNorm4(four, four), length);
    EXPECT_TRUE(Near(four, {1 / length, 2 / length, 3 / length, 4 / length}));
}

TEST(Vector, QuarterTurnsGoTheRightWayRound) {
    float v[4] = {0, 1, 0};
    bmVectorRotateX(v, v, kQuarterTurn);
    EXPECT_TRUE(Near(v, {0, 0, 1}));
    bmVectorRotateY(v, v, kQuarterTurn);
    EXPECT_TRUE(Near(v, {1, 0, 0}));
    // This turn takes x to -y, while the others take y to z and z to x.
    bmVectorRotateZ(v, v, kQuarterTurn);
    EXPECT_TRUE(Near(v, {0, -1, 0}));
}

TEST(Vector, TurnsFollowTheOrderOfTheName) {
    const float v[4] = {1, 2, 3};
    float expected[4], actual[4];
    // The first letter of the name is the first turn applied: z, then x, then y.
    bmVectorRotateZ(expected, v, 0.3f);
    bmVectorRotateX(expected, expected, 0.5f);
    bmVectorRotateZX(actual, v, 0.3f, 0.5f);
    EXPECT_TRUE(Near(actual, {expected[0], expected[1], expected[2]}));
    bmVectorRotateY(expected, expected, 0.7f);
    bmVectorRotateZXY(actual, v, 0.3f, 0.5f, 0.7f);
    EXPECT_TRUE(Near(actual, {expected[0], expected[1], expected[2]}));
}

TEST(Vector, NormalFacesWhoSeesCounterClockwise) {
    const float a[4] = {0, 0, 5}, b[4] = {2, 0, 5}, c[4] = {0, 2, 5}, onLine[4] = {4, 0, 5};
    float normal[4];
    bmVectorCalcNormal(normal, a, b, c);
    EXPECT_TRUE(Near(normal, {0, 0, 1}));
    // Three points on a line span no area, so the result is zero rather than NaN.
    bmVectorCalcNormal(normal, a, b, onLine);
    EXPECT_TRUE(Near(normal, {0, 0, 0}));
}

TEST(Random, SequenceIsTheSharedOne) {
    bmSRand(1);
    EXPECT_EQ(bmRand(), 41);
    EXPECT_EQ(bmRand(), 18467);
    EXPECT_EQ(bmRand(), 6334);
}

TEST(Random, ApproximateRoots) {
    EXPECT_EQ(bmSqrtApprox(4), 2);
    EXPECT_EQ(bmSqrtApprox(2), 1.5f);
    // These are the results of halving exponent and mantissa as one number: 9 = 2^3 * 1.125 counts
    // as 3.125, whose half, 1.5625, reads as 2^1 * 1.5625 = 3.125.
    EXPECT_EQ(bmSqrtApprox(9), 3.125f);
    EXPECT_GT(bmSqrtApprox(0), 0);
}

TEST(Random, FloatToIntNeverOverflows) {
    EXPECT_EQ(bmFloatToInt(-2.9f), -2);
    // A plain cast of a value out of range is undefined in C++, so the limits are returned here
    // and 0 for NaN.
    EXPECT_EQ(bmFloatToInt(1e20f), INT32_MAX);
    EXPECT_EQ(bmFloatToInt(-INFINITY), INT32_MIN);
    EXPECT_EQ(bmFloatToInt(NAN), 0);
    EXPECT_EQ(bmFloatToInt<uint8_t>(-0.5f), 0);
    EXPECT_EQ(bmFloatToInt<uint8_t>(255.9f), 255);
    EXPECT_EQ(bmFloatToInt<int64_t>(1e30), INT64_MAX);
}
