// Morph targets: other shapes for some vertices of a mesh or a skin, blended for each instance.
// A list stays set until the next one. A soft skin has one list, whatever node it is set on.
#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "bActor/track.h"
#include "bKernel/reader.h"

struct _TBVertexBuffer;

enum EBMorphFlag : uint32_t {
    BMORPH_BYINDEX = 1,  // destinations are vertex numbers, otherwise offsets into stored display lists
    BMORPH_TRACK = 2,
};

enum EBMorphCallFlag : uint32_t { BMORPHCALL_CHILDREN = 1, BMORPHCALL_NORMALS = 2 };

struct _TBMorphVertex {
    float position[3] = {};
    uint32_t destination = 0;  // the vertex
    float normal[3] = {};
};

struct _TBMorphHeader {
    uint32_t vertexCount = 0;  // of each shape
    uint32_t targetCount = 0;
    uint32_t flags = 0;
    _TBAnimTrackTarget3 track;
    std::span<const _TBMorphVertex> shapes;  // the base, then what each target adds to it
};

struct _TBMorphList {
    uint32_t count = 0;
    bool normals = false;
    std::array<uint8_t, kMaxMorphTargets> target = {};
    std::array<float, kMaxMorphTargets> weight = {};
    bool operator==(const _TBMorphList&) const = default;
};

// Reads the morph block at an offset of the actor's image; NULL when it doesn't hold together. `vertices` are those
// that it changes. For vertices that were stored in display lists, `places` tells where each one lay.
_TBMorphHeader* bFixupMorph(const Reader& image, uint32_t offset, const _TBVertexBuffer* vertices, HeapArena* arena,
                            std::span<const uint32_t> places = {});

// At most kMaxMorphTargets targets; those that a node lacks are left out. Target 0 carries no weight: the call
// clears it in the caller's list. Without a node: every root node.
void baSetMorphTargetList(_TBActorInstance* instance, _TBActorNodeInstance* node, uint32_t count,
                          const uint8_t* targets, float* weights, uint32_t flags);
void baSetMorphTarget(_TBActorInstance* instance, _TBActorNodeInstance* node, uint32_t target0, float weight0,
                      uint32_t target1, float weight1, uint32_t target2, float weight2, uint32_t flags);

// The vertices to draw: the shared ones or, once the node is morphed, its own.
_TBVertexBuffer* bMorphedVertices(_TBActorNodeInstance* node, _TBVertexBuffer* shared);
