// How a block proposes its next place, and goes there.
#include <algorithm>
#include <cmath>
#include <utility>

#include "blocks/collisionSystem.h"
#include "core/frameInfo.h"
#include "effects/fxValues.h"
#include "resources/actorResource.h"
#include "sound/sfxResource.h"

constexpr float kLevel = 2;        // units: less is a matter of rounding
constexpr float kSoundLag = 0.1f;  // of its way, in a 60th of a second

// What carries others is asked by them before its own turn.
void QGM_CollisionBlock::Propose() {
    if (std::exchange(m_proposed, true) || IsRemoved()) return;
    m_wasCarried = m_carrier != nullptr;
    m_carrier = nullptr;
    m_ownStep = {};
    CalculateMovement();
}

void QGM_CollisionBlock::CalculateMovement() {
    const float seconds = m_system->m_stepTime;
    if (m_motionBone && m_actor)  // its motion is that of the whole picture
        m_speed = bLength(_TBVector3(m_actor->m_motion)) / (std::max(g_frame.m_gameFrameTime, 0.001f) * kTile);
    if (m_kind == QGM_BLOCK_HAZARD && m_system->m_hazardsStopped) return;
    if (m_kind == QGM_BLOCK_EXIT && m_waitTime > 0) m_waitTime -= seconds;
    if (m_decaying) Decay();
    RearmSwitches();
    if (Travels() && m_direction != QGM_DIRECTION_STOPPED) TravelWaypoints();

    CalculateFallingStatus();
    if (m_falling) {
        ProcessFallingBlock();
    } else {
        if (m_wasFalling) Land();
        StayOnTile();
        StepAlongWay();
        CheckForSpecialBlocksBelow();
    }
    for (const auto axis : kAxes)
        if (m_speedRatio.*axis < 1)
            m_speedRatio.*axis = std::min(1.0f, m_speedRatio.*axis + seconds * (1 + fxRandom()));
    m_collided = 0;
}

// ---- On the way to where it is heading

void QGM_CollisionBlock::StepAlongWay() {
    const QGM_BlockPlace &current = m_at[QGM_POS_CURRENT], &desired = m_at[QGM_POS_DESIRED];
    const _TBVector3 way = desired.position - current.position;
    const float distance = bLength(way), reach = m_speed * kTile * m_system->m_stepTime;
    if (distance == 0) return StopSliding();
    m_moving = 1;
    if (Travels() && m_direction == QGM_DIRECTION_STOPPED) return;

    _TBVector3 next = desired.position;  // exactly, in the last step
    const float share = std::min(1.0f, reach / distance);
    for (const auto axis : kAxes) {
        const float part = share * m_speedRatio.*axis;
        if (part < 1) next.*axis = current.position.*axis + way.*axis * part;
    }
    if (m_slideActive)
        for (const int axis : {0, 2}) next.*kAxes[axis] = StopOnTile(axis, next.*kAxes[axis]);
    SetPosition(next, QGM_POS_NEXT);
    m_ownStep = m_at[QGM_POS_NEXT].movement;
}

// A slider stops for one step on each tile, so that it falls into every hole.
float QGM_CollisionBlock::StopOnTile(int axis, float next) const {
    const float current = m_at[QGM_POS_CURRENT].position.*kAxes[axis], first = RestingPlace(axis, 0);
    const float tile = next > current ? std::floor((next - first) / kTile) : std::ceil((next - first) / kTile);
    const float middle = RestingPlace(axis, tile);
    return (middle - current) * (next - middle) > 0 ? middle : next;
}

void QGM_CollisionBlock::StopSliding() {
    if (std::exchange(m_slideActive, 0) && m_movingSound) m_movingSound->StopSample();
}

// ---- At rest

// Whatever a conveyor, a platform or a collision left between tiles goes to the nearest free one.
void QGM_CollisionBlock::StayOnTile() {
    const _TBVector3 place = m_at[QGM_POS_CURRENT].position;
    const bool rests = !m_wasCarried && m_at[QGM_POS_DESIRED].position == place;
    if (!rests || !m_gravity || m_fence || Travels() || m_kind == QGM_BLOCK_PLAYER || StandsOnTheWay()) return;
    SetPosition(FindPlaceToRest(), QGM_POS_DESIRED);
}

