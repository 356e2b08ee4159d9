/*
 * Finds the first touch between a ray or moving sphere and a sphere, plane, triangle or line, as a
 * part t of the motion. Harder cases are reduced to simpler ones: two spheres become a ray against
 * one larger sphere, and a sphere against a triangle becomes a point against the face plus three
 * edge tests. A moving triangle becomes a sphere moving the opposite way. Results go through bHit
 * and bMiss, guided by info->flags, which the caller must set beforehand.
 */
#include "bMaths/collision.h"

#include <algorithm>
#include <cmath>

#include "bMaths/collisionResult.h"
#include "bMaths/endlessCylinder.h"
#include "bMaths/vector.h"

namespace {

// Turns a plain ray, whose direction is its whole way, into the form that the _Unit tests take.
_TBCollisionRay UnitRay(const float* start, const float* way) {
    _TBCollisionRay ray;
    std::copy_n(start, 4, ray.start);
    ray.length = bmVectorNorm(ray.direction, way);
    return ray;
}

}  // namespace

int bmCollideRaySphere_Unit(const _TBCollisionRay* ray, const _TBCollisionSphere* sphere, _TBCollisionInfo* info) {
    const _TBVector3 start(ray->start), direction(ray->direction), centre(sphere->centre);
    const _TBVector3 offset = centre - start;
    const float along = bDot(offset, direction);
    // This is the square of half the chord that the line cuts from the sphere. From the origin
    // along x, a sphere at (5, 3, 0) with radius 5 gives along 5 and square 25 - (34 - 25) = 16,
    // so the entry lies at 5 - 4 = 1.
    const float square = sphere->radius * sphere->radius - (bDot(offset, offset) - along * along);
    if (square < 0) return bMiss(info, BCOLLISION_BEHIND_START);

    const float distance = along - std::sqrt(square);
    // A start inside the sphere has its entry behind it and so misses. Within the epsilon on
    // either side the start itself counts as the contact, with t 0, which also keeps a ray of
    // length 0 from being divided by.
    if (distance < -bCollisionEpsilon) return bMiss(info, BCOLLISION_BEHIND_START);
    const bool touchesAtStart = distance < bCollisionEpsilon;
    if (!touchesAtStart && distance > ray->length) return bMiss(info, BCOLLISION_BEYOND_END);

    const _TBVector3 point = touchesAtStart ? start : start + direction * distance;
    if (info->flags & BCOLLISION_POINT) info->point[3] = ray->start[3];
    return bHit(info, touchesAtStart ? 0 : distance / ray->length, (point - centre) / sphere->radius, point);
}

int bmCollideRaySphere(const _TBCollisionRay* ray, const _TBCollisionSphere* sphere, _TBCollisionInfo* info) {
    const _TBCollisionRay unit = UnitRay(ray->start, ray->direction);
    return bmCollideRaySphere_Unit(&unit, sphere, info);
}

int bmCollideSphereSphere_Unit(const _TBCollisionSphere* moving, const _TBCollisionSphere* sphere,
                               const float* direction, float distance, _TBCollisionInfo* info) {
    _TBCollisionRay path;
    std::copy_n(moving->centre, 4, path.start);
    std::copy_n(direction, 4, path.direction);
    path.length = distance;
    _TBCollisionSphere reach = *sphere;
    reach.radius += moving->radius;
    if (!bmCollideRaySphere_Unit(&path, &reach, info)) return 0;
    // The contact found is the centre of the moving sphere, on the enlarged surface. With radii 3
    // for the standing and 1 for the moving sphere it lies 4 from the centre, and the factor 3/4
    // pulls it onto the real surface.
    if (info->flags & BCOLLISION_POINT) {
        const _TBVector3 centre(sphere->centre);
        (centre + (_TBVector3(info->point) - centre) * (sphere->radius / reach.radius)).Store(info->point);
    }
    return 1;
}

