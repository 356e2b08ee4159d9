/*
 * Loads morph shapes, notes which targets a node instance wants, and blends them into a vertex
 * buffer of its own when it is drawn. bFixupMorph stores the base shape followed by its targets,
 * so target numbers start at 1. baSetMorphTargetList only records the wish and sets morphChanged;
 * the work waits until the drawing code calls bMorphedVertices. Several changes between two draws
 * therefore cost one blend.
 */
#include "bActor/morph.h"

#include <algorithm>
#include <cstring>

#include "bActor/instance.h"
#include "bDisplay/primitive.h"
#include "bDisplay/vertexBuffer.h"
#include "bKernel/arena.h"
#include "bMaths/vector3.h"

// ---- The stored block

static _TBMorphVertex ReadVertex(Reader* in) {
    const _TBMorphVertex vertex = {{in->F32(), in->F32(), in->F32()}, in->U32(), {in->F32(), in->F32(), in->F32()}};
    in->Skip(4);
    return vertex;
}

// The block doesn't say how many targets there are: each names the destinations of the base again.
static uint32_t CountTargets(Reader in, uint32_t vertexCount) {
    // The reader is a copy, so the caller's stays at the base shape. The caller must have made
    // sure that the base fits and isn't empty.
    constexpr size_t kVertexBytes = 32;
    const Reader base = in;
    uint32_t count = 0;
    // The base is compared with itself first and counts as one, hence the minus one in the
    // results. With two targets followed by other data, the mismatch comes at count 3 and gives 2.
    // The limit keeps target numbers within a byte: at most 255.
    for (; count <= UINT8_MAX && in.Fits(vertexCount, kVertexBytes); ++count) {
        Reader first = base;
        for (uint32_t i = 0; i < vertexCount; ++i) {
            if (ReadVertex(&in).destination != ReadVertex(&first).destination) return count - 1;
        }
    }
    return count - 1;
}

_TBMorphHeader* bFixupMorph(const Reader& image, uint32_t offset, const _TBVertexBuffer* vertices, HeapArena* arena,
                            std::span<const uint32_t> places) {
    constexpr size_t kTrack = 32, kShapes = 80, kVertexBytes = 32;
    _TBMorphHeader morph;
    Reader in = image.At(offset);
    in.Skip(4);
    morph.vertexCount = in.U32();
    morph.flags = in.U32();
    in = image.At(offset + kTrack);
    if (morph.flags & BMORPH_TRACK && !bReadAnimTrack(&in, &morph.track, arena)) return nullptr;
    in = image.At(offset + kShapes);
    if (morph.vertexCount == 0 || !in.Fits(morph.vertexCount, kVertexBytes)) return nullptr;
    const bool byIndex = morph.flags & BMORPH_BYINDEX;
    // Destinations that aren't vertex numbers have to be looked up in places, so an empty list
    // can't work.
    if (!byIndex && places.empty()) return nullptr;

    morph.targetCount = CountTargets(in, morph.vertexCount);
    const auto shapes = arena->Make<_TBMorphVertex>(size_t(morph.vertexCount) * (morph.targetCount + 1));
    for (_TBMorphVertex& vertex : shapes) {
        vertex = ReadVertex(&in);
        // The position of the first match becomes the vertex number: with places 10, 12, 10, a
        // destination of 12 turns into 1 and 10 into 0.
        if (!byIndex) vertex.destination = uint32_t(std::ranges::find(places, vertex.destination) - places.begin());
        // Blend writes to these destinations unchecked, so they are tested here. With no buffer
        // there is nothing to test, and bMorphedVertices returns before blending.
        if (vertices && vertex.destination >= uint32_t(vertices->count)) return nullptr;
    }
    morph.shapes = shapes;
    const std::span<_TBMorphHeader> made = arena->Make<_TBMorphHeader>(1);
    if (made.empty()) return nullptr;
    made[0] = morph;
    return made.data();
}

// ---- Setting targets

static _TBMorphList WantedOf(const _TBMorphHeader& morph, uint32_t count, const uint8_t* targets,
                             const float* weights, uint32_t flags) {
    // Drops what has no effect on this node: targets it doesn't have and weights of 0. With 4
    // targets, a request for 1, 9 and 2 at weights 0.5, 1 and 0 leaves target 1 alone. Dropped
    // entries still use up places among the first kMaxMorphTargets.
    _TBMorphList list = {.normals = (flags & BMORPHCALL_NORMALS) != 0};
    for (uint32_t i = 0; i < std::min<uint32_t>(count, kMaxMorphTargets); ++i) {
        if (targets[i] > morph.targetCount || weights[i] == 0) continue;
        list.target[list.count] = targets[i];
        list.weight[list.count++] = weights[i];
    }
    return list;
}

