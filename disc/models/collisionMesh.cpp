/*
 * Reads points and triangles from lines of text, sorts the triangles into a grid of cells and
 * stores both. Equal points are kept once and triangles name them by number. The image is a header
 * of 80 bytes, then the points, the cells, the cells' lists of triangles, and the triangles
 * themselves. Offsets are worked out before the parts are joined, so the order of joining has to
 * match them.
 */
#include "models/collisionMesh.h"

#include <algorithm>
#include <array>
#include <stdexcept>

#include "packing/bytes.h"
#include "packing/words.h"

using Point = std::array<float, 3>;
using Triangle = std::array<uint16_t, 3>;

struct Mesh {
    Point cell = {10, 10, 10};
    std::vector<Point> points;
    std::vector<Triangle> triangles;
};

static uint16_t Number(Mesh& mesh, const Point& point) {
    // Only exactly equal points are one; points that nearly meet stay apart. The search goes
    // through all points so far.
    const auto found = std::find(mesh.points.begin(), mesh.points.end(), point);
    const size_t number = found - mesh.points.begin();
    // Numbers have 16 bits, so 65535 is the last that a new point can get.
    if (number > UINT16_MAX) throw std::runtime_error("a mesh has 65536 points at most");
    if (found == mesh.points.end()) mesh.points.push_back(point);
    return uint16_t(number);
}

static void AddTriangle(Mesh& mesh, const Point& a, const Point& b, const Point& c) {
    mesh.triangles.push_back({Number(mesh, a), Number(mesh, b), Number(mesh, c)});
    if (mesh.triangles.size() > UINT16_MAX) throw std::runtime_error("a mesh has 65535 triangles at most");
}

// Each axis gives two sides, one through each corner, and each side is two triangles that share
// its diagonal.
static void AddBox(Mesh& mesh, const Point& a, const Point& b) {
    for (int axis = 0; axis < 3; axis++) {
        const int across = (axis + 1) % 3;
        for (const auto& [corner, other] : {std::pair(a, b), std::pair(b, a)}) {
            Point opposite = other;
            // For corners 0,0,0 and 1,2,3 the first side has x = 0: opposite is 0,2,3, first is
            // 0,2,0 and second is 0,0,3.
            opposite[axis] = corner[axis];
            Point first = corner, second = opposite;
            first[across] = opposite[across];
            second[across] = corner[across];
            AddTriangle(mesh, corner, first, opposite);
            AddTriangle(mesh, corner, opposite, second);
        }
    }
}

static Point ReadPoint(const std::vector<std::string>& words, size_t number) {
    Point point;
    // Word 0 is the kind of line, so the second point is words 4 to 6. A missing word throws.
    for (size_t i = 0; i < 3; ++i) point[i] = ToNumber(words.at(1 + number * 3 + i));
    return point;
}

static void ReadLine(Mesh& mesh, const std::vector<std::string>& words) {
    const Point a = ReadPoint(words, 0);
    size_t points = 1;
    if (words[0] == "cell") {
        mesh.cell = a;
        // The grid divides by these sizes.
        if (*std::min_element(a.begin(), a.end()) <= 0) throw std::runtime_error("a cell needs a size above 0");
    } else if (words[0] == "box") {
        AddBox(mesh, a, ReadPoint(words, 1));
        points = 2;
    } else if (words[0] == "triangle") {
        AddTriangle(mesh, a, ReadPoint(words, 1), ReadPoint(words, 2));
        points = 3;
    } else {
        throw std::runtime_error("there is no '" + words[0] + "' in a collision mesh");
    }
    // A box takes 7 words at most, its name and two points.
    if (words.size() > 1 + points * 3) throw std::runtime_error("'" + words[0] + "' has too many numbers");
}

static Mesh ReadMesh(const DiscSource& source) {
    Mesh mesh;
    ReadWords(source.File(), [&](const auto& words, const auto&) { ReadLine(mesh, words); });
    // The grid is measured from the points, so there must be some.
    if (mesh.triangles.empty()) throw std::runtime_error("a collision mesh needs a triangle");
    return mesh;
}

struct Grid {
    Point origin = {}, scale = {};
    std::array<int, 3> cells = {};

    explicit Grid(const Mesh& mesh) {
        for (int i = 0; i < 3; i++) {
            const auto less = [i](const Point& a, const Point& b) { return a[i] < b[i]; };
            const auto [lowest, highest] = std::minmax_element(mesh.points.begin(), mesh.points.end(), less);
            origin[i] = (*lowest)[i];
            scale[i] = 1 / mesh.cell[i];
            // The highest point needs a cell of its own when it lies right on a border: from 0 to
            // 20 with cells of 10 makes 3 cells, not 2.
            cells[i] = Cell((*highest)[i], i) + 1;
        }
    }

    // Must round as the engine does, which looks up cells by position.
    int Cell(float position, int axis) const { return int((position - origin[axis]) * scale[axis]); }
};

// Whether the triangle's bounds touch the cell.
static bool IsIn(const Mesh& mesh, const Grid& grid, const Triangle& triangle, const std::array<int, 3>& cell) {
    // Compares bounds only, so a slanted triangle can be listed in a cell that it doesn't cross.
    // One that spans several cells is listed in each of them.
    for (int i = 0; i < 3; i++) {
        const auto [first, last] =
            std::minmax({mesh.points[triangle[0]][i], mesh.points[triangle[1]][i], mesh.points[triangle[2]][i]});
        if (cell[i] < grid.Cell(first, i) || cell[i] > grid.Cell(last, i)) return false;
    }
    return true;
}

DiscData MakeCollisionMesh(const DiscSource& source) {
    constexpr size_t kHeaderBytes = 80, kCellBytes = 16;
    const Mesh mesh = ReadMesh(source);
    const Grid grid(mesh);
    const auto& [nx, ny, nz] = grid.cells;

    Bytes points, triangles, cells, lists;
    for (const Point& point : mesh.points)
        for (float part : point) points.F32(part);
    for (const Triangle& triangle : mesh.triangles)
        for (uint16_t point : triangle) triangles.U16(point);
    const size_t pointStart = kHeaderBytes, cellStart = pointStart + points.Size();
    const size_t listStart = cellStart + kCellBytes * nx * ny * nz;
    for (int i = 0; i < nx * ny * nz; i++) {
        const size_t start = lists.Size();
        // z runs fastest and x slowest. In a grid of 2, 3 and 4 cells, cell 17 is 1,1,1, since 12
        // + 4 + 1 = 17.
        for (size_t j = 0; j < mesh.triangles.size(); j++)
            if (IsIn(mesh, grid, mesh.triangles[j], {i / (ny * nz), i / nz % ny, i % nz})) lists.U16(uint32_t(j));
        cells.U32(uint32_t((lists.Size() - start) / 2));
        // The offset counts from the start of the image; an empty cell has a count and an offset
        // of 0.
        cells.U32(lists.Size() == start ? 0 : uint32_t(listStart + start));
        cells.Zeros(8);
    }

    Bytes out;
    out.Zeros(32);
    for (int count : grid.cells) out.U32(count);
    out.U32(pointStart);
    for (float size : mesh.cell) out.F32(size);
    // The triangles begin where the lists end, which is known only after all cells are filled.
    out.U32(uint32_t(listStart + lists.Size()));
    for (float origin : grid.origin) out.F32(origin);
    out.U32(uint32_t(cellStart));
    for (Bytes* part : {&points, &cells, &lists, &triangles}) out.Data(part->Take());
    return {out.Take()};
}
