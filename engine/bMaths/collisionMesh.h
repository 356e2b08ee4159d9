// Triangles that stand still, sorted into a grid of cells for quick tests against rays and moving spheres.
#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "bKernel/resource.h"
#include "bMaths/collision.h"

// One heap block, which also holds what the spans show.
struct _TBCollisionMesh : _TBResourceInfo {
    int32_t cellCount[3] = {};
    float cellSize[3] = {}, origin[3] = {};
    std::span<const std::span<const uint16_t>> cells;  // triangle numbers; along z first, then y, then x
    std::span<const std::array<uint16_t, 3>> triangles;
    std::span<const std::array<float, 3>> vertices;
};

_TBCollisionMesh* bLoadCollisionMeshByCRC(_TBPackageIndex* package, NameCRC name);
void bDeleteCollisionMesh(_TBCollisionMesh* mesh);

// Every contact, the earliest first, with the triangle's number as its reason; 1 when there is any.
// Set count to the room in hits, at least 1, and hits[0].flags to what is wanted; count returns how many there are.
// A full array drops the latest contacts.
int bmCollideRayMesh(const _TBCollisionRay* ray, const _TBCollisionMesh* mesh, int* count, _TBCollisionInfo* hits);
int bmCollideSphereMesh(const _TBCollisionSphere* sphere, const _TBCollisionMesh* mesh, const float* move,
                        int* count, _TBCollisionInfo* hits);
