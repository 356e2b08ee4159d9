/*
 * Holds what all blocks share: their size, their places, and their links to other blocks. A block
 * has several places, and the movement of the next and the desired one is measured from the
 * current one, so the current one has to be set first. Pushes, conveyors and platforms add to the
 * next place during a step. Touching, carrying and attaching are plain pointers between blocks,
 * which LetGo has to clear before a block is destroyed.
 */
#include "blocks/collisionBlock.h"

#include <algorithm>
#include <cmath>

#include "blocks/blockSwitch.h"
#include "blocks/collisionSystem.h"
#include "core/frameInfo.h"
#include "resources/actorResource.h"
#include "resources/resourceManager.h"
#include "sound/sfxResource.h"

constexpr float kFlat = 0.25f;  // the thickness of a fence

QGM_CollisionBlock::QGM_CollisionBlock(QGM_CollisionSystem* system, QGM_EBlockType kind)
    : m_system(system), m_kind(kind) {
    SetSize(1, 1, 1);
    // New blocks go to the front of the list, so the youngest is visited first.
    system->m_blocks.emplace(system->m_blocks.begin(), this);
}

QGM_CollisionBlock::~QGM_CollisionBlock() {
    for (QGM_Resource* resource : {static_cast<QGM_Resource*>(m_actor), static_cast<QGM_Resource*>(m_movingSound),
                                   static_cast<QGM_Resource*>(m_stoppedSound)})
        if (resource) g_resourceManager->RemoveResource(resource);
}

void QGM_CollisionBlock::Remove() {
    // Only marks the block, which stays in the lists of the others for now. Its old kind is lost.
    m_kind = QGM_BLOCK_REMOVED;
    m_direction = QGM_DIRECTION_STOPPED;
}

// Has to be called on the blocks that stay, or they keep pointers to one that is gone.
void QGM_CollisionBlock::LetGo(const QGM_CollisionBlock* removed) {
    for (auto& touching : m_touching) std::erase(touching, removed);
    std::erase(m_near, removed);
    if (m_carrier == removed) m_carrier = nullptr;
    if (m_attachedTo == removed) m_attachedTo = nullptr;
    if (m_attachedChild == removed) m_attachedChild = nullptr;
}

// ---- Places

void QGM_CollisionBlock::SetPosition(_TBVector3 position, QGM_EBlockPos slot, int all) {
    QGM_BlockPlace& place = m_at[slot];
    place.position = position;
    place.boxMin = position - m_halfSize;
    place.boxMax = position + m_halfSize;
    if (slot != QGM_POS_CURRENT) {
        // Without all, the other places keep a movement that was measured from the old position.
        place.movement = position - m_at[QGM_POS_CURRENT].position;
    } else if (all) {
        // The current place is already new here, so both movements become zero.
        SetPosition(position, QGM_POS_NEXT);
        SetPosition(position, QGM_POS_DESIRED);
    }
}

void QGM_CollisionBlock::SetPosition(float tileX, float tileY, float tileZ, QGM_EBlockPos slot) {
    const _TBVector3 tiles = {tileX, tileY, tileZ};
    _TBVector3 position;
    for (int axis = 0; axis < 3; ++axis) {
        const float tile = tiles.*kAxes[axis], half = m_halfSize.*kAxes[axis];
        const float edge = tile * kTile + kBlockGap;  // fences lie on it, or begin there
        // A whole tile number puts the block in that tile by the usual rule. With 2.5 it begins
        // half a tile further, and a fence is centred on the edge itself.
        const bool rests = half > kFlat && tile == std::floor(tile);
        position.*kAxes[axis] = rests ? RestingPlace(axis, tile) : half > kFlat ? edge + half : edge;
    }
    SetPosition(position, slot);
}

_TBVector3 QGM_CollisionBlock::GetPosition() const {
    const QGM_BlockPlace& place = m_at[QGM_POS_CURRENT];
    // The middle of the foot and not of the box, as actors stand on their origin.
    return {place.position.x, place.boxMin.y, place.position.z};
}

// The coordinate of a block that begins in a tile, or stands in the middle of it.
float QGM_CollisionBlock::RestingPlace(int axis, float tile) const {
    const float half = m_halfSize.*kAxes[axis];
    // Something narrow is centred in tile 3 at 3.5 * kTile. A wider block begins at the tile's
    // edge, and in height this is so for all of them.
    const bool isNarrow = axis != 1 && half + kTileGap < kTile / 2;
    return tile * kTile + (isNarrow ? kTile / 2 : half + kTileGap);
}

