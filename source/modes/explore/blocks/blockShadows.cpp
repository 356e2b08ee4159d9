/*
 * Draws a soft dark patch under each block that asks for a simple shadow. For each one it takes
 * the place where the block is seen, looks down from there for the nearest ground, and adds one
 * quad at that height to a batch that is drawn at the end. The search for ground and the drawing
 * both work with the blocks' current places, so the shadows follow what has already been moved.
 */
#include <algorithm>
#include <cmath>

#include "bDisplay/view.h"
#include "bMaths/quaternion.h"
#include "blocks/collisionSystem.h"
#include "effects/fxDrawing.h"
#include "resources/actorResource.h"
#include "resources/fileResources.h"

namespace {

constexpr float kHeight = 4;  // units over the ground
constexpr float kDepthBias = -0.1f;
// These are amounts taken away from the picture, so a smaller one is a lighter shadow. 64 right
// over the ground becomes 48 two tiles up, and from four tiles up it stays at 32.
constexpr float kDarkest = 64, kLightest = 32, kLighterEachTile = 8;

bool CatchesShadows(const QGM_CollisionBlock& block) {
    const bool meetsPlayer =
        block.m_collisionType == QGM_COLLIDE_FULL || block.m_collisionType == QGM_COLLIDE_PLAYER;
    return meetsPlayer && !block.IsRemoved() && !block.m_attachedTo && block.m_kind != QGM_BLOCK_PLAYER &&
           block.m_kind != QGM_BLOCK_HAZARD;
}

// The mesh of a block that is carried isn't where the block is.
QGM_BlockPlace SeenPlace(const QGM_CollisionBlock& block) {
    // The actor's origin is at its foot. The middle is therefore half a height up along the
    // actor's own, perhaps tilted, axis. The box around it isn't turned.
    QGM_BlockPlace place = block.m_at[QGM_POS_CURRENT];
    if (!block.m_attachedTo || !block.m_actor) return place;
    float matrix[4][4], middle[4] = {0, block.m_halfSize.y, 0, 1};
    bmQuatToMatrix(matrix, block.m_actor->m_orientation);
    bmMatMultiplyVector(matrix, middle);
    place.position = _TBVector3(block.m_actor->m_position) + _TBVector3(middle);
    place.boxMin = place.position - block.m_halfSize;
    place.boxMax = place.position + block.m_halfSize;
    return place;
}

}  // namespace

// The highest tile or block under a box. The room has a floor.
float QGM_CollisionSystem::FindGroundBelow(const QGM_BlockPlace& place) const {
    QGM_TileRange tiles(place);
    // Starts one layer under the box, so that tiles beside its own foot don't count.
    tiles.high[1] = tiles.low[1] -= 1;
    while (!HasSolidTile(tiles)) tiles.high[1] = tiles.low[1] -= 1;
    // The top of layer n is the bottom of layer n + 1: solid layer 2 gives 3 * kTile.
    float ground = float(tiles.low[1] + 1) * kTile;
    for (const auto& block : m_blocks) {
        const QGM_BlockPlace& other = block->m_at[QGM_POS_CURRENT];
        const bool isBelow = other.boxMax.y < place.boxMin.y && place.Overlap(other, &_TBVector3::x) > 0 &&
                             place.Overlap(other, &_TBVector3::z) > 0;
        // A carried block's own box may lie under its mesh. CatchesShadows leaves out attached
        // blocks, so it can't take its own shadow.
        if (isBelow && other.boxMax.y > ground && CatchesShadows(*block)) ground = other.boxMax.y;
    }
    return ground;
}

void QGM_CollisionSystem::DrawSimpleShadows() {
    if (!m_glowTexture || !m_glowTexture->m_texture) return;
    const QGM_FxBlending blending(BBLEND_SUBTRACT);
    bdSetIdentityObjectMatrix();
    bdSetTexture(0, m_glowTexture->m_texture);
    bdSetZBias(kDepthBias);
    QGM_FxQuadBatch batch;
    for (const auto& block : m_blocks) {
        if (!block->m_simpleShadow || block->IsRemoved()) continue;
        const QGM_BlockPlace place = SeenPlace(*block);
        // Lifted a little, so that the quad doesn't lie in the same plane as the floor.
        const float ground = FindGroundBelow(place), y = ground + kHeight;
        const float tilesBelow = std::floor((place.boxMin.y - ground) / kTile);
        const auto grey = uint8_t(std::max(kDarkest - tilesBelow * kLighterEachTile, kLightest));
        const auto corner = [&](const _TBVector3& x, const _TBVector3& z, float u, float v) {
            return fxVertex(x.x, y, z.z, {grey, grey, grey, 96}, u, v);
        };
        const _TBPrimVertex corners[] = {
            corner(place.boxMin, place.boxMin, 0, 0), corner(place.boxMax, place.boxMin, 1, 0),
            corner(place.boxMin, place.boxMax, 0, 1), corner(place.boxMax, place.boxMax, 1, 1)};
        batch.Add(corners);
    }
    batch.Flush();
    // The bias is device state and would also shift what is drawn next.
    bdSetZBias(0);
}
