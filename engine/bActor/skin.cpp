/*
 * Draws soft skins that are skinned on the CPU. SkinnedVertices blends the actor's shared vertices
 * with the instance's matrix palette into a buffer of the instance, and bDrawSoftSkin draws that
 * buffer for each render mode and pass. BINSTANCE_SKINNED marks the buffer as up to date: while it
 * stays set, changes to the palette or the morph don't show.
 */
#include "bActor/skin.h"

#include <algorithm>
#include <cmath>

#include "bActor/instance.h"
#include "bDisplay/texture.h"
#include "bDisplay/view.h"
#include "bMaths/matrix.h"

uint64_t bNoofSkinnedActorsDrawn;

// By EBActRenderMode: the first texture, the second one, whether marked primitives are left out.
constexpr _TSoftSkinRenderModeState softSkinRenderModeState[] = {
    {false, false, false},  // none
    {true, true, false},    // plain
    {true, false, false},   // cartoon
    {false, false, false},  // Z only
    {false, false, true},   // outline
    {false, false, false},  // shell
    {true, true, false},    // environment
    {true, true, false},    // plain with normals
    {false, false, false},  // shadow
    {true, true, false},    // outline texture
    {false, false, false},  // line draw
    {false, false, false},  // normal vector
    {true, true, false},    // solid texture
    {true, true, false},    // solid texture and vertex
};
// Catches a missing row, but not rows in the wrong order.
static_assert(std::size(softSkinRenderModeState) == BRENDERMODE_COUNT);

// ---- Skinning

using Matrix = float[4][4];

// Sums the weighted matrices, then transforms once. Weights of 0.25 and 0.75 on bones that move by
// 0 and 4 move the vertex by 3. The weights are used as they are, so they should add up to 1.
static void Blend(_TBPrimVertex* out, const _TBBlendedPrimVertex& in, const Matrix* palette, int bones) {
    bmRow m[4] = {};
    for (int bone = 0; bone < bones; ++bone) {
        const Matrix& matrix = palette[in.matrix[bone]];
        for (int i = 0; i < 4; ++i) m[i] += bRow(matrix[i]) * in.weight[bone];
    }
    const bmRow position = m[0] * in.x + m[1] * in.y + m[2] * in.z + m[3];
    // Leaves out m[3], since a normal must not be moved.
    const bmRow normal = m[0] * in.nx + m[1] * in.ny + m[2] * in.nz, square = normal * normal;
    // Blended matrices can change the length of a normal. The lower bound avoids a division by
    // zero, and a zero normal stays zero.
    const float scale = 1 / std::sqrt(std::max(square[0] + square[1] + square[2], 1e-30f));
    *out = {position[0],
            position[1],
            position[2],
            normal[0] * scale,
            normal[1] * scale,
            normal[2] * scale,
            in.r,
            in.g,
            in.b,
            in.a,
            in.u,
            in.v};
}

// NULL when there are none or memory is short.
static _TBVertexBuffer* SkinnedVertices(_TBActorInstance* instance) {
    const _TBActor& actor = *instance->actor;
    _TBVertexBuffer* const shared = actor.skin.vertices;
    if (!shared) return nullptr;
    // Made at the first draw and kept by the instance. After a failure the next draw tries again.
    if (!instance->skinned && !bdVertexBufferCreate(&instance->skinned, shared->count, BVERTTYPE_SINGLE, 0)) {
        return nullptr;
    }
    if (instance->flags & BINSTANCE_SKINNED) return instance->skinned;

    const _TBVertexBuffer* const source = bMorphedVertices(instance->rootNodeInstance, shared);
    const auto* const in = static_cast<const _TBBlendedPrimVertex*>(source->data);
    auto* const out = static_cast<_TBPrimVertex*>(bdVertexBufferLock(instance->skinned));
    Matrix palette[UINT8_MAX];
    // Transposed, so that Blend finds the translation in row 3 and can work on whole rows.
    for (int i = 0; i < actor.paletteEntries; ++i) bMatCopyTranspose(palette[i], instance->matrixPalette[i]);
    for (int i = 0; i < source->count; ++i) Blend(&out[i], in[i], palette, actor.skin.bones);
    bdVertexBufferUnlock(instance->skinned);
    instance->flags |= BINSTANCE_SKINNED;
    return instance->skinned;
}

// ---- Drawing

static void DrawSoftSkinBatches(_TBActorInstance*, const _TSoftSkinRenderModeState* state, uint32_t batchCount,
                                const _TBSoftSkinBatch* batches, const _TBSoftSkinPrim* prims, int start,
                                int blendPass, _TBVertexBuffer* vertices) {
    // Primitives and vertices run on from batch to batch, so neither is looked up anew.
    for (const _TBSoftSkinBatch& batch : std::span(batches, batchCount)) {
        bBindFirstTexture(state->texture1 ? batch.texture[0] : nullptr, blendPass);
        bdSetTexture(1, state->texture2 ? batch.texture[1] : nullptr);
        for (int i = 0; i < batch.primCount; ++i, ++prims) {
            if (!(state->skipMarked && prims->flags & BMESHPRIM_MARKED)) {
                if (state->texture1) bdSetRenderState(BRENDERSTATE_WRAP, bWrapBits(prims->flags));
                bDrawPrimitiveActor(prims->kind, vertices, start, prims->vertexCount);
            }
            // Counts skipped primitives too, as their vertices are still in the buffer. From 100,
            // primitives of 4, 6 and 5 vertices start at 100, 104 and 110, even if the second is
            // left out.
            start += prims->vertexCount;
        }
    }
    bdSetTexture(1, nullptr);
}

void bDrawSoftSkin(_TBActorInstance* instance, int passes) {
    _TBVertexBuffer* const vertices = SkinnedVertices(instance);
    if (!vertices) return;
    ++bNoofSkinnedActorsDrawn;
    const _TBSoftSkin& skin = instance->actor->skin;
    // A user callback takes over the drawing of all modes and passes, with the arguments the usual
    // drawer would get.
    const _TBSoftSkinDrawer drawer = bSoftSkinDrawUserCallback ? bSoftSkinDrawUserCallback : DrawSoftSkinBatches;
    float saved[4][4];
    bdGetObjectMatrix(saved);
    // The skinned vertices are in the actor's space, so the world matrix of the instance is still
    // to be applied.
    bdSetObjectMatrix(instance->world);
    bCalcTotalMatrix();
    bForEachRenderMode(instance, [&](EBActRenderMode mode) {
        bDrawPasses(skin.pass, passes, [&](const _TBMeshPass& pass, int blendPass) {
            drawer(instance, &softSkinRenderModeState[mode], pass.batchCount, &skin.batches[pass.firstBatch],
                   skin.prims.data() + pass.firstPrim, pass.firstVertex, blendPass, vertices);
        });
    });
    bdSetObjectMatrix(saved);
}
