/*
 * Checks the matrix functions against hand-worked vectors and against each other. Matrices act on
 * column vectors in the product's order, yet are stored with the translation in m[3], so an axis
 * of the turned frame is a row in memory. The rotation tests run through kOrders, which pairs each
 * builder with the function that takes its matrix apart again. Builders and factorings pass angles
 * as x, y, z whatever the order of the turns.
 */
#include "bMaths/matrix.h"

#include <numbers>

#include "bMaths/euler.h"
#include "near.h"

namespace {

constexpr float kQuarterTurn = std::numbers::pi_v<float> / 2;

testing::AssertionResult Same(const float (*actual)[4], const float (*expected)[4], float tolerance = 1e-5f) {
    // Relies on the four rows lying one after the other, so that the matrix reads as 16 floats.
    return Near(actual[0], {expected[0], expected[0] + 16}, tolerance);
}

using Builder = void (*)(float (*)[4], float, float, float);
using Factoring = int (*)(const float (*)[4], float*, float*, float*);

struct Order {
    // The letters serve as indices too: a letter minus 'X' gives 0, 1 or 2 in an array of angles.
    const char* axes;
    Builder build;
    Factoring factor;
};

constexpr Order kOrders[] = {{"XYZ", bmMatXYZRotation, bmMatFactorXYZ}, {"XZY", bmMatXZYRotation, bmMatFactorXZY},
                             {"YXZ", bmMatYXZRotation, bmMatFactorYXZ}, {"YZX", bmMatYZXRotation, bmMatFactorYZX},
                             {"ZXY", bmMatZXYRotation, bmMatFactorZXY}, {"ZYX", bmMatZYXRotation, bmMatFactorZYX}};

}  // namespace

TEST(Matrix, SecondOperandActsFirst) {
    float translate[4][4], scale[4][4], both[4][4], v[4] = {1, 0, 0, 1};
    bmMatTranslate(translate, 1, 0, 0);
    bmMatScale(scale, 2, 2, 2);
    bmMatMultiply(both, translate, scale);
    bmMatMultiplyVector(both, v);
    // Scaling first gives 1 * 2 + 1 = 3; the other way round it would be (1 + 1) * 2 = 4.
    EXPECT_TRUE(Near(v, {3, 0, 0, 1}));
}

TEST(Matrix, QuarterTurnsGoTheRightWayRound) {
    // The vector is carried through all three turns, from y to z, from z to x and from x back to
    // y, so each step starts from the result of the one before.
    float m[4][4], v[4] = {0, 1, 0, 0};
    bmMatXRotation(m, kQuarterTurn);
    bmMatMultiplyVector(m, v);
    EXPECT_TRUE(Near(v, {0, 0, 1, 0}));
    bmMatYRotation(m, kQuarterTurn);
    bmMatMultiplyVector(m, v);
    EXPECT_TRUE(Near(v, {1, 0, 0, 0}));
    bmMatZRotation(m, kQuarterTurn);
    bmMatMultiplyVector(m, v);
    EXPECT_TRUE(Near(v, {0, 1, 0, 0}));
}

TEST(Matrix, LastNamedAxisActsFirst) {
    const float angles[3] = {0.3f, 0.5f, 0.7f};
    constexpr void (*kSingle[])(float(*)[4], float) = {bmMatXRotation, bmMatYRotation, bmMatZRotation};
    for (const Order& order : kOrders) {
        float expected[4][4], turn[4][4], actual[4][4];
        bmMatScale(expected, 1, 1, 1);
        for (int i = 0; i < 3; i++) {
            const int axis = order.axes[i] - 'X';
            kSingle[axis](turn, angles[axis]);
            // Each turn is multiplied on from the right, so the last letter's turn reaches a
            // vector first. The result is also an operand here, which bmMatMultiply must allow.
            bmMatMultiply(expected, expected, turn);
        }
        order.build(actual, angles[0], angles[1], angles[2]);
        EXPECT_TRUE(Same(actual, expected)) << order.axes;
    }
    float expected[4][4], actual[4][4];
    bmMatXYZRotation(expected, 0.3f, 0, 0.7f);
    bmMatXZRotation(actual, 0.3f, 0.7f);
    EXPECT_TRUE(Same(actual, expected));
    bmMatZYXRotation(expected, 0.3f, 0, 0.7f);
    bmMatZXRotation(actual, 0.3f, 0.7f);
    EXPECT_TRUE(Same(actual, expected));
}

TEST(Matrix, FactoringGivesBackTheAngles) {
    for (const Order& order : kOrders) {
        float m[4][4], x, y, z;
        // Every angle is below a quarter turn, so whichever axis is in the middle, the angles are
        // the only solution in that range.
        order.build(m, 0.4f, 0.7f, -0.3f);
        EXPECT_EQ(order.factor(m, &x, &y, &z), 1) << order.axes;
        EXPECT_TRUE(Near(std::array{x, y, z}.data(), {0.4f, 0.7f, -0.3f})) << order.axes;
        // Callers may pass null for angles they don't want.
        order.factor(m, nullptr, &y, nullptr);
    }
}

