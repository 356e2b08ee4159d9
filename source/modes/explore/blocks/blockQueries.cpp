// What the room asks about its tiles and blocks.
#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "blocks/blockSwitch.h"
#include "blocks/collisionSystem.h"
#include "core/utilities.h"
#include "resources/actorResource.h"

namespace {

constexpr float kViewAngle = std::numbers::pi_v<float> / 3;  // to each side
// As distances these are 125 and about 177 units. A block that is already looked at may thus come
// closer than a new one could be chosen, which keeps the choice from flickering at the limit.
constexpr float kNearest = 125 * 125, kNearestNew = 31250;   // squared units: what is closer can't be looked at

// The result stays squared, so limits compared with it must be squared too. With flat set, height
// doesn't count.
float SquaredDistance(const float* a, const float* b, bool flat) {
    const _TBVector3 way = _TBVector3(b) - _TBVector3(a);
    return way.x * way.x + way.z * way.z + (flat ? 0 : way.y * way.y);
}

bool IsInView(const QGM_CollisionBlock& viewer, const float* eye, const float* point) {
    const float heading = utilGetAngleAroundYFrom2Vectors(eye, point);
    return std::abs(utilFindShortestAngleSigned(utilAabs(viewer.m_facing), heading)) <= kViewAngle;
}

// Hazards count only if they travel, and normal blocks only if they can be moved or are moving.
bool IsInteresting(const QGM_CollisionBlock& block) {
    if (!block.m_actor || block.IsRemoved()) return false;
    if (block.m_kind == QGM_BLOCK_HAZARD) return block.Travels();
    return block.m_kind != QGM_BLOCK_NORMAL || block.m_pushable || block.m_rollable || block.m_sliding ||
           block.m_moving;
}

// Some things are looked at also from farther away.
float Closeness(int kind) {
    // The factor applies to squared distances: a hazard 400 units away gives 160000 / 4 = 40000,
    // as much as an ordinary block at 200.
    switch (kind) {
        case QGM_BLOCK_NPC: return 1.0f / 3;
        case QGM_BLOCK_ROBOT: return 0.2f;
        case QGM_BLOCK_HAZARD: return 0.25f;
        case QGM_BLOCK_COLLECTIBLE: return 0.5f;
        default: return 1;
    }
}

}  // namespace

// Tells whether the mover would fit with its centre at this position. Other blocks are tested
// where they are now, not where they are going. The mover must not be null, since its size is
// read; ignore may be.
int QGM_CollisionSystem::CheckPositionValid(_TBVector3 position, const QGM_CollisionBlock* mover,
                                            const QGM_CollisionBlock* ignore) const {
    const QGM_BlockPlace place = {position, {}, position - mover->m_halfSize, position + mover->m_halfSize};
    if (HasSolidTile(QGM_TileRange(place))) return 0;
    return std::ranges::none_of(m_blocks, [&](const auto& block) {
        if (block.get() == mover || block.get() == ignore || block->IsRemoved()) return false;
        return block->m_collisionType != QGM_COLLIDE_NONE && block->m_at[QGM_POS_CURRENT].Overlaps(place);
    });
}

// Removed blocks can still be in m_blocks, so they are passed over. Of several with the same name
// the first is found.
QGM_CollisionBlock* QGM_CollisionSystem::BlockFinder(const char* name) const {
    const auto found = std::ranges::find_if(
        m_blocks, [&](const auto& block) { return !block->IsRemoved() && block->m_name == name; });
    return found == m_blocks.end() ? nullptr : found->get();
}

QGM_CollisionBlock* QGM_CollisionSystem::BlockFinder(_TBVector3 next) const {
    const auto found = std::ranges::find_if(m_blocks, [&](const auto& block) {
        // The comparison is exact: a position that differs by mere rounding finds nothing.
        return !block->IsRemoved() && block->m_at[QGM_POS_NEXT].position == next;
    });
    return found == m_blocks.end() ? nullptr : found->get();
}

int QGM_CollisionSystem::SwitchFunction(QGM_BlockSwitchType* action) {
    // The target is looked up anew in each call; if no block of that name is left, Action gets a
    // null pointer.
    return m_switches->Action(BlockFinder(action->target.c_str()), action);
}

// With keepOnly it only decides whether current may stay, and gives NULL if not; otherwise it
// searches all blocks and pays no heed to current.
QGM_CollisionBlock* QGM_CollisionSystem::FindClosestMostInterestingBlock(const QGM_CollisionBlock* viewer,
                                                                         QGM_CollisionBlock* current,
                                                                         int keepOnly) const {
    float eye[4] = {0, 0, 0, 1};
    viewer->m_at[QGM_POS_CURRENT].position.Store(eye);
    if (keepOnly) {
        const auto& below = viewer->m_touching[YMIN];
        // The null test must come first, as the others read current. What the viewer stands on is
        // not kept.
        const bool keeps = current && IsInView(*viewer, eye, current->m_topCentre) &&
                           SquaredDistance(eye, current->m_topCentre, true) > kNearest &&
                           std::ranges::find(below, current) == below.end();
        return keeps ? current : nullptr;
    }
    QGM_CollisionBlock* best = nullptr;
    float shortest = std::numeric_limits<float>::max();
    for (const auto& block : m_blocks) {
        if (block.get() == viewer || !IsInteresting(*block)) continue;
        if (!IsInView(*viewer, eye, block->m_topCentre) ||
            SquaredDistance(eye, block->m_topCentre, true) <= kNearestNew)
            continue;
        // Height counts here, though not for the lower limit above, so that of two blocks equally
        // far off on the ground the one nearer in height wins.
        const float distance = SquaredDistance(eye, block->m_topCentre, false) * Closeness(block->m_kind);
        if (distance < shortest) best = block.get(), shortest = distance;
    }
    return best;
}
