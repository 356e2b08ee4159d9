// Meshes: batches that share textures, each a run of primitives over one vertex buffer, drawn in three passes.
// Passes are bits: 1 and 2 opaque, 4 translucent.
#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "bDisplay/primitive.h"
#include "bDisplay/vertexBuffer.h"
#include "bKernel/reader.h"

struct _TBActor;
struct _TBActorInstance;
struct _TBActorNode;
struct _TBActorNodeInstance;
struct _TBTexture;
struct _TSoftSkinRenderModeState;

enum EBMeshFlag : uint32_t {
    BMESH_COMPLEX = 1,        // some primitive repeats a texture, so each sets the wrap
    BMESH_SINGLETEXTURE = 2,  // no batch has a second texture
    BMESH_UNTEXTURED = 4,
    BMESH_DISPLAYLIST = 0x10,  // stored as display lists, which are not drawn here
};

enum EBMeshPrimFlag : uint8_t {
    BMESHPRIM_REPEATS = 1,
    BMESHPRIM_REPEATT = 2,
    BMESHPRIM_MARKED = 4,  // of soft skins: some render modes leave it out
};

// The render state that the flags of a primitive ask for.
constexpr uint32_t bWrapBits(uint8_t flags) {
    return (flags & BMESHPRIM_REPEATS ? 1 : 4) | (flags & BMESHPRIM_REPEATT ? 2 : 8);
}

struct _TBMeshPrim {
    EBPrimKind kind = {};
    uint8_t flags = 0;
    uint16_t vertexCount = 0;
};

struct _TBMeshBatch {
    int32_t primCount = 0;
    _TBTexture* texture[2] = {};  // of stages 0 and 1
};

using _TBSoftSkinPrim = _TBMeshPrim;
using _TBSoftSkinBatch = _TBMeshBatch;

struct _TBMeshPass {
    int32_t batchCount = 0;
    int32_t firstBatch = 0, firstPrim = 0, firstVertex = 0;
};
constexpr int kMeshPasses = 3;

// For shadow volumes.
struct _TBVolumeFace {
    float normal[3] = {};
    uint16_t vertex = 0;  // one of its corners
};
struct _TBVolumeEdge {
    uint16_t vertex[2] = {}, face[2] = {};
};

struct _TBMesh {
    _TBVertexBuffer* vertices = nullptr;  // NULL: nothing is drawn
    std::span<_TBMeshBatch> batches;
    std::span<const _TBMeshPrim> prims;
    _TBMeshPass pass[kMeshPasses];
    uint32_t flags = 0;
    std::span<const std::array<float, 3>> volumePositions;
    std::span<const _TBVolumeFace> volumeFaces;
    std::span<const _TBVolumeEdge> volumeEdges;
};

// `start` is the first vertex of the first primitive; blendPass is 1 in pass 4.
using _TBMeshDrawer = void (*)(_TBActorInstance* instance, uint32_t batchCount, const _TBMeshBatch* batches,
                               const _TBMeshPrim* prims, int start, int blendPass, _TBVertexBuffer* vertices);
using _TBSoftSkinDrawer = void (*)(_TBActorInstance* instance, const _TSoftSkinRenderModeState* state,
                                   uint32_t batchCount, const _TBSoftSkinBatch* batches,
                                   const _TBSoftSkinPrim* prims, int start, int blendPass,
                                   _TBVertexBuffer* vertices);

// Through these all actors draw; render modes swap them around a draw.
extern _TBVertexBufferDraw bDrawPrimitiveActor;         // soft skins
extern _TBVertexBufferDraw bDrawPrimitiveActorIndexed;  // meshes
extern _TBMeshDrawer bMeshDrawUserCallback;             // NULL: the built-in ones
extern _TBSoftSkinDrawer bSoftSkinDrawUserCallback;
extern uint64_t bNoofMeshActorsDrawn;
extern int bGlobalActorAlphaScale;  // 256: opaque

int bInitActorPlatformSpecific();
void bShutdownActorPlatformSpecific();

// Reads the mesh record at an offset of the actor's image. 0 when it doesn't hold together.
int bFixupMesh(const Reader& image, uint32_t offset, _TBActorNode* node, _TBActor* actor);
void bDeleteMesh(_TBActorNode* node);

// Draws the ring of nodes and all below it. Hidden nodes hide their own mesh only.
void bSetupActorNodeList(_TBActorNodeInstance* first, _TBActorInstance* instance, int passes);
// The vertices are the mesh's or, once morphed, the instance's; NULL draws nothing.
void bDrawMesh(const _TBMesh* mesh, _TBVertexBuffer* vertices, _TBActorInstance* instance, int passes);

// In the translucent pass a texture may bring its own blend mode.
void bBindFirstTexture(_TBTexture* texture, int blendPass);

// Blending, depth write and blend mode of a pass, 0 to 2.
void bBeginPass(int pass);
void bEndPass(int pass);

// Calls draw(pass, blendPass) for each pass that is asked for and has batches.
template <typename Draw>
void bDrawPasses(const _TBMeshPass (&pass)[kMeshPasses], int passes, const Draw& draw) {
    for (int i = 0; i < kMeshPasses; ++i) {
        if (!(passes & 1 << i) || pass[i].batchCount == 0) continue;
        bBeginPass(i);
        draw(pass[i], i == kMeshPasses - 1);
        bEndPass(i);
    }
}

void baSetActorRenderCallbacks(_TBMeshDrawer meshDrawer, _TBSoftSkinDrawer skinDrawer);

// Of all animated textures of an actor.
void baSetActorTextureFrames(_TBActor* actor, int frame);
void baSetActorTextureFramesByTime(_TBActor* actor, int milliseconds);
