/*
 * Tests a ray against a cylinder with flat ends. The ray is first cut against the endless
 * cylinder, which gives the times it enters and leaves; the heights along the axis at these times
 * then tell whether it meets the side, one of the caps or nothing. Times count in ray directions
 * up to ray->length, and are divided by that length for the reported t. The axis must have length
 * 1.
 */
#include <cmath>

#include "bMaths/collision.h"
#include "bMaths/collisionResult.h"
#include "bMaths/endlessCylinder.h"

namespace {

int CollideCap(const _TBCollisionRay* ray, const _TBCollisionCylinder* cylinder, bool isTop,
               _TBCollisionInfo* info) {
    const _TBVector3 start(ray->start), direction(ray->direction), axis(cylinder->axis);
    const float slope = bDot(direction, axis);
    if (slope == 0) return bMiss(info, BCOLLISION_PARALLEL_TO_CAP);
    const float height = isTop ? cylinder->length : 0;
    // With length 10, a start at height 15 and slope -1, the top is reached at (10 - 15) / -1 = 5.
    const float distance = (height - bDot(start - _TBVector3(cylinder->base), axis)) / slope;
    if (distance < 0) return bMiss(info, BCOLLISION_BEHIND_START);
    if (distance > ray->length) return bMiss(info, BCOLLISION_BEYOND_END);
    bStoreReason(info, isTop ? BCOLLISION_CYLINDER_TOP : BCOLLISION_CYLINDER_BASE);
    return bHit(info, distance / ray->length, isTop ? axis : -axis, start + direction * distance);
}

}  // namespace

int bmCollideRayCylinder(const _TBCollisionRay* ray, const _TBCollisionCylinder* cylinder, _TBCollisionInfo* info) {
    const _TBVector3 direction(ray->direction), axis(cylinder->axis);
    const _TBVector3 start = _TBVector3(ray->start) - _TBVector3(cylinder->base);
    const float startHeight = bDot(start, axis), slope = bDot(direction, axis);
    float entry, exit;
    if (!bCrossEndlessCylinder(bAcross(start, axis), bAcross(direction, axis), cylinder->radius, &entry, &exit))
        return bMiss(info, BCOLLISION_OUTSIDE);
    const bool parallel = std::isinf(entry);
    if (parallel && startHeight >= 0 && startHeight <= cylinder->length)
        return bMiss(info, BCOLLISION_INSIDE_CYLINDER);

    const float entryHeight = startHeight + slope * entry, exitHeight = startHeight + slope * exit;
    if (entryHeight < 0) {
        // Entering below the base and leaving above it, the ray crosses the base's plane while
        // within the radius, so CollideCap needs no radius test. The top works likewise.
        return exitHeight < 0 ? bMiss(info, BCOLLISION_OUTSIDE) : CollideCap(ray, cylinder, false, info);
    }
    if (entryHeight > cylinder->length) {
        return exitHeight > cylinder->length ? bMiss(info, BCOLLISION_OUTSIDE)
                                             : CollideCap(ray, cylinder, true, info);
    }
    if (entry < 0) return bMiss(info, BCOLLISION_BEHIND_START);
    if (entry > ray->length) return bMiss(info, BCOLLISION_BEYOND_END);

    const _TBVector3 point = start + direction * entry;
    bStoreReason(info, BCOLLISION_CYLINDER_SIDE);
    // Without its part along the axis, the point is one radius from the axis, so dividing makes
    // the normal's length 1.
    return bHit(info, entry / ray->length, (point - axis * entryHeight) / cylinder->radius,
                _TBVector3(cylinder->base) + point);
}
