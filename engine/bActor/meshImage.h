// What the stored records of meshes and soft skins have in common.
#pragma once

#include <algorithm>

#include "bActor/mesh.h"
#include "bKernel/arena.h"
#include "bKernel/crc.h"
#include "bKernel/reader.h"
#include "bKernel/resource.h"

struct _TBStoredMesh {
    int32_t vertexCount = 0, batchCount = 0;
    uint32_t vertices = 0, batches = 0, prims = 0;  // offsets
    _TBMeshPass pass[kMeshPasses];
};

// Reads the first twelve words of the record.
_TBStoredMesh bReadStoredMesh(Reader* in);

// Prefers the package of its owner. NULL when there is none of that name.
_TBTexture* bFindTexture(const _TBResourceInfo& owner, NameCRC name);

std::span<_TBPrimVertex> bReadVertices(Reader* in, int32_t count, HeapArena* arena);

// False when they don't fit into the image.
bool bReadBatches(const Reader& image, const _TBStoredMesh& stored, std::span<_TBMeshBatch>* batches,
                  _TBActor* actor);

// Stored kinds are one higher, so 0 gives a kind that fails bPassesFit.
inline EBPrimKind bReadPrimKind(Reader* in) { return EBPrimKind(in->U8() - 1); }

// Whether all that the passes draw lies within the mesh.
template <typename Mesh>
bool bPassesFit(const Mesh& mesh, int64_t vertexCount) {
    for (const _TBMeshPass& pass : mesh.pass) {
        if (pass.batchCount == 0) continue;
        if (pass.batchCount < 0 || pass.firstPrim < 0 || pass.firstVertex < 0) return false;
        if (int64_t(pass.firstBatch) + pass.batchCount > int64_t(mesh.batches.size())) return false;
        int64_t prim = pass.firstPrim, vertex = pass.firstVertex;
        for (const auto& batch : mesh.batches.subspan(pass.firstBatch, pass.batchCount)) {
            if (batch.primCount < 0 || prim + batch.primCount > int64_t(mesh.prims.size())) return false;
            for (const auto& p : mesh.prims.subspan(prim, batch.primCount)) {
                if (p.kind > BPRIMKIND_QUADS) return false;
                vertex += p.vertexCount;
            }
            prim += batch.primCount;
        }
        if (vertex > vertexCount) return false;
    }
    return true;
}

// The batches' primitives follow one another.
template <typename Batch>
int64_t bCountPrims(std::span<Batch> batches) {
    int64_t count = 0;
    for (const Batch& batch : batches) count += std::max(batch.primCount, 0);
    return count;
}
