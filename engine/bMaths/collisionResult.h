// How the collision tests report: only what the caller's flags ask for is written.
#pragma once

#include "bMaths/collision.h"
#include "bMaths/vector3.h"

inline void bStoreReason(_TBCollisionInfo* info, int32_t reason) {
    if (info->flags & BCOLLISION_REASON) info->reason = reason;
}

inline int bMiss(_TBCollisionInfo* info, int32_t reason) {
    bStoreReason(info, reason);
    return 0;
}

inline void bStoreUV(_TBCollisionInfo* info, float u, float v) {
    if (info->flags & BCOLLISION_UV) info->u = u, info->v = v;
}

inline int bHit(_TBCollisionInfo* info, float t, _TBVector3 normal, _TBVector3 point) {
    if (info->flags & BCOLLISION_T) info->t = t;
    if (info->flags & BCOLLISION_NORMAL) normal.Store(info->normal);
    if (info->flags & BCOLLISION_POINT) point.Store(info->point);
    return 1;
}

// A record for a test on the way to info's result, which must know t, u and v whatever the caller asks for.
inline _TBCollisionInfo bPartialResult(const _TBCollisionInfo* info) {
    _TBCollisionInfo part;
    part.flags = info->flags | BCOLLISION_T | BCOLLISION_UV;
    return part;
}

inline int bHit(_TBCollisionInfo* info, const _TBCollisionInfo& part) {
    bStoreUV(info, part.u, part.v);
    return bHit(info, part.t, _TBVector3(part.normal), _TBVector3(part.point));
}
