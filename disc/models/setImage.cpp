/*
 * Turns a set into one block of bytes: a header of 176 bytes, then a record of 64 bytes for each
 * cell, the batch records of 24 bytes and the vertices. The last three grow side by side in one
 * walk over the cells and are joined at the end, so their order is the order of that walk.
 */
#include "models/setImage.h"

#include "bKernel/crc.h"
#include "packing/bytes.h"

static uint32_t CRC(const std::string& name) { return name.empty() ? 0 : uint32_t(bkStringCRC(name.c_str())); }

std::vector<uint8_t> StoreSet(const SetSource& set) {
    Bytes cells, batches, vertices;
    uint32_t vertexCount = 0;
    for (const std::vector<ActorBatch>& cell : set.cells) {
        // The starts count vertices, the counts batch records. When the first cell has primitives
        // of 4 and 6 vertices in pass 1 and one of 5 in pass 2, its starts are 0, 10 and 15 and
        // its counts 2, 1 and 0.
        uint32_t starts[3], counts[3] = {};
        for (int i = 0; i < 3; ++i) {
            starts[i] = vertexCount;
            for (const ActorBatch& batch : cell) {
                if (batch.pass != 1 << i) continue;
                for (const ActorPrim& prim : batch.prims) {
                    ++counts[i];
                    batches.U32(prim.kind + 1);
                    batches.U32(CRC(batch.texture));
                    batches.U32(0);
                    batches.U16(uint32_t(prim.vertices.size()));
                    batches.U16(prim.flags);
                    batches.U32(CRC(batch.secondTexture));
                    batches.U32(0);
                    vertexCount += uint32_t(prim.vertices.size());
                    for (const ActorVertex& v : prim.vertices) WriteVertex(vertices, v);
                }
            }
        }
        cells.U32(counts[0] + counts[1] + counts[2]);
        cells.Zeros(8);
        for (const uint32_t word : {starts[0], counts[0], counts[1], counts[2], starts[1], starts[2]})
            cells.U32(word);
        cells.Zeros(28);
    }

    Bytes out;
    out.Zeros(80);
    for (const int count : set.cellCount) out.U32(count);
    for (const float bound : set.box) out.F32(bound);
    out.Zeros(20);
    out.U32(vertexCount);
    out.Zeros(36);
    for (Bytes* part : {&cells, &batches, &vertices}) out.Data(part->Take());
    return out.Take();
}
