/*
 * Finishes the room as soon as each place holds a block, then lets one marker speak and works the
 * switches of the plate.
 */
#include "rooms/shared/placedBlocks.h"

#include <algorithm>

#include "rooms/storyRoom.h"

void QGM_PlacedBlocks::Init() {
    for (size_t i = 0; i < m_blocks.size() && !m_room->IsRoomFinished(); ++i)
        m_room->Know(m_row.blocks[i], m_blocks[i]);
}

void QGM_PlacedBlocks::Update() {
    if (m_blocks.empty() || m_room->IsRoomFinished() || !AreInPlace()) return;
    m_room->FinishRoom();
    if (m_row.marker) m_room->LetOnlySpeak(m_row.marker);
    UsePlate();
}

void QGM_PlacedBlocks::UsePlate() const {
    const QGM_CollisionBlock* plate = m_row.plate ? m_room->FindBlock(m_row.plate) : nullptr;
    if (!plate) return;
    for (const auto& record : plate->m_switches) m_room->m_collision.SwitchFunction(record.get());
}

bool QGM_PlacedBlocks::AreInPlace() const {
    // This comes first, since placeOf can't read a missing block; with one gone the room isn't
    // finished this way.
    if (std::ranges::count(m_blocks, nullptr)) return false;
    const auto placeOf = [](const QGM_CollisionBlock* block) { return block->m_at[QGM_POS_CURRENT].position; };
    // Any block may lie in any place, so the places must share one x for this: a first block at
    // 4625 against 4125 moves them all 500 east.
    const float aside = m_row.inAnyColumn ? placeOf(m_blocks[0]).x - m_row.places[0].x : 0;
    return std::ranges::all_of(m_row.places, [&](const _TBVector3& place) {
        return std::ranges::count(m_blocks, place + _TBVector3(aside, 0, 0), placeOf);
    });
}
