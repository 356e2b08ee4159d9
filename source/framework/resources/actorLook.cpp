/*
 * Turns single nodes of an actor towards a fixed point, a moving point or another actor, on top of
 * what the animation does. Each look has a weight that moves towards 1 while it lasts and towards
 * 0 while it is being cleared. An update undoes the last turn, moves the weight, finds the target
 * and turns the node afresh; looks that have faded out are dropped. The Setup methods only fill in
 * an entry and leave the turning to the next update.
 */
#include <algorithm>

#include "bMaths/vector.h"
#include "resources/actorResource.h"
#include "resources/resourceManager.h"

constexpr float kLookingWeight = 0.9f;
constexpr float kClearedWeight = 0.05f;
constexpr float kHighestTarget = 250;  // above the node

static auto FindLook(auto& lookingNodes, NameCRC node) {
    return std::ranges::find(lookingNodes, node, &_QGM_LookingNode::node);
}

// Undoes the last turn, unless an animation has posed the node since.
static void TurnBack(_QGM_LookingNode& looking, _TBActorNodeInstance* node) {
    if (std::ranges::equal(node->orientation, looking.turned))
        std::ranges::copy(looking.rest, node->orientation);
    else
        std::ranges::copy(node->orientation, looking.rest);
}

// A node has at most one entry. A new look takes over the old weight, rest pose and last target,
// so that the node glides from one target to the other and doesn't jump. Both target pointers are
// cleared, and the caller then sets the one it needs, if any.
_QGM_LookingNode& QGM_ActorResource::SetupLookingNode(NameCRC node, float rate, const _QGM_LookLimits& limits) {
    _QGM_LookingNode looking;
    const auto old = FindLook(m_lookingNodes, node);
    if (old != m_lookingNodes.end()) {
        looking = *old;
        looking.trackedPoint = nullptr;
        looking.actor = nullptr;
        looking.glides = old->weight > 0;
        looking.clearing = false;
        m_lookingNodes.erase(old);
    }
    looking.node = node;
    looking.rate = rate;
    looking.limits = limits;
    return m_lookingNodes.emplace_front(looking);
}

void QGM_ActorResource::SetupStaticLookingNode(NameCRC node, const float* point, float rate,
                                               const _QGM_LookLimits& limits) {
    std::copy_n(point, 4, SetupLookingNode(node, rate, limits).point);
}

// Keeps the pointer and reads the point at each update, so the point has to outlive the look.
// SetupStaticLookingNode takes a copy instead.
void QGM_ActorResource::SetupTrackingLookingNode(NameCRC node, const float* point, float rate,
                                                 const _QGM_LookLimits& limits) {
    SetupLookingNode(node, rate, limits).trackedPoint = point;
}

void QGM_ActorResource::SetupActorLookingNode(NameCRC node, QGM_ActorResource* target, NameCRC targetNode,
                                              float rate, const _QGM_LookLimits& limits) {
    _QGM_LookingNode& looking = SetupLookingNode(node, rate, limits);
    looking.actor = target;
    looking.actorNode = targetNode;
}

int QGM_ActorResource::ClearLookingNode(NameCRC node, float rate) {
    const auto looking = FindLook(m_lookingNodes, node);
    if (looking == m_lookingNodes.end()) return 0;
    // The entry stays until its weight has sunk to 0.05 or less: from 1 at a rate of 0.5 that
    // takes five updates, down to 0.03125.
    looking->clearing = true;
    looking->rate = rate;
    return 1;
}

void QGM_ActorResource::ClearAllLookingNodes() {
    for (_QGM_LookingNode& looking : m_lookingNodes)
        if (_TBActorNodeInstance* node = FindNode(looking.node)) TurnBack(looking, node);
    m_lookingNodes.clear();
}

int QGM_ActorResource::IsNodeLookingAtTarget(NameCRC node) const {
    const auto looking = FindLook(m_lookingNodes, node);
    // The weight creeps up on 1. From 0 at a rate of 0.5 it goes 0.5, 0.75, 0.875, 0.9375, so the
    // fourth update is the first that counts as looking.
    return looking != m_lookingNodes.end() && looking->weight >= kLookingWeight;
}

void QGM_ActorResource::StopLooksAtMe() {
    for (QGM_Resource* resource : g_resourceManager->m_resources) {
        if (resource->m_kind != QGM_RESOURCE_ACTOR) continue;
        for (_QGM_LookingNode& looking : static_cast<QGM_ActorResource*>(resource)->m_lookingNodes) {
            if (looking.actor != this) continue;
            // The pointer must not outlast this actor, so the node holds to the point it last
            // looked at while it turns back.
            looking.actor = nullptr;
            looking.clearing = true;
            std::ranges::copy(looking.lastTarget, looking.point);
        }
    }
}

void QGM_ActorResource::UpdateAllLookingNodes() {
    m_lookingNodes.remove_if([this](_QGM_LookingNode& looking) { return !UpdateLookingNode(looking); });
}

// 0 while the target's package is away.
static int SetupLookingVector(const _QGM_LookingNode& looking, float* out) {
    QGM_ActorResource* const actor = looking.actor;
    if (actor && !actor->m_loaded) return 0;
    // When the node isn't found, the actor's own position serves instead.
    if (actor && actor->GetNodePosition(actor->FindNode(looking.actorNode), out)) return 1;
    const float* point = looking.trackedPoint ? looking.trackedPoint : looking.point;
    std::copy_n(actor ? actor->m_position : point, 4, out);
    return 1;
}

// False when the node has turned back and is done.
bool QGM_ActorResource::UpdateLookingNode(_QGM_LookingNode& looking) {
    _TBActorNodeInstance* node = FindNode(looking.node);
    // Without its node, as while the model is away, the look is kept for later.
    if (!node) return true;
    // This has to come before the new turn, or each update would add to the one before.
    TurnBack(looking, node);
    // Above 1 the weight would overshoot its goal.
    const float rate = std::min(looking.rate, 1.0f);
    looking.weight += ((looking.clearing ? 0 : 1) - looking.weight) * rate;
    if (looking.clearing && looking.weight <= kClearedWeight) return false;

    float target[4];
    if (!SetupLookingVector(looking, target)) return true;
    if (looking.glides) bmVectorLerp(target, looking.lastTarget, target, rate);
    std::ranges::copy(target, looking.lastTarget);

    float position[4];
    GetNodePosition(node, position);
    target[1] = std::min(target[1], position[1] + kHighestTarget);
    const _QGM_LookLimits& limits = looking.limits;
    baNodeLookAt(&m_instance, node, target, limits.pitchMin, limits.pitchMax, limits.pitchOffset, limits.yawMin,
                 limits.yawMax, limits.yawOffset, looking.weight, 0);
    std::ranges::copy(node->orientation, looking.turned);
    return true;
}
