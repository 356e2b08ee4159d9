#include "room/areas.h"

#include "player/playerBlock.h"

int QGM_FadeArea::Update(const QGM_PlayerBlock* player) const {
    return bLength(player->m_at[QGM_POS_CURRENT].position - centre) < radius;
}

// The corner names the middle of a tile; the area begins at that tile's edge, and one tile lower.
int QGM_RespawnArea::inArea(const QGM_PlayerBlock* player) const {
    const _TBVector3 start = corner - _TBVector3{kTile / 2, kTile, kTile / 2};
    const _TBVector3 inside = player->m_at[QGM_POS_CURRENT].position - start;
    return inside.x > 0 && inside.x < size.x && inside.y > 0 && inside.y < size.y && inside.z > 0 &&
           inside.z < size.z;
}
