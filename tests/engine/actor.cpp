/*
 * Stores a small robot as an actor image, loads it through the engine and compares the result with
 * its description. The first test follows the node links, animation keys, events and segments. The
 * second overwrites single values of the same image and expects the loader to refuse the results,
 * while the intact image in the same package must still load.
 */
#include "bActor/actor.h"

#include "actorTest.h"
#include "damage.h"

class Actors : public ActorTest {
  protected:
    static ActorSource Robot() {
        ActorSource robot;
        // Parents are given by index. Root and prop have none and so share the top ring, body and
        // head share the one below root, and arm is alone under body.
        robot.nodes = {
            {.name = "root", .events = {{3, "ANIMEVENT", "step left"}, {9, "ANIMEVENT", ""}}},
            {.name = "body", .parent = 0, .batches = {ActorBox(2, 3, 1, {200, 0, 0})}},
            {.name = "arm", .parent = 1, .translation = {{0, {4, 1, 0}}, {10, {4, 5, -2}}}, .palette = 1},
            {.name = "head", .parent = 0, .rotation = {{0, {0, 0, 0, 1}}, {10, {0, 1, 0, 0}}}},
            {.name = "prop", .scale = {{0, {2, 3, 4}}}}};
        robot.segments = {{"walk", 0, 10}, {"stand", 4, 4, 512}};
        return robot;
    }
};

TEST_F(Actors, AreReadWithTheirTreeTracksAndEvents) {
    _TBActor* actor = Load(Robot());
    ASSERT_TRUE(actor);
    ASSERT_EQ(actor->nodes.size(), 5u);
    // Views the nodes as an array so that they can be bound to names; the size check above has to
    // come first.
    const auto& [root, body, arm, head, prop] = *reinterpret_cast<_TBActorNode(*)[5]>(actor->nodes.data());
    // Siblings form a closed ring in both directions, and a node without siblings is its own next.
    EXPECT_TRUE(root.next == &prop && prop.next == &root && root.prev == &prop && !root.parent);
    EXPECT_TRUE(root.firstChild == &body && body.next == &head && head.next == &body && body.firstChild == &arm);
    EXPECT_TRUE(arm.parent == &body && arm.next == &arm && !arm.firstChild);

    EXPECT_EQ(arm.name, bkStringCRC("arm"));
    EXPECT_EQ(arm.type, BNODETYPE_BONE);
    EXPECT_EQ(arm.paletteIndex, 1u);
    EXPECT_EQ(arm.channels, BNODE_TRANSLATES);
    ASSERT_EQ(arm.translation.keys.size(), 2u);
    const _TBAnimKey3& key = arm.translation.keys[1];
    EXPECT_EQ(key.frame, 10);
    // Keys hold scaled values: stored value times scale plus bias gives back the -2 of frame 10.
    EXPECT_NEAR(key.value[2] * arm.translation.scale[2] + arm.translation.bias[2], -2, 1e-4f);
    EXPECT_EQ(head.rotation.keys.size(), 2u);
    EXPECT_EQ(prop.scale.keys.size(), 1u);

    ASSERT_EQ(root.events.size(), 2u);
    EXPECT_EQ(root.events[0].frame, 3);
    EXPECT_STREQ(root.events[0].name, "ANIMEVENT");
    EXPECT_STREQ(root.events[0].text, "step left");
    EXPECT_STREQ(root.events[1].text, "");

    EXPECT_EQ(actor->animLength, 10 * kTimePerFrame);
    const _TBActorAnimSegment* stand = baFindAnimSegment(actor, "stand");
    ASSERT_TRUE(stand);
    EXPECT_EQ(stand->start, 4 * kTimePerFrame);
    EXPECT_EQ(stand->speed, 512);
    EXPECT_FALSE(baFindAnimSegment(actor, "run"));
}

TEST_F(Actors, DamagedImagesAreRefused) {
    const std::vector<uint8_t> sound = StoreActor(Robot());
    const size_t body = ActorNodeOffset(1), arm = ActorNodeOffset(2);
    const DamagedImage cases[] = {
        {"no nodes", 128, 0},
        {"a node beyond the end", 128, 0xFFFFFFF0},
        {"more segments than the image holds", 152, 0x10000000},
        {"a segment that ends before it starts", 224 + 5 * 296 + 4, 11 * 1024},
        {"a ring that never closes", ActorNodeOffset(4) + 256, uint32_t(arm)},
        {"a child that is its own ancestor", arm + 268, uint32_t(body)},
        {"a palette entry that the actor lacks", arm + 176, 2},
        {"more keys than the image holds", arm, 0xFFFF},
        {"an event without text", ActorNodeOffset(0) + 280, uint32_t(sound.size() - 16)},
        {"fewer vertices than are drawn", body + 112, 23},
        {"more batches than there are", body + 112 + 20, 2},
        {"a pass that starts behind the vertices", body + 112 + 24, 1},
        {"display lists", body + 112 + 76, 0x10, "is made of display lists"},
    };
    std::vector<DiscFile> files = StoreDamaged(sound, "ACTR", cases);
    std::vector<uint8_t> cut = sound;
    cut.resize(cut.size() / 2);
    files.push_back({"a cut image", "ACTR", cut});

    // The intact image must load, or the refusals below would prove nothing about the damage.
    ASSERT_TRUE(LoadImage(sound, files));
    ExpectRefused(cases, [&](NameCRC name) { return bLoadActorByCRC(m_package, name); });
    EXPECT_FALSE(bLoadActorByCRC(m_package, bkStringCRC("a cut image")));
}
