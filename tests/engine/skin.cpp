/*
 * Bends a square on one, two or three bones and reads the skinned vertices back to compare them
 * with positions worked out by hand. Sheet builds the square, Change swaps the actor on show, and
 * Move shifts two of its nodes and draws, after which Corner has the new positions. A second form
 * of the same skins, rewritten by InDisplayLists, must give the same vertices bit for bit. Damaged
 * images must be refused by the loader.
 */
#include "actorTest.h"
#include "bMaths/quaternion.h"
#include "damage.h"
#include "near.h"
#include "packing/bytes.h"

// A square that faces the viewer. Its left edge hangs on the first bone, its right edge on all of them alike, or on
// the second one when a corner has only one.
static ActorSource Sheet(int bones) {
    ActorPrim square = {BPRIMKIND_TRISTRIP};
    for (int i = 0; i < 4; ++i) {
        // The corners come as left lower, left upper, right lower, right upper, so Corner(2) is
        // the lower one of the right edge.
        const bool right = i >> 1, up = i & 1;
        ActorVertex corner = {
            {right * 2.f - 1, up * 2.f - 1, 0, 0, 0, -1, 200, 0, 0, 255, float(right), float(up)}};
        // With one bone, the left corners name bone 0 and the right ones bone 1.
        if (bones == 1) corner.pulls = {{right}};
        // Each corner lists all the bones, and its weights add up to 1: the left edge has 1 for
        // bone 0 and 0 for the others, the right edge an equal share of each.
        for (int bone = 0; bones > 1 && bone < bones; ++bone)
            corner.pulls.push_back({bone, right ? 1.f / float(bones) : float(bone == 0)});
        // The first target changes nothing; the second moves the right edge by 4 in z.
        corner.targets = {{}, {{0, 0, right ? 4.f : 0.f}}};
        square.vertices.push_back(corner);
    }
    return {
        .nodes = {{.name = "still", .palette = 0}, {.name = "side", .palette = 1}, {.name = "up", .palette = 2}},
        .skin = {{.prims = {square}}}};
}

class SoftSkins : public InstanceTest {
  protected:
    // Puts the actor of that name in the place of the last one.
    bool Change(const char* name) {
        // The pointer is cleared before the load, so that a failed one leaves no freed instance
        // behind for the next Change to free again.
        if (m_instance) baFreeActorInstance(m_instance);
        m_instance = nullptr;
        auto* actor = static_cast<_TBActor*>(bLoadResource(m_package, name, BRES_ACTOR, kDefaultResourceGroup));
        return actor && (m_instance = bInitActorInstance(nullptr, actor, 0));
    }

    void Move() {
        Node("side")->translation[0] = 3;
        Node("up")->translation[1] = 6;
        Draw();
    }

    const _TBPrimVertex& Corner(int number) const {
        return static_cast<const _TBPrimVertex*>(m_instance->skinned->data)[number];
    }
};

TEST_F(SoftSkins, FollowUpToThreeBones) {
    ASSERT_TRUE(LoadImage(StoreActor(Sheet(1)),
                          {{"two", "ACTR", StoreActor(Sheet(2))}, {"three", "ACTR", StoreActor(Sheet(3))}}));
    const struct {
        const char* name;
        // The node "side" moves by 3 in x and "up" by 6 in y. One bone gives 1 + 3 = 4; two give 1
        // + 3/2 = 2.5; three give 1 + 3/3 = 2 and -1 + 6/3 = 1.
        float x, y;  // of the right edge's lower corner
    } cases[] = {{"actor", 4, -1}, {"two", 2.5f, -1}, {"three", 2, 1}};
    for (const auto& c : cases) {
        ASSERT_TRUE(Change(c.name));
        Move();
        EXPECT_TRUE(Near(&Corner(0).x, {-1, -1, 0, 0, 0, -1})) << c.name;
        EXPECT_TRUE(Near(&Corner(2).x, {c.x, c.y, 0, 0, 0, -1})) << c.name;
        EXPECT_TRUE(Near(Pixel(kMiddleX, kMiddleY), {200, 0, 0})) << c.name << ": drawn where it was stretched to";
    }
    // The actor on three bones is still in place. Turning one of them half round makes its normal
    // (0, 0, 1) against two of (0, 0, -1), which blend to (0, 0, -1/3); only after normalizing is
    // the length 1 again.
    bmQuatYRotation(Node("side")->orientation, std::numbers::pi_v<float>);
    Draw();
    EXPECT_TRUE(Near(&Corner(2).nx, {0, 0, -1})) << "normals keep their length";
}

