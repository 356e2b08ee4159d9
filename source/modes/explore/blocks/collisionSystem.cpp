/*
 * Runs the step of a room and keeps its tiles. Update() finds the neighbours, lets blocks propose,
 * settles that and moves them; only then do waiting switches run and removed blocks go. Tiles are
 * one 32-bit column for each x and z, so that a span of heights is tested at once. Whoever leaves
 * the list goes through Free(), which has the others drop their pointers to him.
 */
#include "blocks/collisionSystem.h"

#include <algorithm>

#include "blocks/blockSwitch.h"
#include "player/playerBlock.h"
#include "resources/actorResource.h"
#include "resources/fileResources.h"
#include "resources/resourceManager.h"
#include "room/explore.h"

QGM_CollisionSystem::QGM_CollisionSystem(QGM_Explore* explore)
    : m_explore(explore), m_switches(new QGM_BlockSwitch(*this)) {
    if (explore)
        m_glowTexture = g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_EFFECTS, "glow.bmp");
}

QGM_CollisionSystem::~QGM_CollisionSystem() {
    while (!m_blocks.empty()) Free(0);
    if (m_glowTexture) g_resourceManager->RemoveResource(m_glowTexture);
}

void QGM_CollisionSystem::Update(float seconds) {
    m_stepTime = seconds;
    CheckBattleResult();
    FindNeighbours();
    // While the player is frozen or talks, nothing is proposed and waiting switches stay waiting,
    // but CalculateNewPosition() still runs.
    const bool held = m_player && (m_player->m_frozen || m_player->m_talking);
    if (!held) {
        for (const auto& block : m_blocks) block->Propose();
        SettleProposals();
    }
    for (const auto& block : m_blocks) {
        if (block->IsRemoved()) continue;
        if (block->m_moving || block->m_falling) DisturbWater(*block);
        block->CalculateNewPosition();
    }
    // A loop of its own, since a carrier may come later in the list than the block that hangs on
    // it.
    for (const auto& block : m_blocks)
        if (block->m_attachedTo) block->HangOnCarrier();
    if (!held) m_switches->ProcessWaitingSwitches();
    FreeRemoved();
}

// ---- Blocks leave

void QGM_CollisionSystem::FreeRemoved() {
    for (size_t i = 0; i < m_blocks.size();) {
        if (!m_blocks[i]->IsRemoved()) {
            ++i;
            continue;
        }
        if (m_explore) m_explore->LetGo(m_blocks[i].get());
        Free(i);
    }
}

void QGM_CollisionSystem::Free(size_t index) {
    // Held until the function ends, so that the others let go of a block that still exists.
    const std::unique_ptr<QGM_CollisionBlock> removed = std::move(m_blocks[index]);
    m_blocks.erase(m_blocks.begin() + ptrdiff_t(index));
    for (const auto& block : m_blocks) block->LetGo(removed.get());
    m_switches->LetGo(removed.get());
    if (m_pendingRobot == removed.get()) m_pendingRobot = nullptr;
}

// ---- Tiles

QGM_TileRange::QGM_TileRange(const QGM_BlockPlace& box, float margin) {
    for (int axis = 0; axis < 3; ++axis) {
        // A box from 250.25 to 499.75 covers just tile 1; a margin of 2 makes that 248.25 to
        // 501.75, so tiles 0 to 2.
        low[axis] = TileAt(box.boxMin.*kAxes[axis] - margin);
        high[axis] = TileAt(box.boxMax.*kAxes[axis] + margin);
    }
}

void QGM_CollisionSystem::SetTileData(const QGM_DataResource* data) {
    std::copy_n(data->m_data.begin(), std::min(data->m_data.size(), m_tiles.size()), m_tiles.begin());
}

void QGM_CollisionSystem::SetTile(int x, int y, int z, int solid) {
    uint32_t& column = m_tiles[size_t(z * kRoomTiles + x)];
    column = solid ? column | 1u << y : column & ~(1u << y);
}

int QGM_CollisionSystem::GetTile(int x, int y, int z) const {
    for (const int i : {x, y, z})
        if (i < 0 || i >= kRoomTiles) return 1;
    return m_tiles[size_t(z * kRoomTiles + x)] >> y & 1;
}

int QGM_CollisionSystem::GetTile(_TBVector3 point) const {
    return GetTile(TileAt(point.x), TileAt(point.y), TileAt(point.z));
}

bool QGM_CollisionSystem::HasSolidTile(const QGM_TileRange& tiles) const {
    for (int axis = 0; axis < 3; ++axis)
        if (tiles.low[axis] < 0 || tiles.high[axis] >= kRoomTiles) return true;
    // The check above keeps both shifts within 0 to 31. For rows 1 to 3 this is ~0u << 1 & ~0u >>
    // 28, which leaves 14: bits 1, 2 and 3.
    const uint32_t rows = ~0u << tiles.low[1] & ~0u >> (kRoomTiles - 1 - tiles.high[1]);
    for (int z = tiles.low[2]; z <= tiles.high[2]; ++z)
        for (int x = tiles.low[0]; x <= tiles.high[0]; ++x)
            if (m_tiles[size_t(z * kRoomTiles + x)] & rows) return true;
    return false;
}
