/*
 * Builds collision meshes from lines of text, stores them in a package and sends rays and moving
 * spheres through them. Image turns text into a mesh image; Load wraps it in a package, fixes that
 * up in heap memory and returns the mesh, leaving the package in m_package for TearDown. The mesh
 * queries are compared with single-triangle tests run over the whole triangle list and with
 * contacts worked out by hand. Images with one spoiled byte must not load at all.
 */
#include "bMaths/collisionMesh.h"

#include <algorithm>

#include "bKernel/heap.h"
#include "bMaths/random.h"
#include "models/collisionMesh.h"
#include "near.h"
#include "temporaryFolder.h"

namespace {

// Spreads 0 to 32767 evenly over -range to +range: 32767 / 16383.5 - 1 is 1.
float Random(float range) { return (float(bmRand()) / 16383.5f - 1) * range; }

// A package of one collision mesh, held whole.
class CollisionMesh : public testing::Test {
  protected:
    void SetUp() override { bInitResources(); }
    void TearDown() override { bkClosePackage(m_package); }

    std::vector<uint8_t> Image(const std::string& text) {
        m_folder.Write("mesh.txt", text);
        return MakeCollisionMesh({m_folder.Path(), {"mesh.txt"}}).bytes;
    }

    // Overwrites m_package without closing it, so a test that loads more than once must close the
    // earlier package itself.
    const _TBCollisionMesh* Load(std::vector<uint8_t> image) {
        const std::vector<uint8_t> bytes = WritePackage(2, {{"room", "CMES", std::move(image)}});
        auto* memory = static_cast<uint8_t*>(bkHeapAlloc(uint32_t(bytes.size()), BHEAP_DATA));
        std::copy(bytes.begin(), bytes.end(), memory);
        m_package = bFixupPackage("test", 0, memory, int(bytes.size()));
        return static_cast<_TBCollisionMesh*>(bLoadResource(m_package, "room", BRES_COLLISIONMESH, 0));
    }

    TemporaryFolder m_folder;
    _TBPackageIndex* m_package = nullptr;
};

_TBCollisionTriangle TriangleOf(const _TBCollisionMesh& mesh, size_t number) {
    _TBCollisionTriangle triangle;
    for (int i = 0; i < 3; i++) std::ranges::copy(mesh.vertices[mesh.triangles[number][i]], triangle.vertex[i]);
    return triangle;
}

}  // namespace

TEST_F(CollisionMesh, GridMissesNoTriangle) {
    std::string text = "cell 3 4 5\n";
    for (int i = 0; i < 40; i++) {
        text += "triangle";
        // Corners stay within 20 + 6 = 26 of the origin on each axis, so the box at 30 encloses
        // all 40 triangles. Its six faces add two triangles each, which makes 52.
        const float centre[3] = {Random(20), Random(20), Random(20)};
        for (int j = 0; j < 9; j++) text += ' ' + std::to_string(centre[j % 3] + Random(6));
        text += '\n';
    }
    const _TBCollisionMesh* mesh = Load(Image(text + "box -30 -30 -30  30 30 30\n"));
    ASSERT_TRUE(mesh);
    ASSERT_EQ(mesh->triangles.size(), 52u);

    size_t found = 0;
    for (int i = 0; i < 2000; i++) {
        const _TBCollisionRay ray{{Random(40), Random(40), Random(40), 1}, {Random(40), Random(40), Random(40)}};
        const _TBCollisionSphere sphere{{ray.start[0], ray.start[1], ray.start[2], 1}, 2};
        std::vector<float> rayTimes, sphereTimes;
        // The reference answer asks every triangle, without the grid. It reads them back from the
        // mesh, so rounding in the text cannot set the two sides apart.
        for (size_t j = 0; j < mesh->triangles.size(); j++) {
            const _TBCollisionTriangle triangle = TriangleOf(*mesh, j);
            _TBCollisionInfo info;
            info.flags = BCOLLISION_T;
            if (bmCollideRayTriangle(&ray, &triangle, &info)) rayTimes.push_back(info.t);
            if (bmCollideSphereTriangle(&sphere, &triangle, ray.direction, &info)) sphereTimes.push_back(info.t);
        }
        std::ranges::sort(rayTimes);
        std::ranges::sort(sphereTimes);
        found += rayTimes.size() + sphereTimes.size();

        const auto expect = [&](const std::vector<float>& times, auto collide) {
            // Room for more than the 52 triangles, so the first query must return every contact,
            // ordered by t. With room for 2 it must keep the two nearest, not the first two it
            // comes across.
            _TBCollisionInfo hits[60];
            int count = std::size(hits);
            EXPECT_EQ(collide(&count, hits), !times.empty());
            EXPECT_TRUE(std::ranges::equal(times, std::span(hits, count), {}, {}, &_TBCollisionInfo::t)) << i;
            count = 2;
            collide(&count, hits);
            ASSERT_EQ(count, std::min<int>(2, int(times.size())));
            for (int j = 0; j < count; j++) EXPECT_EQ(hits[j].t, times[j]);
        };
        expect(rayTimes, [&](int* count, auto* hits) { return bmCollideRayMesh(&ray, mesh, count, hits); });
        expect(sphereTimes, [&](int* count, auto* hits) {
            return bmCollideSphereMesh(&sphere, mesh, ray.direction, count, hits);
        });
    }
    // If nearly nothing were hit, the comparisons above would pass on empty lists.
    EXPECT_GT(found, 1000u);
}

