/*
 * Checks pools of small records, the extras, whose system calls back to fill, update, remove and
 * draw them. Here an extra is mostly one int; the callbacks note which ints were removed or
 * updated, and Render hands out the object matrix in force while drawing. The tests cover full
 * pools, extras without content, and systems attached to an actor instance or a node.
 */
#include "bActor/extra.h"

#include "actorTest.h"
#include "near.h"

class Extras : public InstanceTest {
  protected:
    // Runs before the destructors of the base classes, so the extra systems go first.
    ~Extras() override { baDeleteExtraSystem(nullptr); }

    static void Init(_TBExtraSystem*, uint8_t* extra, va_list arguments) {
        if (arguments) *reinterpret_cast<int*>(extra) = va_arg(arguments, int);
    }
    // Notes the request even when it refuses: 0 asks the pool to spare the extra whose number is
    // s_kept.
    static int Remove(_TBExtraSystem*, uint8_t* extra) {
        s_removed.push_back(*reinterpret_cast<int*>(extra));
        return s_removed.back() != s_kept;
    }
    static void Update(_TBExtraSystem*, int count, uint8_t** extras, float) {
        s_living.clear();
        for (int i = 0; i < count; ++i) s_living.push_back(*reinterpret_cast<int*>(extras[i]));
    }
    static void Render(_TBExtraSystem*, int, uint8_t**, void* context) {
        bdGetObjectMatrix(static_cast<float(*)[4]>(context));
    }

    _TBExtraSystem* Create(const char* name, int room, uint32_t flags = 0) {
        return baCreateExtraSystem(name, Init, Update, Remove, Render, nullptr, sizeof(int), room, flags, 0);
    }

    inline static std::vector<int> s_removed, s_living;
    inline static int s_kept = 0;
};

TEST_F(Extras, FullPoolsDropTheOldestThatMayGo) {
    Start();
    _TBExtraSystem* dust = Create("dust", 3);
    for (int i = 1; i <= 4; ++i) ASSERT_TRUE(baCreateExtra(dust, i)) << "rounded up to an even number";
    EXPECT_FALSE(baCreateExtra(dust, 5));
    dust->flags |= BEXTRA_RECYCLE;
    s_kept = 1;
    // With recycling on, the pool asks 1 first, is refused, and drops 2 instead. That leaves 1, 3,
    // 4, 5, so deleting index 1 below removes 3.
    EXPECT_TRUE(baCreateExtra(dust, 5));
    EXPECT_TRUE(baDeleteExtraInstance(dust, 1));
    int* six = static_cast<int*>(baCloneExtra(dust, dust->extras[0]));
    EXPECT_EQ(*six, 1);
    *six = 6;
    baUpdateExtraSystem(nullptr, 1);
    EXPECT_EQ(s_living, std::vector({1, 4, 5, 6}));
    EXPECT_EQ(s_removed, std::vector({1, 2, 3}));

    s_removed.clear();
    baSetExtraSystemLimit(dust, 8);
    // A new limit empties the pool from the newest to the oldest and overrides the refusal of 1.
    EXPECT_EQ(s_removed, std::vector({6, 5, 4, 1})) << "whether they may go or not";
    // Looked up anew, so the test doesn't rely on the old pointer after the change of limit.
    dust = baFindExtraSystem("dust");
    ASSERT_TRUE(dust);
    EXPECT_EQ(dust->capacity, 8);
    EXPECT_EQ(dust->count, 0);
    EXPECT_FALSE(baFindExtraSystem("smoke"));
}

TEST_F(Extras, MayHoldNothing) {
    Start();
    _TBExtraSystem* marks = baCreateExtraSystem("marks", nullptr, nullptr, nullptr, nullptr, nullptr, 0, 2, 0, 0);
    // Extras of size 0 still get addresses of their own, and a freed place is handed out again.
    const void* const first = baCreateExtra(marks);
    EXPECT_NE(baCreateExtra(marks), first);
    EXPECT_TRUE(baDeleteExtraInstance(marks, 0));
    EXPECT_EQ(baCreateExtra(marks), first);
}

TEST_F(Extras, FollowWhatTheyAreAttachedTo) {
    ASSERT_TRUE(Place({.nodes = {{.name = "root"}, {.name = "hand", .parent = 0}}}));
    // Each source moves along its own axis: the system 1 in x, the node 5 in y, the instance 7 in
    // z. A wrong place thus shows which one was lost or added.
    Node("hand")->translation[1] = 5;
    m_instance->position[2] = 7;
    Draw();
    // The rain gets no position of its own, so the origin as its place proves that
    // BEXTRA_WORLDSPACE ignores the instance's 7.
    _TBExtraSystem *sparks = Create("sparks", 2), *rain = Create("rain", 2, BEXTRA_WORLDSPACE);
    baCreateExtra(sparks, 1);
    baCreateExtra(rain, 1);
    baSetExtraSystemPosition(sparks, 1, 0, 0);
    const struct {
        _TBExtraSystem* system;
        _TBActorInstance* instance;
        _TBActorNodeInstance* node;
        std::vector<float> place;
    } cases[] = {{sparks, m_instance, Node("hand"), {1, 5, 7}},
                 {sparks, m_instance, nullptr, {1, 0, 7}},
                 {sparks, nullptr, nullptr, {1, 0, 0}},
                 {rain, m_instance, nullptr, {0, 0, 0}}};
    for (const auto& c : cases) {
        float matrix[4][4];
        baSetExtraSystemAttachment(c.system, c.instance, c.node);
        baUpdateExtraSystem(nullptr, 1);
        baRenderExtraSystem(c.system, matrix);
        EXPECT_TRUE(Near(matrix[3], c.place));
    }
}
