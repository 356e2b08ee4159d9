/*
 * Lets a collision mesh follow the nodes of an actor and checks what hits it and what it hits.
 * Actor and mesh are made from the same clock, so their nodes match by name. One test casts rays
 * and a sphere at the nodes where they now stand. Another moves nodes and asks which balls were
 * struck on the way since the mesh was last updated. The last one loads damaged meshes and one
 * that does not fit the actor.
 */
#include "bMaths/animCollisionMesh.h"

#include <numbers>

#include "actorTest.h"
#include "bMaths/quaternion.h"
#include "damage.h"
#include "models/modelActor.h"
#include "models/modelCollision.h"
#include "near.h"

// A clock hand along x with a block at its end, and a cuckoo.
constexpr const char* kClock =
    "node clock\n"
    "    node hand\n"
    "        box 2 at=10,0,0 round=0\n"
    "    node door\n"
    "        node cuckoo at=0,-20,0\n"
    "            box 2 round=0\n";

class MovingCollisions : public InstanceTest {
  protected:
    // Runs before the base destructors, so the follower goes before the instance, mesh and package
    // that it depends on. Without a root it was never set up.
    ~MovingCollisions() override {
        if (m_follower.rootNode) bmFreeACMeshInstance(&m_follower);
    }

    // The clock, followed by a mesh of its own.
    void Start(std::vector<DiscFile> files = {}) {
        files.push_back({"hit", "ACOL", MakeMovingCollisionMesh(Source(kClock)).bytes});
        _TBActor* actor = LoadImage(MakeActor(Source(kClock)).bytes, std::move(files));
        auto* mesh =
            static_cast<_TBACMesh*>(bLoadResource(m_package, "hit", BRES_ANIMCOLLISIONMESH, kDefaultResourceGroup));
        ASSERT_TRUE(actor && mesh);
        m_instance = bInitActorInstance(nullptr, actor, 0);
        // Puts the nodes in place before the mesh starts to follow them.
        Draw();
        ASSERT_TRUE(bmInitACMeshInstance(&m_follower, mesh, m_instance));
    }

    _TBACMeshInstance m_follower;
};

TEST_F(MovingCollisions, RaysAndSpheresMeetTheNodesWhereTheyAre) {
    Start();
    m_instance->position[0] = 100;
    // Doubles the scale: twice the old one plus none of the second vector.
    bmVectorCombine(m_instance->scale, m_instance->scale, 2, bIdentityVector, 0);
    Node("cuckoo")->translation[2] = -5;
    Draw();
    // An origin and a whole path, so t is the fraction of that path. The block reaches from z = -2
    // to 2 at x = 120; from z = -10 along 20 it is entered at 8 / 20 = 0.4 and left at 12 / 20 =
    // 0.6.
    const _TBCollisionRay rays[] = {{{121, 0.5f, -10, 1}, {0, 0, 20, 0}}, {{100, -40, -30, 1}, {0, 0, 30, 0}}};
    const _TBAnimatingCollisionInfo wanted = {{.flags = BCOLLISION_POINT | BCOLLISION_NORMAL}};
    _TBAnimatingCollisionInfo hits[3] = {wanted};
    // Goes in as the room in the array and comes out as the number of hits, so it is set again
    // before the later calls.
    int count = 3;
    ASSERT_TRUE(bmCollideRayACMeshInstance(&rays[0], &m_follower, &count, hits));
    EXPECT_EQ(count, 2);
    EXPECT_NEAR(hits[0].t, 0.4f, 1e-4f);
    EXPECT_NEAR(hits[1].t, 0.6f, 1e-4f);
    EXPECT_TRUE(Near(hits[0].point, {121, 0.5f, -2}));
    EXPECT_TRUE(Near(hits[0].normal, {0, 0, -1}));
    EXPECT_EQ(hits[0].actorNode, Node("hand"));

    // The cuckoo's centre is at z = 2 * -5 = -10 and its front at -12. The ball's own front starts
    // at -27 and so travels 15 of the 30.
    const _TBCollisionSphere ball = {{100, -40, -30, 1}, 3};
    count = 1;
    hits[0] = wanted;
    ASSERT_TRUE(bmCollideSphereACMeshInstance(&ball, &m_follower, rays[1].direction, &count, hits));
    EXPECT_NEAR(hits[0].t, 0.5f, 0.01f) << "the front at z = -12 is 15 away from the ball";
    EXPECT_EQ(hits[0].instanceNode, bmFindACMeshNode(m_follower.rootNode, "cuckoo"));

    baHideNode(Node("door"), 0);
    count = 1;
    EXPECT_TRUE(bmCollideRayACMeshInstance(&rays[1], &m_follower, &count, hits)) << "hides only itself";
    // Hiding takes effect at once, without drawing in between.
    baHideNode(Node("cuckoo"), 0);
    count = 1;
    EXPECT_FALSE(bmCollideRayACMeshInstance(&rays[1], &m_follower, &count, hits));
}

