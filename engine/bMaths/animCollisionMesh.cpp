/*
 * Loads a tree of triangle nodes, binds them by name to an animated actor's nodes, and tests the
 * triangles against rays and spheres. The loader copies geometry into the mesh's arena; each
 * instance adds its own array of nodes in the mesh's order and points back into the mesh, which
 * must outlive it. The ray and moving-sphere queries use the actor's matrices as they are now. The
 * test against a standing sphere instead covers the motion from the poses stored by
 * bmUpdateACMeshInstance to the present ones.
 */
#include "bMaths/animCollisionMesh.h"

#include <algorithm>
#include <memory>

#include "bActor/instance.h"
#include "bKernel/log.h"
#include "bKernel/nodeTree.h"
#include "bMaths/contacts.h"
#include "bMaths/quaternion.h"
#include "bMaths/vector3.h"

// ---- Loading

// The image doesn't say how many vertices there are: the triangles name them.
static bool ReadTriangles(const Reader& image, uint32_t offset, _TBACMeshNode* node, HeapArena* arena) {
    constexpr size_t kName = 16, kVertices = 52, kTriangleBytes = 6, kVertexBytes = 12;
    node->name = image.At(offset + kName).CRC();
    Reader in = image.At(offset + kVertices);
    const uint32_t vertexOffset = in.U32(), triangleCount = in.U32(), triangleOffset = in.U32();
    if (in.Failed()) return false;
    // A node without triangles is still valid: its spans stay empty, and it remains a link between
    // its parent and its children.
    if (triangleCount == 0) return true;
    in = image.At(triangleOffset);
    // The count is held against the image before the arena is asked, so a damaged count can't lead
    // to a huge allocation.
    if (!in.Fits(triangleCount, kTriangleBytes)) return false;
    const auto triangles = arena->Make<std::array<uint16_t, 3>>(triangleCount);
    size_t vertexCount = 0;
    for (std::array<uint16_t, 3>& triangle : triangles) {
        triangle = {in.U16(), in.U16(), in.U16()};
        // Triangles (0, 1, 2) and (2, 1, 5) give 6 vertices, so 72 bytes must fit. ForEachTriangle
        // relies on this maximum when it indexes the vertices without a check.
        vertexCount = std::max(vertexCount, size_t(std::ranges::max(triangle)) + 1);
    }
    in = image.At(vertexOffset);
    if (!in.Fits(vertexCount, kVertexBytes)) return false;
    const auto vertices = arena->Make<std::array<float, 3>>(vertexCount);
    for (std::array<float, 3>& vertex : vertices) vertex = {in.F32(), in.F32(), in.F32()};
    node->triangles = triangles;
    node->vertices = vertices;
    return true;
}

static bool ReadMesh(Reader image, _TBACMesh* mesh) {
    constexpr size_t kRoot = 32;
    image.Skip(kRoot);
    const std::vector<_TBNodePlace> places = bReadNodeTree(image, image.U32(), 0);
    if (places.empty()) return false;
    mesh->nodes = mesh->arena.Make<_TBACMeshNode>(places.size());
    // The links and the loop below index into the nodes, so a failed allocation has to be caught
    // before them.
    if (mesh->arena.Failed()) return false;
    bLinkNodes(mesh->nodes, places);
    for (size_t i = 0; i < places.size(); ++i) {
        if (!ReadTriangles(image, places[i].offset, &mesh->nodes[i], &mesh->arena)) return false;
    }
    // ReadTriangles doesn't report an allocation that failed; asking the arena once after the loop
    // covers all nodes.
    return !mesh->arena.Failed();
}

// Returns NULL when the file can't be loaded, is damaged or doesn't fit into memory. The file is
// freed on success too, since the mesh holds copies and no pointers into the image.
_TBACMesh* bLoadAnimatingCollisionMeshByCRC(_TBPackageIndex* package, NameCRC name) {
    int length = 0;
    const uint8_t* const file = bkLoadFileByCRC(package, name, nullptr, &length);
    if (!file) return nullptr;
    auto* mesh = bkHeapNew<_TBACMesh>(BHEAP_MATHS);
    if (mesh && !ReadMesh(Reader(file, length), mesh)) {
        // The arena belongs to the mesh, so it is asked for the cause before the mesh is deleted.
        bkPrintf("bLoadAnimatingCollisionMeshByCRC: *** Collision mesh 0x%08x %s ***\n", uint32_t(name),
                 mesh->arena.Failed() ? "does not fit into memory" : "is damaged");
        bDeleteAnimatingCollisionMesh(mesh);
        mesh = nullptr;
    }
    bkFreeFile(bkGetPackageID(package), file);
    return mesh;
}

