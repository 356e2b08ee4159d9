// Where a block's mesh stands: on the block, or on a node of whoever carries it.
#include <cmath>
#include <numbers>

#include "bMaths/quaternion.h"
#include "blocks/collisionSystem.h"
#include "core/frameInfo.h"
#include "core/matrixHelp.h"
#include "core/utilities.h"
#include "resources/actorResource.h"

namespace {

constexpr float kQuarterTurn = std::numbers::pi_v<float> / 2;
constexpr float kTurnShare = 0.25f;  // of the way that is left, each 60th of a second
constexpr const char* kCarryingNode = "box";

// How a rolled cube lies. Meshes are modelled on their foot, so that what is turned over must be moved back.
struct Roll {
    _TBVector3 turns;  // quarters of a full one
    _TBVector3 shift;
};
const Roll kRolls[QGM_ROLL_COUNT] = {{{1, 0, 0}, {0, 125, -125}}, {{1, 0, 1}, {125, 125, 0}},
                                     {{0, 0, 1}, {125, 125, 0}},  {{0, 1, 1}, {0, 125, -125}},
                                     {{0, 0, 0}, {0, 0, 0}},      {{0, 1, 0}, {0, 0, 0}}};

void RollMatrix(float (*matrix)[4], int state) {
    const auto& [turns, shift] = kRolls[state];
    bmMatXYZRotation(matrix, turns.x * kQuarterTurn, turns.y * kQuarterTurn, turns.z * kQuarterTurn);
    shift.Store(matrix[3]);
}

void Place(QGM_ActorResource& actor, const float (*matrix)[4]) {
    _TBVector3(matrix[3]).Store(actor.m_position);
    _TBVector3(matrix[3]).Store(actor.m_nextPosition);
    bmMatrixToQuat(actor.m_orientation, matrix);
}

}  // namespace

void QGM_CollisionBlock::PlaceMesh() {
    if (!m_actor) return;
    float matrix[4][4];
    RollMatrix(matrix, m_rollState);
    (_TBVector3(matrix[3]) + GetPosition()).Store(matrix[3]);
    Place(*m_actor, matrix);
    if (m_kind == QGM_BLOCK_HAZARD || m_kind == QGM_BLOCK_BUTTERFLY) TurnTowardsWay();
    const bool canTurn = m_kind != QGM_BLOCK_NORMAL && m_kind != QGM_BLOCK_COLLECTIBLE;
    if (canTurn || m_conveyor) bmQuatYRotation(m_actor->m_orientation, m_facing);
}

void QGM_CollisionBlock::TurnTowardsWay() {
    const _TBVector3 way = m_at[QGM_POS_DESIRED].movement;
    if (way.x == 0 && way.z == 0) return;
    const float sign = m_kind == QGM_BLOCK_BUTTERFLY ? -1.0f : 1.0f;  // they are modelled the other way round
    const float target = utilAabs(std::atan2(sign * way.x, -sign * way.z));
    const float share = 1 - std::pow(1 - kTurnShare, m_system->m_stepTime * 60);
    m_facing = utilAngleSlerp(utilAabs(m_facing), target, share);
}

// For as long as the carrier's animation lasts the mesh hangs on its node: there, and turned about the world's axes
// by what the node has turned within its actor. In the picture in which that begins it stays where it was.
void QGM_CollisionBlock::HangOnCarrier() {
    QGM_ActorResource* carrier = m_attachedTo->m_actor;
    const _TBActorNodeInstance* node = carrier ? carrier->FindNode(kCarryingNode) : nullptr;
    const bool begins = m_attachTime == g_frame.m_totalTime;
    if (!node || (!begins && carrier->IsPlayingDefault())) {
        Detach();
        return PlaceMesh();
    }
    float matrix[4][4], turned[4][4], facing[4][4], back[4][4];
    if (begins || !m_actor || !carrier->GetNodeMatrix(node, matrix)) return;
    bmQuatToMatrix(facing, carrier->m_orientation);
    bmMatTranspose(back, facing);
    bmMatTransOr(turned, 0, 0, 0, node->world);
    RollMatrix(matrix, m_rollState);
    for (const auto* next : {back, turned, facing}) bmMatCombine(matrix, next);
    float place[4];
    bmMatMultiplyVector2(place, facing, node->world[3]);
    (_TBVector3(matrix[3]) + _TBVector3(place) + _TBVector3(carrier->m_position)).Store(matrix[3]);
    Place(*m_actor, matrix);
}
