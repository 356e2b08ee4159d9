// His head turns to what is interesting, and his shadow shows where he will land.
#include <cmath>

#include "bMaths/pi.h"
#include "blocks/collisionSystem.h"
#include "core/frameInfo.h"
#include "core/utilities.h"
#include "player/playerBlock.h"
#include "resources/actorResource.h"

namespace {

constexpr float kLookSeconds = 1.5f;  // at least, at the same thing
constexpr float kLookRate = 0.2f;
constexpr _QGM_LookLimits kHeadLimits = {-kPi / 4, kPi / 4, kPi / 10, -kPi / 4, kPi / 4, 0};
constexpr const char* kNodesToLookAt[] = {"head", "root"};

}  // namespace

void QGM_PlayerBlock::NothingToSeeHere() {
    m_lookTarget = nullptr;
    if (m_actor) m_actor->ClearAllLookingNodes();
}

void QGM_PlayerBlock::CheckForThingsToLookAt() {
    if (!m_actor) return;
    // A turn of more than 90 degrees still lies before him, and the head would look at something
    // he is turning away from.
    const bool turns = std::abs(utilFindShortestAngleSigned(m_facing, m_targetFacing)) > kPi / 2;
    if (m_action || m_stomping || m_falling || m_attachedChild || turns) return NothingToSeeHere();

    // The constructor sets this to the greatest float, which a frame's time doesn't change, so the
    // first search isn't bound to the minimum time.
    m_lookTime += g_frame.m_frameTime;
    QGM_CollisionBlock* target =
        m_system->FindClosestMostInterestingBlock(this, m_lookTarget, m_lookTime < kLookSeconds);
    // The looking node stays as it was set up; only a change of target restarts the time.
    if (target == m_lookTarget) return;
    m_lookTarget = target;
    m_lookTime = 0;
    const NameCRC head = bkStringCRC("head");
    if (!target) {
        m_actor->ClearLookingNode(head, 0.15f);
        return;
    }
    // The head is preferred to the root. A target without an actor, or with neither node, is
    // looked at by its top centre below.
    for (const char* node : kNodesToLookAt) {
        if (!target->m_actor || !target->m_actor->FindNode(node)) continue;
        m_actor->SetupActorLookingNode(head, target->m_actor, bkStringCRC(node), kLookRate, kHeadLimits);
        return;
    }
    m_actor->SetupTrackingLookingNode(head, target->m_topCentre, kLookRate, kHeadLimits);
}