void baSetMorphTargetList(_TBActorInstance* instance, _TBActorNodeInstance* node, uint32_t count,
                          const uint8_t* targets, float* weights, uint32_t flags) {
    // Target 0 is the base shape, which is always in full. This writes to the caller's array.
    for (uint32_t i = 0; i < count; ++i) {
        if (targets[i] == 0) weights[i] = 0;
    }
    const auto set = [&](_TBActorNodeInstance* n) {
        if (!n->node->morph) return;
        const _TBMorphList list = WantedOf(*n->node->morph, count, targets, weights, flags);
        // An unchanged list costs nothing, but a node without its own buffer is marked even if the
        // list is the same.
        if (n->morphed && n->morphList == list) return;
        n->morphList = list;
        n->morphChanged = true;
        instance->flags &= uint16_t(~BINSTANCE_SKINNED);
    };
    // A soft skin is morphed through its root node, whatever node was passed. Otherwise NULL means
    // all root nodes, and BMORPHCALL_CHILDREN takes in the nodes below.
    if (instance->actor->flags & BACTOR_SOFTSKIN)
        set(instance->rootNodeInstance);
    else if (node)
        bForEachNode(node, flags & BMORPHCALL_CHILDREN, set);
    else
        bForEachSibling(instance->rootNodeInstance,
                        [&](auto* root) { bForEachNode(root, flags & BMORPHCALL_CHILDREN, set); });
}

void baSetMorphTarget(_TBActorInstance* instance, _TBActorNodeInstance* node, uint32_t target0, float weight0,
                      uint32_t target1, float weight1, uint32_t target2, float weight2, uint32_t flags) {
    // Limits instead of cutting off, as 257 would otherwise turn into target 1. An unused place
    // can be given target 0 or weight 0.
    const auto byte = [](uint32_t target) { return uint8_t(std::min<uint32_t>(target, UINT8_MAX)); };
    const uint8_t targets[] = {byte(target0), byte(target1), byte(target2)};
    float weights[] = {weight0, weight1, weight2};
    baSetMorphTargetList(instance, node, std::size(targets), targets, weights, flags);
}

// ---- Blending

template <class Vertex>
static void Blend(const _TBMorphHeader& morph, const _TBMorphList& list, Vertex* vertices) {
    // Starts from the base shape each time, so repeated calls don't add up. Targets hold
    // differences: a base of 1 and a target of 4 at weight 0.5 give 3.
    for (uint32_t i = 0; i < morph.vertexCount; ++i) {
        const _TBMorphVertex& base = morph.shapes[i];
        _TBVector3 position(base.position), normal(base.normal);
        for (uint32_t j = 0; j < list.count; ++j) {
            // Shapes lie one after another: with 100 vertices, vertex 5 of target 2 is entry 205.
            const _TBMorphVertex& target = morph.shapes[size_t(list.target[j]) * morph.vertexCount + i];
            position = position + _TBVector3(target.position) * list.weight[j];
            normal = normal + _TBVector3(target.normal) * list.weight[j];
        }
        Vertex& vertex = vertices[base.destination];
        position.Store(&vertex.x);
        // The weighted sum has lost its length of 1. When normals aren't asked for, those already
        // in the buffer stay.
        if (list.normals) bUnit(normal).Store(&vertex.nx);
    }
}

_TBVertexBuffer* bMorphedVertices(_TBActorNodeInstance* node, _TBVertexBuffer* shared) {
    if (!shared) return nullptr;
    // The usual case: the last blend still holds, or the node was never morphed and uses the
    // shared vertices.
    if (!node->morphChanged) return node->morphed ? node->morphed : shared;
    if (!node->morphed) {
        // On failure the unmorphed mesh is drawn, and morphChanged stays set, so the next draw
        // tries again.
        if (!bdVertexBufferCreate(&node->morphed, shared->count, shared->type, shared->flags)) return shared;
        // Blend writes positions and perhaps normals of the listed vertices only; all else must
        // come from this copy.
        std::memcpy(node->morphed->data, shared->data, size_t(shared->count) * shared->vertexSize);
    }
    void* const vertices = bdVertexBufferLock(node->morphed);
    // The type decides the vertex layout and with it the step from one vertex to the next.
    if (shared->type == BVERTTYPE_SINGLE)
        Blend(*node->node->morph, node->morphList, static_cast<_TBPrimVertex*>(vertices));
    else
        Blend(*node->node->morph, node->morphList, static_cast<_TBBlendedPrimVertex*>(vertices));
    bdVertexBufferUnlock(node->morphed);
    node->morphChanged = false;
    return node->morphed;
}
