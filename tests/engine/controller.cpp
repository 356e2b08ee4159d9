/*
 * Turns a head node towards targets and checks where it then looks. The fixture poses a chain of
 * three nodes, prepares the instance and only then reads the head's place in the world into m_eye,
 * since that place comes from the prepared nodes. Tests aim the head with the constrained,
 * unconstrained and additional calls and either measure the remaining error with Miss or compare
 * the head's orientation. The last test checks how an additional turn is converted for a bone.
 */
#include "bActor/controller.h"

#include "actorTest.h"
#include "bMaths/quaternion.h"
#include "near.h"

// A head on a body that is turned, in an instance that is turned, moved and stretched.
class LookingNodes : public ActorTest {
  protected:
    LookingNodes() {
        m_instance = bInitActorInstance(
            nullptr,
            Load({.nodes = {{.name = "motion"}, {.name = "body", .parent = 0}, {.name = "head", .parent = 1}}}), 0);
        m_head = baFindNode(m_instance->rootNodeInstance, "head");
        // Gives all nodes the same offset first; the head's is replaced below. The uneven scales
        // of body and instance make directions bend between spaces, so a look worked out in the
        // wrong space misses.
        for (_TBActorNodeInstance& node : bNodesOf(m_instance)) bRow(node.translation) = bmRow{0, 0, -50, 1};
        bmEulerToQuatXYZ(m_head->parent->orientation, 0.2f, 1, 0);
        bRow(m_head->parent->scale) = bmRow{1, 3, 1, 0};
        bRow(m_head->translation) = bmRow{0, 100, 10, 1};
        bRow(m_instance->position) = bmRow{300, 0, 100, 1};
        bRow(m_instance->scale) = bmRow{1, 2, 1, 0};
        bmQuatYRotation(m_instance->orientation, 2);
        baPrepActorInstance(m_instance, BPREP_NODES);
        baGetNodesWorldPosition(m_instance, m_head, m_eye, nullptr);
    }
    ~LookingNodes() override { baFreeActorInstance(m_instance); }

    // How far past the target it looks: 0 when it meets it, 2 when it looks the other way.
    float Miss(const float* target) {
        const float ahead[] = {0, 0, -1, 1};
        float seen[4], wanted[4];
        // Takes the world place of a point one unit down the head's -z axis. Less the eye and
        // normalised, it is the direction of sight; the distance between two unit vectors is about
        // 1.41 at a right angle.
        baGetNodesWorldPosition(m_instance, m_head, seen, ahead);
        bmVectorCombine(seen, seen, 1, m_eye, -1);
        bmVectorCombine(wanted, target, 1, m_eye, -1);
        bmVectorNorm(seen, seen);
        bmVectorNorm(wanted, wanted);
        return bmVectorDistance(seen, wanted);
    }

    _TBActorInstance* m_instance = nullptr;
    _TBActorNodeInstance* m_head = nullptr;
    float m_eye[4] = {};
};

// As limits of -kAny to kAny this leaves the full circle open.
constexpr float kAny = float(M_PI);

TEST_F(LookingNodes, MeetTheirTargetFromEveryPose) {
    const float forward[] = {0, 0, -1};
    for (const auto& way :
         std::vector<std::vector<float>>{{0, 0, -500}, {300, 200, 100}, {-100, -400, 30}, {5, 0, 900}}) {
        const float target[] = {m_eye[0] + way[0], m_eye[1] + way[1], m_eye[2] + way[2]};
        const std::function<void()> looks[] = {
            [&] { baNodeLookAt(m_instance, m_head, target, -kAny, kAny, 0, -kAny, kAny, 0, 1, BLOOK_PREPARE); },
            [&] { baNodeLookAtUnconstrained(m_instance, m_head, target, forward, 1, 1, BLOOK_PREPARE); },
            [&] { baNodeLookAtAdditionalUnconstrained(m_instance, m_head, target, 1, BLOOK_PREPARE); }};
        for (const auto& look : looks) {
            // Each call starts from the same unturned head, so none profits from the one before.
            // The flag is needed by the additional look, which leaves a head without it alone.
            bRow(m_head->orientation) = bRow(bIdentityQuaternion);
            m_head->flags |= BNODE_ROTATED;
            look();
            EXPECT_NEAR(Miss(target), 0, 1e-3f) << way[0] << ": " << &look - looks;
        }
    }
}