void bDeleteAnimatingCollisionMesh(_TBACMesh* mesh) { bkHeapDelete(mesh, "handle"); }

// ---- Instances

static std::span<_TBACMeshInstanceNode> NodesOf(const _TBACMeshInstance* instance) {
    return {instance->rootNode, instance->mesh->nodes.size()};
}

// A node is looked for below the node that its parent follows.
static void Bind(_TBACMeshInstance* instance, _TBACMeshInstanceNode* node) {
    _TBActorNodeInstance* ring = instance->actor->rootNodeInstance;
    // Parents without an actor node are skipped. If the actor lacks the middle one of three nested
    // nodes, the innermost is looked for below the outermost; with no bound parent at all, the
    // search covers the whole actor.
    for (const _TBACMeshInstanceNode* outer = node->parent; outer; outer = outer->parent) {
        if (!outer->actorNode) continue;
        ring = outer->actorNode->firstChild;
        break;
    }
    node->actorNode = baFindNodeByCRC(ring, node->meshNode->name);
    // The flag is cleared in the actor's own node, and bmFreeACMeshInstance doesn't set it again.
    // An unbound node is passed over by updates and queries, but its children can still be bound.
    if (node->actorNode)
        node->actorNode->flags &= uint16_t(~BNODE_SCALES);
    else
        bkPrintf(
            "bInitInstanceNodes: Could not find instance node by CRC(0x%08x) - animating collision is "
            "incompatible with supplied actor\n",
            uint32_t(node->meshNode->name));
}

_TBACMeshInstance* bmInitACMeshInstance(_TBACMeshInstance* instance, const _TBACMesh* mesh,
                                        _TBActorInstance* actor) {
    const std::span<_TBACMeshNode> nodes = mesh->nodes;
    const size_t size = nodes.size() * sizeof(_TBACMeshInstanceNode);
    // The nodes are allocated before the record is written, so a caller's record stays untouched
    // on failure. The heap takes a 32-bit size; a larger one is refused here instead of being cut
    // short.
    void* const memory = size > UINT32_MAX ? nullptr : bkHeapAlloc(uint32_t(size), BHEAP_MATHS);
    if (!memory) return nullptr;
    // Kept in the record to tell bmFreeACMeshInstance whether the record is its to free or the
    // caller's.
    const bool allocate = !instance;
    if (allocate) instance = bkHeapNew<_TBACMeshInstance>(BHEAP_MATHS);
    if (!instance) {
        bkHeapFree(memory, "instance->rootNode");
        return nullptr;
    }
    *instance = {mesh, actor, static_cast<_TBACMeshInstanceNode*>(memory), allocate};
    std::uninitialized_value_construct_n(instance->rootNode, nodes.size());
    // Both arrays share one order, so a mesh node's index finds its counterpart: a parent at index
    // 3 becomes rootNode + 3.
    const auto instanceOf = [&](const _TBACMeshNode* node) {
        return node ? instance->rootNode + (node - nodes.data()) : nullptr;
    };
    for (const _TBACMeshNode& node : nodes) {
        _TBACMeshInstanceNode* const n = instanceOf(&node);
        n->meshNode = &node;
        n->next = instanceOf(node.next);
        n->prev = instanceOf(node.prev);
        n->parent = instanceOf(node.parent);
        n->firstChild = instanceOf(node.firstChild);
        // Bind reads the actorNode of the parents, which the depth-first order has bound by now.
        // It also needs the parent link set just above.
        Bind(instance, n);
    }
    // Without this first update, a sphere test would start from matrices that are all zero.
    bmUpdateACMeshInstance(instance);
    return instance;
}

void bmFreeACMeshInstance(_TBACMeshInstance* instance) {
    bkHeapFree(instance->rootNode, "instance->rootNode");
    instance->rootNode = nullptr;
    if (instance->allocated) bkHeapFree(instance, "instance");
}

