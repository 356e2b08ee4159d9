// Triangles to collide with that follow the nodes of an animated actor.
// Update an instance once a frame, before the actor's nodes move: its stored poses are where the next motion
// starts. Free it before the actor instance that it follows.
#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "bKernel/arena.h"
#include "bKernel/heap.h"
#include "bKernel/resource.h"
#include "bMaths/collision.h"

struct _TBActorInstance;
struct _TBActorNodeInstance;

struct _TBACMeshNode {
    NameCRC name{};  // of the actor's node
    _TBACMeshNode* next = nullptr;
    _TBACMeshNode* prev = nullptr;
    _TBACMeshNode* parent = nullptr;
    _TBACMeshNode* firstChild = nullptr;
    std::span<const std::array<float, 3>> vertices;  // in the node's space
    std::span<const std::array<uint16_t, 3>> triangles;
};

struct _TBACMesh : _TBResourceInfo {
    std::span<_TBACMeshNode> nodes;  // depth first
    HeapArena arena{BHEAP_MATHS};
};

struct _TBACMeshInstanceNode {
    _TBACMeshInstanceNode* next = nullptr;
    _TBACMeshInstanceNode* prev = nullptr;
    _TBACMeshInstanceNode* parent = nullptr;
    _TBACMeshInstanceNode* firstChild = nullptr;
    float translation[4] = {}, orientation[4] = {}, matrix[4][4] = {};  // the actor node's at the last update
    const _TBACMeshNode* meshNode = nullptr;
    _TBActorNodeInstance* actorNode = nullptr;  // NULL: the actor has none of that name, so nothing is struck
};

struct _TBACMeshInstance {
    const _TBACMesh* mesh = nullptr;
    _TBActorInstance* actor = nullptr;
    _TBACMeshInstanceNode* rootNode = nullptr;  // all nodes, in the order of the mesh's
    bool allocated = false;
};

enum EBACMeshContact : int32_t {
    BACMESH_MOVED = 1,  // by the way of the node, or touched from the start
    BACMESH_TURNED = 2
};

// Contacts are in the world.
struct _TBAnimatingCollisionInfo : _TBCollisionInfo {
    int32_t kind = 0;  // EBACMeshContact
    _TBACMeshInstanceNode* instanceNode = nullptr;
    _TBActorNodeInstance* actorNode = nullptr;
    float nodePosition[4] = {};  // the node's translation at the contact
};

_TBACMesh* bLoadAnimatingCollisionMeshByCRC(_TBPackageIndex* package, NameCRC name);
void bDeleteAnimatingCollisionMesh(_TBACMesh* mesh);

// Without a record of the caller's one is allocated. NULL when memory is short. Scales of nodes are no longer
// animated then, since the mesh doesn't follow them.
_TBACMeshInstance* bmInitACMeshInstance(_TBACMeshInstance* instance, const _TBACMesh* mesh,
                                        _TBActorInstance* actor);
void bmFreeACMeshInstance(_TBACMeshInstance* instance);
void bmUpdateACMeshInstance(_TBACMeshInstance* instance);

// Search the ring and all below it, a node's children before its next sibling.
_TBACMeshInstanceNode* bmFindACMeshNode(_TBACMeshInstanceNode* ring, const char* name);
_TBACMeshInstanceNode* bmFindACMeshNodeByCRC(_TBACMeshInstanceNode* ring, NameCRC name);

// The moving mesh against a sphere that stands still: the first contact since the last update, of the kind
// returned, or 0. Hidden nodes of the actor aren't struck.
int bmCollideACMeshInstanceSphere(const _TBACMeshInstance* instance, const _TBCollisionSphere* sphere,
                                  _TBAnimatingCollisionInfo* info);

// Against the mesh as it stands now: every contact, the earliest first. Set count and hits[0].flags as for
// bmCollideRayMesh.
int bmCollideSphereACMeshInstance(const _TBCollisionSphere* sphere, const _TBACMeshInstance* instance,
                                  const float* move, int* count, _TBAnimatingCollisionInfo* hits);
int bmCollideRayACMeshInstance(const _TBCollisionRay* ray, const _TBACMeshInstance* instance, int* count,
                               _TBAnimatingCollisionInfo* hits);

// A triangle that turns about the origin from one orientation to another, the nearer way round. t is the part of
// the turn; a triangle that touches from the start has t 0. The reason tells face (1) or edge (2).
int bmCollideRotTrianglePoint(const _TBCollisionTriangle* triangle, const float* point, const float* from,
                              const float* to, _TBCollisionInfo* info);
int bmCollideRotTriangleSphere(const _TBCollisionTriangle* triangle, const _TBCollisionSphere* sphere,
                               const float* from, const float* to, _TBCollisionInfo* info);
