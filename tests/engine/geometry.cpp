/*
 * Checks the geometry helpers against answers that can be worked out by hand: winding order,
 * nearest points on segments and endless lines, and where two lines pass closest. The distance
 * functions return the distance and write the nearest point through their last argument.
 */
#include "bMaths/geometry.h"

#include "bMaths/random.h"
#include "near.h"

// With p0 at the origin, a counterclockwise turn gives -1 and a clockwise one 1. When the points
// are in line, p2 beyond p1 gives 1, p2 between p0 and p1 gives 0, and p2 behind p0 gives -1.
TEST(Geometry, WindingOrder) {
    struct {
        float p1[2], p2[2];
        int order;
    } const cases[] = {
        {{1, 0}, {0, 1}, -1}, {{0, 1}, {1, 0}, 1}, {{1, 0}, {2, 0}, 1}, {{2, 0}, {1, 0}, 0}, {{1, 0}, {-1, 0}, -1}};
    const float p0[2] = {};
    for (const auto& [p1, p2, order] : cases) EXPECT_EQ(bmGeomWindingOrder2D(p0, p1, p2), order);
}

TEST(Geometry, DistanceFromLine) {
    // The dot has no length, so projecting onto it must not divide by zero.
    const _TBCollisionLine line{{0, 0, 0, 1}, {10, 0, 0, 1}}, dot{{1, 2, 3, 1}, {1, 2, 3, 1}};
    float nearest[4];
    struct {
        float point[4], distance, nearest[3];
    } const cases[] = {{{5, 3, 0}, 3, {5, 0, 0}}, {{-2, 0, 0}, 2, {0, 0, 0}}, {{12, 0, 0}, 2, {10, 0, 0}}};
    for (const auto& [point, distance, expected] : cases) {
        EXPECT_FLOAT_EQ(bmGeomDistanceFromLine(&line, point, nearest), distance);
        EXPECT_TRUE(Near(nearest, {expected, expected + 3}));
    }
    // The infinite line is not clamped at x = 10, so the nearest point is (12, 0, 0).
    const float beyond[4] = {12, 1, 0}, aside[4] = {1, 2, 5};
    EXPECT_FLOAT_EQ(bmGeomDistanceFromInfiniteLine(&line, beyond, nearest), 1);
    EXPECT_TRUE(Near(nearest, {12, 0, 0}));
    EXPECT_FLOAT_EQ(bmGeomDistanceFromLine(&dot, aside, nearest), 2);

    const _TBCollisionLine2D flat{{0, 0}, {10, 0}};
    const float flatPoint[2] = {5, -3};
    EXPECT_FLOAT_EQ(bmGeomDistanceFromLine2D(&flat, flatPoint, nearest), 3);
}

TEST(Geometry, PointsOnALineAreNearIt) {
    // Rounding puts these points slightly off the line. A NaN distance would fail as well, since
    // it is not less than 0.01.
    const _TBCollisionLine line{{1.1f, 2.3f, 3.7f}, {7.9f, -4.3f, 5.1f}};
    for (int i = 1; i < 1000; i++) {
        float point[4], nearest[4];
        for (int j = 0; j < 3; j++) point[j] = line.start[j] + (line.end[j] - line.start[j]) * float(i) / 1000;
        EXPECT_LT(bmGeomDistanceFromInfiniteLine(&line, point, nearest), 0.01f);
    }
}

TEST(Geometry, WhereLinesComeClosest) {
    // Line b passes x = 5 halfway along itself, hence tb = 0.5, while ta = 5 shows that the
    // parameters may leave 0 to 1.
    const _TBCollisionLine a{{0, 0, 0}, {1, 0, 0}}, b{{5, -1, 2}, {5, 1, 2}}, parallel{{0, 1, 0}, {2, 1, 0}};
    float ta = 0, tb = 0;
    EXPECT_EQ(bmGeomIntersectLines(&a, &b, &ta, &tb), 1);
    EXPECT_FLOAT_EQ(ta, 5);
    EXPECT_FLOAT_EQ(tb, 0.5f);
    EXPECT_EQ(bmGeomIntersectLines(&a, &parallel, &ta, &tb), 0);
}
