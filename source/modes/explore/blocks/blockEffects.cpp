// What blocks stir up: sounds, dust and water.
#include <algorithm>

#include "blocks/collisionSystem.h"
#include "effects/fxManager.h"
#include "effects/fxValues.h"
#include "effects/fxWater.h"
#include "room/explore.h"
#include "sound/sfxManager.h"

namespace {

constexpr float kPitchSpread = 0.2f;
constexpr float kSplash = -60;
constexpr float kSplashing = 2 * kTile / 3;  // half of a side, at most

std::unique_ptr<QGM_TransformInfo> At(_TBVector3 place) {
    float position[4] = {0, 0, 0, 1};
    place.Store(position);
    return std::make_unique<QGM_VectorTransformInfo>(position);
}

}  // namespace

// Without m_explore there is nothing to play on, and the call does nothing. The random part of the
// pitch keeps repeated sounds from being alike.
void QGM_CollisionSystem::PlaySfx(const char* sample, float volume) {
    if (m_explore) m_explore->m_sfxManager->PlaySfx(sample, volume, 1 + kPitchSpread * fxRandom());
}

void QGM_CollisionSystem::GenerateDustCloud(_TBVector3 position, int stomp) {
    if (!m_explore) return;
    QGM_FxManager& effects = *m_explore->m_fxManager;
    // The position is a copy, so this doesn't move the block. Land passes a block's centre; the
    // cloud belongs further down.
    position.y -= stomp ? 170 : 100;
    if (stomp) effects.StartRumbleEffect("stomprumble", 0);
    effects.StartEffect(stomp ? "playerstompsmoke" : "blockimpactsmoke", At(position), 1, 0);
}

void QGM_CollisionSystem::DisturbWater(const QGM_CollisionBlock& block) {
    const QGM_BlockPlace &current = block.m_at[QGM_POS_CURRENT], &next = block.m_at[QGM_POS_NEXT];
    const auto [x, y, z] = current.position;
    for (const QGM_FxWater* water : m_waterAreas) {
        if (!water || !water->ContainsPoint(x, z)) continue;
        const float surface = water->m_surface->m_position[1];
        // Skips blocks that will be wholly above the water after this step, and those already
        // wholly under it. With the surface at 100, a bottom going from 110 to 105 is skipped,
        // while one going from 110 to 95 enters the water.
        if (next.boxMin.y > surface || current.boxMax.y <= surface) continue;
        if (current.boxMin.y < surface) {
            water->m_surface->Splash(x, z, kSplash);
        } else if (std::max(block.m_halfSize.x, block.m_halfSize.y) <= kSplashing) {
            // Bigger blocks go in without this effect and sound.
            m_explore->m_fxManager->StartEffect("playersplash", At(current.position), 2, 0);
            m_explore->m_sfxManager->PlaySfx("explore\\blockinwater.wav");
        }
    }
}
