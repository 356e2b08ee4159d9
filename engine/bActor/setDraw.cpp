/*
 * Draws one pass of a set, cell by cell, and leaves out cells that lie wholly beyond a clip plane.
 * Pass 1 writes a clip code for each cell corner into the set, and the other passes reuse those
 * codes, so they have to be drawn with the same view and matrices.
 */
#include "bActor/set.h"
#include "bActor/stages.h"
#include "bDisplay/renderState.h"
#include "bDisplay/texture.h"
#include "bDisplay/view.h"
#include "bMaths/matrix.h"

int bCellsDrawnPerc;

// Corners lie evenly, so in clip space too they are a step apart.
static void TestCorners(_TBSet* set) {
    const float(&m)[4][4] = bViewInfo.objectToClip;
    const auto& [nx, ny, nz] = set->cellCount;
    const bmRow first = bRow(m[0]) * set->minX + bRow(m[1]) * set->minY + bRow(m[2]) * set->minZ + bRow(m[3]);
    const bmRow stepX = bRow(m[0]) * ((set->maxX - set->minX) / float(nx));
    const bmRow stepY = bRow(m[1]) * ((set->maxY - set->minY) / float(ny));
    const bmRow stepZ = bRow(m[2]) * ((set->maxZ - set->minZ) / float(nz));
    // Written with z running fastest, the order in which MayBeInView computes its index.
    uint32_t* code = set->outCodes.data();
    for (int x = 0; x <= nx; ++x) {
        for (int y = 0; y <= ny; ++y) {
            for (int z = 0; z <= nz; ++z) {
                float corner[4];
                // Multiplied out from the first corner, so that rounding errors don't add up from
                // step to step.
                bRow(corner) = first + stepX * float(x) + stepY * float(y) + stepZ * float(z);
                *code++ = bClipCode(corner);
            }
        }
    }
}

// Whether no clip plane has all corners of the cell beyond it.
static bool MayBeInView(const _TBSet& set, int x, int y, int z) {
    // With 2 x 3 x 4 cells a column has 5 corners and a layer 20, so cell (1, 2, 3) starts at 20 +
    // 10 + 3 = 33.
    const size_t column = set.cellCount[2] + 1, layer = column * (set.cellCount[1] + 1);
    const uint32_t* const code = &set.outCodes[x * layer + y * column + z];
    uint32_t all = ~0u;
    // Four corners, each with its neighbour along z, make all eight. A bit that survives stands
    // for a plane that all of them are beyond.
    for (const size_t corner : {size_t(0), column, layer, layer + column}) all &= code[corner] & code[corner + 1];
    return all == 0;
}

static void DrawBatches(const _TBSetPass& pass, _TBVertexBuffer* vertices) {
    int start = pass.firstVertex;
    for (const _TBSetBatch& batch : pass.batches) {
        if (bRenderState.stage[0].enabled) bdSetRenderState(BRENDERSTATE_WRAP, bWrapBits(batch.flags));
        for (int stage = 0; stage < 2; ++stage) bdSetTexture(stage, batch.texture[stage]);
        bdDrawPrimitiveVB(batch.kind, vertices, start, batch.vertexCount);
        start += batch.vertexCount;
    }
}

void baDrawSet(_TBSet* set, int pass) {
    // Passes 1, 2 and 4 are entries 0, 1 and 2 of a cell.
    const int number = pass == 4 ? 2 : pass - 1;
    if (number == 0) TestCorners(set);

    uint32_t blending = bdGetRenderState(BRENDERSTATE_BLENDING);
    // Pass 1 goes without blending while the global alpha scale is 256; pass 2 keeps the caller's
    // setting.
    if (number == 0 && bGlobalActorAlphaScale == 256) blending = 0;
    if (number == 2) blending = 1;
    bdPushRenderState(BRENDERSTATE_BLENDING, blending);
    bdPushRenderState(BRENDERSTATE_DEPTHWRITE, number == 2 ? 0 : bdGetRenderState(BRENDERSTATE_DEPTHWRITE));
    // Pushed with its present value, so that the pop undoes what DrawBatches sets.
    bdPushRenderState(BRENDERSTATE_WRAP, bdGetRenderState(BRENDERSTATE_WRAP));
    bSetNumberOfActiveStages(bRenderState.textureStages, 1);  // binds don't disturb those behind them
    int drawn = 0;
    const _TBSetCell* cell = set->cells.data();
    for (int x = 0; x < set->cellCount[0]; ++x) {
        for (int y = 0; y < set->cellCount[1]; ++y) {
            // The cell pointer moves in the loop head, so skipped cells keep it in step too.
            for (int z = 0; z < set->cellCount[2]; ++z, ++cell) {
                if (!MayBeInView(*set, x, y, z)) continue;
                ++drawn;
                if (set->vertices) DrawBatches(cell->pass[number], set->vertices);
            }
        }
    }
    bdSetTexture(1, nullptr);
    bSetNumberOfActiveStages(bRenderState.textureStages, 2);
    for (const EBRenderState state : {BRENDERSTATE_WRAP, BRENDERSTATE_DEPTHWRITE, BRENDERSTATE_BLENDING})
        bdPopRenderState(state);
    // ReadCells refuses cell counts below 1, so this doesn't divide by zero. 3 of 8 cells give 37.
    bCellsDrawnPerc = drawn * 100 / int(set->cells.size());
}
