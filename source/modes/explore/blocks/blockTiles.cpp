// Blocks and the room's tiles.
#include <algorithm>
#include <cmath>

#include "blocks/collisionSystem.h"

// Without tileCentre this is a plain yes or no. With it, the first solid tile in the order x, y, z
// gives its centre, so the lowest x wins.
int QGM_CollisionBlock::CoveringSolidTile(QGM_EBlockPos slot, _TBVector3* tileCentre) const {
    const QGM_TileRange tiles(m_at[slot]);
    if (!m_system->HasSolidTile(tiles)) return 0;
    for (int x = tiles.low[0]; tileCentre && x <= tiles.high[0]; ++x)
        for (int y = tiles.low[1]; y <= tiles.high[1]; ++y)
            for (int z = tiles.low[2]; z <= tiles.high[2]; ++z)
                if (m_system->GetTile(x, y, z)) {
                    *tileCentre = _TBVector3(float(x) + 0.5f, float(y) + 0.5f, float(z) + 0.5f) * kTile;
                    return 1;
                }
    return 1;
}

float QGM_CollisionBlock::FindMaxOfCoveredTile(QGM_EBlockPos slot) const {
    QGM_TileRange tiles(m_at[slot]);
    // Only the top layer of the box at first, then down one by one. The search ends at layer 0
    // even if that is empty, so the result is at least kTile.
    tiles.low[1] = tiles.high[1];
    while (!m_system->HasSolidTile(tiles) && tiles.low[1] > 0) --tiles.low[1];
    return float(tiles.low[1] + 1) * kTile;
}

void QGM_CollisionBlock::CheckTouchingTiles() {
    const QGM_BlockPlace& place = m_at[QGM_POS_CURRENT];
    const QGM_TileRange covered(place);
    for (int face = 0; face < 6; ++face) {
        const int axis = face / 2;
        const float reach = m_kind == QGM_BLOCK_PLAYER && axis != 1 ? kPlayerTouching : kTouching;
        const float aside = face % 2 ? reach : -reach;
        // The box is shifted by the reach along one axis and keeps its tiles on the other two, so
        // a tile that lies only diagonally across an edge doesn't count.
        QGM_TileRange beside = covered;
        beside.low[axis] = TileAt(place.boxMin.*kAxes[axis] + aside);
        beside.high[axis] = TileAt(place.boxMax.*kAxes[axis] + aside);
        if (m_system->HasSolidTile(beside)) m_touchBits |= 1u << face;
    }
    m_restingOnTile = Touches(YMIN) && m_fallTime >= 0;
}

// First up or down and then the longer way, so that it slides along walls and past their corners.
bool QGM_CollisionBlock::StopAtTiles() {
    const _TBVector3 step = m_at[QGM_POS_NEXT].movement;
    const QGM_TileRange next(m_at[QGM_POS_NEXT], kTileGap - kRounding);
    if (m_collisionType == QGM_COLLIDE_NONE || step == _TBVector3() || !m_system->HasSolidTile(next)) return false;
    QGM_TileRange tiles(m_at[QGM_POS_CURRENT]);
    // For a step of 3 in x and 1 in z the last axis is 2, and the order is y, x, z.
    const int last = std::abs(step.x) < std::abs(step.z) ? 0 : 2;
    bool stopped = false;
    for (const int axis : {1, 2 - last, last}) {
        const bool forward = step.*kAxes[axis] > 0;
        const int ahead = forward ? tiles.high[axis] + 1 : tiles.low[axis] - 1;
        // Nothing to test if the step enters no new tile on this axis. Just one layer ahead is
        // looked at, so a step must not cross more than one tile border on an axis.
        if (step.*kAxes[axis] == 0 || (forward ? next.high[axis] < ahead : next.low[axis] > ahead)) continue;
        // Where an earlier axis was free, its new tiles are already in the range, so the corner
        // between two ways is tested too.
        QGM_TileRange entered = tiles;
        entered.low[axis] = entered.high[axis] = ahead;
        if (m_system->HasSolidTile(entered)) {
            // The side of the tile that is hit: going forward into tile 5 it is 5 * kTile, going
            // back into tile 3 it is 4 * kTile.
            const float edge = float(forward ? ahead : ahead + 1) * kTile;
            const float room = m_halfSize.*kAxes[axis] + kTileGap;
            RunInto(axis, forward ? edge - room : edge + room);
            stopped = true;
        } else {
            (forward ? tiles.high : tiles.low)[axis] = ahead;
        }
    }
    return stopped;
}
