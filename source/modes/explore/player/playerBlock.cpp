#include "player/playerBlock.h"

#include <cmath>
#include <limits>

#include "bActor/controller.h"
#include "blocks/collisionSystem.h"
#include "resources/actorResource.h"

QGM_PlayerBlock::QGM_PlayerBlock(QGM_CollisionSystem* system, QGM_Explore* explore, QGM_EBlockType kind)
    : QGM_CollisionBlock(system, kind), m_explore(explore), m_lookTime(std::numeric_limits<float>::max()) {}

void QGM_PlayerBlock::CalculateNewPosition() {
    QGM_CollisionBlock::CalculateNewPosition();
    SetShadowHeight();
    if (m_actor) PlaceFigure();
}

// It glides to where the hands reach a block, and what it carries doesn't. Where he falls away, only the figure
// does: on with its jump, and then ever faster.
void QGM_PlayerBlock::PlaceFigure() {
    constexpr float kGlide = 0.75f;  // what is left of the way after a 60th of a second
    constexpr float kFasterEachFrame = 4;
    const float frames = m_system->m_stepTime * 60;
    m_figureOffset = m_figureOffset * std::pow(kGlide, frames);
    if (_TBActorNodeInstance* figure = m_actor->FindNode("whole")) {
        const float sine = std::sin(m_facing), cosine = std::cos(m_facing);
        const auto [x, y, z] = m_figureOffset;
        const float offset[4] = {x * cosine + z * sine, y, z * cosine - x * sine, 0};
        baSetAdditionalNodePosition(figure, offset);
    }
    if (m_hurtState != QGM_HURT_FALLINGAWAY) return;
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