// The same skin with its colours and texture coordinates in a display list, where targets find their vertices too.
static std::vector<uint8_t> InDisplayLists(const std::vector<uint8_t>& image, int bones) {
    constexpr size_t kSkin = 32, kCommandBytes = 56, kVertexBytes = 52, kShapes = 80, kShapeBytes = 32;
    constexpr uint32_t kFlags = 2 | 4;  // with a second colour
    const Reader in(image);
    const uint32_t count = in.At(kSkin).U32(), vertices = in.At(kSkin + 4).U32(), morph = in.At(kSkin + 92).U32();
    // A vertex in the list takes the moved part plus 16 bytes: 4 of colour, 4 of second colour and
    // 8 of texture coordinates. That is 41 bytes with one bone and 40 with more.
    const uint32_t movedBytes = bones == 1 ? 25 : 24, inlineBytes = movedBytes + 16;

    Bytes out;
    out.Data(image);
    // The rearranged vertices go to the end and the skin is pointed at them. The old ones stay
    // where they were, so no other offset has to change.
    out.SetU32(kSkin + 4, uint32_t(out.Size()));
    const auto part = [&](uint32_t vertex, size_t at, size_t size) {
        return in.At(vertices + vertex * kVertexBytes + at).Bytes(size);
    };
    for (uint32_t i = 0; i < count; ++i) {
        // Of the 52 bytes of a vertex these 40 are kept, with the four at 24 brought forward
        // between the first two groups of twelve. The last 12 go into the display list.
        for (const auto& bytes : {part(i, 0, 12), part(i, 24, 4), part(i, 12, 12), part(i, 28, 12)})
            out.Data(bytes);
    }
    out.SetU32(kSkin + 52, kFlags);
    out.SetU32(kSkin + 56, uint32_t(out.Size()));
    out.U32(0);
    // For four corners on three bones the length is 56 + 4 * 40 = 216.
    out.U32(kCommandBytes + count * inlineBytes);
    out.SetU32(kSkin + 60, uint32_t(out.Size()));
    out.Zeros(kCommandBytes);
    for (uint32_t i = 0; i < count; ++i) {
        // The moved part stays zero here, since it depends on the bones; only what stays the same
        // from frame to frame is filled in.
        out.Zeros(movedBytes);
        out.Data(part(i, 40, 4));
        out.U32(0xFFFFFFFF);
        out.Data(part(i, 44, 8));
    }
    // Zero here goes with targets for display lists. The test of damaged images writes the same
    // value into a plain skin and expects a refusal.
    out.SetU32(morph + 8, 0);
    for (size_t at = morph + kShapes; at < morph + kShapes + 3 * count * kShapeBytes; at += kShapeBytes) {
        // The number of a vertex becomes its place in the list: vertex 2 on three bones is at 56 +
        // 2 * 40 = 136.
        out.SetU32(at + 12, kCommandBytes + in.At(at + 12).U32() * inlineBytes);
    }
    return out.Take();
}

TEST_F(SoftSkins, InDisplayListsAreDrawnAlike) {
    const std::vector<uint8_t> one = StoreActor(Sheet(1)), three = StoreActor(Sheet(3));
    ASSERT_TRUE(LoadImage(one, {{"one in lists", "ACTR", InDisplayLists(one, 1)},
                                {"three", "ACTR", three},
                                {"three in lists", "ACTR", InDisplayLists(three, 3)}}));
    for (const auto& [plain, inLists] :
         {std::pair{"actor", "one in lists"}, std::pair{"three", "three in lists"}}) {
        std::vector<_TBPrimVertex> corners[2];
        for (int i = 0; i < 2; ++i) {
            ASSERT_TRUE(Change(i ? inLists : plain));
            baSetMorphTarget(m_instance, nullptr, 2, 0.5f, 0, 0, 0, 0, 0);
            Move();
            // The corners are copied out, because the next Change frees the instance that holds
            // them.
            for (int corner = 0; corner < 4; ++corner) corners[i].push_back(Corner(corner));
        }
        // Half of the target's 4 is 2. This shows that the morph took effect, so that the
        // comparison below isn't one of two unmorphed skins.
        EXPECT_EQ(corners[0][2].z, 2) << "morphed";
        EXPECT_EQ(std::memcmp(corners[0].data(), corners[1].data(), 4 * sizeof(_TBPrimVertex)), 0) << inLists;
    }
}

TEST_F(SoftSkins, DamagedOnesAreRefused) {
    const std::vector<uint8_t> sound = StoreActor(Sheet(2));
    const Reader in(sound);
    // These places are read from the image itself, as they depend on what was stored before them.
    const uint32_t prims = in.At(48).U32(), vertices = in.At(36).U32(), morph = in.At(124).U32();
    // Values shifted by 24 change the high byte of a word. The sheet has vertices 0 to 3 and
    // palette entries 0 to 2, so vertex 4 and entry 9 are out of range.
    const DamagedImage cases[] = {
        {"no bones", 80, 0},
        {"four bones", 80, 4u << 24},
        {"fewer vertices than are drawn", 32, 3},
        {"a matrix that the primitive lacks", vertices + 24, 6u << 24},
        {"a palette entry that the actor lacks", prims + 8, 9u << 24},
        {"a target for a vertex that isn't there", morph + 92, 4},
        {"a target of display lists", morph + 8, 0},
        {"display lists beyond the end", 84, 2},
        {"indexed display lists", 84, 0x12, "is made of display lists"},
    };
    std::vector<DiscFile> files = StoreDamaged(sound, "ACTR", cases);
    ASSERT_TRUE(LoadImage(sound, files));
    ExpectRefused(cases, [&](NameCRC name) { return bLoadActorByCRC(m_package, name); });
}
