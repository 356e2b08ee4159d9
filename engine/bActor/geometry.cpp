/*
 * Hands out the geometry kept with actor nodes and sets, as streams of vertices or triangles. The
 * export walks the nodes twice, first to add up counts and bytes, then to write each element
 * transformed into the wanted space, with the indices shifted so that the nodes' vertices form one
 * list. The other getters return pointers to the stored data as it is. Vertices for display are
 * counted separately, from the vertex buffers.
 */
#include "bActor/geometry.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "bActor/instance.h"
#include "bActor/set.h"
#include "bKernel/heap.h"
#include "bMaths/matrix.h"

// ---- One element

namespace {

// One vertex or triangle on its way out. All fields are first read and transformed into m_value,
// then those the stream lists are written at the offsets they had.
class Element {
  public:
    Element(const uint8_t* stored, const float (*matrix)[4]) : m_stored(stored), m_matrix(matrix) {}

    void Export(const _TBGeometryStream& stream, uint8_t* out, int vertexBase) {
        Transform(stream);
        // The field numbers are in two runs, vertex fields below BGEOM_INDEX and triangle fields
        // from there on. A field of the wrong run is skipped, and its bytes in the output stay as
        // they were.
        const int first = stream.perTriangle ? BGEOM_INDEX : BGEOM_POSITION;
        const int end = stream.perTriangle ? BGEOM_END : BGEOM_INDEX;
        for (int i = 0; i < stream.fieldCount; ++i) {
            const int field = stream.field[i], offset = stream.fieldOffset[i];
            if (field < first || field >= end || offset == kNoField) continue;
            if (field >= BGEOM_INDEX && field < BGEOM_FACENORMAL) {
                uint16_t index;
                std::memcpy(&index, m_stored + offset, sizeof index);
                // With 100 vertices written by earlier nodes, index 5 becomes 105. Indices are 16
                // bits wide, so an export with triangles must stay within 65536 vertices.
                index = uint16_t(index + vertexBase);
                std::memcpy(out + offset, &index, sizeof index);
            } else {
                std::memcpy(out + offset, &m_value[field], sizeof m_value[field]);
            }
        }
    }

  private:
    void Transform(const _TBGeometryStream& stream) {
        if (!stream.perTriangle) {
            // The last argument is w: 1 lets a position take the matrix's translation, 0 keeps it
            // out of a direction.
            Transform(BGEOM_POSITION, stream.position, 1);
            Transform(BGEOM_NORMAL, stream.normal, 0);
            return;
        }
        Transform(BGEOM_FACENORMAL, stream.faceNormal, 0);
        for (int corner = 0; corner < 3; ++corner) {
            Transform(BGEOM_CORNERPOSITION + 3 * corner, stream.cornerPosition[corner], 1);
            Transform(BGEOM_CORNERNORMAL + 3 * corner, stream.cornerNormal[corner], 0);
        }
        for (int i = 0; i < int(std::size(stream.word)); ++i) m_value[BGEOM_WORD + i] = Stored(stream.word[i]);
    }

    void Transform(int field, const uint8_t (&offsets)[3], float w) {
        float v[4] = {0, 0, 0, w};
        // A component the stream lacks counts as 0, so a position without y is still turned
        // properly in x and z.
        for (int i = 0; i < 3; ++i) v[i] = std::bit_cast<float>(Stored(offsets[i]));
        bmMatMultiplyVector(m_matrix, v);
        for (int i = 0; i < 3; ++i) m_value[field + i] = std::bit_cast<uint32_t>(v[i]);
    }

    uint32_t Stored(uint8_t offset) const {
        // Copied bytewise, since an offset need not be aligned for a 32-bit read.
        uint32_t value = 0;
        if (offset != kNoField) std::memcpy(&value, m_stored + offset, sizeof value);
        return value;
    }

    const uint8_t* m_stored;
    const float (*m_matrix)[4];
    uint32_t m_value[BGEOM_END] = {};  // by field
};

}  // namespace

// ---- Actors

