// On tiles his figure casts a shadow of its own. On and over blocks he has a round one.
#include <cmath>

#include "blocks/collisionSystem.h"
#include "player/playerBlock.h"

void QGM_PlayerBlock::SetShadowHeight() {
    const float tiles = m_system->FindGroundBelow(m_at[QGM_POS_CURRENT]) / kTile;
    m_simpleShadow = tiles != std::floor(tiles);
}
