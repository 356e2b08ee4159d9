// Geometry of actors and sets for use by the CPU: streams of records that describe themselves field by field.
#pragma once

#include <cstdint>
#include <span>

#include "bKernel/arena.h"
#include "bKernel/reader.h"

struct _TBActor;
struct _TBActorInstance;
struct _TBActorNode;
struct _TBActorNodeInstance;
struct _TBSet;

constexpr int kGeometryStreams = 4;
constexpr int kGeometryFields = 24;
constexpr uint8_t kNoField = 255;

// What a field of a stream holds. The ids from BGEOM_INDEX on belong to triangles.
enum EBGeometryField : uint8_t {
    BGEOM_POSITION = 1,  // x, y, z are three fields each, so ids go up by 3
    BGEOM_NORMAL = 4,
    BGEOM_INDEX = 7,  // 16 bits, all others 32
    BGEOM_FACENORMAL = 10,
    BGEOM_CORNERPOSITION = 13,
    BGEOM_CORNERNORMAL = 22,
    BGEOM_WORD = 31,
    BGEOM_END = 38
};

// Offsets within an element; kNoField where there is none.
struct _TBGeometryStream {
    uint8_t fieldCount = 0;
    uint8_t perTriangle = 0;
    uint16_t stride = 0;
    uint8_t field[kGeometryFields] = {};  // EBGeometryField
    uint8_t fieldOffset[kGeometryFields] = {};
    uint8_t position[3] = {}, normal[3] = {};
    uint8_t faceNormal[3] = {};
    uint8_t cornerPosition[3][3] = {}, cornerNormal[3][3] = {};
    uint8_t word[7] = {};
    std::span<const uint8_t> elements;  // in the processor's byte order
};

struct _TBGeometryBlock {
    int32_t vertexCount = 0, triangleCount = 0;
    const _TBGeometryStream* stream[kGeometryStreams] = {};
};

// Reads the stream at an offset of an image. NULL when it doesn't hold together.
const _TBGeometryStream* bReadGeometryStream(const Reader& image, uint32_t offset, int32_t vertexCount,
                                             int32_t triangleCount, HeapArena* arena);

enum EBGeometryExport : uint32_t {
    BGEOMEXPORT_COUNT = 1,  // no export
    BGEOMEXPORT_ZERO = 2,   // the buffer first
    BGEOMEXPORT_WORLD = 0x10000,
    BGEOMEXPORT_NODE = 0x20000,  // neither: the actor's space
};

// Exports a node and all below it, or every node without one. Their triangles name vertices as if all were one
// mesh. Counts that aren't wanted may be NULL, and so may the buffer: then one is allocated. Its elements are
// described by the stream. NULL when there is nothing to export or memory is short.
void* baGetActorGeometry(_TBActorInstance* instance, _TBActorNodeInstance* node, int stream, int* vertexCount,
                         int* triangleCount, int* byteSize, void* buffer, uint32_t flags);
// The stored elements; NULL when there are none.
const void* baGetActorNodeGeometry(const _TBActorNode* node, int stream, int* vertexCount, int* triangleCount);
const void* baGetSetGeometry(const _TBSet* set, int stream, int* vertexCount, int* triangleCount);
int bActorCountNoofVerts(const _TBActor* actor);
