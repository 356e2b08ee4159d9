/*
 * Turns a room into a grid of free, solid and dangerous tiles and searches it for the way that
 * costs least effort. The constructor takes a snapshot: first the room's fixed tiles, then its
 * blocks, with a moving danger spread over the tiles it will reach shortly. Find searches with the
 * moves of FindMoves and hands back the first of them. Later changes in the room don't reach the
 * map, so it has to be built anew for them.
 */
#include "walkMap.h"

#include <queue>

namespace {

constexpr float kBarely = 20;    // units: who covers less of a tile isn't in it
constexpr int kWidestGap = 2;    // that he jumps over
constexpr float kMoment = 0.9f;  // seconds: so long he may need to get past a danger
constexpr float kGlance = 0.05f;

bool IsDangerous(const QGM_CollisionBlock& block) {
    const int kind = block.m_kind;
    // A locked exit is no danger; the constructor treats it like other blocks, by whether it
    // collides with the player.
    return kind == QGM_BLOCK_HAZARD || kind == QGM_BLOCK_WATER || (kind == QGM_BLOCK_EXIT && !block.m_locked);
}

}  // namespace

WalkMap::WalkMap(QGM_Explore& room, const QGM_CollisionBlock* door)
    : m_tiles(kRoomTiles * kRoomTiles * kRoomTiles) {
    for (int x = 0; x < kRoomTiles; ++x)
        for (int y = 0; y < kRoomTiles; ++y)
            for (int z = 0; z < kRoomTiles; ++z)
                if (room.m_collision.GetTile(x, y, z)) m_tiles[IndexOf({x, y, z})] = SOLID;
    for (const auto& block : room.m_collision.m_blocks) {
        // He would stand in his own way, and the door he is going to must stay open to him.
        if (block->IsRemoved() || block.get() == room.m_player || block.get() == door) continue;
        if (IsDangerous(*block)) {
            Put(block->m_at[QGM_POS_CURRENT], DANGER);
            PutWayAhead(*block);
        } else if (QGM_CollisionSystem::CompareColTypes(block.get(), room.m_player)) {
            Put(block->m_at[QGM_POS_CURRENT], SOLID);
        }
    }
}

// Until something turns it back.
void WalkMap::PutWayAhead(const QGM_CollisionBlock& danger) {
    if (!danger.Travels() || danger.m_direction == QGM_DIRECTION_STOPPED) return;
    const int count = int(danger.m_waypoints.size());
    // Backwards without a negative remainder: of 4 waypoints, 0 is followed by (0 + 3) % 4 = 3.
    const int onwards = danger.m_direction == QGM_DIRECTION_FORWARD ? 1 : count - 1;
    int next = danger.m_currentWaypoint;
    float wait = danger.m_waitTime, speed = danger.m_speed > 0 ? danger.m_speed : danger.m_savedSpeed;
    _TBVector3 place = danger.m_at[QGM_POS_CURRENT].position;
    for (float seconds = 0; seconds < kMoment; seconds += kGlance) {
        const _TBVector3 way = danger.m_waypoints[size_t(next)].position - place;
        // Units in one glance: at a speed of 4 that is a fifth of a tile.
        const float distance = bLength(way), reach = speed * kTile * kGlance;
        if (distance > 0) {
            place = distance > reach ? place + way * (reach / distance) : place + way;
        } else if (wait > 0) {
            wait -= kGlance;
        } else {
            next = (next + onwards) % count;
            wait = danger.m_waypoints[size_t(next)].delay;
            if (danger.m_waypoints[size_t(next)].speed > 0) speed = danger.m_waypoints[size_t(next)].speed;
        }
        if (!danger.m_system->CheckPositionValid(place, &danger, danger.m_system->m_explore->m_player)) return;
        Put({place, {}, place - danger.m_halfSize, place + danger.m_halfSize}, DANGER);
    }
}

// Solid replaces anything, danger takes only what is free, so a tile that is both ends up solid in
// whatever order the blocks come.
void WalkMap::Put(const QGM_BlockPlace& place, Content content) {
    const QGM_TileRange tiles(place, -kBarely);
    for (int x = tiles.low[0]; x <= tiles.high[0]; ++x)
        for (int y = tiles.low[1]; y <= tiles.high[1]; ++y)
            for (int z = tiles.low[2]; z <= tiles.high[2]; ++z)
                if (content == SOLID || Is({x, y, z}, FREE)) m_tiles[IndexOf({x, y, z})] = content;
}

// Outside the grid all is solid, which keeps the index in range and ends a fall at y = 0.
bool WalkMap::Is(WalkTile tile, Content content) const {
    for (const int coordinate : {tile.x, tile.y, tile.z})
        if (coordinate < 0 || coordinate >= kRoomTiles) return content == SOLID;
    return m_tiles[IndexOf(tile)] == content;
}

bool WalkMap::IsFree(WalkTile tile) const { return Is(tile, FREE) && Is({tile.x, tile.y + 1, tile.z}, FREE); }

// Lowers tile until there is ground under it. Danger on the way down isn't free, so it ends the
// fall with false.
bool WalkMap::FallFrom(WalkTile& tile) const {
    while (IsFree(tile) && !CanStand(tile)) --tile.y;
    return CanStand(tile);
}

std::vector<WalkMap::Move> WalkMap::FindMoves(WalkTile from) const {
    std::vector<Move> moves;
    const bool canJump = IsFree({from.x, from.y + 1, from.z});
    for (const auto& [x, z] : {std::pair(1, 0), {-1, 0}, {0, 1}, {0, -1}}) {
        const WalkTile beside{from.x + x, from.y, from.z + z}, above{beside.x, from.y + 1, beside.z};
        WalkTile below = beside, over = beside;
        if (IsFree(beside) && FallFrom(below)) moves.push_back({below, false, below == beside ? 1 : 2});
        if (canJump && CanStand(above)) moves.push_back({above, true, 3});
        // Each round needs the tile before it to be a gap. Crossing one tile costs 5 and two cost
        // 8, so four plain steps are still preferred to the shorter jump.
        for (int gap = 1; canJump && gap <= kWidestGap && IsGap(over); ++gap) {
            over = {over.x + x, over.y, over.z + z};
            WalkTile across = over;
            const WalkTile upAcross{over.x, over.y + 1, over.z};
            if (gap == 1 && CanStand(upAcross)) moves.push_back({upAcross, true, 6});
            if (IsFree(across) && FallFrom(across)) moves.push_back({across, true, 2 + 3 * gap});
        }
    }
    return moves;
}

WalkMap::Way WalkMap::Find(WalkTile from, const std::function<bool(WalkTile)>& isGoal) const {
    struct Step {
        int effort;
        WalkTile tile;
        Way way;
        // Turned round, as std::priority_queue hands out the greatest and the least effort is
        // wanted.
        bool operator<(const Step& other) const { return effort > other.effort; }
    };
    std::priority_queue<Step> open;
    std::vector<bool> seen(m_tiles.size());
    open.push({0, from, {}});
    while (!open.empty()) {
        const Step step = open.top();
        open.pop();
        // Asked when a tile is taken out, not when it is put in: only then is no cheaper way left.
        if (isGoal(step.tile)) return step.way;
        if (seen[IndexOf(step.tile)]) continue;
        seen[IndexOf(step.tile)] = true;
        // The first move is handed on unchanged from step to step, so no path has to be traced
        // back.
        for (const Move& move : FindMoves(step.tile))
            open.push(
                {step.effort + move.effort, move.to, step.way.exists ? step.way : Way{true, move.to, move.jump}});
    }
    return {};
}
