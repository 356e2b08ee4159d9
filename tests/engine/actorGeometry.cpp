/*
 * Adds collision-like triangle data to an actor image by hand and checks how the engine exports
 * it. Two of three nodes get one triangle each, in elements of different sizes, so that the export
 * has to join unlike layouts. The test first asks for counts only, then exports the whole actor or
 * a branch in several spaces, and last reads one node's stored data directly.
 */
#include "actorTest.h"
#include "bActor/geometry.h"
#include "near.h"
#include "packing/bytes.h"

// One triangle: three indices, its first corner, and a raw word behind `gap` bytes that no field names. The last
// field has no place in it.
static void AddTriangles(Bytes& out, int gap) {
    // Four 16-bit indices and three floats take 20 bytes, so the word starts behind them and the
    // gap. A gap of 8 puts it at 28 in an element of 32 bytes.
    const int word = 20 + gap, stride = word + 4;
    const auto fill = [&](std::vector<int> offsets, size_t room) {
        for (const int offset : offsets) out.U8(offset);
        for (size_t i = offsets.size(); i < room; ++i) out.U8(kNoField);
    };
    out.U8(8);
    out.U8(1);
    out.U16(stride);
    // The next two lists run side by side: kinds of fields, then their offsets. Eight kinds but
    // seven offsets leave the last one at kNoField.
    fill({7, 8, 9, 13, 14, 15, 31, 10}, 24);
    fill({0, 2, 4, 8, 12, 16, word}, 24);
    fill({}, 13);
    fill({8, 12, 16}, 18);
    fill({word}, 7);
    fill({}, 2);
    // The fourth index only fills up the eight bytes before the floats.
    for (const int index : {0, 1, 2, 0}) out.U16(index);
    for (const float part : {1.f, 2.f, 3.f}) out.F32(part);
    out.Zeros(gap);
    out.U32(0xC0FFEE);
}

class ActorGeometry : public InstanceTest {
  protected:
    // Must match the start of an element written by AddTriangles, with the corner at byte 8.
    struct Triangle {
        int16_t index[4];
        float corner[3];
    };
};

TEST_F(ActorGeometry, IsExportedAsOneMesh) {
    Bytes image;
    image.Data(StoreActor({.nodes = {{.name = "root", .batches = {ActorBox(1, 1, 1, {})}},
                                     {.name = "plain", .parent = 0},
                                     {.name = "hat", .parent = 1, .batches = {ActorBox(1, 1, 1, {})}}}}));
    for (const int node : {0, 2}) {
        const size_t block = ActorNodeOffset(node) + 224;
        image.SetU32(block, 10);
        image.SetU32(block + 4, 1);
        // The data goes to the end of the image, so its offset has to be taken before it is added.
        image.SetU32(block + 16, uint32_t(image.Size()));
        AddTriangles(image, node * 4);
    }
    _TBActor* actor = LoadImage(image.Take());
    ASSERT_TRUE(actor);
    // The drawn boxes have 24 vertices each; the added triangles do not count here.
    EXPECT_EQ(bActorCountNoofVerts(actor), 48);
    m_instance = bInitActorInstance(nullptr, actor, 0);
    Node("hat")->translation[1] = 5;
    m_instance->position[2] = 7;
    Draw();

    int vertices, triangles, bytes;
    EXPECT_FALSE(
        baGetActorGeometry(m_instance, nullptr, 0, &vertices, &triangles, &bytes, nullptr, BGEOMEXPORT_COUNT));
    // Both blocks claim 10 vertices and one triangle. With gaps of 0 and 8 their elements take 24
    // and 32 bytes.
    EXPECT_EQ(vertices, 20);
    EXPECT_EQ(triangles, 2);
    EXPECT_EQ(bytes, 24 + 32) << "elements may differ in size";
    EXPECT_FALSE(baGetActorGeometry(m_instance, nullptr, 1, nullptr, nullptr, &bytes, nullptr, 0));
    EXPECT_EQ(bytes, 0);

    const struct {
        const char* node;
        uint32_t flags;
        int index;
        std::vector<float> corner;
    } cases[] = {{nullptr, BGEOMEXPORT_WORLD, 11, {1, 7, 10}},
                 {nullptr, BGEOMEXPORT_NODE, 11, {1, 2, 3}},
                 {"plain", 0, 1, {1, 7, 3}}};
    for (const auto& c : cases) {
        void* const buffer = baGetActorGeometry(m_instance, c.node ? Node(c.node) : nullptr, 0, nullptr, nullptr,
                                                &bytes, nullptr, c.flags | BGEOMEXPORT_ZERO);
        ASSERT_TRUE(buffer);
        // The hat's element is the last one and 32 bytes long.
        const uint8_t* const last = static_cast<uint8_t*>(buffer) + bytes - 32;
        Triangle hat;
        std::memcpy(&hat, last, sizeof hat);
        EXPECT_EQ(hat.index[1], c.index);
        EXPECT_TRUE(Near(hat.corner, c.corner));
        uint32_t word;
        std::memcpy(&word, last + 28, sizeof word);
        EXPECT_EQ(word, 0xC0FFEEu);
        // An exported buffer belongs to the caller.
        bkHeapFree(buffer);
    }
    const auto* stored =
        static_cast<const Triangle*>(baGetActorNodeGeometry(&actor->nodes[2], 0, &vertices, nullptr));
    ASSERT_TRUE(stored);
    // Stored indices are still those of the node alone, not shifted as in an export.
    EXPECT_EQ(stored->index[2], 2);
    EXPECT_FALSE(baGetActorNodeGeometry(&actor->nodes[1], 0, nullptr, nullptr));
}
