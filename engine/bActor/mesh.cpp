/*
 * Draws the meshes of an actor's node tree, and sets or clears the textures that its batches use.
 * bSetupActorNodeList walks the nodes and sets the object matrix. bDrawMesh then goes through
 * render modes and passes, and a drawer binds textures and sends the primitives through
 * bDrawPrimitiveActorIndexed, a pointer that can be swapped. bBeginPass leaves the blend mode it
 * found in passBlendMode for bBindFirstTexture, so translucent batches must be drawn between it
 * and bEndPass.
 */
#include "bActor/mesh.h"

#include "bActor/instance.h"
#include "bActor/set.h"
#include "bDisplay/renderState.h"
#include "bDisplay/texture.h"
#include "bDisplay/view.h"
#include "bMaths/matrix.h"

_TBVertexBufferDraw bDrawPrimitiveActor = bdDrawPrimitiveVB;
_TBVertexBufferDraw bDrawPrimitiveActorIndexed = bDrawPrimitiveVBIndexed;
_TBMeshDrawer bMeshDrawUserCallback;
_TBSoftSkinDrawer bSoftSkinDrawUserCallback;
uint64_t bNoofMeshActorsDrawn;
int bGlobalActorAlphaScale = 256;

// Undoes any swap of the two draw pointers. The user callbacks stay as they are.
int bInitActorPlatformSpecific() {
    bDrawPrimitiveActor = bdDrawPrimitiveVB;
    bDrawPrimitiveActorIndexed = bDrawPrimitiveVBIndexed;
    return 1;
}

void baSetActorRenderCallbacks(_TBMeshDrawer meshDrawer, _TBSoftSkinDrawer skinDrawer) {
    bMeshDrawUserCallback = meshDrawer;
    bSoftSkinDrawUserCallback = skinDrawer;
}

// ---- Batches

static uint32_t passBlendMode;  // of batches whose texture brings none

void bBindFirstTexture(_TBTexture* texture, int blendPass) {
    bdSetTexture(0, texture);
    if (!blendPass) return;
    const bool bringsMode = texture && texture->blendMode != BBLEND_NONE;
    // The mode is set for plain textures too, because the batch before may have brought its own
    // and would otherwise pass it on.
    bdSetRenderState(BRENDERSTATE_BLENDMODE, bringsMode ? texture->blendMode : passBlendMode);
}

template <int textures, bool complex>
static void DrawMeshBatches(_TBActorInstance*, uint32_t batchCount, const _TBMeshBatch* batches,
                            const _TBMeshPrim* prims, int start, int blendPass, _TBVertexBuffer* vertices) {
    if (textures == 0) bdSetTexture(0, nullptr);
    if (textures < 2) bdSetTexture(1, nullptr);
    // Without repeating primitives one clamp serves the whole call; otherwise the wrap is set
    // before each primitive.
    if (textures > 0 && !complex) bdSetRenderState(BRENDERSTATE_WRAP, BWRAP_CLAMP);

    // Batches and primitives store counts, not positions, so prims and start run on from one batch
    // to the next. With start 10 and primitives of 4 and 6 vertices, the draws begin at 10 and 14,
    // and the next batch at 20.
    for (const _TBMeshBatch& batch : std::span(batches, batchCount)) {
        if (textures > 0) bBindFirstTexture(batch.texture[0], blendPass);
        if (textures > 1) bdSetTexture(1, batch.texture[1]);
        for (int i = 0; i < batch.primCount; ++i, ++prims) {
            if (textures > 0 && complex) bdSetRenderState(BRENDERSTATE_WRAP, bWrapBits(prims->flags));
            bDrawPrimitiveActorIndexed(prims->kind, vertices, start, prims->vertexCount);
            start += prims->vertexCount;
        }
    }
    if (textures > 1) bdSetTexture(1, nullptr);
}

// By the textures in use, then by whether primitives repeat them.
constexpr _TBMeshDrawer drawFuncLUT[][2] = {
    {DrawMeshBatches<0, false>, DrawMeshBatches<0, true>},
    {DrawMeshBatches<1, false>, DrawMeshBatches<1, true>},
    {DrawMeshBatches<2, false>, DrawMeshBatches<2, true>},
};

// The row is the number of textures to bind, the column whether wrap changes per primitive. With
// both stages enabled, a BMESH_SINGLETEXTURE mesh gets row 1, another textured mesh row 2. A
// locked wrap state picks the simple column, and a user callback goes before all of this.
static _TBMeshDrawer ChooseDrawer(const _TBMesh* mesh) {
    if (bMeshDrawUserCallback) return bMeshDrawUserCallback;
    const bool complex = mesh->flags & BMESH_COMPLEX && !bRenderState.lock[BRENDERSTATE_WRAP];
    if (mesh->flags & BMESH_UNTEXTURED) return drawFuncLUT[0][complex];
    const bool second = bRenderState.stage[1].enabled && !(mesh->flags & BMESH_SINGLETEXTURE);
    return drawFuncLUT[(bRenderState.stage[0].enabled != 0) + second][complex];
}

