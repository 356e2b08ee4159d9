/*
 * Helpers for points and lines: the turning sense of three points, distances from a line with the
 * nearest point on it, where two lines meet, and a length measured along a vector. The distance
 * functions share one routine, which treats the line as ending at its two points or as endless.
 */
#include "bMaths/geometry.h"

#include <algorithm>
#include <cmath>

#include "bMaths/vector.h"
#include "bMaths/vector3.h"

int bmGeomWindingOrder2D(const float* p0, const float* p1, const float* p2) {
    const float x1 = p1[0] - p0[0], y1 = p1[1] - p0[1];
    const float x2 = p2[0] - p0[0], y2 = p2[1] - p0[1];
    const float cross = x1 * y2 - y1 * x2;
    // Points (0, 0), (1, 0), (0, 1) have cross 1 and give -1. If all three lie on one line, the
    // place of p2 decides: with p0 at 0 and p1 at 2 on the x axis, p2 at -1 gives -1, at 5 gives
    // 1, and at 1 gives 0.
    if (cross != 0) return cross < 0 ? 1 : -1;
    if (x1 * x2 < 0 || y1 * y2 < 0) return -1;
    return x1 * x1 + y1 * y1 < x2 * x2 + y2 * y2 ? 1 : 0;
}

namespace {

float DistanceFromEnd(const float* end, const float* point, float* nearest) {
    const float distance = bmVectorDistance(point, end);
    std::copy_n(end, 4, nearest);
    return distance;
}

float DistanceFromLine(const _TBCollisionLine& line, const float* point, float* nearest, bool endless) {
    const _TBVector3 start(line.start), way = _TBVector3(line.end) - start;
    const float length = bLength(way);
    // Without a direction there is nothing to divide by, so even an endless line counts as its
    // start point.
    if (length == 0) return DistanceFromEnd(line.start, point, nearest);

    const _TBVector3 unit = way / length, offset = _TBVector3(point) - start;
    const float along = bDot(offset, unit);
    if (!endless && along <= 0) return DistanceFromEnd(line.start, point, nearest);
    if (!endless && along >= length) return DistanceFromEnd(line.end, point, nearest);
    (start + unit * along).Store(nearest);
    // Rounding may bring it below 0 for a point on the line.
    return std::sqrt(std::max(0.0f, bDot(offset, offset) - along * along));
}

}  // namespace

float bmGeomDistanceFromLine(const _TBCollisionLine* line, const float* point, float* nearest) {
    return DistanceFromLine(*line, point, nearest, false);
}

float bmGeomDistanceFromInfiniteLine(const _TBCollisionLine* line, const float* point, float* nearest) {
    return DistanceFromLine(*line, point, nearest, true);
}

float bmGeomDistanceFromLine2D(const _TBCollisionLine2D* line, const float* point, float* nearest) {
    const _TBCollisionLine flat{{line->start[0], line->start[1]}, {line->end[0], line->end[1]}};
    const float flatPoint[4] = {point[0], point[1]};
    // A buffer of four, since the 3D routine may write four floats while the caller's nearest gets
    // two.
    float flatNearest[4];
    const float distance = bmGeomDistanceFromLine(&flat, flatPoint, flatNearest);
    std::copy_n(flatNearest, 2, nearest);
    return distance;
}

// Gives the places as fractions of each line, not limited to 0 to 1; for lines that don't meet,
// they are those of the closest points. From (0, 0, 0) to (2, 0, 0) and from (1, -1, 0) to (1, 3,
// 0) give 0.5 and 0.25.
int bmGeomIntersectLines(const _TBCollisionLine* a, const _TBCollisionLine* b, float* ta, float* tb) {
    const _TBVector3 startA(a->start), startB(b->start);
    const _TBVector3 wayA = _TBVector3(a->end) - startA, wayB = _TBVector3(b->end) - startB;
    const _TBVector3 normal = bCross(wayA, wayB);
    const float square = bDot(normal, normal);
    // Parallel lines, or one without length: ta and tb stay unwritten.
    if (square == 0) return 0;
    const _TBVector3 between = startB - startA;
    *ta = bDot(between, bCross(wayB, normal)) / square;
    *tb = bDot(between, bCross(wayA, normal)) / square;
    return 1;
}

// Counted in lengths of v, which must not be zero: v = (2, 0, 0) and w = (3, 5, 0) give 6 / 4 =
// 1.5.
float bmGeomLengthAlongVector(const float* v, const float* w) {
    const _TBVector3 along(v);
    return bDot(along, _TBVector3(w)) / bDot(along, along);
}
