/*
 * Checks what becomes of a short model text: solids, nodes and their twins, light, cells and
 * animation keys. The fixture writes the text into a temporary folder and reads it back, so the
 * parser takes part in each test. Tests of shape and light look at the model itself; those of
 * animation and wrong input let Move turn it into an actor with keys, events and a box. Wrong
 * input has to throw a std::runtime_error whose message is compared word for word.
 */
#include "models/model.h"

#include <gtest/gtest.h>

#include <map>
#include <stdexcept>

#include "bMaths/pi.h"
#include "models/modelSet.h"
#include "models/moves.h"
#include "temporaryFolder.h"

class Models : public testing::Test {
  protected:
    Model Read(const std::string& text) {
        m_folder.Write("m.txt", text);
        return ReadModel(m_folder / "m.txt");
    }

    // Copies only names and parents, in the model's order, so that parent numbers still fit.
    // Segments, keys, events and the box are left to AddMoves.
    ActorSource Move(const std::string& text) {
        const Model model = Read(text);
        ActorSource actor;
        for (const ModelNode& node : model.nodes) actor.nodes.push_back({.name = node.name, .parent = node.parent});
        AddMoves(model, actor);
        return actor;
    }

    const TemporaryFolder m_folder;
};

using Corner = std::array<int, 3>;  // rounded, since the same place may have several points

static Corner Rounded(const Vector& v) {
    const auto round = [](float part) { return int(std::lround(part * 50)); };
    return {round(v.x), round(v.y), round(v.z)};
}

// A surface is closed and faces outwards when every side of a triangle is shared by a neighbour, which runs along
// it the other way, and the volume inside is positive.
TEST_F(Models, SolidsAreClosedAndFaceOutwards) {
    // The volumes follow from plain formulas. The second lathe is filled up to its axis: a disc of
    // kPi * 50 * 50 * 10 and a post of kPi * 30 * 30 * 30 make kPi * 52000. The first slab is a
    // square of 10000 less a notch of 100 * 80 / 2 = 4000, times 10. The straight hose has half a
    // ball at each end.
    const struct {
        const char* solid;
        float volume;  // of the smooth shape
    } cases[] = {
        {"box 100,60,40 round=0", 240000},
        {"box 100,60,40 round=12", 229000},
        {"box 100,60,40 round=0 flat", 240000},
        {"ball 100", kPi * 1e6f / 6},
        {"ball 100,50,20", kPi * 1e5f / 6},
        {"can 100,40", kPi * 1e5f},
        {"can 100,40 round=0 turn=30,40,50 at=7,8,9", kPi * 1e5f},
        {"lathe 0,0 50,0 0,90", kPi * 75000},
        {"lathe 30,0 50,0 50,10 30,10 30,40 round=4", kPi * 52000},
        {"slab 10 0,0 100,0 100,100 50,20 0,100 round=0", 60000},
        {"slab 20 ring 100,100 round=0", kPi * 50000 * (1 - 0.68f * 0.68f)},
        {"slab 20 gear 100,100 round=4", 125000},
        {"slab 20 text=O 100 round=4", 95000},
        {"slab 20 text=O____ 100 round=4", 95000},
        {"hose 20 0,0,0 0,100,0", kPi * 10000 + kPi * 4000 / 3},
        {"hose 20,10 0,0,0 40,0,0 40,40,0 40,40,60", 25000},
    };
    for (const auto& [solid, volume] : cases) {
        // Mirroring reverses the way corners run round a triangle, so a twin that kept their order
        // would face inwards and have a negative volume.
        for (const char* twin : {"", " mirror"}) {
            const Model model = Read("node a\n    " + std::string(solid) + twin);
            const Solid& made = model.nodes[0].pieces.back().solid;
            std::map<std::pair<Corner, Corner>, int> sides;
            float sum = 0, facing = 0;
            for (const auto& triangle : AllTriangles(made)) {
                const auto corner = [&](int i) { return made.points[triangle[i % 3]].position; };
                // Each triangle spans a tetrahedron with the origin, and its volume has a sign.
                // Over a closed surface these add up to the volume inside, wherever the origin
                // lies.
                sum += bDot(corner(0), bCross(corner(1), corner(2))) / 6;
                const Vector normal = bCross(corner(1) - corner(0), corner(2) - corner(0));
                for (int i = 0; i < 3; ++i) {
                    ++sides[{Rounded(corner(i)), Rounded(corner(i + 1))}];
                    facing = std::min(facing, bDot(bUnit(normal), made.points[triangle[i]].normal));
                }
            }
            int open = 0;
            // The lookup may add the reverse side with a count of 0 during the loop, which a
            // std::map allows: iterators and references stay valid. An unmatched side may so be
            // counted twice, but open is 0 only if all match.
            for (const auto& [side, count] : sides) open += sides[{side.second, side.first}] != count;
            EXPECT_EQ(open, 0) << solid << twin;
            EXPECT_NEAR(sum, volume, volume * 0.25f) << solid << twin;
            EXPECT_GT(facing, -0.01f) << solid << twin;
        }
    }
}