// The stored matrix is relative to the actor; Motion applies the actor's world matrix later.
// Called after the nodes have moved, this would make start and end equal and the motion would be
// lost.
void bmUpdateACMeshInstance(_TBACMeshInstance* instance) {
    for (_TBACMeshInstanceNode& node : NodesOf(instance)) {
        const _TBActorNodeInstance* const actorNode = node.actorNode;
        if (!actorNode) continue;
        bRow(node.translation) = bRow(actorNode->translation);
        bRow(node.orientation) = bRow(actorNode->orientation);
        std::copy_n(&actorNode->world[0][0], 16, &node.matrix[0][0]);
    }
}

// The ring may be entered at any sibling, as the walk ends on returning to it. A node without an
// actor node is never the result, but the nodes below it are still searched.
_TBACMeshInstanceNode* bmFindACMeshNodeByCRC(_TBACMeshInstanceNode* ring, NameCRC name) {
    _TBACMeshInstanceNode* node = ring;
    if (!node) return nullptr;
    do {
        if (node->actorNode && node->meshNode->name == name) return node;
        if (_TBACMeshInstanceNode* const below = bmFindACMeshNodeByCRC(node->firstChild, name)) return below;
        node = node->next;
    } while (node != ring);
    return nullptr;
}

_TBACMeshInstanceNode* bmFindACMeshNode(_TBACMeshInstanceNode* ring, const char* name) {
    return bmFindACMeshNodeByCRC(ring, bkStringCRC(name));
}

// ---- Queries

static bool IsStruck(const _TBACMeshInstanceNode& node) {
    // The flag is read at each query, so hiding a node needs no update. It counts for this node
    // alone: its children are judged by their own flags.
    return node.actorNode && !(node.actorNode->flags & BNODE_HIDDEN);
}

template <typename Visit>
static void ForEachTriangle(const _TBACMeshInstanceNode& node, const float (*toWorld)[4], const Visit& visit) {
    for (const std::array<uint16_t, 3>& numbers : node.meshNode->triangles) {
        _TBCollisionTriangle triangle;
        for (int i = 0; i < 3; ++i) {
            const std::array<float, 3>& v = node.meshNode->vertices[numbers[i]];
            // The 1 lets the translation of the matrix take effect.
            const float vertex[4] = {v[0], v[1], v[2], 1};
            bmMatMultiplyVector2(triangle.vertex[i], toWorld, vertex);
        }
        visit(triangle);
    }
}

template <typename Collide>
static int CollideAll(const _TBACMeshInstance* instance, int* count, _TBAnimatingCollisionInfo* hits,
                      const Collide& collide) {
    // On entry count is the room in hits, on return the number of contacts kept.
    bContacts contacts(hits, *count);
    for (_TBACMeshInstanceNode& node : NodesOf(instance)) {
        if (!IsStruck(node)) continue;
        float toWorld[4][4];
        bmMatMultiply(toWorld, instance->actor->world, node.actorNode->world);
        ForEachTriangle(node, toWorld, [&](const _TBCollisionTriangle& triangle) {
            _TBAnimatingCollisionInfo contact;
            // The time is asked for even if the caller doesn't want it, since contacts are sorted
            // by it.
            contact.flags = contacts.Wanted() | BCOLLISION_T;
            if (!collide(&triangle, &contact)) return;
            contact.kind = BACMESH_MOVED;
            contact.instanceNode = &node;
            contact.actorNode = node.actorNode;
            bRow(contact.nodePosition) = bRow(node.translation);
            contacts.Insert(contact);
        });
    }
    *count = contacts.Count();
    return *count > 0;
}

int bmCollideRayACMeshInstance(const _TBCollisionRay* ray, const _TBACMeshInstance* instance, int* count,
                               _TBAnimatingCollisionInfo* hits) {
    return CollideAll(instance, count, hits,
                      [&](auto* triangle, auto* contact) { return bmCollideRayTriangle(ray, triangle, contact); });
}

int bmCollideSphereACMeshInstance(const _TBCollisionSphere* sphere, const _TBACMeshInstance* instance,
                                  const float* move, int* count, _TBAnimatingCollisionInfo* hits) {
    return CollideAll(instance, count, hits, [&](auto* triangle, auto* contact) {
        return bmCollideSphereTriangle(sphere, triangle, move, contact);
    });
}

