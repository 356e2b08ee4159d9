/*
 * Compares the feet of a room's blocks with the spots from which its puzzle can't be solved, and
 * offers a restart when too many lie there. Init looks the blocks up and Update counts the lost
 * ones. The offer is a silent marker that is moved to the player and armed; Z then sends him into
 * the same room again.
 */
#include "rooms/shared/hopelessBlocks.h"

#include <algorithm>

#include "core/controller.h"
#include "resources/stringTable.h"
#include "rooms/storyRoom.h"

constexpr float kWholeRoom = 20000;

// The first character is the tile (west, north), and each new line goes one tile south. With west
// 10 and north 18, an x at the very start gives (10.5, 18.5) times kTile, the middle of that tile;
// one line below, z is 17.5 times kTile.
std::vector<QGM_HopelessRow::Point> ReadPoints(int west, int north, std::string_view picture) {
    std::vector<QGM_HopelessRow::Point> points;
    int x = west, z = north;
    for (const char tile : picture) {
        if (tile == 'x') points.push_back({(float(x) + 0.5f) * kTile, (float(z) + 0.5f) * kTile});
        if (tile == '\n')
            x = west, --z;
        else
            ++x;
    }
    return points;
}

// ---- The offer

void QGM_RestartOffer::Init(QGM_StoryRoom* room, float radius) {
    m_room = room;
    m_marker = room->AddSilentMarker({"STR_HALDEN_LOUNGE_BROKEPUZZLE"}, radius);
    if (!m_marker) return;
    m_marker->m_started = 1;
    m_marker->m_rememberAsRoomDialog = 0;  // the room that begins anew needs no restart
}

void QGM_RestartOffer::Make(_TBVector3 place) {
    if (!m_marker) return;
    m_marker->m_position = place;
    m_marker->m_armed = m_marker->m_repeat = 1;
}

void QGM_RestartOffer::Update() {
    if (m_marker && m_marker->m_armed && m_marker->m_dialogRunning && IsPressed(QGM_BUTTON_Z))
        m_room->m_player->m_exitRoom = m_room->m_room;
}

// ---- Who needs it

void QGM_HopelessBlocks::Init() {
    if (m_blocks.empty() || m_room->IsRoomFinished()) return;
    m_offer.Init(m_room, kWholeRoom);
    // Know keeps the address of each element it finds a block for, so m_blocks has its full size
    // from the constructor on and must not grow.
    for (size_t i = 0; i < m_blocks.size(); ++i) m_room->Know(m_row.blocks[i], m_blocks[i]);
}

void QGM_HopelessBlocks::Update() {
    if (m_blocks.empty() || m_room->IsRoomFinished()) return;
    m_offer.Update();
    const auto lost = std::ranges::count_if(m_blocks, [this](const auto* block) { return IsHopeless(block); });
    // With the gate open one lost block is allowed, and the second brings the offer.
    const int spare = IsGateOpen() ? 1 : 0;
    if (AreUsedUp() || lost > spare) m_offer.Make(m_room->m_player->GetPosition());
}

bool QGM_HopelessBlocks::IsHopeless(const QGM_CollisionBlock* block) const {
    if (!block) return false;
    const _TBVector3 foot = block->GetPosition();
    const auto isThere = [&](const auto& point) { return foot.x == point.x && foot.z == point.z; };
    return std::ranges::any_of(m_row.points, isThere) ||
           (std::ranges::count(m_row.heights, foot.y) && (!m_row.pit || IsAnyAt(m_row.pit))) ||
           (std::ranges::count(m_row.stacked, foot) && !block->m_touching[YMIN].empty());
}

bool QGM_HopelessBlocks::IsAnyAt(float height) const {
    return std::ranges::any_of(m_blocks,
                               [=](const auto* block) { return block && block->GetPosition().y == height; });
}

bool QGM_HopelessBlocks::IsGateOpen() const {
    const QGM_CollisionBlock* gate = m_row.gate ? m_room->m_collision.BlockFinder(m_row.gate) : nullptr;
    return gate && gate->m_currentWaypoint > 0;
}

// An empty list would count as used up, but Update has left by then; a missing block makes this
// false.
bool QGM_HopelessBlocks::AreUsedUp() const {
    return std::ranges::all_of(
        m_blocks, [this](const auto* block) { return block && block->GetPosition().y == m_row.usedUp; });
}