TEST_F(CollisionMesh, ContactsTellWhatWasAskedAndTheTriangle) {
    const _TBCollisionMesh* mesh = Load(Image("triangle 0 0 0  4 0 0  0 0 4\ntriangle 0 2 0  4 2 0  0 2 4\n"));
    ASSERT_TRUE(mesh);
    const _TBCollisionRay ray{{1, 4, 1, 1}, {0, -8, 0}};
    _TBCollisionInfo hits[3];
    // Set on the first contact only, yet the second is expected to have its point too. The ray
    // falls 8 units from y = 4, so it meets the triangle at y = 2 at t = 0.25 and the one at y = 0
    // at t = 0.5.
    hits[0].flags = BCOLLISION_POINT;
    int count = 3;
    EXPECT_EQ(bmCollideRayMesh(&ray, mesh, &count, hits), 1);
    ASSERT_EQ(count, 2);
    EXPECT_EQ(hits[0].reason, 1);
    EXPECT_TRUE(Near(hits[0].point, {1, 2, 1, 1}));
    EXPECT_EQ(hits[1].reason, 0);
    EXPECT_TRUE(Near(hits[1].point, {1, 0, 1, 1}));
}

TEST_F(CollisionMesh, BoxesHaveSixFaces) {
    const _TBCollisionMesh* mesh = Load(Image("box 0 0 0  10 20 30\n"));
    ASSERT_TRUE(mesh);
    for (int axis = 0; axis < 3; ++axis) {
        // 4, 5 and 6 lie off the diagonals of the faces (4/10, 5/20 and 6/30 all differ), so the
        // ray crosses one triangle of a face, not the edge shared by two.
        _TBCollisionRay ray{{4, 5, 6, 1}, {0, 0, 0}};
        ray.start[axis] = -40;
        ray.direction[axis] = 80;
        _TBCollisionInfo hits[12];
        int count = std::size(hits);
        bmCollideRayMesh(&ray, mesh, &count, hits);
        EXPECT_EQ(count, 2) << "in and out again along axis " << axis;
    }
}

TEST_F(CollisionMesh, DamagedImagesAreRefused) {
    const std::vector<uint8_t> sound = Image("box 0 0 0  1 1 1\n");
    // The number of cells along x, the offsets of vertices, triangles and cells, the first cell's count and list.
    const size_t cells = sound[79];
    for (const size_t at : {size_t(32), size_t(44), size_t(60), size_t(76), cells, cells + 4}) {
        std::vector<uint8_t> image = sound;
        // Words are stored high byte first, so this makes each of them at least 0x7F000000, far
        // beyond the image.
        image[at] = 0x7F;
        EXPECT_FALSE(Load(std::move(image))) << at;
        bkClosePackage(std::exchange(m_package, nullptr));
    }
}
