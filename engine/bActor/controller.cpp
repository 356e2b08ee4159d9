/*
 * Turns actor nodes by code. The look-at functions carry a world target into the space of the
 * node's parent, make a quaternion from the direction and blend it into node->orientation. The
 * plain ones aim the node afresh, the additional ones put the look on top of the orientation
 * already there. The setters at the end just store a controller or an additional transform in the
 * node.
 */
#include "bActor/controller.h"

#include <algorithm>
#include <cmath>

#include "bActor/instance.h"
#include "bMaths/pi.h"
#include "bMaths/quaternion.h"

// The defaults cover the whole range that Limit wraps an angle into, so {} limits nothing.
struct LookLimits {
    float pitchMin = -kPi, pitchMax = kPi, yawMin = -kPi, yawMax = kPi;
};

constexpr float kNearest = 0.01f;  // a target that is nearer gives no direction

// From the node to the target, as the node's parent sees it. False when there is no such way.
static bool GetWayTo(const float* target, const _TBActorInstance* instance, const _TBActorNodeInstance* node,
                     float* way) {
    // The frame has the node's place but its parent's axes. The node's own orientation stays out,
    // so the way can be made into a new orientation directly. For a root node at (0, 1, 0) in an
    // identity world, a target at (0, 1, -5) gives (0, 0, -1).
    float frame[4][4];
    const float* const at = node->translation;
    if (const _TBActorNodeInstance* const parent = node->parent) {
        const float* const scale = parent->scale;
        bmMatTranslate(frame, at[0] * scale[0], at[1] * scale[1], at[2] * scale[2]);
        bmMatMultiply(frame, parent->child, frame);
    } else {
        bmMatTranslate(frame, at[0], at[1], at[2]);
    }
    bmMatMultiply(frame, instance->world, frame);
    // A matrix flattened by a zero scale has no inverse; the callers then leave the node as it
    // was.
    if (!bmMatInverse(frame, frame)) return false;
    const float point[4] = {target[0], target[1], target[2], 1};
    bmMatMultiplyVector2(way, frame, point);
    return bmVectorNorm(way, way) > kNearest;
}

// Wraps before it clamps, since an offset can push an angle past half a turn: 3 + 0.5 becomes
// about -2.78, which limits of -1 and 1 make -1, not 1.
static float Limit(float angle, float min, float max) {
    angle = std::remainder(angle, 2 * kPi);
    return angle > max ? max : std::max(angle, min);
}

// Turns -z, which nodes face, along the way.
static void GetTurn(float* turn, const float* way, const LookLimits& limits, float pitchOffset, float yawOffset) {
    const float pitch = -std::atan2(way[1], std::hypot(way[0], way[2])) + pitchOffset;
    const float yaw = std::atan2(way[0], -way[2]) + yawOffset;
    float yawTurn[4];
    bmQuatXRotation(turn, Limit(pitch, limits.pitchMin, limits.pitchMax));
    bmQuatYRotation(yawTurn, Limit(yaw, limits.yawMin, limits.yawMax));
    bmQuatMultiply(turn, turn, yawTurn);
}

static void TurnNode(_TBActorInstance* instance, _TBActorNodeInstance* node, const float* orientation, float blend,
                     uint32_t lookFlags) {
    bmQuatSlerp(node->orientation, node->orientation, orientation, blend);
    // Also lets a later additional look act on this node, as that one asks for the flag.
    node->flags |= BNODE_ROTATED;
    if (lookFlags & BLOOK_PREPARE) bPrepActorNode(instance, node, lookFlags & BLOOK_CHILDREN);
}

void baNodeLookAt(_TBActorInstance* instance, _TBActorNodeInstance* node, const float* target, float pitchMin,
                  float pitchMax, float pitchOffset, float yawMin, float yawMax, float yawOffset, float blend,
                  uint32_t lookFlags) {
    float way[4], turn[4];
    if (!GetWayTo(target, instance, node, way)) return;
    GetTurn(turn, way, {pitchMin, pitchMax, yawMin, yawMax}, pitchOffset, yawOffset);
    TurnNode(instance, node, turn, blend, lookFlags);
}

