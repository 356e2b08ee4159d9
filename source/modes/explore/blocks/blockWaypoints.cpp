// Platforms, lifts and moving hazards go from waypoint to waypoint.
#include <utility>

#include "blocks/collisionSystem.h"
#include "resources/actorResource.h"
#include "sound/sfxResource.h"

constexpr size_t kMostWaypoints = 30;

void QGM_CollisionBlock::AddWaypoint(int tileX, int tileY, int tileZ, float delay, float speed) {
    AddWaypoint({RestingPlace(0, float(tileX)), RestingPlace(1, float(tileY)), RestingPlace(2, float(tileZ))},
                delay, speed);
}

void QGM_CollisionBlock::AddWaypoint(_TBVector3 position, float delay, float speed) {
    // Further waypoints are dropped without a word.
    if (m_waypoints.size() == kMostWaypoints) return;
    m_waypoints.push_back({position, delay, speed});
    // The first waypoint is where the block starts, and its delay is the first wait.
    if (m_waypoints.size() == 1) {
        SetPosition(position, QGM_POS_CURRENT);
        position.Store(m_soundPosition);
        m_waitTime = delay;
    } else {
        if (m_direction == QGM_DIRECTION_FORWARD) m_pusher = 1;
        // With a second waypoint the block travels, and whatever else could move it is switched
        // off.
        m_conveyor = m_gravity = m_pushable = m_rollable = m_sliding = 0;
    }
}

void QGM_CollisionBlock::CalculateNewDirection() {
    if (m_waypoints.empty()) return;
    const int count = int(m_waypoints.size());
    if (m_direction != QGM_DIRECTION_STOPPED) {
        // Going back adds count - 1 and not -1, which keeps the remainder from being negative. Of
        // four waypoints, 0 leads to 3 % 4 = 3, and 3 leads to 6 % 4 = 2.
        m_currentWaypoint += m_direction == QGM_DIRECTION_FORWARD ? 1 : count - 1;
        m_currentWaypoint %= count;
        const QGM_Waypoint& next = m_waypoints[size_t(m_currentWaypoint)];
        SetPosition(next.position, QGM_POS_DESIRED);
        m_waitTime = next.delay;
        m_speedRatio = {1, 1, 1};
        // A waypoint without a speed of its own leaves the speed as it was.
        if (next.speed > 0) m_speed = next.speed;
    }
    // The speed is 0 after a wait. Unless the waypoint has just set one, the speed from before the
    // wait comes back.
    if (m_speed == 0) m_speed = m_savedSpeed;
    if (m_direction != QGM_DIRECTION_STOPPED && m_speed > 0 && Travels() && m_kind != QGM_BLOCK_HAZARD)
        m_pusher = 1;

    if (!m_sliding && m_direction == QGM_DIRECTION_FORWARD) {
        if (m_stoppedSound) m_stoppedSound->StopSample();
        if (m_movingSound) m_movingSound->PlayLoadedSfx();
    }
    if (m_kind == QGM_BLOCK_HAZARD && m_direction != QGM_DIRECTION_STOPPED) PlayOwnAnim();
}

// Waits where it has arrived, and then goes on.
void QGM_CollisionBlock::TravelWaypoints() {
    // The places are compared exactly, so the last step of a way has to end on the desired
    // position itself.
    if (m_at[QGM_POS_DESIRED].position != m_at[QGM_POS_CURRENT].position) return;
    if (m_waitTime <= 0 && !m_holdAtWaypoints) return CalculateNewDirection();
    // While the block is held this goes on below zero, so it leaves at once when it is let go.
    m_waitTime -= m_system->m_stepTime;
    m_pusher = 0;
    // A speed of 0 also marks that the wait has begun, so the sounds and the animation below start
    // once and not at each step.
    if (m_speed == 0) return;
    m_savedSpeed = std::exchange(m_speed, 0.0f);  // it has just arrived
    if (m_movingSound) m_movingSound->StopSample();
    if (m_stoppedSound) m_stoppedSound->PlayLoadedSfx();
    if (m_kind == QGM_BLOCK_HAZARD) PlayWaiting();
}

void QGM_CollisionBlock::TurnBack() {
    if (m_direction == QGM_DIRECTION_STOPPED) return;
    m_direction = m_direction == QGM_DIRECTION_FORWARD ? QGM_DIRECTION_REVERSE : QGM_DIRECTION_FORWARD;
    // From waypoint 1 on the way to 2, the index goes back from 2 to 1, so the block returns to
    // where it came from without arriving first.
    CalculateNewDirection();
}

// ---- Hazards move by themselves, or wait

void QGM_CollisionBlock::PlayOwnAnim() {
    if (!m_actor || m_anims.empty()) return;
    m_actor->FlushAnims(0);
    m_actor->SetAnimSpeed(m_anims.front().speed);
    m_actor->PlayAnim(m_anims.front().name.c_str(), 1, m_anims.front().queued, 1);
}

void QGM_CollisionBlock::PlayWaiting() {
    if (!m_actor) return;
    m_actor->FlushAnims(0);
    m_actor->PlayAnim("wait", 1, 1, 1);
}

void QGM_CollisionSystem::StopHazards(int stop) {
    // If nothing changes, the animations mustn't start again from the beginning.
    if (std::exchange(m_hazardsStopped, stop) == stop) return;
    for (const auto& block : m_blocks)
        if (block->m_kind == QGM_BLOCK_HAZARD) stop ? block->PlayWaiting() : block->PlayOwnAnim();
}
