/*
 * Loads a triangle mesh sorted into grid cells and tests rays and moving spheres against it.
 * Loading reads the file image into temporary vectors, checking sizes on the way, and then copies
 * them into a single heap block whose spans point into itself. A test walks the cells that the
 * path's bounds touch, runs the single-triangle test on the triangles listed there, and gathers
 * the contacts in order of time in the caller's array.
 */
#include "bMaths/collisionMesh.h"

#include <algorithm>
#include <new>
#include <vector>

#include "bKernel/heap.h"
#include "bKernel/log.h"
#include "bKernel/reader.h"
#include "bMaths/contacts.h"
#include "bMaths/random.h"

namespace {

using Triangle = std::array<uint16_t, 3>;
using Vertex = std::array<float, 3>;
using Cell = std::span<const uint16_t>;

struct Contents {
    _TBCollisionMesh head;
    std::vector<uint32_t> cellLengths;
    std::vector<uint16_t> listed;  // the triangles of all cells, one cell after the other
    std::vector<Triangle> triangles;
    std::vector<Vertex> vertices;
};

bool ReadCells(Reader in, Contents* contents) {
    constexpr size_t kCellBytes = 16;
    const auto& [nx, ny, nz] = contents->head.cellCount;
    // Checked in two steps against overflow: once nx * ny records are known to fit the image,
    // whose length is an int, the product with nz stays well within 64 bits.
    if (std::min({nx, ny, nz}) < 0 || !in.Fits(int64_t(nx) * ny, kCellBytes)) return false;
    const int64_t count = int64_t(nx) * ny * nz;
    if (!in.Fits(count, kCellBytes)) return false;

    // A record takes 4 + 4 + 2 + 2 + 4 = 16 bytes; the skips keep the reads in step with
    // kCellBytes.
    for (int64_t i = 0; i < count; i++) {
        const int32_t length = in.I32();
        Reader list = in.At(in.U32());
        in.Skip(2);
        const uint16_t firstTriangle = in.U16();
        in.Skip(4);
        // The lists don't overlap, so the image is longer than all of them.
        if (!list.Fits(length, 2) || contents->listed.size() + length > in.Size() / 2) return false;
        contents->cellLengths.push_back(length);
        // Listed numbers count from the cell's first triangle: with 100 as the first, 0 and 3
        // become 100 and 103. From here on they are numbers in the whole mesh.
        for (int32_t j = 0; j < length; j++) contents->listed.push_back(uint16_t(firstTriangle + list.U16()));
    }
    return true;
}

// The image doesn't say how many triangles and vertices there are: the cells name the triangles, those the
// vertices.
template <typename Numbers>
size_t CountNamed(const Numbers& numbers) {
    // Numbers {4, 0, 7} need 8 entries. The sum is an int, so 65535 gives 65536 and doesn't wrap
    // to 0.
    return numbers.empty() ? 0 : *std::max_element(numbers.begin(), numbers.end()) + 1;
}

bool ReadTriangles(Reader in, Contents* contents) {
    const size_t count = CountNamed(contents->listed);
    if (!in.Fits(count, 6)) return false;
    contents->triangles.resize(count);
    for (Triangle& triangle : contents->triangles) triangle = {in.U16(), in.U16(), in.U16()};
    return true;
}

bool ReadVertices(Reader in, Contents* contents) {
    size_t count = 0;
    for (const Triangle& triangle : contents->triangles) count = std::max(count, CountNamed(triangle));
    if (!in.Fits(count, 12)) return false;
    contents->vertices.resize(count);
    for (Vertex& vertex : contents->vertices) vertex = {in.F32(), in.F32(), in.F32()};
    return true;
}

bool ReadImage(Reader in, Contents* contents) {
    constexpr size_t kResourceHeaderBytes = 32;
    _TBCollisionMesh& head = contents->head;
    in.Skip(kResourceHeaderBytes);
    for (int32_t& count : head.cellCount) count = in.I32();
    const uint32_t vertices = in.U32();
    for (float& size : head.cellSize) size = in.F32();
    const uint32_t triangles = in.U32();
    for (float& origin : head.origin) origin = in.F32();
    const uint32_t cells = in.U32();
    // The order matters: the cells' lists give the number of triangles, and the triangles the
    // number of vertices. Sized this way, the arrays hold whatever index the lists and triangles
    // contain.
    return ReadCells(in.At(cells), contents) && ReadTriangles(in.At(triangles), contents) &&
           ReadVertices(in.At(vertices), contents);
}

template <typename T>
std::span<T> Place(uint8_t** room, const std::vector<T>& values) {
    T* const placed = reinterpret_cast<T*>(*room);
    std::uninitialized_copy(values.begin(), values.end(), placed);
    *room += values.size() * sizeof(T);
    return {placed, values.size()};
}

_TBCollisionMesh* MakeMesh(const Contents& contents) {
    // Empty spans that Place copies to create the cells in the block. They get their values once
    // the address of the lists is known.
    const std::vector<Cell> noCells(contents.cellLengths.size());
    // This must add up the same arrays as are placed below. No padding is counted, because each
    // array needs at most the alignment of the one before it.
    const size_t size = sizeof(_TBCollisionMesh) + noCells.size() * sizeof(Cell) +
                        contents.vertices.size() * sizeof(Vertex) + contents.triangles.size() * sizeof(Triangle) +
                        contents.listed.size() * sizeof(uint16_t);
    uint8_t* room = static_cast<uint8_t*>(bkHeapAlloc(uint32_t(size), BHEAP_MATHS));
    if (!room) return nullptr;

    // Placed by falling alignment.
    auto* const mesh = new (room) _TBCollisionMesh(contents.head);
    room += sizeof(_TBCollisionMesh);
    const std::span<Cell> cells = Place(&room, noCells);
    mesh->vertices = Place(&room, contents.vertices);
    mesh->triangles = Place(&room, contents.triangles);
    const uint16_t* list = Place(&room, contents.listed).data();
    for (size_t i = 0; i < cells.size(); i++) {
        // Lengths 2, 0 and 3 give lists that start at 0, 2 and 2; an empty cell gets an empty
        // span.
        cells[i] = {list, contents.cellLengths[i]};
        list += contents.cellLengths[i];
    }
    mesh->cells = cells;
    return mesh;
}

}  // namespace