// ---- Meshes

void bBeginPass(int pass) {
    const bool translucent = pass == kMeshPasses - 1;
    // An alpha scale other than 256 makes the opaque passes blend as well.
    bdSetRenderState(BRENDERSTATE_BLENDING, translucent || bGlobalActorAlphaScale != 256);
    if (!translucent) return;
    passBlendMode = bdGetRenderState(BRENDERSTATE_BLENDMODE);
    // Pushes the value that is already set, so that the pop in bEndPass takes back whatever modes
    // the textures set in between.
    bdPushRenderState(BRENDERSTATE_BLENDMODE, passBlendMode);
    bdPushRenderState(BRENDERSTATE_DEPTHWRITE, 0);
}

void bEndPass(int pass) {
    if (pass != kMeshPasses - 1) return;
    bdPopRenderState(BRENDERSTATE_DEPTHWRITE);
    bdPopRenderState(BRENDERSTATE_BLENDMODE);
}

// The object matrix must be set before the call, since the total matrix is worked out here once
// for all modes and passes. The counter goes up per render mode, not per mesh.
void bDrawMesh(const _TBMesh* mesh, _TBVertexBuffer* vertices, _TBActorInstance* instance, int passes) {
    if (!vertices) return;
    bCalcTotalMatrix();
    bForEachRenderMode(instance, [&](EBActRenderMode) {
        ++bNoofMeshActorsDrawn;
        // Chosen inside the loop, so that it follows the stage and lock state of the current mode.
        const _TBMeshDrawer drawer = ChooseDrawer(mesh);
        bDrawPasses(mesh->pass, passes, [&](const _TBMeshPass& pass, int blendPass) {
            drawer(instance, pass.batchCount, &mesh->batches[pass.firstBatch], mesh->prims.data() + pass.firstPrim,
                   pass.firstVertex, blendPass, vertices);
        });
    });
}

void bSetupActorNodeList(_TBActorNodeInstance* first, _TBActorInstance* instance, int passes) {
    bForEachSibling(first, [&](_TBActorNodeInstance* node) {
        const _TBMesh* const mesh = node->node->mesh;
        if (mesh && !(node->flags & BNODE_HIDDEN)) {
            float matrix[4][4];
            bmMatMultiply(matrix, instance->world, node->world);
            bdSetObjectMatrix(matrix);
            bDrawMesh(mesh, bMorphedVertices(node, mesh->vertices), instance, passes);
        }
        // Outside the test, so children are reached through nodes that are hidden or have no mesh.
        bSetupActorNodeList(node->firstChild, instance, passes);
    });
}

// ---- Textures

template <typename Apply>
static void ForEachTexture(_TBActor* actor, const Apply& apply) {
    // Hands out the pointer itself by reference, which lets bForgetTexture clear it. A texture
    // used by several batches comes up once for each use, and empty stages come up as NULL.
    const auto ofBatches = [&](const auto& batches) {
        for (auto& batch : batches) {
            for (_TBTexture*& texture : batch.texture) apply(texture);
        }
    };
    for (const _TBActorNode& node : actor->nodes) {
        if (node.mesh) ofBatches(node.mesh->batches);
    }
    ofBatches(actor->skin.batches);
}

void baSetActorTextureFrames(_TBActor* actor, int frame) {
    ForEachTexture(actor, [&](_TBTexture* texture) {
        if (texture && texture->frames > 1) bdSetTextureFrame(texture, frame);
    });
}

void baSetActorTextureFramesByTime(_TBActor* actor, int milliseconds) {
    ForEachTexture(actor, [&](_TBTexture* texture) {
        if (texture && texture->frames > 1) bdSetTextureFrameByTime(texture, milliseconds);
    });
}

// Compares addresses and doesn't look into the texture. The mesh flags aren't worked out again, so
// a mesh keeps its drawer and binds NULL where the texture was.
void bForgetTexture(const _TBTexture* gone) {
    const auto forget = [&](_TBTexture*& texture) {
        if (texture == gone) texture = nullptr;
    };
    for (_TBResourceInfo* r = nullptr; (r = bkWalkResourceList(BRES_ACTOR, r));) {
        ForEachTexture(static_cast<_TBActor*>(r), forget);
    }
    for (_TBResourceInfo* r = nullptr; (r = bkWalkResourceList(BRES_SET, r));) {
        for (_TBSetBatch& batch : static_cast<_TBSet*>(r)->batches) {
            for (_TBTexture*& texture : batch.texture) forget(texture);
        }
    }
}