int bmCollideSphereSphere(const _TBCollisionSphere* moving, const _TBCollisionSphere* sphere, const float* move,
                          _TBCollisionInfo* info) {
    const _TBCollisionRay path = UnitRay(moving->centre, move);
    // Without a move there is no direction to test along, so even overlapping spheres miss.
    if (path.length == 0) return bMiss(info, BCOLLISION_BEYOND_END);
    return bmCollideSphereSphere_Unit(moving, sphere, path.direction, path.length, info);
}

int bmIntersectRaySphere_Unit(const _TBCollisionRay* ray, const _TBCollisionSphere* sphere) {
    const _TBVector3 direction(ray->direction);
    const _TBVector3 offset = _TBVector3(sphere->centre) - _TBVector3(ray->start);
    // The point of the ray nearest to the centre, held between its ends. For a ray of length 10
    // along x and a centre at x 12 it is 10, which leaves a gap of 2. The length mustn't be
    // negative.
    const float nearest = std::clamp(bDot(offset, direction), 0.0f, ray->length);
    const _TBVector3 gap = offset - direction * nearest;
    return bDot(gap, gap) <= sphere->radius * sphere->radius;
}

int bmIntersectRaySphere(const _TBCollisionRay* ray, const _TBCollisionSphere* sphere) {
    const _TBCollisionRay unit = UnitRay(ray->start, ray->direction);
    return bmIntersectRaySphere_Unit(&unit, sphere);
}

namespace {

// Height above the plane changes evenly along the way, so testing both ends covers everything
// between. With a tolerance of about 1, heights 3 and 1.5 give 1, 3 and 0.5 give 0, and 3 and -3
// give 0 because the signs differ.
int SideOfPlane(const float* start, const float* move, float length, const float* plane, float tolerance) {
    const _TBVector3 normal(plane);
    const float first = bDot(normal, _TBVector3(start)) + plane[3];
    const float last = first + bDot(normal, _TBVector3(move)) * length;
    if (std::abs(first) <= tolerance || std::abs(last) <= tolerance) return 0;
    if (std::signbit(first) != std::signbit(last)) return 0;
    return first > 0 ? 1 : -1;
}

}  // namespace

int bIntersectRayPlane(const _TBCollisionRay* ray, const float* plane) {
    // The direction is already the whole way, hence a length of 1.
    return SideOfPlane(ray->start, ray->direction, 1, plane, bCollisionEpsilon);
}

int bIntersectRayPlane_Unit(const _TBCollisionRay* ray, const float* plane) {
    return SideOfPlane(ray->start, ray->direction, ray->length, plane, bCollisionEpsilon);
}

int bIntersectSpherePlane(const _TBCollisionSphere* sphere, const float* move, const float* plane) {
    // Widening the tolerance by the radius lets the centre stand for the whole sphere.
    return SideOfPlane(sphere->centre, move, 1, plane, sphere->radius + bCollisionEpsilon);
}

namespace {

struct Face {
    _TBVector3 origin, edge1, edge2;

    explicit Face(const _TBCollisionTriangle& triangle)
        : origin(triangle.vertex[0]),
          edge1(_TBVector3(triangle.vertex[1]) - origin),
          edge2(_TBVector3(triangle.vertex[2]) - origin) {}

    _TBVector3 Normal() const { return bUnit(bCross(edge1, edge2)); }
    _TBVector3 At(float u, float v) const { return origin + edge1 * u + edge2 * v; }
    // 1 when the way leads against the normal, else -1.
    float Side(_TBVector3 way) const { return bDot(edge1, bCross(way, edge2)) >= 0 ? 1.0f : -1.0f; }