// Where the middle angle is a quarter turn the others can't be told apart, but together they must still fit.
TEST(Matrix, FactoringAtThePolesGivesBackTheMatrix) {
    for (const Order& order : kOrders) {
        for (const float pole : {-kQuarterTurn, kQuarterTurn, std::nextafter(kQuarterTurn, 0.0f)}) {
            float angles[3] = {0.4f, 0.4f, 0.4f}, m[4][4], rebuilt[4][4], x, y, z;
            angles[order.axes[1] - 'X'] = pole;
            angles[order.axes[2] - 'X'] = -0.3f;
            order.build(m, angles[0], angles[1], angles[2]);
            // The result is 0 at the negative pole and 1 at the positive one, also for the float
            // just below a quarter turn.
            EXPECT_EQ(order.factor(m, &x, &y, &z), pole > 0) << order.axes;
            order.build(rebuilt, x, y, z);
            EXPECT_TRUE(Same(rebuilt, m)) << order.axes << ' ' << pole;

            // The same with the elements that should be 0 lost in rounding.
            for (auto& row : m) {
                // The cosine of the float nearest to a quarter turn is about -4e-8, which this
                // turns into a plain 0. Angles drawn from such tiny elements would otherwise hide
                // a failure on exact zeros.
                for (float& element : row) element = std::round(element * 1e6f) / 1e6f;
            }
            order.factor(m, &x, &y, &z);
            order.build(rebuilt, x, y, z);
            EXPECT_TRUE(Same(rebuilt, m)) << order.axes << ' ' << pole;
        }
    }
}

TEST(Matrix, Inverse) {
    float m[4][4], inverse[4][4], product[4][4];
    bmMatXYZRotation(m, 0.3f, 0.5f, 0.7f);
    // The negative factor mirrors the matrix, so the inverse must also cope with a negative
    // determinant.
    bmMatTransOrScale(m, 4, 5, 6, m, 2, 3, -4);
    m[0][3] = 0.5f, m[3][3] = 2;  // not read
    EXPECT_EQ(bmMatInverse(inverse, m), 1);
    // Restored because the multiplication does use the last column.
    m[0][3] = 0, m[3][3] = 1;
    bmMatMultiply(product, inverse, m);
    EXPECT_TRUE(Same(product, bIdentityMatrix));

    bmMatScale(m, 1e-6f, 1e-6f, 1e-6f);
    // The determinant is only 1e-18, yet the matrix is invertible, so a fixed threshold for
    // "nearly zero" would wrongly refuse it. Source and destination are the same here.
    EXPECT_EQ(bmMatInverse(m, m), 1);
    EXPECT_FLOAT_EQ(m[1][1], 1e6f);
    bmMatScale(m, 1, 1, 0);
    EXPECT_EQ(bmMatInverse(inverse, m), 0);
}

TEST(Matrix, TransOrKeepsEverythingElseInPlace) {
    float m[4][4], other[4][4];
    bmMatScale(m, 2, 3, 4);
    m[0][3] = 5, m[3][3] = 6;
    // A separate destination gets the last column 0, 0, 0, 1 instead of the source's 5 and 6. In
    // place, only the translation is written and that column stays.
    bmMatTransOr(other, 7, 8, 9, m);
    EXPECT_TRUE(Near(other[0], {2, 0, 0, 0, 0, 3, 0, 0, 0, 0, 4, 0, 7, 8, 9, 1}));
    bmMatTransOr(m, 7, 8, 9, m);
    EXPECT_TRUE(Near(m[0], {2, 0, 0, 5, 0, 3, 0, 0, 0, 0, 4, 0, 7, 8, 9, 6}));
}

TEST(Matrix, DecomposeFindsScaleAndMirroring) {
    float rotation[4][4], m[4][4], translation[4], scale[4], q[4];
    bmMatZRotation(rotation, kQuarterTurn);
    bmMatTransOrScale(m, 1, 2, 3, rotation, 2, 0.5f, 3);
    bmMatDecompose(m, translation, scale, q);
    EXPECT_TRUE(Near(translation, {1, 2, 3, 1}));
    EXPECT_TRUE(Near(scale, {2, 0.5f, 3.125f, 1}));

    bmMatTransOrScale(m, 1, 2, 3, rotation, 2, -0.5f, 3);
    bmMatDecompose(m, translation, scale, q);
    // A mirrored matrix doesn't tell which axis was flipped, so all three factors come back
    // negative although only y was.
    EXPECT_TRUE(Near(scale, {-2, -0.5f, -3.125f, 1}));
}

TEST(Matrix, LookAtPointsItsZAxisAtTheTarget) {
    const float origin[4] = {}, ahead[4] = {0, 0, 10}, aside[4] = {16, 0, 0}, eye[4] = {1, 2, 3};
    float m[4][4], expected[4][4];
    bmMatLookAt(m, origin, ahead, 0.5f);
    bmMatZRotation(expected, 0.5f);
    // With the target straight ahead along z only the roll remains, a plain turn about z.
    EXPECT_TRUE(Same(m, expected));
    bmMatLookAt(m, origin, aside, 0);
    EXPECT_TRUE(Near(m[2], {1, 0, 0}));
    // Eye and target coincide, so there is no direction to derive. The result is a fixed half turn
    // about y that still keeps the position.
    bmMatLookAt(m, eye, eye, 0);
    EXPECT_TRUE(Near(m[0], {-1, 0, 0, 0, 0, 1, 0, 0, 0, 0, -1, 0, 1, 2, 3, 1}));
}

TEST(Matrix, ShowStopsAtTheEndOfTheBuffer) {
    char text[200], small[20];
    EXPECT_STREQ(bmMatShow(bIdentityMatrix, text),
                 "[  1.000  0.000  0.000  0.000 ]\n[  0.000  1.000  0.000  0.000 ]\n"
                 "[  0.000  0.000  1.000  0.000 ]\n[  0.000  0.000  0.000  1.000 ]\n");
    // 19 characters and the terminator fill the 20 bytes, so the text breaks off inside a number.
    EXPECT_STREQ(bmMatShow(bIdentityMatrix, small), "[  1.000  0.000  0.");
}
