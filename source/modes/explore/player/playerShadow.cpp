// On tiles his figure casts a shadow of its own. On blocks, which receive none, and over them he has a round one.
#include <algorithm>
#include <cmath>

#include "bDisplay/primitive.h"
#include "bDisplay/texture.h"
#include "bDisplay/view.h"
#include "blocks/collisionSystem.h"
#include "core/renderStates.h"
#include "player/playerBlock.h"
#include "resources/fileResources.h"

namespace {

constexpr int kRowsBelow = 12;
constexpr float kBias = -0.1f;

bool IsSpecial(const QGM_CollisionBlock* block) {
    return block->m_waypoints.size() >= 2 || block->m_destructType || block->m_pushable || block->m_sliding ||
           block->m_rollable;
}

bool CatchesShadow(const QGM_CollisionBlock* block) {
    return IsSpecial(block) && !block->IsRemoved() && block->m_kind != QGM_BLOCK_PLAYER &&
           block->m_kind != QGM_BLOCK_HAZARD && !block->m_attachedTo &&
           (block->m_collisionType == QGM_COLLIDE_FULL || block->m_collisionType == QGM_COLLIDE_PLAYER);
}

}  // namespace

void QGM_PlayerBlock::SetShadowHeight() {
    m_simpleShadow = 1;
    if (m_restingOnTile || Touches(YMIN)) {
        const auto& below = m_touching[YMIN];
        m_shadowHeight = m_at[QGM_POS_CURRENT].boxMin.y + 4;
        m_simpleShadow = !m_restingOnTile && (below.empty() || std::ranges::any_of(below, IsSpecial));
        return;
    }
    for (int row = 1; row <= kRowsBelow; ++row) {
        _TBVector3 place = m_at[QGM_POS_NEXT].position - _TBVector3(0, float(row) * kTile + 2, 0);
        place.y = (std::floor(place.y / kTile) + 0.5f) * kTile;
        SetPosition(place, QGM_POS_SCRATCH);
        if (CoveringSolidTile(QGM_POS_SCRATCH)) {
            m_shadowHeight = FindMaxOfCoveredTile(QGM_POS_SCRATCH) + 1.2f;
            m_simpleShadow = 0;
            return;
        }
        for (const auto& block : m_system->m_blocks) {
            if (!CatchesShadow(block.get()) ||
                block->m_at[QGM_POS_CURRENT].boxMax.y >= m_at[QGM_POS_NEXT].boxMin.y ||
                !QGM_CollisionSystem::CheckCollision(block.get(), QGM_POS_CURRENT, this, QGM_POS_SCRATCH))
                continue;
            m_shadowHeight = std::trunc(block->m_at[QGM_POS_CURRENT].boxMax.y + 2) + 1.2f;
            return;
        }
    }
}

void QGM_PlayerBlock::DrawSimpleShadow() {
    if (!m_system->m_glowTexture->m_texture) return;
    const QGM_RenderStates states = {{BRENDERSTATE_BLENDING, 1},
                                     {BRENDERSTATE_BLENDMODE, BBLEND_SUBTRACT},
                                     {BRENDERSTATE_DEPTHWRITE, 0},
                                     {BRENDERSTATE_WRAP, BWRAP_CLAMP}};
    const auto [x1, y1, z1] = m_at[QGM_POS_CURRENT].boxMin;
    const auto [x2, y2, z2] = m_at[QGM_POS_CURRENT].boxMax;
    const auto corner = [&](float x, float z, float u, float v) {
        return _TBPrimVertex{
            .x = x, .y = m_shadowHeight, .z = z, .r = 64, .g = 64, .b = 64, .a = 96, .u = u, .v = v};
    };
    const _TBPrimVertex corners[] = {corner(x1, z1, 0, 0), corner(x2, z1, 1, 0), corner(x1, z2, 0, 1),
                                     corner(x2, z2, 1, 1)};
    bdSetIdentityObjectMatrix();
    bdSetTexture(0, m_system->m_glowTexture->m_texture);
    bdSetZBias(kBias);
    bdDrawPrimitive(BPRIMKIND_TRISTRIP, corners, 4);
    bdSetZBias(0);
}
