// Who is beside whom, and who gives way.
#include <algorithm>
#include <cmath>
#include <limits>

#include "blocks/collisionSystem.h"

namespace {

constexpr int kPasses = 4, kPushingPasses = 2;

// Face to face means: apart on just one axis, and there by less than the tolerance.
QGM_EFaces FindTouchingFace(const QGM_CollisionBlock& a, const QGM_CollisionBlock& b) {
    const bool isPlayer = a.m_kind == QGM_BLOCK_PLAYER || b.m_kind == QGM_BLOCK_PLAYER;
    int apart = -1;
    for (int axis = 0; axis < 3; ++axis) {
        const float overlap = a.Overlap(&b, axis);
        if (overlap >= 0) continue;
        if (apart >= 0 || overlap <= -(isPlayer && axis != 1 ? kPlayerTouching : kTouching)) return QGM_FACE_NONE;
        apart = axis;
    }
    if (apart < 0) return QGM_FACE_NONE;
    const auto along = kAxes[apart];
    const bool isAhead = b.m_at[QGM_POS_CURRENT].position.*along > a.m_at[QGM_POS_CURRENT].position.*along;
    return QGM_EFaces(2 * apart + isAhead);
}

void SetTouching(QGM_CollisionBlock& block, int face, QGM_CollisionBlock* other) {
    block.m_touchBits |= 1u << face;
    block.m_touching[size_t(face)].push_back(other);
}

// The axis on which two blocks meet: the last one on which they stop being apart.
int FindMeetingAxis(const QGM_CollisionBlock& a, const QGM_CollisionBlock& b) {
    int meeting = 0;
    float latest = -1;
    for (int axis = 0; axis < 3; ++axis) {
        const auto along = kAxes[axis];
        const float apart = -a.Overlap(&b, axis);
        if (apart <= 0) continue;
        const bool isAhead = b.m_at[QGM_POS_CURRENT].position.*along > a.m_at[QGM_POS_CURRENT].position.*along;
        const float way = a.m_at[QGM_POS_NEXT].movement.*along - b.m_at[QGM_POS_NEXT].movement.*along;
        const float closing = isAhead ? way : -way;
        const float time = closing > 0 ? apart / closing : std::numeric_limits<float>::max();
        if (time > latest) meeting = axis, latest = time;
    }
    if (latest >= 0) return meeting;
    for (const int axis : {1, 2})  // one is in the other: the shortest way out
        if (a.Overlap(&b, axis) < a.Overlap(&b, meeting)) meeting = axis;
    return meeting;
}

bool Approaches(const QGM_CollisionBlock& a, const QGM_CollisionBlock& b, int axis) {
    const auto along = kAxes[axis];
    const float way = b.m_at[QGM_POS_CURRENT].position.*along - a.m_at[QGM_POS_CURRENT].position.*along;
    return way * (a.m_at[QGM_POS_NEXT].movement.*along) > 0;
}

bool CanPush(const QGM_CollisionBlock& a, const QGM_CollisionBlock& b) {
    return a.m_pusher && b.m_pushable && !b.m_pusher && !b.m_slideActive &&
           (!b.m_falling || b.m_kind == QGM_BLOCK_PLAYER);
}

// Goes as far as the other one lets it.
void StopAt(QGM_CollisionBlock& mover, const QGM_CollisionBlock& other, int axis) {
    const auto along = kAxes[axis];
    const QGM_BlockPlace& next = other.m_at[QGM_POS_NEXT];
    const float room = mover.m_halfSize.*along + kBlockGap;
    const bool forward = mover.m_at[QGM_POS_NEXT].movement.*along > 0;
    // A lift turns back that presses somebody against the ceiling, or comes down on the player, who would never get
    // out.
    const bool presses =
        axis == 1 && !mover.m_collided && (forward ? other.m_carrier == &mover : other.m_kind == QGM_BLOCK_PLAYER);
    mover.RunInto(axis, forward ? next.boxMin.*along - room : next.boxMax.*along + room);
    if (presses && mover.Travels()) mover.CalculateNewDirection();
}

}  // namespace

// ---- Neighbours