    // Where the endless line along the way meets the triangle: false when it passes by or runs parallel to it.
    bool Meet(_TBVector3 start, _TBVector3 way, float* t, float* u, float* v) const {
        // Multiplying by the side makes the volume positive for both faces, so one set of
        // comparisons serves both. For vertices (0, 0, 0), (4, 0, 0), (0, 4, 0), start (1, 1, 2)
        // and way (0, 0, -4), the volume is 64, u and v are 16/64 = 0.25 and t is 32/64 = 0.5.
        const float side = Side(way);
        const _TBVector3 offset = start - origin, p = bCross(way, edge2), q = bCross(offset, edge1);
        const float volume = side * bDot(edge1, p);
        *u = side * bDot(offset, p);
        *v = side * bDot(way, q);
        // u and v are compared with the volume before the division, which a line parallel to the
        // face would make impossible. On false they hold undivided values and t isn't set, so
        // callers must not read them.
        if (volume <= bCollisionEpsilon || *u < 0 || *v < 0 || *u + *v > volume) return false;
        *t = side * bDot(edge2, q) / volume;
        *u /= volume;
        *v /= volume;
        return true;
    }
};

}  // namespace

int bmCollideRayTriangle(const _TBCollisionRay* ray, const _TBCollisionTriangle* triangle, _TBCollisionInfo* info) {
    const Face face(*triangle);
    const _TBVector3 way(ray->direction);
    float t, u, v;
    // Meet treats the ray as endless, so its two ends are checked afterwards.
    if (!face.Meet(_TBVector3(ray->start), way, &t, &u, &v)) return bMiss(info, BCOLLISION_OUTSIDE);
    if (t < 0) return bMiss(info, BCOLLISION_BEHIND_START);
    if (t > 1) return bMiss(info, BCOLLISION_BEYOND_END);
    bStoreUV(info, u, v);
    if (info->flags & BCOLLISION_POINT) info->point[3] = 1;
    return bHit(info, t, face.Normal() * face.Side(way), face.At(u, v));
}

namespace {

// An edge struck before info->t becomes the result.
bool CollideEdges(const _TBCollisionSphere* sphere, const _TBCollisionTriangle* triangle, const float* move,
                  _TBCollisionInfo* info) {
    // On entry info->t is the limit to beat, so the caller must set it first. It is lowered with
    // each edge struck, whether or not the caller wants the time, because the next edge is
    // compared with it.
    constexpr int kEdges[3][2] = {{0, 1}, {0, 2}, {1, 2}};
    bool struck = false;
    for (const auto& [from, to] : kEdges) {
        _TBCollisionLine line;
        std::copy_n(triangle->vertex[from], 4, line.start);
        std::copy_n(triangle->vertex[to], 4, line.end);
        _TBCollisionInfo part = bPartialResult(info);
        if (!bmCollideSphereLine(sphere, &line, move, &part) || part.t >= info->t) continue;

        // The place along the edge becomes weights of the triangle's vertices. On the edge from 1
        // to 2, a part of 0.25 gives weights 0, 0.75 and 0.25, so u is 0.75 and v 0.25.
        float weights[3] = {};
        weights[from] = 1 - part.u;
        weights[to] = part.u;
        part.u = weights[1], part.v = weights[2];
        bHit(info, part);
        info->t = part.t;
        struck = true;
    }
    return struck;
}

}  // namespace

int bmCollideSphereTriangle(const _TBCollisionSphere* sphere, const _TBCollisionTriangle* triangle,
                            const float* move, _TBCollisionInfo* info) {
    const Face face(*triangle);
    const _TBVector3 way(move), normal = face.Normal();
    const float plane[4] = {normal.x, normal.y, normal.z, -bDot(normal, face.origin)};
    if (bLength(way) == 0) return bMiss(info, BCOLLISION_BEYOND_END);
    // A cheap way out: a sphere that stays clear of the plane can't reach the face or its edges.
    if (bIntersectSpherePlane(sphere, move, plane) != 0) return 0;

    const float side = face.Side(way);
    // The point of the sphere that reaches the plane first. If it lands inside the triangle the
    // face is struck there; otherwise an edge or corner may still be.
    const _TBVector3 foremost = _TBVector3(sphere->centre) - normal * (side * sphere->radius);
    float t, u, v;
    const bool meetsFace = face.Meet(foremost, way, &t, &u, &v) && t >= -bCollisionOneEpsilon;

    // An edge has to be struck before the face to count, or before the end of the way when the
    // face isn't met.
    info->t = meetsFace ? t : 1;
    if (CollideEdges(sphere, triangle, move, info)) {
        bStoreReason(info, BCOLLISION_TRIANGLE_EDGE);
        return 1;
    }
    if (!meetsFace) return bMiss(info, BCOLLISION_OUTSIDE);
    if (t > 1) return bMiss(info, BCOLLISION_BEYOND_END);
    // The sphere stops a little short of the face, so t 0.5 becomes 0.498, but never before its
    // start.
    info->t = std::max(0.0f, t - bCollisionOneEpsilon);
    bStoreUV(info, u, v);
    return bHit(info, info->t, normal * side, face.At(u, v));
}