_TBCollisionMesh* bLoadCollisionMeshByCRC(_TBPackageIndex* package, NameCRC name) {
    int length = 0;
    const uint8_t* const image = bkLoadFileByCRC(package, name, nullptr, &length);
    if (!image) return nullptr;
    Contents contents;
    const bool sound = ReadImage(Reader(image, length), &contents);
    // Contents holds copies, so the image can go before the mesh is built, whether or not reading
    // succeeded.
    bkFreeFile(bkGetPackageID(package), image);
    if (sound) return MakeMesh(contents);
    bkPrintf("bLoadCollisionMeshByCRC: *** Collision mesh 0x%08x is damaged ***\n", uint32_t(name));
    return nullptr;
}

// Cells, lists, triangles and vertices share the mesh's block, so one call frees them all and
// spans taken from the mesh end with it.
void bDeleteCollisionMesh(_TBCollisionMesh* mesh) { bkHeapFree(mesh, "handle"); }

namespace {

_TBCollisionTriangle TriangleOf(const _TBCollisionMesh& mesh, uint16_t number) {
    _TBCollisionTriangle triangle;
    for (int i = 0; i < 3; i++) {
        const Vertex& vertex = mesh.vertices[mesh.triangles[number][i]];
        std::copy(vertex.begin(), vertex.end(), triangle.vertex[i]);
        triangle.vertex[i][3] = 1;
    }
    return triangle;
}

// Tests the triangles of all cells that the path's bounds touch.
template <typename Collide>
int CollideMesh(const _TBCollisionMesh& mesh, const float* start, const float* way, float radius, int* count,
                _TBCollisionInfo* hits, const Collide& collide) {
    int first[3], last[3];
    for (int i = 0; i < 3; i++) {
        // A cell size of 0 would divide by zero, so the scale is then 1.
        const float scale = mesh.cellSize[i] == 0 ? 1 : 1 / mesh.cellSize[i];
        const float from = start[i] - mesh.origin[i], to = from + way[i];
        // The range covers the path widened by the radius and is held to the grid. With origin 0,
        // cell size 10, start 12, way 11 and radius 1 it runs from 11 * 0.1 = 1.1 to 24 * 0.1 =
        // 2.4, so cells 1 to 2. Past the grid's far side first exceeds last, and the loops below
        // test nothing.
        first[i] = std::max(0, bmFloatToInt((std::min(from, to) - radius) * scale));
        last[i] = std::min(mesh.cellCount[i] - 1, bmFloatToInt((std::max(from, to) + radius) * scale));
    }

    // Reads the room from count and the wanted flags from hits[0], so it must come before either
    // is overwritten.
    bContacts contacts(hits, *count);
    const auto isKnown = [&](uint16_t number) {  // from another cell
        return std::any_of(hits, hits + contacts.Count(), [&](const auto& hit) { return hit.reason == number; });
    };
    const auto testCell = [&](const Cell& cell) {
        for (const uint16_t number : cell) {
            if (isKnown(number)) continue;
            const _TBCollisionTriangle triangle = TriangleOf(mesh, number);
            _TBCollisionInfo contact;
            // Insert sorts by t, so t is needed even if the caller doesn't want it.
            contact.flags = contacts.Wanted() | BCOLLISION_T;
            if (!collide(&triangle, &contact)) continue;
            // Stored whatever the flags say, since isKnown recognises a triangle listed in several
            // cells by it.
            contact.reason = number;
            contacts.Insert(contact);
        }
    };
    for (int x = first[0]; x <= last[0]; x++) {
        for (int y = first[1]; y <= last[1]; y++) {
            for (int z = first[2]; z <= last[2]; z++) {
                // With 4, 3 and 5 cells, cell (1, 2, 3) is number (1 * 3 + 2) * 5 + 3 = 28.
                testCell(mesh.cells[(size_t(x) * mesh.cellCount[1] + y) * mesh.cellCount[2] + z]);
            }
        }
    }
    *count = contacts.Count();
    return *count > 0;
}

}  // namespace

int bmCollideRayMesh(const _TBCollisionRay* ray, const _TBCollisionMesh* mesh, int* count, _TBCollisionInfo* hits) {
    return CollideMesh(*mesh, ray->start, ray->direction, 0, count, hits,
                       [&](auto* triangle, auto* contact) { return bmCollideRayTriangle(ray, triangle, contact); });
}

int bmCollideSphereMesh(const _TBCollisionSphere* sphere, const _TBCollisionMesh* mesh, const float* move,
                        int* count, _TBCollisionInfo* hits) {
    return CollideMesh(
        *mesh, sphere->centre, move, sphere->radius, count, hits,
        [&](auto* triangle, auto* contact) { return bmCollideSphereTriangle(sphere, triangle, move, contact); });
}