// On a platform between two waypoints, maybe with others in between.
bool QGM_CollisionBlock::StandsOnTheWay() const {
    return std::ranges::any_of(m_touching[YMIN], [](const QGM_CollisionBlock* below) {
        return below->Travels() ? below->m_moving : below->StandsOnTheWay();
    });
}

_TBVector3 QGM_CollisionBlock::FindPlaceToRest() const {
    const _TBVector3 place = m_at[QGM_POS_CURRENT].position;
    _TBVector3 nearest = place, other = place;  // the tiles on both sides of it
    for (int axis = 0; axis < 3; ++axis) {
        const float tile = (place.*kAxes[axis] - RestingPlace(axis, 0)) / kTile;
        const float near = RestingPlace(axis, std::round(tile));
        if (axis == 1 && std::abs(near - place.y) >= kLevel) continue;  // it stands on something low
        nearest.*kAxes[axis] = near;
        other.*kAxes[axis] = axis == 1 ? near : near + (place.*kAxes[axis] < near ? -kTile : kTile);
    }
    if (nearest == place) return place;
    const bool xFirst = std::abs(nearest.x - place.x) > std::abs(nearest.z - place.z);
    const _TBVector3 besideX = {other.x, nearest.y, nearest.z}, besideZ = {nearest.x, nearest.y, other.z};
    for (const _TBVector3 choice : {nearest, xFirst ? besideX : besideZ, xFirst ? besideZ : besideX, other})
        if (m_system->CheckPositionValid(choice, this, nullptr)) return choice;
    return place;
}

// ---- Stopped

// A part of the next step is taken back, also from those that it would have taken along. Who came a little too
// close moves back.
void QGM_CollisionBlock::StopShort(int axis, float coordinate) {
    const auto along = kAxes[axis];
    const float current = m_at[QGM_POS_CURRENT].position.*along;
    _TBVector3 next = m_at[QGM_POS_NEXT].position;
    const float proposed = next.*along;
    const bool isClose = std::abs(coordinate - current) <= kBlockGap;
    next.*along =
        isClose ? coordinate : std::clamp(coordinate, std::min(current, proposed), std::max(current, proposed));
    SetPosition(next, QGM_POS_NEXT);
    for (QGM_CollisionBlock* rider : m_touching[YMAX])
        if (rider->m_carrier == this)
            rider->StopShort(axis, rider->m_at[QGM_POS_NEXT].position.*along + next.*along - proposed);
}

void QGM_CollisionBlock::RunInto(int axis, float coordinate) {
    if (axis == 1 && m_at[QGM_POS_NEXT].movement.y < 0) m_landed = true;
    StopShort(axis, coordinate);
    if (Travels()) m_speedRatio.*kAxes[axis] = 0;
    if (!std::exchange(m_collided, 1) && m_kind == QGM_BLOCK_HAZARD && Travels()) TurnBack();
}

// ---- Going there

void QGM_CollisionBlock::CalculateNewPosition() {
    const _TBVector3 step = m_at[QGM_POS_NEXT].movement, place = m_at[QGM_POS_NEXT].position;
    SetPosition(place, QGM_POS_CURRENT, 0);
    m_at[QGM_POS_CURRENT].movement = step;
    StayHere();
    if (std::exchange(m_proposed, false) && !Travels() && m_kind != QGM_BLOCK_PLAYER) TakeWayAlong(step);
    m_moving = bLength(step) > 0 || m_at[QGM_POS_DESIRED].position != place;

    const float share = 1 - std::pow(kSoundLag, m_system->m_stepTime * 60);
    for (int i = 0; i < 3; ++i) m_soundPosition[i] += share * (place.*kAxes[i] - m_soundPosition[i]);
    place.Store(m_topCentre);
    m_topCentre[1] += m_halfSize.y;
    if (!m_attachedTo) PlaceMesh();
}

// Where it is heading moves with what carries or pushes it. What was stopped gives up its way.
void QGM_CollisionBlock::TakeWayAlong(_TBVector3 step) {
    const bool stays = m_collided || bLength(m_ownStep) == 0;
    const _TBVector3 taken = step - m_ownStep;
    SetPosition(stays ? m_at[QGM_POS_CURRENT].position : m_at[QGM_POS_DESIRED].position + taken, QGM_POS_DESIRED);
}