// Calls visit(node, block, stream) for each node that has the stream.
template <typename Visit>
static void ForEachStream(_TBActorInstance* instance, _TBActorNodeInstance* node, int number, const Visit& visit) {
    const auto visitNode = [&](const _TBActorNodeInstance* n) {
        const _TBGeometryBlock* const block = n->node->geometry;
        if (block && block->stream[number]) visit(n, *block, *block->stream[number]);
    };
    // Both passes of the export come through here and see the same nodes in the same order, so the
    // size counted fits what is written.
    if (node)
        bForEachNode(node, 1, visitNode);
    else
        for (const _TBActorNodeInstance& n : bNodesOf(instance)) visitNode(&n);
}

// Without a flag the result is in the actor's space. BGEOMEXPORT_WORLD wins when both flags are
// set.
static void GetSpace(const _TBActorInstance* instance, const _TBActorNodeInstance* node, uint32_t flags,
                     float (*out)[4]) {
    if (flags & BGEOMEXPORT_WORLD)
        bmMatMultiply(out, instance->world, node->world);
    else
        std::memcpy(out, flags & BGEOMEXPORT_NODE ? bIdentityMatrix : node->world, sizeof node->world);
}

void* baGetActorGeometry(_TBActorInstance* instance, _TBActorNodeInstance* node, int stream, int* vertexCount,
                         int* triangleCount, int* byteSize, void* buffer, uint32_t flags) {
    int vertices = 0, triangles = 0;
    size_t size = 0;
    ForEachStream(instance, node, stream, [&](auto*, const _TBGeometryBlock& block, const _TBGeometryStream& s) {
        vertices += block.vertexCount;
        triangles += block.triangleCount;
        size += s.elements.size();
    });
    if (vertexCount) *vertexCount = vertices;
    if (triangleCount) *triangleCount = triangles;
    if (byteSize) *byteSize = int(size);
    // The counts are filled in by now, so a call with BGEOMEXPORT_COUNT tells how large a buffer
    // to bring. The size of a given buffer isn't checked; one allocated here belongs to the
    // caller.
    if (size == 0 || flags & BGEOMEXPORT_COUNT) return nullptr;
    if (!buffer) buffer = size > UINT32_MAX ? nullptr : bkHeapAlloc(uint32_t(size), BHEAP_ACTOR);
    if (!buffer) return nullptr;
    if (flags & BGEOMEXPORT_ZERO) std::memset(buffer, 0, size);

    auto* out = static_cast<uint8_t*>(buffer);
    int vertexBase = 0;
    ForEachStream(instance, node, stream, [&](auto* n, const _TBGeometryBlock& block, const _TBGeometryStream& s) {
        float matrix[4][4];
        GetSpace(instance, n, flags, matrix);
        for (size_t at = 0; at < s.elements.size(); at += s.stride, out += s.stride)
            Element(&s.elements[at], matrix).Export(s, out, vertexBase);
        // Grows by the block's vertices even when triangles are exported. Indices thus match a
        // vertex stream exported by a second call, provided the same nodes have both streams.
        vertexBase += block.vertexCount;
    });
    return buffer;
}

// The result points into the block and lives no longer than it. Counts are set even when the
// stream is absent, but stay untouched without a block.
static const void* GetStored(const _TBGeometryBlock* block, int stream, int* vertexCount, int* triangleCount) {
    if (!block) return nullptr;
    if (vertexCount) *vertexCount = block->vertexCount;
    if (triangleCount) *triangleCount = block->triangleCount;
    return block->stream[stream] ? block->stream[stream]->elements.data() : nullptr;
}

const void* baGetActorNodeGeometry(const _TBActorNode* node, int stream, int* vertexCount, int* triangleCount) {
    return GetStored(node->geometry, stream, vertexCount, triangleCount);
}

const void* baGetSetGeometry(const _TBSet* set, int stream, int* vertexCount, int* triangleCount) {
    return GetStored(&set->geometry, stream, vertexCount, triangleCount);
}

int bActorCountNoofVerts(const _TBActor* actor) {
    const auto countOf = [](const _TBVertexBuffer* vertices) { return vertices ? vertices->count : 0; };
    // A soft skin has its vertices in one buffer of the actor, so the nodes' meshes aren't added.
    if (actor->flags & BACTOR_SOFTSKIN) return countOf(actor->skin.vertices);
    int count = 0;
    for (const _TBActorNode& node : actor->nodes) count += node.mesh ? countOf(node.mesh->vertices) : 0;
    return count;
}
