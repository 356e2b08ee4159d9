/*
 * Loads a set from its file image and frees it again. bLoadSetByCRC hands the file to SetImage,
 * which reads head, cells, batches and vertices one after another and then the geometry streams by
 * their offsets. Later steps rely on counts and arrays from earlier ones, so their order matters.
 * The arrays lie in the set's arena, while the vertex buffer is a display object that has to be
 * destroyed by itself.
 */
#include "bActor/set.h"

#include <algorithm>
#include <vector>

#include "bActor/meshImage.h"
#include "bKernel/log.h"

namespace {

class SetImage {
  public:
    SetImage(Reader image, _TBSet* set) : m_image(image), m_set(set) {}

    // Reads the set. Returns what is wrong with it, or NULL.
    const char* Read() {
        ReadHead();
        // The steps stop at the first failure. A set of display lists fails the second test, so
        // none of its cells are read.
        const bool sound =
            m_type == 0 && m_displayLists == 0 && ReadCells() && ReadVertices() && PassesFit() && ReadStreams();
        // Asked first, because a failed allocation also makes ReadBatches return false and would
        // otherwise be reported as damage.
        if (m_set->arena.Failed()) return "does not fit into memory";
        return sound ? nullptr : m_displayLists ? "is made of display lists" : "is damaged";
    }

  private:
    void ReadHead() {
        m_image.Skip(32);
        m_type = m_image.U32();
        m_image.Skip(12);
        m_set->geometry.vertexCount = m_image.I32();
        m_set->geometry.triangleCount = m_image.I32();
        m_image.Skip(8);
        for (uint32_t& stream : m_streams) stream = m_image.U32();
        for (int32_t& count : m_set->cellCount) count = m_image.I32();
        for (float* bound : {&m_set->minX, &m_set->maxX, &m_set->minY, &m_set->maxY, &m_set->minZ, &m_set->maxZ})
            *bound = m_image.F32();
        m_image.Skip(20);
        m_vertexCount = m_image.I32();
        m_image.Skip(8);
        m_displayLists = m_image.U32();
        // Leaves the reader at the first cell, where ReadCells goes on without seeking.
        m_image.Skip(24);
    }

    bool ReadCells() {
        constexpr size_t kCellBytes = 64;
        const auto& [nx, ny, nz] = m_set->cellCount;
        // One layer is tested first: that bounds nx * ny by the size of the image, so the product
        // with nz stays within 64 bits.
        if (std::min({nx, ny, nz}) < 1 || !m_image.Fits(int64_t(nx) * ny, kCellBytes)) return false;
        const int64_t count = int64_t(nx) * ny * nz;
        if (!m_image.Fits(count, kCellBytes)) return false;
        // Each axis has one corner more than it has cells: 2 x 3 x 4 cells have 3 * 4 * 5 = 60
        // corners.
        m_set->outCodes = m_set->arena.Make<uint32_t>(size_t(nx + 1) * (ny + 1) * (nz + 1));
        m_set->cells = m_set->arena.Make<_TBSetCell>(count);

        std::vector<int32_t> batchCounts;  // of each pass of each cell
        for (_TBSetCell& cell : m_set->cells) {
            m_image.Skip(12);
            cell.pass[0].firstVertex = m_image.I32();
            // The batch counts of all passes stand between the first vertex of pass 0 and those of
            // the other passes.
            for (int i = 0; i < kMeshPasses; ++i) batchCounts.push_back(m_image.I32());
            for (int i = 1; i < kMeshPasses; ++i) cell.pass[i].firstVertex = m_image.I32();
            m_image.Skip(28);
        }
        return ReadBatches(batchCounts);
    }

    // Those of all cells, cell by cell and pass by pass.
    bool ReadBatches(const std::vector<int32_t>& counts) {
        constexpr size_t kBatchBytes = 24;
        int64_t total = 0;
        for (const int32_t count : counts) {
            if (count < 0) return false;
            total += count;
        }
        if (!m_image.Fits(total, kBatchBytes)) return false;
        m_set->batches = m_set->arena.Make<_TBSetBatch>(total);
        for (_TBSetBatch& batch : m_set->batches) {
            // Kinds are stored from 1, so a stored 1 becomes 0. PassesFit refuses those above
            // BPRIMKIND_QUADS.
            batch.kind = EBPrimKind(m_image.U32() - 1);
            batch.texture[0] = bFindTexture(*m_set, m_image.CRC());
            m_image.Skip(4);
            batch.vertexCount = m_image.U16();
            batch.flags = uint8_t(m_image.U16());
            batch.texture[1] = bFindTexture(*m_set, m_image.CRC());
            m_image.Skip(4);
        }
        // The subspans below need the whole array, which a failed allocation doesn't give.
        if (m_set->arena.Failed()) return false;
        size_t next = 0, pass = 0;
        for (_TBSetCell& cell : m_set->cells) {
            for (_TBSetPass& p : cell.pass) {
                // Counts of 2, 0 and 3 in the first cell give subspans that start at 0, 2 and 2;
                // the next cell starts at 5.
                p.batches = m_set->batches.subspan(next, counts[pass]);
                next += counts[pass++];
            }
        }
        return true;
    }

