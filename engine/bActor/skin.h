// Soft skins: one surface over all bones of an actor.
// Each instance has skinned vertices of its own, in the actor's space, so render modes draw them like any mesh.
#pragma once

#include <cstdint>
#include <span>

#include "bActor/mesh.h"

enum EBSoftSkinFlag : uint32_t {
    BSKIN_ENVIRONMENT = 0x08,  // the game may add an environment map
    BSKIN_INDEXED = 0x10,      // stored as display lists that index arrays, which are not drawn here
};

struct _TBSoftSkin {
    _TBVertexBuffer* vertices = nullptr;  // _TBBlendedPrimVertex; each names its matrices by palette entry
    std::span<_TBSoftSkinBatch> batches;
    std::span<const _TBSoftSkinPrim> prims;
    _TBMeshPass pass[kMeshPasses];
    uint8_t bones = 0;  // influences of a vertex, 1 to 3
    uint32_t flags = 0;
};

// What a render mode wants of a skin.
struct _TSoftSkinRenderModeState {
    bool texture1 = false, texture2 = false;
    bool skipMarked = false;  // leaves out primitives with BMESHPRIM_MARKED
};

extern uint64_t bNoofSkinnedActorsDrawn;

// Reads the skin in the head of the actor's image. 0 when it doesn't hold together.
int bFixupSoftSkin(_TBActor* actor, const Reader& image);
void bDeleteSoftSkin(_TBActor* actor);  // may be called again
void bDrawSoftSkin(_TBActorInstance* instance, int passes);