TEST_F(Models, TwinsStandOnTheOtherSide) {
    const Model model = Read(
        "part leg\n"
        "    node leftleg at=50,0,0 turn=0,0,10\n"
        "        box 10 at=-5,-20,3\n"
        "        node leftfoot at=0,-40,0\n"
        "node body at=0,100,0\n"
        "    copy leg mirror size=2\n");
    ASSERT_EQ(model.nodes.size(), 5u);
    EXPECT_EQ(model.nodes[3].name, "rightleg");
    EXPECT_EQ(model.nodes[4].name, "rightfoot");
    EXPECT_EQ(model.nodes[4].parent, 3);
    EXPECT_EQ(model.nodes[4].rest.at.y, -80);  // nodes keep no size, so what lies below has grown
    for (const auto& [left, right] : {std::pair{1, 3}, std::pair{2, 4}}) {
        // Carries a point up through the parents and stops before node 0, so the result is in the
        // body's own space.
        const auto inBody = [&](int node, const Vector& point) {
            Vector p = point;
            for (int i = node; i > 0; i = model.nodes[i].parent) p = model.nodes[i].rest.Put(p);
            return p;
        };
        // The left leg is turned, so negating the x of its place is not enough: the twin has to
        // lean the other way, too.
        const Vector a = inBody(left, {3, 4, 5}), b = inBody(right, {-3, 4, 5});
        EXPECT_NEAR(a.x, -b.x, 1e-3f);
        EXPECT_NEAR(a.y, b.y, 1e-3f);
        EXPECT_NEAR(a.z, b.z, 1e-3f);
    }
}

TEST_F(Models, PartsAndPlacesNamedLastCount) {
    const Model model = Read(
        "part body\n    node arm at=shoulder\n        ball 10 ffffff\n"
        "place shoulder 1,2,3\n"
        "place shoulder 4,5,6\n"
        "part hat\n    ball 10 ffffff\n"
        "part hat\n    node brim\n        ball 10 ffffff\n"
        "node root\n    copy body\n    copy hat\n");
    ASSERT_EQ(model.nodes.size(), 3u);
    EXPECT_EQ(model.nodes[1].rest.at.y, 5);
    // The first hat has no node, so a node called brim shows that the second one was copied.
    EXPECT_EQ(model.nodes[2].name, "brim");
}

// What is sunk into something is as light below as above, and glass alone is lit, too.
TEST_F(Models, HaveNoBlackSpots) {
    // The slab fills y = 0 to 100 and the post y = 50 to 350, so the post's lowest 50 are inside
    // the slab. The second text has the post alone.
    for (const char* text : {"node a\n    box 1000,100,1000 ffffff at=0,50,0 round=0\n"
                             "    box 100,300,100 ffffff at=0,200,0 round=0\n",
                             "node a\n    box 100,300,100 ffffff80 at=0,200,0 round=0\n"}) {
        Model model = Read(text);
        LightModel(model);
        const ModelPiece& post = model.nodes[0].pieces.back();
        for (size_t i = 0; i < post.light.size(); ++i)
            if (post.solid.points[i].normal.y == 0) EXPECT_GT(post.light[i], 0.7f) << text;
    }
}

