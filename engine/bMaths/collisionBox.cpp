/*
 * Tests rays and moving spheres against boxes, axis-aligned or turned. Both tests begin by finding
 * the last face plane that the motion crosses on its way in. For a ray, the crossing point must
 * then lie between the other faces. A sphere may instead be near an edge or a corner at that time,
 * and goes on to the line and ray tests. For a turned box the motion is carried into the box's own
 * space, tested there as axis-aligned, and the result is turned back.
 */
#include <algorithm>

#include "bMaths/collision.h"
#include "bMaths/collisionResult.h"
#include "bMaths/quaternion.h"

namespace {

// -1 below the box on that axis, 1 above, 0 between its faces.
int SideOf(const _TBCollisionAABB& box, int axis, float position) {
    return position < box.minimum[axis] ? -1 : position > box.maximum[axis] ? 1 : 0;
}

float FaceOf(const _TBCollisionAABB& box, int axis, int side) {
    return side < 0 ? box.minimum[axis] : box.maximum[axis];
}

// The last of the faces' planes, moved out by the margin, that the way crosses on its way in. Side 0: none.
struct Entry {
    int axis = 0, side = 0;
    float t = 0;

    Entry(const _TBCollisionAABB& box, const float* start, const float* way, float margin) {
        for (int i = 0; i < 3; i++) {
            const int outside = SideOf(box, i, start[i]);
            // Skips an axis on which the start is between the faces or the way doesn't lead
            // towards them, so way[i] is not 0 in the division below.
            if (outside * way[i] >= 0) continue;
            // With faces at 0 and 2, start -3, way 4 and margin 1 this is (0 - 1 + 3) / 4 = 0.5. A
            // start already within the margin gives a negative time, which the next line passes
            // over.
            const float crossing = (FaceOf(box, i, outside) + outside * margin - start[i]) / way[i];
            if (crossing > t) axis = i, side = outside, t = crossing;
        }
    }
};

int HitFace(_TBCollisionInfo* info, const Entry& entry, _TBVector3 point) {
    float normal[4] = {0, 0, 0, 1};
    normal[entry.axis] = float(entry.side);
    if (info->flags & BCOLLISION_NORMAL) info->normal[3] = 1;
    return bHit(info, entry.t, _TBVector3(normal), point);
}

_TBCollisionLine EdgeAt(const _TBCollisionAABB& box, const float* corner, int axis) {
    _TBCollisionLine edge;
    std::copy_n(corner, 4, edge.start);
    std::copy_n(corner, 4, edge.end);
    edge.start[axis] = box.minimum[axis];
    edge.end[axis] = box.maximum[axis];
    return edge;
}

int CollideCorner(const _TBCollisionSphere* sphere, const _TBCollisionAABB& box, const float* corner,
                  const float* move, _TBCollisionInfo* info) {
    // The sphere may pass by the corner and still strike one of its edges.
    _TBCollisionInfo first;
    for (int axis = 0; axis < 3; axis++) {
        const _TBCollisionLine edge = EdgeAt(box, corner, axis);
        _TBCollisionInfo part = bPartialResult(info);
        if (!bmCollideSphereLine(sphere, &edge, move, &part) || part.u <= 0 || part.u >= 1) continue;
        // bPartialResult sets flags in every part, so first.flags is 0 until a hit is kept.
        if (first.flags == 0 || part.t < first.t) first = part;
    }
    if (first.flags != 0) return bHit(info, first);

    // A sphere touches a point when its centre is a radius away, so the centre's path is tested as
    // a ray against a sphere of that radius around the corner.
    _TBCollisionRay path;
    std::copy_n(sphere->centre, 4, path.start);
    std::copy_n(move, 4, path.direction);
    _TBCollisionSphere reach;
    std::copy_n(corner, 4, reach.centre);
    reach.radius = sphere->radius;
    return bmCollideRaySphere(&path, &reach, info);
}

}  // namespace

int bmCollideRayAABB(const _TBCollisionRay* ray, const _TBCollisionAABB* aabb, _TBCollisionInfo* info) {
    const Entry entry(*aabb, ray->start, ray->direction, 0);
    if (entry.side == 0) return bMiss(info, BCOLLISION_OUTSIDE);
    if (entry.t > 1) return bMiss(info, BCOLLISION_BEYOND_END);
    float point[3];
    for (int i = 0; i < 3; i++) {
        point[i] = ray->start[i] + ray->direction[i] * entry.t;
        if (i != entry.axis && SideOf(*aabb, i, point[i]) != 0) return bMiss(info, BCOLLISION_OUTSIDE);
    }
    return HitFace(info, entry, _TBVector3(point));
}

