#include <algorithm>
#include <cmath>

#include "bDisplay/view.h"
#include "blocks/collisionSystem.h"
#include "effects/fxDrawing.h"
#include "resources/fileResources.h"

namespace {

constexpr float kHeight = 4;  // units over the ground
constexpr float kDepthBias = -0.1f;
constexpr float kDarkest = 64, kLightest = 32, kLighterEachTile = 8;

bool CatchesShadows(const QGM_CollisionBlock& block) {
    const bool meetsPlayer =
        block.m_collisionType == QGM_COLLIDE_FULL || block.m_collisionType == QGM_COLLIDE_PLAYER;
    return meetsPlayer && !block.IsRemoved() && !block.m_attachedTo && block.m_kind != QGM_BLOCK_PLAYER &&
           block.m_kind != QGM_BLOCK_HAZARD;
}

}  // namespace

// The highest tile or block under it. The room has a floor.
float QGM_CollisionSystem::FindGroundBelow(const QGM_CollisionBlock& block) const {
    const QGM_BlockPlace& place = block.m_at[QGM_POS_CURRENT];
    QGM_TileRange tiles(place);
    tiles.high[1] = tiles.low[1] -= 1;
    while (!HasSolidTile(tiles)) tiles.high[1] = tiles.low[1] -= 1;
    float ground = float(tiles.low[1] + 1) * kTile;
    for (const auto& other : m_blocks) {
        const float top = other->m_at[QGM_POS_CURRENT].boxMax.y;
        if (top > ground && top < place.boxMin.y && CatchesShadows(*other) && block.Overlap(other.get(), 0) > 0 &&
            block.Overlap(other.get(), 2) > 0)
            ground = top;
    }
    return ground;
}

void QGM_CollisionSystem::DrawSimpleShadows() {
    for (const auto& block : m_blocks)
        if (block->m_simpleShadow && !block->IsRemoved() && block->m_kind != QGM_BLOCK_PLAYER) DrawShadowOf(*block);
}

void QGM_CollisionSystem::DrawShadowOf(const QGM_CollisionBlock& block) {
    if (!m_glowTexture || !m_glowTexture->m_texture) return;
    const QGM_FxBlending blending(BBLEND_SUBTRACT);
    const auto& [position, movement, boxMin, boxMax] = block.m_at[QGM_POS_CURRENT];
    const float ground = FindGroundBelow(block), y = ground + kHeight;
    const float drop = std::floor((boxMin.y - ground) / kTile);
    const auto grey = uint8_t(std::max(kDarkest - drop * kLighterEachTile, kLightest));
    const QGM_Colour colour = {grey, grey, grey, 96};
    const _TBPrimVertex corners[] = {
        fxVertex(boxMin.x, y, boxMin.z, colour, 0, 0), fxVertex(boxMax.x, y, boxMin.z, colour, 1, 0),
        fxVertex(boxMin.x, y, boxMax.z, colour, 0, 1), fxVertex(boxMax.x, y, boxMax.z, colour, 1, 1)};
    bdSetIdentityObjectMatrix();
    bdSetTexture(0, m_glowTexture->m_texture);
    bdSetZBias(kDepthBias);
    bdDrawPrimitive(BPRIMKIND_TRISTRIP, corners, 4);
    bdSetZBias(0);
}