// Every part of the surface is in one cell, and no part is lost.
TEST_F(Models, AreCutIntoCells) {
    Model model = Read("node a\n    ball 90\n    box 100,20,200 turn=10,20,30 round=0 at=30,0,0\n");
    LightModel(model);
    const auto areaOf = [](const SetSource& set) {
        float area = 0;
        for (size_t cell = 0; cell < set.cells.size(); ++cell) {
            for (const ActorBatch& batch : set.cells[cell]) {
                const std::vector<ActorVertex>& v = batch.prims[0].vertices;
                for (size_t i = 0; i < v.size(); i += 3) {
                    const Vector a(&v[i].x), b(&v[i + 1].x), c(&v[i + 2].x);
                    area += bLength(bCross(b - a, c - a)) / 2;
                }
                // A cell's number counts z fastest, so z is split off first. With counts of 4, 2
                // and 3, cell 17 has z = 17 % 3 = 2, then y = 5 % 2 = 1, then x = 2.
                size_t place = cell;
                for (const int axis : {2, 1, 0}) {
                    const int count = set.cellCount[axis], number = int(place % count);
                    const float size = (set.box[2 * axis + 1] - set.box[2 * axis]) / float(count);
                    for (const ActorVertex& vertex : v) {
                        const float from = (&vertex.x)[axis] - set.box[2 * axis] - float(number) * size;
                        EXPECT_TRUE(from > -0.01f && from < size + 0.01f) << "outside its cell";
                    }
                    place /= count;
                }
            }
        }
        return area;
    };
    // Cells of 1000 are larger than the model, so the first set is uncut and gives the area to
    // compare with.
    const SetSource whole = CutIntoCells(model, 1000), cut = CutIntoCells(model, 40);
    EXPECT_EQ(whole.cells.size(), 1u);
    EXPECT_GT(cut.cells.size(), 20u);
    EXPECT_NEAR(areaOf(cut), areaOf(whole), areaOf(whole) * 1e-4f);
}

// Goes straight from key to key: 50 at frame 0 and 90 at frame 20 make 70 at frame 10. Beyond the
// last key it carries on along the last pair. It needs at least one key, and neighbouring keys
// must differ in frame, or it divides by 0.
static float ValueAt(const std::vector<ActorKey>& keys, int frame, int component) {
    size_t next = 1;
    while (next + 1 < keys.size() && keys[next].frame < frame) ++next;
    if (keys.size() == 1) return keys[0].value[component];
    const ActorKey &a = keys[next - 1], &b = keys[next];
    const float t = float(frame - a.frame) / float(b.frame - a.frame);
    return std::lerp(a.value[component], b.value[component], t);
}

TEST_F(Models, MoveAsTheirKeysSay) {
    const ActorSource actor = Move(
        "node root\n"
        "    node leftarm at=10,50,0\n"
        "    node rightarm at=-10,50,0\n"
        "anim lift 20\n"
        "    leftarm y 0:0 20:40\n"
        "    event 5 playsfx lift.wav\n"
        "anim swing 40 loop mirror=20\n"
        "    root z 0:0 40:-80\n"
        "    leftarm x 0:0 20:8\n"
        "    event 10 node=leftarm ANIMEFFECT dust\n");
    ASSERT_EQ(actor.segments.size(), 2u);
    // Both ends of a segment count: lift takes frames 0 to 20, so swing runs from 21 to 61.
    const int swing = actor.segments[1].start;
    EXPECT_EQ(swing, 21);
    EXPECT_EQ(actor.segments[1].end, 61);

    const auto &root = actor.nodes[0], &left = actor.nodes[1], &right = actor.nodes[2];
    // Keys add to the place where a node rests, so 40 on top of 50 gives 90. The slow start fits 3
    // * t^2 - 2 * t^3: frame 4 of 20 is t = 0.2, and 0.104 * 40 = 4.16, where a straight line
    // would give 8. With mirror=20 the right arm starts where the left one is after 20 frames,
    // with x negated: -18.
    const struct {
        const ActorNode& node;
        int frame, component;
        float value;
    } cases[] = {
        {left, 0, 1, 50},           {left, 10, 1, 70},
        {left, 20, 1, 90},          {left, 4, 1, 54.2f},  // it starts slowly
        {right, 10, 1, 50},                               // what an animation doesn't name rests
        {left, swing, 1, 50},       {left, swing, 0, 10},
        {left, swing + 20, 0, 18},  {left, swing + 40, 0, 10},
        {right, swing, 0, -18},     {right, swing + 20, 0, -10},  // mirrored, and half a round later
        {root, swing + 10, 2, -20}, {root, swing + 40, 2, -80},   // a loop that goes on keeps its speed
    };
    for (const auto& c : cases)
        EXPECT_NEAR(ValueAt(c.node.translation, c.frame, c.component), c.value, 0.2f) << c.node.name << c.frame;

    ASSERT_EQ(root.events.size(), 1u);
    EXPECT_EQ(root.events[0].name + root.events[0].text, "ANIMEVENTplaysfx lift.wav");
    ASSERT_EQ(left.events.size(), 1u);
    EXPECT_EQ(left.events[0].frame, swing + 10);
    EXPECT_EQ(left.events[0].name + left.events[0].text, "ANIMEFFECTdust");
}