// What a node went through since its instance was updated: moved, and turned about its place.
struct Motion {
    float start[4][4];
    float way[4] = {};
    float turn[4];

    Motion(const _TBACMeshInstance* instance, const _TBACMeshInstanceNode& node) {
        // Both ends use the actor's present world matrix, so the motion of the actor as a whole
        // isn't part of this, just that of the node within it.
        const float(*world)[4] = instance->actor->world;
        float end[4][4], between[4][4];
        bmMatMultiply(start, world, node.matrix);
        bmMatMultiply(end, world, node.actorNode->world);
        (_TBVector3(end[3]) - _TBVector3(start[3])).Store(way);
        // Undoing the start pose and then applying the end pose leaves the turn between them. A
        // start matrix without an inverse counts as no turn, and the way is still tested.
        if (bmMatInverse(between, start)) {
            bmMatMultiply(between, end, between);
            bmMatrixToQuat(turn, between);
        } else {
            bRow(turn) = bRow(bIdentityQuaternion);
        }
    }
};

static int CollideTurning(_TBCollisionTriangle triangle, _TBCollisionSphere sphere, const Motion& motion,
                          _TBCollisionInfo* contact) {
    // The rotation test turns about the origin, so copies of the triangle and sphere are shifted
    // to put the node's place there. The contact point is shifted back afterwards; a normal needs
    // no shift.
    const _TBVector3 centre(motion.start[3]);
    for (float* point : {triangle.vertex[0], triangle.vertex[1], triangle.vertex[2], sphere.centre})
        (_TBVector3(point) - centre).Store(point);
    if (!bmCollideRotTriangleSphere(&triangle, &sphere, bIdentityQuaternion, motion.turn, contact)) return 0;
    (_TBVector3(contact->point) + centre).Store(contact->point);
    return 1;
}

int bmCollideACMeshInstanceSphere(const _TBACMeshInstance* instance, const _TBCollisionSphere* sphere,
                                  _TBAnimatingCollisionInfo* info) {
    int kind = 0;
    const uint32_t wanted = info->flags;
    for (_TBACMeshInstanceNode& node : NodesOf(instance)) {
        if (!IsStruck(node)) continue;
        const Motion motion(instance, node);
        const auto keep = [&](const _TBCollisionInfo& contact, int contactKind) {
            // The earliest contact over all nodes and triangles wins, and the first found wins a
            // tie. Until kind is set, info->t is still the caller's value and can't be compared.
            if (kind != 0 && contact.t >= info->t) return;
            static_cast<_TBCollisionInfo&>(*info) = contact;
            info->kind = kind = contactKind;
            info->instanceNode = &node;
            info->actorNode = node.actorNode;
            bRow(info->nodePosition) = bRow(node.translation);
            // A node going from x 0 to x 10 with a contact at t 0.25 is reported at 2.5. For a
            // turn the stored translation stays.
            if (kind == BACMESH_MOVED)
                bmVectorLerp(info->nodePosition, node.translation, node.actorNode->translation, contact.t);
        };
        ForEachTriangle(node, motion.start, [&](const _TBCollisionTriangle& triangle) {
            _TBCollisionInfo contact;
            contact.flags = wanted | BCOLLISION_T;
            // This test lets the sphere move backwards past a standing triangle, so its point lies
            // on the start pose. Adding the way covered by then puts it in place: x 1 with a way
            // of 4 and t 0.5 becomes 3.
            if (bmCollideTriangleSphere(&triangle, sphere, motion.way, &contact)) {
                (_TBVector3(contact.point) + _TBVector3(motion.way) * contact.t).Store(contact.point);
                keep(contact, BACMESH_MOVED);
            }
            // The turn is tested apart from the way, also from the start pose. At t 0 nothing has
            // turned yet, so the contact counts as moved.
            if (CollideTurning(triangle, *sphere, motion, &contact))
                keep(contact, contact.t > 0 ? BACMESH_TURNED : BACMESH_MOVED);
        });
    }
    // Copying a contact into info also copied its flags, with the time added, so the caller's are
    // put back.
    info->flags = wanted;
    return kind;
}
