// Morph targets: other shapes for some vertices of a mesh or a skin, blended for each instance.
#pragma once

#include <cstdint>
#include <span>

#include "bActor/track.h"
#include "bKernel/reader.h"

struct _TBActor;

enum EBMorphFlag : uint32_t {
    BMORPH_BYINDEX = 1,  // destinations are vertex numbers, otherwise offsets into stored display lists
    BMORPH_TRACK = 2,
};

enum EBMorphCallFlag : uint32_t { BMORPHCALL_CHILDREN = 1, BMORPHCALL_NORMALS = 2 };

struct _TBMorphVertex {
    float position[3] = {};
    uint32_t destination = 0;
    float normal[3] = {};
};

struct _TBMorphHeader {
    uint32_t vertexCount = 0;  // of each shape
    uint32_t targetCount = 0;
    uint32_t flags = 0;
    _TBAnimTrackTarget3 track;
    std::span<const _TBMorphVertex> shapes;  // the base, then what each target adds to it
};

// What an instance's node is to be blended from.
struct _TBMorphList {
    uint32_t count = 0;
    uint32_t flags = 0;
    uint8_t target[kMaxMorphTargets] = {};
    float weight[kMaxMorphTargets] = {};
};

// Reads the morph block at an offset of the actor's image. NULL when it doesn't hold together.
_TBMorphHeader* bFixupMorph(const Reader& image, uint32_t offset, _TBActor* actor);

// Target 0 carries no weight: the call clears it in the caller's list.
void baSetMorphTargetList(_TBActorInstance* instance, _TBActorNodeInstance* node, uint32_t count,
                          const uint8_t* targets, float* weights, uint32_t flags);
void baSetMorphTarget(_TBActorInstance* instance, _TBActorNodeInstance* node, uint32_t target0, float weight0,
                      uint32_t target1, float weight1, uint32_t target2, float weight2, uint32_t flags);