TEST_F(LookingNodes, StayWithinTheirLimits) {
    const float behind[] = {10, 0, 100, 1};
    float target[4];
    baGetNodesWorldPosition(m_instance, m_head, target, behind);
    // In the head's space the target is level, so the turn about x comes from the 0.7 and is cut
    // to 0.5. It lies almost straight behind, about 3.04 radians round, so the turn about y stops
    // at 1.
    baNodeLookAt(m_instance, m_head, target, -0.5f, 0.5f, 0.7f, -1, 1, 0, 1, 0);
    float expected[4], yaw[4];
    bmQuatXRotation(expected, 0.5f);
    bmQuatYRotation(yaw, 1);
    // Quaternion products depend on their order, so this also fixes which of the two turns comes
    // first.
    bmQuatMultiply(expected, expected, yaw);
    EXPECT_TRUE(Near(m_head->orientation, {expected[0], expected[1], expected[2], expected[3]}));
}

TEST_F(LookingNodes, KeepTheirPoseWithoutAWayToLook) {
    const float forward[] = {0, 0, -1};
    bmQuatXRotation(m_head->orientation, 0.3f);
    const std::vector<float> pose(m_head->orientation, m_head->orientation + 4);
    const float aside[] = {m_eye[0] + 9, m_eye[1], m_eye[2], 1};
    baNodeLookAtAdditional(m_instance, m_head, aside, -1, 1, -1, 1, 1, 0);
    EXPECT_TRUE(Near(m_head->orientation, pose)) << "not turned by its animation";
    m_head->flags |= BNODE_ROTATED;
    // A target in the eye itself gives no direction. The scale is then set to zero, so the second
    // pass has a proper target but a collapsed instance.
    for (const float* target : std::initializer_list<const float*>{m_eye, aside}) {
        baNodeLookAt(m_instance, m_head, target, -1, 1, 0, -1, 1, 0, 1, 0);
        baNodeLookAtUnconstrained(m_instance, m_head, target, forward, 1, 1, 0);
        baNodeLookAtAdditionalUnconstrained(m_instance, m_head, target, 1, 0);
        EXPECT_TRUE(Near(m_head->orientation, pose));
        std::fill_n(m_instance->scale, 3, 0.0f);  // nothing has a place any more
        baPrepActorInstance(m_instance, BPREP_NODES);
    }
}

TEST_F(LookingNodes, BonesTakeAdditionalTurnsInTheSpaceOfTheSkin) {
    _TBActorNode bone = *m_head->node;
    bone.type = BNODETYPE_BONE;
    // A quarter turn about y carries the x axis onto the z axis, so a turn about x that was left
    // unconverted would show.
    bmMatYRotation(bone.bindMatrix, float(M_PI / 2));
    bone.bindMatrix[3][0] = 70;
    float turn[4], wanted[4][4];
    bmQuatXRotation(turn, 0.4f);
    baSetAdditionalNodeOrientation(m_head, turn);
    bmQuatToMatrix(wanted, turn);
    EXPECT_TRUE(Near(m_head->additional[1], {wanted[1][0], wanted[1][1], wanted[1][2]}));

    // Turning in the skin's space and going over to the bone's comes to the same as the other way round.
    m_head->node = &bone;
    baSetAdditionalNodeOrientation(m_head, turn);
    float there[4][4], back[4][4];
    bmMatMultiply(there, bone.bindMatrix, wanted);
    bmMatMultiply(back, m_head->additional, bone.bindMatrix);
    // Equal products mean additional = bind * turn * inverse bind. Only the three axis rows are
    // compared, not the row with the translation.
    for (int row = 0; row < 3; ++row) EXPECT_TRUE(Near(there[row], {back[row][0], back[row][1], back[row][2]}));
}
