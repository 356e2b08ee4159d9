// Falling, landing, and floors that give way.
#include <algorithm>
#include <cmath>

#include "blocks/collisionSystem.h"
#include "resources/actorResource.h"

namespace {

constexpr float kLongestFall = 3;  // seconds: then it gets no faster
constexpr float kFadeRate = 1200;  // alpha a second
constexpr int kFadeFrom = 350, kFadeTo = 20, kOpaque = 255;

}  // namespace

void QGM_CollisionBlock::CalculateFallingStatus() {
    m_wasFalling = m_falling;
    const bool hangs = m_attachedTo || m_attachedChild;  // both wait until the animation of a push has ended
    const bool rises = m_fallTime < 0;
    // Who falls goes on until he lies exactly on what is below.
    const bool stands = (m_restingOnTile || Touches(YMIN)) && (!m_falling || m_landed) && !rises;
    m_falling = m_gravity && !hangs && !stands;
    if (!m_falling) m_fallTime = 0;
    m_landed = false;
}

void QGM_CollisionBlock::ProcessFallingBlock() {
    const float seconds = m_system->m_stepTime, before = m_fallTime;
    m_fallTime = std::min(before + seconds, kLongestFall);
    const float speed = kGravity * kTile * (before + m_fallTime) / 2;
    SetPosition(m_at[QGM_POS_CURRENT].position - _TBVector3(0, speed * seconds, 0), QGM_POS_NEXT);
    StopSliding();
    if (m_at[QGM_POS_CURRENT].boxMax.y < 0) Remove();  // it meets nothing, and has left the room through its floor
}

void QGM_CollisionBlock::Land() {
    constexpr const char* kDropSounds[QGM_MATERIAL_COUNT] = {
        "explore\\plasticboxdrop.wav", "explore\\woodboxdrop.wav", "explore\\plasticboxdrop.wav",
        "explore\\metalboxdrop.wav", "explore\\cardboardboxdrop.wav"};
    const bool isPlayer = m_kind == QGM_BLOCK_PLAYER;
    if (isPlayer && !m_stomping) return;
    if (!isPlayer) {
        m_system->PlaySfx(kDropSounds[m_material]);
        m_system->PlaySfx("explore\\crate_thud02.wav");
    }
    m_system->GenerateDustCloud(m_at[QGM_POS_CURRENT].position, isPlayer);
}

// Once its time is up it falls through everything, and fades on the way. What lies on something is gone at once.
void QGM_CollisionBlock::Decay() {
    m_crumbleTime -= m_system->m_stepTime;
    if (m_crumbleTime > 0) return;
    const int alpha = kFadeFrom + int(m_crumbleTime * kFadeRate);
    if (!m_gravity) {
        m_gravity = 1;
        m_collisionType = QGM_COLLIDE_NONE;
        if (m_actor) m_actor->FlushAnims(0);
    } else if (Touches(YMIN) || alpha <= kFadeTo) {
        return Remove();
    }
    if (!m_actor) return;
    m_actor->m_alpha = std::min(alpha, kOpaque);
    m_actor->m_faded = alpha <= kOpaque;
}
