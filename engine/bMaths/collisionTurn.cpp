/*
 * Finds when a triangle turning about the origin first touches a sphere that stands still. The
 * triangle is put into its first orientation, then turned on in steps. At each step the nearest
 * point of the triangle to the sphere's centre gives the gap, and the gap gives the next step. A
 * point is tested as a sphere of radius 0.
 */
#include <algorithm>
#include <cmath>

#include "bMaths/animCollisionMesh.h"
#include "bMaths/collisionResult.h"
#include "bMaths/quaternion.h"

namespace {

struct Nearest {
    _TBVector3 point = {};
    float u = 0, v = 0;
    EBCollisionReason part = BCOLLISION_TRIANGLE_FACE;
    float distance = 0;
};

Nearest NearestOnEdges(const _TBCollisionTriangle& triangle, _TBVector3 from) {
    constexpr int kEdges[3][2] = {{0, 1}, {0, 2}, {1, 2}};
    Nearest nearest = {.distance = INFINITY};
    for (const auto& [first, last] : kEdges) {
        const _TBVector3 start(triangle.vertex[first]), way = _TBVector3(triangle.vertex[last]) - start;
        const float length = bDot(way, way);
        const float t = length == 0 ? 0 : std::clamp(bDot(from - start, way) / length, 0.0f, 1.0f);
        const _TBVector3 point = start + way * t;
        const float distance = bLength(from - point);
        if (distance >= nearest.distance) continue;
        // Results carry the weights of corners 1 and 2 as u and v, as on the face. On the edge
        // from 1 to 2, t = 0.25 gives u = 0.75 and v = 0.25.
        float weights[3] = {};
        weights[first] = 1 - t;
        weights[last] = t;
        nearest = {point, weights[1], weights[2], BCOLLISION_TRIANGLE_EDGE, distance};
    }
    return nearest;
}

Nearest NearestOn(const _TBCollisionTriangle& triangle, _TBVector3 from) {
    const _TBVector3 corner(triangle.vertex[0]), edge1 = _TBVector3(triangle.vertex[1]) - corner,
                                                 edge2 = _TBVector3(triangle.vertex[2]) - corner;
    const _TBVector3 offset = from - corner;
    const float a = bDot(edge1, edge1), b = bDot(edge1, edge2), c = bDot(edge2, edge2);
    const float p = bDot(offset, edge1), q = bDot(offset, edge2), square = a * c - b * b;
    // Solves for the foot of the perpendicular in the triangle's plane. Edges (2, 0, 0) and (0, 2,
    // 0) with offset (1, 0.5, 3) give u = 8 / 16 = 0.5 and v = 4 / 16 = 0.25.
    const float u = (c * p - b * q) / square, v = (a * q - b * p) / square;
    // Written as a negation so that a triangle without area, where u and v are not finite numbers,
    // also goes to the edges.
    if (!(u >= 0 && v >= 0 && u + v <= 1)) return NearestOnEdges(triangle, from);
    const _TBVector3 point = corner + edge1 * u + edge2 * v;
    return {point, u, v, BCOLLISION_TRIANGLE_FACE, bLength(from - point)};
}

_TBCollisionTriangle Turned(const _TBCollisionTriangle& triangle, const float* quaternion) {
    float matrix[4][4];
    bmQuatToMatrix(matrix, quaternion);
    _TBCollisionTriangle turned;
    for (int i = 0; i < 3; ++i) bmMatMultiplyVector2(turned.vertex[i], matrix, triangle.vertex[i]);
    return turned;
}

}  // namespace

// Turns on by as much as the gap allows until the gap closes.
int bmCollideRotTriangleSphere(const _TBCollisionTriangle* triangle, const _TBCollisionSphere* sphere,
                               const float* from, const float* to, _TBCollisionInfo* info) {
    const float back[4] = {-from[0], -from[1], -from[2], from[3]};
    float turn[4];
    bmQuatMultiply(turn, back, to);
    const _TBCollisionTriangle start = Turned(*triangle, from);
    const _TBVector3 centre(sphere->centre);
    // Seen from the triangle, the centre moves on an arc about the origin, at most this far in the
    // whole turn. A step of gap / way therefore can't pass the contact: with way 3.14, a gap of
    // 0.785 allows 0.25. The minimum keeps acos defined when rounding takes the value above 1.
    const float angle = 2 * std::acos(std::min(std::abs(turn[3]), 1.0f)), way = angle * bLength(centre);
    // Steps shrink along with the gap, so a tolerance is needed to end the approach. It grows with
    // the distance, as rounding does.
    const float tolerance = bCollisionEpsilon * std::max(1.0f, bLength(centre));
    for (float t = 0;;) {
        float part[4];
        bmQuatSlerp(part, bIdentityQuaternion, turn, t);
        const _TBCollisionTriangle now = Turned(start, part);
        const Nearest nearest = NearestOn(now, centre);
        const float gap = nearest.distance - sphere->radius;
        if (gap <= tolerance) {
            float normal[3];
            bmVectorCalcNormal(normal, now.vertex[0], now.vertex[1], now.vertex[2]);
            // A centre on the triangle itself has no direction away from it, so the triangle's
            // normal stands in.
            const _TBVector3 out =
                nearest.distance > 0 ? (centre - nearest.point) / nearest.distance : _TBVector3(normal);
            bStoreReason(info, nearest.part);
            bStoreUV(info, nearest.u, nearest.v);
            return bHit(info, t, out, nearest.point);
        }
        // Checked after the gap, so the final orientation is tested too. With way 0 the gap can't
        // change, and the division below would fail.
        if (t == 1 || way == 0) return bMiss(info, BCOLLISION_BEYOND_END);
        t = std::min(1.0f, t + gap / way);  // in this order a gap that is not a number ends the turn
    }
}

int bmCollideRotTrianglePoint(const _TBCollisionTriangle* triangle, const float* point, const float* from,
                              const float* to, _TBCollisionInfo* info) {
    const _TBCollisionSphere dot = {{point[0], point[1], point[2], 1}, 0};
    return bmCollideRotTriangleSphere(triangle, &dot, from, to, info);
}