void baNodeLookAtUnconstrained(_TBActorInstance* instance, _TBActorNodeInstance* node, const float* target,
                               const float* forward, float blend, float angleScale, uint32_t lookFlags) {
    float way[4];
    if (!GetWayTo(target, instance, node, way)) return;
    // The axis is way x forward. Its length and the dot product give the angle by their ratio, so
    // forward needn't have unit length. Way (1, 0, 0) and forward (0, 0, -1) give the axis (0, 1,
    // 0) and a quarter turn, the yaw that GetTurn finds too.
    float rotation[4] = {way[1] * forward[2] - way[2] * forward[1], way[2] * forward[0] - way[0] * forward[2],
                         way[0] * forward[1] - way[1] * forward[0]};
    const float across = bmVectorNorm(rotation, rotation);
    const float along = way[0] * forward[0] + way[1] * forward[1] + way[2] * forward[2];
    if (across == 0 && along <= 0) return;  // every way round is as short
    rotation[3] = std::atan2(across, along) * angleScale;
    float turn[4];
    bmRotationToQuat(turn, rotation);
    TurnNode(instance, node, turn, blend, lookFlags);
}

static void LookAtAdditional(_TBActorInstance* instance, _TBActorNodeInstance* node, const float* target,
                             const LookLimits& limits, float blend, uint32_t lookFlags) {
    float way[4], turn[4];
    if (!(node->flags & BNODE_ROTATED) || !GetWayTo(target, instance, node, way)) return;
    GetTurn(turn, way, limits, 0, 0);
    // The result goes back into node->orientation, so a second call in the same update adds its
    // look to the first.
    bmQuatMultiply(turn, node->orientation, turn);
    TurnNode(instance, node, turn, blend, lookFlags);
}

void baNodeLookAtAdditional(_TBActorInstance* instance, _TBActorNodeInstance* node, const float* target,
                            float pitchMin, float pitchMax, float yawMin, float yawMax, float blend,
                            uint32_t lookFlags) {
    LookAtAdditional(instance, node, target, {pitchMin, pitchMax, yawMin, yawMax}, blend, lookFlags);
}

void baNodeLookAtAdditionalUnconstrained(_TBActorInstance* instance, _TBActorNodeInstance* node,
                                         const float* target, float blend, uint32_t lookFlags) {
    LookAtAdditional(instance, node, target, {}, blend, lookFlags);
}

void baSetActorNodeController(_TBActorNodeInstance* node, _TBNodeController controller, void* context) {
    node->controller = controller;
    node->controllerContext = context;
}

void baSetAdditionalNodePosition(_TBActorNodeInstance* node, const float* position) {
    // The whole row is copied, so position must have a fourth float.
    bRow(node->additional[3]) = bRow(position);
}

void baSetAdditionalNodeOrientation(_TBActorNodeInstance* node, const float* quaternion) {
    float turn[4];
    bRow(turn) = bRow(quaternion);
    if (node->node->type == BNODETYPE_BONE) {
        // Given in the space of the skin.
        const float(*const bind)[4] = node->node->bindMatrix;
        float rotation[4];
        bmQuatToRotation(rotation, quaternion);
        // The bind matrix moves the axis only; the angle is put back afterwards. A scale would
        // stretch the axis, hence the norm: scaled by 2, (0, 1, 0) becomes (0, 2, 0) and then (0,
        // 1, 0) again.
        bRow(turn) = bRow(bind[0]) * rotation[0] + bRow(bind[1]) * rotation[1] + bRow(bind[2]) * rotation[2];
        bmVectorNorm(turn, turn);
        turn[3] = rotation[3];
        bmRotationToQuat(turn, turn);
    }
    bmQuatToMatrix33(node->additional, turn);
}
