// Sets: the standing geometry of a level, a box of cells that are drawn when they may be in view.
// Draw pass 1 first: it finds the cells in view for passes 2 and 4.
#pragma once

#include <cstdint>
#include <span>

#include "bActor/geometry.h"
#include "bActor/mesh.h"
#include "bKernel/arena.h"
#include "bKernel/heap.h"
#include "bKernel/resource.h"

struct _TBSetBatch {
    EBPrimKind kind = {};
    uint8_t flags = 0;  // EBMeshPrimFlag
    uint16_t vertexCount = 0;
    _TBTexture* texture[2] = {};
};

struct _TBSetPass {
    std::span<_TBSetBatch> batches;
    int32_t firstVertex = 0;
};

struct _TBSetCell {
    _TBSetPass pass[kMeshPasses];
};

struct _TBSet : _TBResourceInfo {
    _TBGeometryBlock geometry;
    int32_t cellCount[3] = {};
    float minX = 0, maxX = 0, minY = 0, maxY = 0, minZ = 0, maxZ = 0;
    std::span<_TBSetCell> cells;     // along z first, then y, then x
    std::span<_TBSetBatch> batches;  // of all cells
    std::span<uint32_t> outCodes;    // of the cells' corners in the last pass 1
    _TBVertexBuffer* vertices = nullptr;
    HeapArena arena{BHEAP_ACTOR};
};

extern int bCellsDrawnPerc;  // in the last draw

_TBSet* bLoadSetByCRC(_TBPackageIndex* package, NameCRC name);
void bDeleteSet(_TBSet* set);

int bInitSet();
void bShutdownSet();

void baDrawSet(_TBSet* set, int pass);  // 1, 2 or 4