int bmCollideSphereAABB(const _TBCollisionSphere* sphere, const _TBCollisionAABB* aabb, const float* move,
                        _TBCollisionInfo* info) {
    if (bLength(_TBVector3(move)) == 0) return bMiss(info, BCOLLISION_BEYOND_END);
    const Entry entry(*aabb, sphere->centre, move, sphere->radius);
    if (entry.t > 1) return bMiss(info, BCOLLISION_BEYOND_END);

    // The axes on which the centre is then beside the box tell what the sphere meets: one a face, two an edge,
    // three a corner. Near an edge the sphere may start past all planes without touching.
    float centre[3], corner[4] = {0, 0, 0, 1};
    int beside = 0, inside = 0;
    for (int i = 0; i < 3; i++) {
        centre[i] = sphere->centre[i] + move[i] * entry.t;
        // On the entry axis the side comes from the entry: with radius 0 the centre would lie on
        // the face itself, where SideOf gives 0.
        const int side = entry.side != 0 && i == entry.axis ? entry.side : SideOf(*aabb, i, centre[i]);
        corner[i] = FaceOf(*aabb, i, side);
        if (side != 0) {
            beside++;
        } else {
            inside = i;
        }
    }
    if (beside == 3) return CollideCorner(sphere, *aabb, corner, move, info);
    if (beside == 2) {
        // Here inside is the one axis with side 0, so the edge runs along it. For a box from -1 to
        // 1, centre (-5, 1.5, 0), radius 1 and move (6, 0, 0), t is 0.5, the centre (-2, 1.5, 0),
        // and the edge the one along z at x = -1, y = 1.
        const _TBCollisionLine edge = EdgeAt(*aabb, corner, inside);
        return bmCollideSphereLine(sphere, &edge, move, info);
    }
    // Beside one face but without an entry, the sphere either started within its radius of that
    // plane or doesn't approach it: a miss.
    return entry.side != 0 ? HitFace(info, entry, _TBVector3(centre)) : bMiss(info, BCOLLISION_OUTSIDE);
}

namespace {

// In a box's own space it is an AABB around the origin.
class BoxSpace {
  public:
    explicit BoxSpace(const _TBCollisionBox& box) : m_offset(box.offset) {
        float m[3][4];
        bmQuatToMatrix33(m, box.orientation);
        for (int i = 0; i < 3; i++) {
            m_axes[i] = _TBVector3(m[i]);
            aabb.minimum[i] = -box.halfExtents[i];
            aabb.maximum[i] = box.halfExtents[i];
        }
    }

    void DirectionIn(float* dst, const float* direction) const { TurnIn(_TBVector3(direction)).Store(dst); }
    // The offset is measured along the box's turned axes, so it comes off after turning, and
    // ResultOut adds it before turning back. With m_axes[0] = (0, 1, 0) and offset (5, 0, 0), the
    // point (0, 6, 0) gets x = 6 - 5 = 1.
    void PointIn(float* dst, const float* point) const { (TurnIn(_TBVector3(point)) - m_offset).Store(dst); }

    int ResultOut(int hit, _TBCollisionInfo* info) const {
        if (hit && info->flags & BCOLLISION_NORMAL) TurnOut(_TBVector3(info->normal)).Store(info->normal);
        if (hit && info->flags & BCOLLISION_POINT) TurnOut(_TBVector3(info->point) + m_offset).Store(info->point);
        return hit;
    }

    _TBCollisionAABB aabb;

  private:
    _TBVector3 TurnIn(_TBVector3 v) const { return {bDot(v, m_axes[0]), bDot(v, m_axes[1]), bDot(v, m_axes[2])}; }
    _TBVector3 TurnOut(_TBVector3 v) const { return m_axes[0] * v.x + m_axes[1] * v.y + m_axes[2] * v.z; }

    _TBVector3 m_axes[3], m_offset;
};

}  // namespace

int bmCollideRayBox(const _TBCollisionRay* ray, const _TBCollisionBox* box, _TBCollisionInfo* info) {
    const BoxSpace space(*box);
    _TBCollisionRay inside;
    space.PointIn(inside.start, ray->start);
    space.DirectionIn(inside.direction, ray->direction);
    return space.ResultOut(bmCollideRayAABB(&inside, &space.aabb, info), info);
}

int bmCollideSphereBox(const _TBCollisionSphere* sphere, const _TBCollisionBox* box, const float* move,
                       _TBCollisionInfo* info) {
    const BoxSpace space(*box);
    // Turning keeps lengths, so the radius and the hit's t hold in both spaces.
    _TBCollisionSphere inside = *sphere;
    float insideMove[4] = {};
    space.PointIn(inside.centre, sphere->centre);
    space.DirectionIn(insideMove, move);
    return space.ResultOut(bmCollideSphereAABB(&inside, &space.aabb, insideMove, info), info);
}
