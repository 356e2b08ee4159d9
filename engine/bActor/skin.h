// Soft skins: one surface over all bones of an actor.
// Skinned vertices belong to the instance; the actor's own never change.
#pragma once

#include <cstdint>
#include <span>

#include "bActor/mesh.h"

struct _TBMorphHeader;

enum EBSoftSkinFlag : uint32_t {
    BSKIN_DISPLAYLIST = 0x02,
    BSKIN_SECONDCOLOUR = 0x04,
    BSKIN_ENVIRONMENT = 0x08,
    BSKIN_INDEXED = 0x10,
};

enum EBSoftSkinPrimFlag : uint8_t {
    BSKINPRIM_REPEATS = 1,
    BSKINPRIM_REPEATT = 2,
    BSKINPRIM_MARKED = 4,  // not drawn by modes that skip marked primitives
};

constexpr int kSkinMatrices = 10;  // that a primitive can use

struct _TBSoftSkinPrim {
    EBPrimKind kind = {};
    uint8_t flags = 0;
    uint16_t vertexCount = 0;
    uint8_t matrixCount = 0;
    uint8_t palette[kSkinMatrices] = {};  // the palette entry of each matrix slot
};

struct _TBSoftSkinBatch {
    int32_t primCount = 0;
    _TBTexture* texture[2] = {};
};

struct _TBSoftSkin {
    _TBVertexBuffer* vertices = nullptr;  // _TBBlendedPrimVertex
    std::span<_TBSoftSkinBatch> batches;
    std::span<const _TBSoftSkinPrim> prims;
    _TBMeshPass pass[kMeshPasses];
    uint8_t bones = 0;  // influences of a vertex, 1 to 3
    uint32_t flags = 0;
    _TBMorphHeader* morph = nullptr;
};

// What a render mode wants of a skin.
struct _TSoftSkinRenderModeState {
    int texture1 = 0, texture2 = 0;
    int skipMarked = 0;
    int normals = 0;
    int scaled = 0;  // moves positions along normals by the shader scale
};

extern int bForceCPUSkinning;
extern uint64_t bNoofSkinnedActorsDrawn;

// Reads the skin in the head of the actor's image. 0 when it doesn't hold together.
int bFixupSoftSkin(_TBActor* actor, const Reader& image);
void bDeleteSoftSkin(_TBActor* actor);  // may be called again
void bDrawSoftSkin(_TBActorInstance* instance, int passes);