TEST_F(MovingCollisions, StrikeWhatStandsInTheirWay) {
    Start();
    const float half = std::sqrt(0.5f);
    const struct {
        const char* what;
        float ball[4];
        int kind;
        float t, point[3];
    } cases[] = {
        // The block's side comes within 1 of a centre that is 10 away from the axis: sin(a) = 0.2.
        {"turned", {10 * half, 10 * half, 0, 1}, BACMESH_TURNED, (45 - 11.537f) / 90, {}},
        {"moved", {0, -20, -8, 1}, BACMESH_MOVED, 0.6f, {0, -20, -7}},
        {"touched from the start", {10, 0, 1.5f, 1}, BACMESH_MOVED, 0, {10, 0, 1}},
        {"passed by", {0, -10, 0, 1}, 0, 0, {}},
        {"nowhere", {NAN, 0, 0, 1}, 0, 0, {}},
    };
    // Swings the hand from x towards y, past the first ball, while the cuckoo only slides. The
    // follower still remembers the places from Start, and the way between the two is what gets
    // tested.
    bmQuatZRotation(Node("hand")->orientation, -std::numbers::pi_v<float> / 2);
    Node("cuckoo")->translation[2] = -10;
    Draw();
    for (const auto& c : cases) {
        _TBCollisionSphere ball = {{}, 1};
        std::copy_n(c.ball, 4, ball.centre);
        _TBAnimatingCollisionInfo hit;
        hit.flags = BCOLLISION_POINT;
        EXPECT_EQ(bmCollideACMeshInstanceSphere(&m_follower, &ball, &hit), c.kind) << c.what;
        if (c.kind == 0) continue;
        EXPECT_NEAR(hit.t, c.t, 0.01f) << c.what;
        const float gap = bmVectorDistance(hit.point, ball.centre);
        // A ball struck on the way is touched at its surface, 1 from its centre. The one touched
        // from the start is already 0.5 deep, so the nearest point is 0.5 away.
        EXPECT_NEAR(gap, c.t == 0 ? 0.5f : 1, 0.05f) << c.what;
    }
    // Makes the present places the start of the next move, so a ball that was struck before is now
    // left alone.
    bmUpdateACMeshInstance(&m_follower);
    const _TBCollisionSphere ball = {{10 * half, 10 * half, 0, 1}, 1};
    _TBAnimatingCollisionInfo hit;
    EXPECT_FALSE(bmCollideACMeshInstanceSphere(&m_follower, &ball, &hit)) << "nothing moved since";
}

TEST_F(MovingCollisions, DamagedMeshesAreRefusedAndStrangersTold) {
    const std::vector<uint8_t> sound = MakeMovingCollisionMesh(Source(kClock)).bytes;
    constexpr size_t kRoot = 36, kHand = kRoot + 64;
    const DamagedImage cases[] = {
        {"a root beyond the end", 32, 0x7FFFFFFF},
        {"a ring that never closes", kHand, kRoot},
        {"more triangles than the image holds", kHand + 56, 0x10000000},
        {"vertices beyond the end", kHand + 52, uint32_t(sound.size() - 12)},
    };
    std::vector<DiscFile> files = StoreDamaged(sound, "ACOL", cases);
    // The actor has a clock but no spring, so this mesh fits only in part.
    files.push_back({"stranger", "ACOL", MakeMovingCollisionMesh(Source("node clock\n    node spring\n")).bytes});
    Start(files);
    ExpectRefused(cases, [&](NameCRC name) { return bLoadAnimatingCollisionMeshByCRC(m_package, name); });
    _TBACMesh* stranger = bLoadAnimatingCollisionMeshByCRC(m_package, bkStringCRC("stranger"));
    ASSERT_TRUE(stranger);
    _TBACMeshInstance* follower = nullptr;
    // A misfit is logged, not refused: the nodes that match still follow. Given null, the call
    // makes the instance itself, and the test has to free it.
    const std::string log = LogOf([&] { follower = bmInitACMeshInstance(nullptr, stranger, m_instance); });
    EXPECT_TRUE(Contains(log, "incompatible with supplied actor"));
    EXPECT_TRUE(bmFindACMeshNode(follower->rootNode, "clock"));
    EXPECT_FALSE(bmFindACMeshNode(follower->rootNode, "spring")) << "follows nothing";
    // The follower goes first, as it was built from the mesh deleted next.
    bmFreeACMeshInstance(follower);
    bDeleteAnimatingCollisionMesh(stranger);
}
