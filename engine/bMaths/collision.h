// Rays and moving spheres against solids: 1 when the motion touches the solid, with the first contact in info.
//
// A plain ray's direction is the whole way from its start to its end, and its length isn't read. Tests ending in
// _Unit and bmCollideRayCylinder take a direction of length 1 and the length. A sphere travels from its centre by
// move. info->flags says what the caller wants; other fields, and the w of vectors unless stated, keep their
// values. A motion that starts inside a solid doesn't touch it.
#pragma once

#include <cstdint>

#include "bMaths/geometry.h"

struct _TBCollisionSphere {
    float centre[4] = {};
    float radius = 0;
};

struct _TBCollisionRay {
    float start[4] = {}, direction[4] = {};
    float length = 0;
};

struct _TBCollisionAABB {
    float minimum[4] = {}, maximum[4] = {};
};

// Moved by the offset, then turned by the matrix of the orientation: the offset lies in the box's own space.
struct _TBCollisionBox {
    float offset[4] = {}, orientation[4] = {0, 0, 0, 1}, halfExtents[4] = {};
};

struct _TBCollisionCylinder {
    float base[4] = {}, axis[4] = {};  // the axis has length 1
    float radius = 0, length = 0;
};

struct _TBCollisionTriangle {
    float vertex[3][4] = {};
};

enum EBCollisionFlags : uint32_t {
    BCOLLISION_T = 0x01,
    BCOLLISION_UV = 0x02,
    BCOLLISION_NORMAL = 0x04,
    BCOLLISION_POINT = 0x08,
    BCOLLISION_REASON = 0x10,
};

enum EBCollisionReason : int32_t {
    BCOLLISION_TRIANGLE_FACE = 1,  // hits
    BCOLLISION_TRIANGLE_EDGE = 2,
    BCOLLISION_CYLINDER_SIDE = 1,
    BCOLLISION_CYLINDER_BASE = 2,
    BCOLLISION_CYLINDER_TOP = 3,
    BCOLLISION_BEYOND_END = 0x100,  // misses
    BCOLLISION_BEHIND_START = 0x200,
    BCOLLISION_INSIDE_CYLINDER = 0x400,
    BCOLLISION_OUTSIDE = 0x800,
    BCOLLISION_PARALLEL_TO_CAP = 0x1000,
};

struct _TBCollisionInfo {
    uint32_t flags = 0;
    float t = 0;           // 0 at the start of the motion, 1 at its end
    float u = 0, v = 0;    // on a triangle the weights of vertices 1 and 2; on a line the part of its length, and 0
    float normal[4] = {};  // from the solid towards the ray's start or the sphere
    float point[4] = {};
    int32_t reason = 0;
};

inline float bCollisionEpsilon = 0.001f;       // planes, triangles, and rays against spheres
inline float bCollisionOneEpsilon = 0.002f;    // the part of its way that a sphere stays short of a contact
inline float bCollisionSquaredEpsilon = 0.1f;  // for callers; no test here reads it

int bmCollideRaySphere_Unit(const _TBCollisionRay* ray, const _TBCollisionSphere* sphere, _TBCollisionInfo* info);
int bmCollideRaySphere(const _TBCollisionRay* ray, const _TBCollisionSphere* sphere, _TBCollisionInfo* info);
int bmCollideSphereSphere_Unit(const _TBCollisionSphere* moving, const _TBCollisionSphere* sphere,
                               const float* direction, float distance, _TBCollisionInfo* info);
int bmCollideSphereSphere(const _TBCollisionSphere* moving, const _TBCollisionSphere* sphere, const float* move,
                          _TBCollisionInfo* info);

// 1 when the ray comes within the radius, also from inside.
int bmIntersectRaySphere_Unit(const _TBCollisionRay* ray, const _TBCollisionSphere* sphere);
int bmIntersectRaySphere(const _TBCollisionRay* ray, const _TBCollisionSphere* sphere);

// A plane is four floats: a unit normal n and d, with n * p + d = 0 on it and above 0 on its positive side.
// 1 when the motion stays on the positive side, -1 on the negative, 0 when it touches the plane.
int bIntersectRayPlane(const _TBCollisionRay* ray, const float* plane);
int bIntersectRayPlane_Unit(const _TBCollisionRay* ray, const float* plane);
int bIntersectSpherePlane(const _TBCollisionSphere* sphere, const float* move, const float* plane);

// Triangles are struck from both sides.
int bmCollideRayTriangle(const _TBCollisionRay* ray, const _TBCollisionTriangle* triangle, _TBCollisionInfo* info);
int bmCollideSphereTriangle(const _TBCollisionSphere* sphere, const _TBCollisionTriangle* triangle,
                            const float* move, _TBCollisionInfo* info);
// Here the triangle moves.
int bmCollideTriangleSphere(const _TBCollisionTriangle* triangle, const _TBCollisionSphere* sphere,
                            const float* move, _TBCollisionInfo* info);
int bmCollideSphereLine(const _TBCollisionSphere* sphere, const _TBCollisionLine* line, const float* move,
                        _TBCollisionInfo* info);

int bmCollideRayAABB(const _TBCollisionRay* ray, const _TBCollisionAABB* aabb, _TBCollisionInfo* info);
int bmCollideRayBox(const _TBCollisionRay* ray, const _TBCollisionBox* box, _TBCollisionInfo* info);
// On a face or a corner the point is the sphere's centre at the contact.
int bmCollideSphereAABB(const _TBCollisionSphere* sphere, const _TBCollisionAABB* aabb, const float* move,
                        _TBCollisionInfo* info);
int bmCollideSphereBox(const _TBCollisionSphere* sphere, const _TBCollisionBox* box, const float* move,
                       _TBCollisionInfo* info);

int bmCollideRayCylinder(const _TBCollisionRay* ray, const _TBCollisionCylinder* cylinder, _TBCollisionInfo* info);
