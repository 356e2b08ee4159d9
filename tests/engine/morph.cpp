/*
 * Sets morph weights on actor instances, draws, and reads back one corner of a triangle. The base
 * vertices belong to the mesh that all instances share, while blended ones go to a buffer of the
 * node instance. Corner picks that buffer when there is one, and so shows what would be drawn.
 * Weights take effect only with the next Draw, which is why each check follows one.
 */
#include "actorTest.h"
#include "near.h"

class MorphTargets : public InstanceTest {
  protected:
    // One triangle. Target 1 moves its second corner up, target 2 moves it to the right and turns its normal.
    static ActorBatch Triangle() {
        ActorPrim prim;
        for (const float x : {-1.f, 0.f, 1.f}) prim.vertices.push_back({{x, 0, 0, 0, 0, -1, 200, 0, 0, 255}});
        // The array starts with target 1, since 0 stands for the base shape. The second triple of
        // a target is what it adds to the normal.
        prim.vertices[1].targets = {{{0, 2, 0}}, {{2, 0, 0}, {0, 3, 0}}};
        return {.prims = {prim}};
    }

    static const _TBPrimVertex& Corner(const _TBActorNodeInstance* node) {
        const _TBVertexBuffer* vertices = node->morphed ? node->morphed : node->node->mesh->vertices;
        return static_cast<const _TBPrimVertex*>(vertices->data)[1];
    }
};

TEST_F(MorphTargets, AreBlendedByWeight) {
    ASSERT_TRUE(Place({.nodes = {{.name = "face", .batches = {Triangle()}}}}));
    const struct {
        const char* what;
        std::vector<uint8_t> targets;
        std::vector<float> weights;
        uint32_t flags;
        std::vector<float> corner;  // position and normal
    } cases[] = {
        {"both", {1, 2}, {0.5f, 0.25f}, 0, {0.5f, 1, 0, 0, 0, -1}},
        {"with normals", {2}, {1}, BMORPHCALL_NORMALS, {2, 0, 0, 0, std::sqrt(0.9f), -std::sqrt(0.1f)}},
        {"target 0 carries no weight", {0, 1}, {0.7f, 0.5f}, BMORPHCALL_NORMALS, {0, 1, 0, 0, 0, -1}},
        {"a target that isn't there", {3, 1}, {1, 0.5f}, 0, {0, 1, 0, 0, 0, -1}},
        {"more than six", {1, 1, 1, 1, 1, 1, 2}, {1, 1, 1, 1, 1, 1, 1}, 0, {0, 12, 0, 0, 0, -1}},
        {"none", {1, 2}, {0, 0}, 0, {0, 0, 0, 0, 0, -1}},
    };
    // Each case is copied because the call takes writable weights and may change them.
    for (auto c : cases) {
        baSetMorphTargetList(m_instance, nullptr, uint32_t(c.targets.size()), c.targets.data(), c.weights.data(),
                             c.flags);
        Draw();
        // With normals, (0, 0, -1) + (0, 3, 0) has length sqrt(10), so scaling it back to 1 gives
        // sqrt(0.9) and -sqrt(0.1). Of seven entries six count: 6 * 2 = 12, and the last, which
        // would move x, is dropped.
        EXPECT_TRUE(Near(&Corner(m_instance->rootNodeInstance).x, c.corner)) << c.what;
    }
    const uint8_t base = 0;
    float weight = 1;
    baSetMorphTargetList(m_instance, nullptr, 1, &base, &weight, 0);
    EXPECT_EQ(weight, 0) << "callers read it back";
}

TEST_F(MorphTargets, BelongToTheirInstanceAndNodes) {
    ASSERT_TRUE(Place({.nodes = {{.name = "face", .batches = {Triangle()}},
                                 {.name = "mouth", .parent = 0, .batches = {Triangle()}},
                                 {.name = "hat", .batches = {Triangle()}}}}));
    _TBActorInstance* other = bInitActorInstance(nullptr, m_instance->actor, 0);
    const auto height = [&](const char* name) { return Corner(Node(name)).y; };
    baSetMorphTarget(m_instance, Node("face"), 1, 1, 0, 0, 0, 0, 0);
    Draw();
    EXPECT_EQ(height("face"), 2);
    EXPECT_EQ(height("mouth"), 0);
    baSetMorphTarget(m_instance, Node("face"), 1, 0.5f, 0, 0, 0, 0, BMORPHCALL_CHILDREN);
    Draw();
    // The new weight replaces the old one: face and mouth each rise by 0.5 * 2 = 1.
    EXPECT_EQ(height("face") + height("mouth"), 2);
    EXPECT_EQ(height("hat"), 0);
    EXPECT_EQ(Corner(other->rootNodeInstance).y, 0) << "shared by all instances";
    baFreeActorInstance(other);
}