void QGM_CollisionSystem::FindNeighbours() {
    m_pairs.clear();
    for (const auto& block : m_blocks) {
        block->m_near.clear();
        for (auto& touching : block->m_touching) touching.clear();
        block->m_touchBits = 0;
        block->m_restingOnTile = 0;
        if (!block->IsRemoved()) block->CheckTouchingTiles();
    }
    for (size_t i = 0; i < m_blocks.size(); ++i) {
        QGM_CollisionBlock* const a = m_blocks[i].get();
        if (a->IsRemoved()) continue;
        for (size_t j = i + 1; j < m_blocks.size(); ++j) {
            QGM_CollisionBlock* const b = m_blocks[j].get();
            if (b->IsRemoved() || !a->m_at[QGM_POS_CURRENT].Overlaps(b->m_at[QGM_POS_CURRENT], kTile)) continue;
            a->m_near.push_back(b);
            b->m_near.push_back(a);
            if (!CompareColTypes(a, b)) continue;
            m_pairs.push_back({a, b});
            const QGM_EFaces face = FindTouchingFace(*a, *b);
            if (face == QGM_FACE_NONE) continue;
            SetTouching(*a, face, b);
            SetTouching(*b, face ^ 1, a);
        }
    }
}

int QGM_CollisionSystem::CompareColTypes(const QGM_CollisionBlock* a, const QGM_CollisionBlock* b) {
    const auto meets = [](const QGM_CollisionBlock* block, const QGM_CollisionBlock* other) {
        const bool isPlayer = other->m_kind == QGM_BLOCK_PLAYER;
        const int type = block->m_collisionType;
        return type == QGM_COLLIDE_FULL || type == (isPlayer ? QGM_COLLIDE_PLAYER : QGM_COLLIDE_BLOCKS);
    };
    return !a->IsRemoved() && !b->IsRemoved() && meets(a, b) && meets(b, a);
}

int QGM_CollisionSystem::CheckCollision(const QGM_CollisionBlock* a, QGM_EBlockPos placeOfA,
                                        const QGM_CollisionBlock* b, QGM_EBlockPos placeOfB) {
    return a->m_at[placeOfA].Overlaps(b->m_at[placeOfB]);
}

// ---- Who gives way

// In the first passes pushers hand their movement on, also through others. Then whoever runs into something stops
// there.
void QGM_CollisionSystem::SettleProposals() {
    bool changed = true;
    for (int pass = 0; changed && pass < kPasses; ++pass) {
        changed = false;
        for (const auto& block : m_blocks)
            if (block->StopAtTiles()) changed = true;
        for (const Pair& pair : m_pairs)
            if (KeepApart(pair, pass < kPushingPasses)) changed = true;
    }
    if (changed) HoldTheRest();
}

bool QGM_CollisionSystem::KeepApart(const Pair& pair, bool pushes) {
    QGM_CollisionBlock &a = *pair.a, &b = *pair.b;
    // Resting blocks are as far apart as that, but for what rounding takes away.
    if (!a.m_at[QGM_POS_NEXT].Overlaps(b.m_at[QGM_POS_NEXT], kBlockGap - kRounding)) return false;
    if (!CompareColTypes(&a, &b)) return false;
    const int axis = FindMeetingAxis(a, b);
    const bool aComes = Approaches(a, b, axis), bComes = Approaches(b, a, axis);
    if (!aComes && !bComes) return false;
    if (pushes && aComes && CanPush(a, b)) {
        b.CopyMovement(&a, QGM_POS_NEXT);
    } else if (pushes && bComes && CanPush(b, a)) {
        a.CopyMovement(&b, QGM_POS_NEXT);
    } else if (aComes && bComes) {
        // One waits for the other: not the one that falls.
        QGM_CollisionBlock &waits = a.m_falling ? b : a, &comes = a.m_falling ? a : b;
        waits.RunInto(axis, waits.m_at[QGM_POS_CURRENT].position.*kAxes[axis]);
        StopAt(comes, waits, axis);
    } else {
        StopAt(aComes ? a : b, aComes ? b : a, axis);
    }
    return true;
}

// Who still would enter a wall or another block stays where it is. That may be in the way of others, so that it
// goes on until all are free.
void QGM_CollisionSystem::HoldTheRest() {
    for (bool changed = true; changed;) {
        changed = false;
        for (const auto& block : m_blocks) {
            if (block->m_collisionType == QGM_COLLIDE_NONE || !block->CoveringSolidTile(QGM_POS_NEXT) ||
                block->CoveringSolidTile(QGM_POS_CURRENT))
                continue;
            block->StayHere();
            changed = true;
        }
        for (const auto& [a, b] : m_pairs) {
            if (!CheckCollision(a, QGM_POS_NEXT, b, QGM_POS_NEXT) || !CompareColTypes(a, b) ||
                CheckCollision(a, QGM_POS_CURRENT, b, QGM_POS_CURRENT))
                continue;
            a->StayHere();
            b->StayHere();
            changed = true;
        }
    }
}
