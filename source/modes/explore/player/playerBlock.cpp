#include "player/playerBlock.h"

#include <limits>

#include "blocks/collisionSystem.h"
#include "player/barredPushes.h"
#include "progress/gameData.h"
#include "resources/actorResource.h"

QGM_PlayerBlock::QGM_PlayerBlock(QGM_CollisionSystem* system, QGM_Explore* explore, QGM_EBlockType kind)
    : QGM_CollisionBlock(system, kind),
      m_explore(explore),
      m_lookTime(std::numeric_limits<float>::max()),
      m_barredPushes(FindBarredPushes(g_gameData.m_district, g_gameData.m_room)) {}

// Where he falls away, only the figure does: on with its jump, and then ever faster. The block stays.
void QGM_PlayerBlock::CalculateNewPosition() {
    const float frames = m_system->m_stepTime * 60;
    QGM_CollisionBlock::CalculateNewPosition();
    SetShadowHeight();
    if (!m_actor || m_hurtState != QGM_HURT_FALLINGAWAY) return;
    constexpr float kFasterEachFrame = 4;
    m_fallOffset -= m_fallStep * frames;
    m_fallStep += kFasterEachFrame * frames;
    m_actor->m_position[1] += m_fallOffset;
    m_actor->m_nextPosition[1] += m_fallOffset;
}

void QGM_PlayerBlock::PlayOnly(const char* anim, int loop) {
    if (m_attachedChild) m_attachedChild->Detach();
    if (!m_actor) return;
    m_actor->FlushAnims(0);
    m_actor->PlayAnim(anim, loop, 1, 1);
}

bool QGM_PlayerBlock::IsActing() const { return m_actor && m_actor->IsAnimPlaying(); }

void QGM_PlayerBlock::LetGoOf(const QGM_CollisionBlock* removed) {
    if (m_target == removed) {
        m_target = nullptr;
        m_action = QGM_PLAYER_NOACTION;
    }
    if (m_lookTarget == removed) NothingToSeeHere();
}