    bool ReadVertices() {
        if (!m_image.Fits(m_vertexCount, sizeof(_TBPrimVertex))) return false;
        const std::span<_TBPrimVertex> vertices = bReadVertices(&m_image, m_vertexCount, &m_set->arena);
        if (vertices.empty()) return true;
        // Without a buffer the set still loads: baDrawSet then tests its cells but draws none.
        if (!bVertexBufferCreateCopy(&m_set->vertices, m_vertexCount, BVERTTYPE_SINGLE, 16, vertices.data()))
            bkPrintf("bLoadSetByCRC: *** ERROR  Could not create vertex buffer ***\n");
        return true;
    }

    // The batches of a pass use consecutive vertices. From first vertex 10, batches of 4 and 6 end
    // at 20, so at least 20 vertices must be stored. A pass without batches may name any first
    // vertex.
    bool PassesFit() const {
        for (const _TBSetCell& cell : m_set->cells) {
            for (const _TBSetPass& pass : cell.pass) {
                int64_t vertex = pass.firstVertex;
                for (const _TBSetBatch& batch : pass.batches) {
                    if (vertex < 0 || batch.kind > BPRIMKIND_QUADS) return false;
                    vertex += batch.vertexCount;
                }
                if (!pass.batches.empty() && vertex > m_vertexCount) return false;
            }
        }
        return true;
    }

    bool ReadStreams() {
        _TBGeometryBlock& block = m_set->geometry;
        for (int i = 0; i < kGeometryStreams; ++i) {
            // Offset 0 means that the set lacks this stream, whose pointer stays as it was.
            if (m_streams[i] == 0) continue;
            block.stream[i] =
                bReadGeometryStream(m_image, m_streams[i], block.vertexCount, block.triangleCount, &m_set->arena);
            if (!block.stream[i]) return false;
        }
        return true;
    }

    Reader m_image;
    _TBSet* m_set;
    uint32_t m_type = 0, m_displayLists = 0;
    uint32_t m_streams[kGeometryStreams] = {};
    int32_t m_vertexCount = 0;
};

}  // namespace

// NULL when the file isn't found, the heap is short or the image has a fault. The file is released
// in the last two cases too.
_TBSet* bLoadSetByCRC(_TBPackageIndex* package, NameCRC name) {
    int length = 0;
    const uint8_t* const file = bkLoadFileByCRC(package, name, nullptr, &length);
    if (!file) return nullptr;
    auto* set = bkHeapNew<_TBSet>(BHEAP_ACTOR);
    if (set) {
        set->packageId = bkGetPackageID(package);  // where its textures are looked for first
        const char* const fault = SetImage(Reader(file, length), set).Read();
        if (fault) {
            bkPrintf("bLoadSetByCRC: *** Set 0x%08x %s ***\n", uint32_t(name), fault);
            bDeleteSet(set);
            set = nullptr;
        }
    }
    bkFreeFile(bkGetPackageID(package), file);
    return set;
}

// The pointer is cleared so that a set that lost its buffer in bShutdownSet can still go through
// bDeleteSet without destroying it twice.
static void DeleteVertices(_TBSet* set) {
    if (set->vertices) bdVertexBufferDestroy(set->vertices);
    set->vertices = nullptr;
}

void bDeleteSet(_TBSet* set) {
    DeleteVertices(set);
    bkHeapDelete(set, "set");
}

int bInitSet() { return 1; }

void bShutdownSet() {
    // Sets that are still loaded go after the display, which takes all vertex buffers with it.
    for (_TBResourceInfo* r = nullptr; (r = bkWalkResourceList(BRES_SET, r));)
        DeleteVertices(static_cast<_TBSet*>(r));
}
