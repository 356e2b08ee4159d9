// Shadow volumes: the silhouettes of an instance's meshes, drawn out away from a light. This console can build
// them, but has no stencil to draw them with.
#pragma once

#include <cstdint>

#include "bDisplay/vertexBuffer.h"

struct _TBActorInstance;

enum EBShadowVolumeFlag : uint32_t { BSHADOWVOLUME_DIRECTIONAL = 1 };  // the light is the direction towards it

struct _TBShadowVolume {
    float light[4] = {};  // a position, or a direction when its w is 0
    float extrusion = 0;
    uint32_t flags = 0;
    _TBActorInstance* instance = nullptr;
    _TBVertexBuffer* vertices = nullptr;  // in the world: an edge's start, its end drawn out, and back
    int32_t vertexCount = 0;
    int32_t owned = 0;  // the record was allocated here
};

// Without a volume of the caller's one is allocated. NULL when memory is short.
_TBShadowVolume* baCreateShadowVolume(_TBActorInstance* instance, _TBShadowVolume* volume, const float* light,
                                      float extrusion, uint32_t flags);
void baDeleteShadowVolume(_TBShadowVolume* volume);
void baRenderShadowVolume(_TBShadowVolume* volume);
void baFillStencilShadows(int r, int g, int b, int a);