void QGM_CollisionBlock::SetSize(_TBVector3 size) {
    m_halfSize = size / 2;
    // The centre stays, so a block that grows also reaches further down.
    for (QGM_BlockPlace& place : m_at) {
        place.boxMin = place.position - m_halfSize;
        place.boxMax = place.position + m_halfSize;
    }
}

void QGM_CollisionBlock::SetSize(float tilesX, float tilesY, float tilesZ) {
    const auto side = [this](float tiles) {
        // A little less than full tiles: two give 2 * kTile - kBlockGap. A side of 0 makes the
        // block a fence, which can't be pushed or slide.
        if (tiles != 0) return tiles * kTile - kBlockGap;
        m_fence = 1;
        m_pushable = m_sliding = 0;
        return kFlat;
    };
    SetSize({side(tilesX), side(tilesY), side(tilesZ)});
}

void QGM_CollisionBlock::SetActor(QGM_ActorResource* actor) {
    m_actor = actor;
    GetPosition().Store(actor->m_position);
    // Both are set, so that the actor doesn't glide here from its old place.
    GetPosition().Store(actor->m_nextPosition);
}

// ---- Ways

void QGM_CollisionBlock::SetMovement(_TBVector3 tiles, QGM_EBlockPos from, QGM_EBlockPos to) {
    SetPosition(m_at[from].position + tiles * kTile, to);
}

void QGM_CollisionBlock::SetMovement(QGM_EFaces face, QGM_EBlockPos from, QGM_EBlockPos to) {
    if (face == QGM_FACE_NONE) return;
    const int axis = face / 2;
    _TBVector3 tiles;
    // Faces come in pairs for each axis, first the negative one: face 0 is -x and face 3 is +y.
    tiles.*kAxes[axis] = face % 2 ? 1 : -1;
    if (m_sliding && axis != 1) {
        m_slideActive = 1;
        // The goal is as far off as a room is wide, so that the block slides until something stops
        // it.
        tiles = tiles * kRoomTiles;
    }
    SetMovement(tiles, from, to);
}

void QGM_CollisionBlock::ApplyMovement(_TBVector3 delta) {
    // Starts from the next place and not the current one, so several movements in one step add up.
    SetPosition(m_at[QGM_POS_NEXT].position + delta, QGM_POS_NEXT);
}

// ---- Other blocks

// On the side where they meet only the other one counts.
void QGM_CollisionBlock::CopyMovement(const QGM_CollisionBlock* other, QGM_EBlockPos slot) {
    const _TBVector3 theirs = other->m_at[slot].movement;
    _TBVector3 both = m_at[QGM_POS_NEXT].movement + theirs;
    // The first axis on which they don't overlap is where they meet, and without one in x or z it
    // is y. Who moves by (2, -3, 0) on a carrier that moves by (1, 0, 0) gets (3, 0, 0) and
    // doesn't sink in.
    const int axis = Overlap(other, 0) <= 0 ? 0 : Overlap(other, 2) <= 0 ? 2 : 1;
    both.*kAxes[axis] = theirs.*kAxes[axis];
    SetPosition(m_at[QGM_POS_CURRENT].position + both, QGM_POS_NEXT);
}

int QGM_CollisionBlock::CanBePushed() const {
    return (m_pushable || m_rollable || m_sliding) && !m_moving && m_direction != QGM_DIRECTION_STOPPED &&
           m_touching[YMAX].empty();
}

void QGM_CollisionBlock::AttachToBlock(QGM_CollisionBlock* carrier) {
    Detach();
    // Both old links are cut first, so that each attached block and its carrier always point to
    // each other.
    if (carrier->m_attachedChild) carrier->m_attachedChild->Detach();
    m_attachedTo = carrier;
    carrier->m_attachedChild = this;
    m_attachTime = g_frame.m_totalTime;
}

void QGM_CollisionBlock::Detach() {
    if (!m_attachedTo) return;
    m_attachedTo->m_attachedChild = nullptr;
    m_attachedTo = nullptr;
    m_rollState = m_nextRollState;
}

void QGM_CollisionBlock::StandOnSwitch(int switchIndex, int belowIndex) {
    StandOnSwitch(m_touching[YMIN][size_t(belowIndex)]->m_switches[size_t(switchIndex)].get());
}

void QGM_CollisionBlock::StandOnSwitch(QGM_BlockSwitchType* record) {
    // A used switch stays quiet until RearmSwitches has made it ready, or it would go off at each
    // step.
    if (record->state != QGM_SWITCH_USED) m_system->SwitchFunction(record);
}