// Only the relative motion matters, so the sphere takes the opposite way. The normal is turned
// round to point from the sphere to the triangle, while the point stays on the triangle where it
// stood at the start.
int bmCollideTriangleSphere(const _TBCollisionTriangle* triangle, const _TBCollisionSphere* sphere,
                            const float* move, _TBCollisionInfo* info) {
    const float opposite[4] = {-move[0], -move[1], -move[2], 0};
    if (!bmCollideSphereTriangle(sphere, triangle, opposite, info)) return 0;
    if (info->flags & BCOLLISION_NORMAL) (-_TBVector3(info->normal)).Store(info->normal);
    return 1;
}

int bmCollideSphereLine(const _TBCollisionSphere* sphere, const _TBCollisionLine* line, const float* move,
                        _TBCollisionInfo* info) {
    // All places are relative to the sphere's centre at its start, which keeps short moves exact.
    const _TBVector3 centre(sphere->centre), way(move);
    const _TBVector3 start = _TBVector3(line->start) - centre;
    const _TBVector3 along = _TBVector3(line->end) - _TBVector3(line->start);
    const float travel = bLength(way), length = bLength(along);
    if (travel == 0) return bMiss(info, BCOLLISION_BEYOND_END);

    const _TBVector3 axis = bUnit(along);
    float t, exit;
    if (!bCrossEndlessCylinder(bAcross(-start, axis), bAcross(way, axis), sphere->radius, &t, &exit))
        return bMiss(info, BCOLLISION_BEYOND_END);
    // The part of the line's length where the endless cylinder around it is entered. A line of
    // length 0 gets -1, which avoids the division and leads to the test against an end below.
    float u = length == 0 ? -1 : (t * bDot(way, axis) - bDot(start, axis)) / length;
    if (u < 0 || u > 1) {
        u = std::clamp(u, 0.0f, 1.0f);
        const _TBVector3 corner = start + along * u;
        // The sphere passes beyond an end, so that end is tested as a point. With radius 5, way
        // (20, 0, 0) and an end at (10, 3, 0), the nearest pass is at t 0.5 with a gap of 3;
        // stepping back 4 of 20 gives 0.3.
        t = bDot(way, corner) / bDot(way, way);
        const _TBVector3 gap = way * t - corner;
        const float square = sphere->radius * sphere->radius - bDot(gap, gap);
        if (square < 0) return bMiss(info, BCOLLISION_OUTSIDE);
        t -= std::sqrt(square) / travel;
    }

    // After the step back, a value below -0.002 means that the contact lay before the start.
    // Contacts in the first 0.004 of the way become 0: one at 0.003 drops to 0.001 and is then set
    // to 0.
    t -= bCollisionOneEpsilon;
    if (t < -bCollisionOneEpsilon) return bMiss(info, BCOLLISION_BEHIND_START);
    if (t > 1) return bMiss(info, BCOLLISION_BEYOND_END);
    if (t < bCollisionOneEpsilon) t = 0;
    const _TBVector3 contact = start + along * u;
    bStoreUV(info, u, 0);
    return bHit(info, t, (way * t - contact) / sphere->radius, centre + contact);
}