TEST_F(Models, DoNotSinkIntoTheFloor) {
    // The 60 of root and the -60 of motion cancel, so whole turns about a point on the floor.
    const ActorSource actor = Move(
        "node root at=0,60,0\n"
        "    node motion at=0,-60,0\n"
        "        node whole\n"
        "            box 100 at=0,50,0 round=0\n"
        "anim fall 20\n"
        "    whole turnx 0:0! 10:90! 20:90\n"
        "anim jump 20\n"
        "    whole turnx 0:90\n"
        "    whole y 0:0 20:80\n");
    const std::vector<ActorKey>& whole = actor.nodes[2].translation;
    EXPECT_NEAR(ValueAt(whole, 0, 1), 0, 0.2f);
    // At 45 degrees the lowest edge would be at -50 * sqrt(0.5), about -35.4, so the node is
    // raised by as much.
    EXPECT_NEAR(ValueAt(whole, 5, 1), 50 * std::sqrt(0.5f), 0.2f);  // on its edge
    EXPECT_NEAR(ValueAt(whole, 20, 1), 50, 0.2f);
    // Frame 41 ends the jump, which starts at 21. The turned box needs 50 to clear the floor and
    // its key gives 80, so nothing is added.
    EXPECT_NEAR(ValueAt(whole, 41, 1), 80, 0.2f);  // high enough by itself
    EXPECT_NEAR(actor.box[2], 0, 0.01f);
}

TEST_F(Models, SayWhatIsWrongAndWhere) {
    const struct {
        const char* text;
        const char* error;
    } cases[] = {
        {"", "a model needs a node"},
        {"part", "m.txt:1: a word is missing"},
        {"box 10", "m.txt:1: a solid outside a node"},
        {"node a\n    bax 10", "m.txt:2: there is no 'bax'"},
        {"node a\n    box red", "m.txt:2: 'box' needs a size"},
        {"node a\n    box 10 rad", "m.txt:2: there is no colour 'rad'"},
        {"node a\n    box 10 at=1,2", "m.txt:2: '1,2' needs three numbers"},
        {"node a\n    box 10 at=1,2,x", "m.txt:2: 'x' is no number"},
        {"node a\n    box 10 round=2 size=2 rond=50", "m.txt:2: 'rond' means nothing here"},
        {"node a\n    box 10 ff0000 00ff00", "m.txt:2: a solid has one colour"},
        {"node a b", "m.txt:1: 'b' means nothing here"},
        {"node a\nanim b 9 lop", "m.txt:2: 'lop' means nothing to an animation"},
        {"node a\n    box 10\n        target 0",
         "m.txt:3: below a solid stands 'target' and a number from 1 to 255"},
        {"node a\n    copy leg", "m.txt:2: there is no part 'leg'"},
        {"node a\n    node b mirror", "m.txt:2: the twin of 'b' needs a name: call one left and the other right"},
        {"node a\nanim b 9\n    c x 0:1", "m.txt:3: there is no node 'c'"},
        {"node a\nanim b 9\n    a w 0:1", "m.txt:3: there is no channel 'w'"},
        {"node a\nanim b 9\n    a x 3:1 2:1", "m.txt:3: the frames must go up"},
        {"node a\nanim b 9\n    a x", "m.txt:3: a channel needs a key"},
        {"node a\nanim b 9\n    event 3 hitenemyweek", "m.txt:3: there is no event 'hitenemyweek'"},
    };
    for (const auto& [text, error] : cases) {
        try {
            Move(text);
            ADD_FAILURE() << error;
        } catch (const std::runtime_error& thrown) {
            EXPECT_STREQ(thrown.what(), error);
        }
    }
}
