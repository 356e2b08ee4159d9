// Where the stick takes him.
#include <algorithm>
#include <cmath>

#include "bMaths/pi.h"
#include "blocks/collisionSystem.h"
#include "core/controller.h"
#include "core/frameInfo.h"
#include "core/utilities.h"
#include "player/playerBlock.h"
#include "resources/actorResource.h"
#include "room/explore.h"

namespace {

constexpr float kStickGain = 1.4f;   // the last part of its way makes no difference
constexpr float kSpringBack = 0.1f;  // of a stick that was let go: its direction means nothing
constexpr float kAirSpeed = 3;       // tiles a second
constexpr float kHeldSpeed = 0.3f;   // the same, where a jump would pass by a puzzle
constexpr float kTurnRate = 0.7f;    // radians a 60th of a second
constexpr float kTurnAtOnce = 1;     // radians
constexpr float kSquarely = kPi / 5;
constexpr float kSinkingTime = 0.18f;  // of a fall: he sinks as fast as if he had just begun

QGM_EFaces FaceAhead(float heading) {
    constexpr QGM_EFaces kQuarters[4] = {ZMIN, XMAX, ZMAX, XMIN};
    const float quarters = heading / (kPi / 2), nearest = std::round(quarters);
    if (std::abs(quarters - nearest) * (kPi / 2) > kSquarely) return QGM_FACE_NONE;
    return kQuarters[int(nearest) & 3];
}

}  // namespace

void QGM_PlayerBlock::CalculateMovement() {
    const bool plunges = m_stomping && m_falling;
    if (!plunges && !IsActing()) m_busy = 0;
    if (m_busy) m_speedRatio = {1, m_speedRatio.y, 1};
    const bool held = m_controlsLocked || m_busy;
    if (m_system->m_hazardsStopped)
        m_stick = 0;
    else if (!held)
        m_stick = std::min(1.0f, g_controller[0].m_sticks[0].magnitude * kStickGain);

    m_speed = GetSpeed();
    if (m_speed > 0 && !held && m_stick > kSpringBack) TurnTowardsStick();
    m_facingFace = FaceAhead(m_facing);  // also of who has just arrived
    _TBVector3 way;
    if (m_speed > 0) {
        way = FindWay();
        m_speed *= std::min(1.0f, bLength(way));
    }
    SetMovement(way, QGM_POS_CURRENT, QGM_POS_DESIRED);
    if (m_hurtState == QGM_HURT_DROWNING) m_fallTime = kSinkingTime;
    QGM_CollisionBlock::CalculateMovement();
    if (!held && !m_system->m_hazardsStopped) SlideOffPost();
}

float QGM_PlayerBlock::StickHeading() const { return utilAabs(g_controller[0].m_sticks[0].angle - m_cameraYaw); }

// In tiles a second.
float QGM_PlayerBlock::GetSpeed() const {
    if (!m_falling && m_actor)
        return bLength(_TBVector3(m_actor->m_motion)) / (std::max(g_frame.m_gameFrameTime, 0.001f) * kTile);
    return m_jumping && m_explore && m_explore->HoldsJumpBack() ? kHeldSpeed : m_stick * kAirSpeed;
}

void QGM_PlayerBlock::TurnTowardsStick() {
    m_targetFacing = StickHeading();
    const float turn = utilFindShortestAngleSigned(m_targetFacing, m_facing);
    if (m_jumping || std::abs(turn) < kTurnAtOnce)
        m_facing = m_targetFacing;
    else
        m_facing = utilAabs(m_facing + std::copysign(kTurnRate * m_system->m_stepTime * 60, turn));
}

// Ahead, but along what stands in the way.
_TBVector3 QGM_PlayerBlock::FindWay() const {
    _TBVector3 way = {std::sin(m_facing), 0, -std::cos(m_facing)};
    const _TBVector3 ahead = way;
    if (Touches(way.x < 0 ? XMIN : XMAX)) way.x = 0;
    if (Touches(way.z < 0 ? ZMIN : ZMAX)) way.z = 0;
    constexpr float kSquare = 0.2f;  // what is left of it when he walks straight at a wall
    return m_falling || bLength(way) > kSquare ? way : way + FindWayRoundCorner(ahead);
}

// Whoever runs against a mere corner of a wall, or against a post, goes past it.
_TBVector3 QGM_PlayerBlock::FindWayRoundCorner(const _TBVector3& ahead) const {
    constexpr float kCorner = 45, kPost = 80, kStep = 30, kAboveFloor = 1;
    const bool alongX = std::abs(ahead.x) > std::abs(ahead.z);
    const _TBVector3 step = bUnit(alongX ? _TBVector3(ahead.x, 0, 0) : _TBVector3(0, 0, ahead.z)) * kStep;
    const auto boxAt = [&](_TBVector3 place) {
        place.y += kAboveFloor;
        return QGM_BlockPlace{place, {}, place - m_halfSize, place + m_halfSize};
    };
    const auto isPost = [&](const _TBVector3& place) {
        return std::ranges::any_of(m_system->m_blocks, [box = boxAt(place)](const auto& block) {
            return block->m_fence && block->m_at[QGM_POS_CURRENT].Overlaps(box);
        });
    };
    const auto isClosed = [&](const _TBVector3& place) {
        return m_system->HasSolidTile(QGM_TileRange(boxAt(place))) || isPost(place);
    };
    const _TBVector3 here = m_at[QGM_POS_CURRENT].position;
    if (!isClosed(here + step)) return {};
    const float reach = isPost(here + step) ? kPost : kCorner;
    for (const float side : {reach, -reach}) {
        const _TBVector3 aside = alongX ? _TBVector3(0, 0, side) : _TBVector3(side, 0, 0);
        if (!isClosed(here + aside) && !isClosed(here + aside + step)) return bUnit(aside);
    }
    return {};
}

// Nobody can stand on a post. He comes down just beside it, since it may be on the rim of a pit.
void QGM_PlayerBlock::SlideOffPost() {
    constexpr float kPace = 500;  // units a second
    if (m_falling || m_restingOnTile || m_touching[YMIN].size() != 1) return;
    const QGM_CollisionBlock& post = *m_touching[YMIN].front();
    if (!post.m_fence || post.m_halfSize.x > m_halfSize.x || post.m_halfSize.z > m_halfSize.z) return;
    _TBVector3 away = m_at[QGM_POS_CURRENT].position - post.m_at[QGM_POS_CURRENT].position;
    away.y = 0;
    if (away == _TBVector3()) away.x = 1;
    const _TBVector3 apart = m_halfSize + post.m_halfSize;
    const float beside =
        std::min((apart.x + kBlockGap) / std::abs(away.x), (apart.z + kBlockGap) / std::abs(away.z));
    ApplyMovement(away * std::min(beside - 1, kPace * m_system->m_stepTime / bLength(away)));
}

// In the air the stick counts on.
void QGM_PlayerBlock::ProcessFallingBlock() {
    const _TBVector3 way = bUnit(m_at[QGM_POS_DESIRED].movement) * (m_speed * kTile * m_system->m_stepTime);
    QGM_CollisionBlock::ProcessFallingBlock();
    _TBVector3& step = m_at[QGM_POS_NEXT].movement;
    step = {way.x * m_speedRatio.x, step.y, way.z * m_speedRatio.z};
    SetPosition(m_at[QGM_POS_CURRENT].position + step, QGM_POS_NEXT);
}
