/*
 * Builds shadow volumes from a hand-made square and compares the first side wall and the number of
 * vertices with worked values. The mesh of a placed box is given the square's positions, faces and
 * edges, and the instance is prepared after it is moved, so the walls appear at its new place.
 */
#include "bActor/stencilShadow.h"

#include "actorTest.h"
#include "near.h"

using ShadowVolumes = InstanceTest;

// A square with a front and a back: all its edges are silhouettes, except from the side.
TEST_F(ShadowVolumes, AreDrawnOutFromSilhouettes) {
    const std::array<float, 3> positions[] = {{0, 0, 0}, {0, 3, 0}, {3, 3, 0}, {3, 0, 0}};
    const _TBVolumeFace faces[] = {{{0, 0, 1}, 0}, {{0, 0, -1}, 0}};
    // Each edge names its two corners and the two faces beside it. As the faces look in opposite
    // directions, light that strikes one of them misses the other.
    const _TBVolumeEdge edges[] = {{{0, 1}, {0, 1}}, {{1, 2}, {0, 1}}, {{2, 3}, {0, 1}}, {{3, 0}, {0, 1}}};
    ASSERT_TRUE(Place({.nodes = {{.name = "square", .batches = {ActorBox(1, 1, 1, {})}}}}));
    _TBMesh* mesh = m_instance->actor->nodes[0].mesh;
    mesh->volumePositions = positions;
    mesh->volumeFaces = faces;
    mesh->volumeEdges = edges;
    m_instance->position[0] = 10;
    baPrepActorInstance(m_instance, BPREP_NODES);

    const struct {
        float light[4];
        uint32_t flags;
        int vertices;
        // A wall has four corners, so four edges make 16. It reaches 5 away from the light,
        // whatever the length of the light's vector. From the point (10, 3, -4), the corner (10,
        // 0, 0) goes along (0, -3, 4), of length 5, to (10, -3, 4).
        std::vector<float> corners[4];  // of the first edge
    } cases[] = {
        {{0, 0, -2}, BSHADOWVOLUME_DIRECTIONAL, 16, {{10, 3, 0}, {10, 3, 5}, {10, 0, 5}, {10, 0, 0}}},
        {{0, 0, 2}, BSHADOWVOLUME_DIRECTIONAL, 16, {{10, 0, 0}, {10, 0, -5}, {10, 3, -5}, {10, 3, 0}}},
        {{10, 3, -4}, 0, 16, {{10, 3, 0}, {10, 3, 5}, {10, -3, 4}, {10, 0, 0}}},
        {{0, 2, 0}, BSHADOWVOLUME_DIRECTIONAL, 0, {}},
    };
    for (const auto& c : cases) {
        _TBShadowVolume* volume = baCreateShadowVolume(m_instance, nullptr, c.light, 5, c.flags);
        ASSERT_TRUE(volume);
        EXPECT_EQ(volume->vertexCount, c.vertices);
        const auto* vertices = static_cast<const _TBPrimVertex*>(volume->vertices->data);
        for (int i = 0; i < 4; ++i) EXPECT_TRUE(Near(&vertices[i].x, c.corners[i]));
        baDeleteShadowVolume(volume);
    }

    // A hidden node adds no walls, yet the caller's own volume is still filled in and returned.
    baHideNode(m_instance->rootNodeInstance, 0);
    _TBShadowVolume own;
    ASSERT_EQ(baCreateShadowVolume(m_instance, &own, cases[0].light, 5, cases[0].flags), &own);
    EXPECT_EQ(own.vertexCount, 0);
    baDeleteShadowVolume(&own);
}
