/*
 * Plays a door's opening or closing once, each time the player crosses the radius around its
 * middle.
 */
#include "rooms/shared/nearDoor.h"

#include "resources/actorResource.h"
#include "rooms/storyRoom.h"
#include "sound/sfxManager.h"

void QGM_NearDoor::Init() {
    if (m_row.block) m_room->Know(m_row.block, m_door);
}

void QGM_NearDoor::Update() {
    if (!m_door) return;
    const _TBVector3 middle = m_door->m_at[QGM_POS_CURRENT].position + m_row.middle;
    const bool isNear = bLength(m_room->m_player->m_at[QGM_POS_CURRENT].position - middle) < m_row.radius;
    // Without this the animation and the sound would start anew in each frame. With radius 1000, a
    // distance of 999 is near and 1000 is not.
    if (isNear == m_isOpen) return;
    m_isOpen = isNear;
    const QGM_NearDoorRow::Move& move = isNear ? m_row.opens : m_row.closes;
    if (m_door->m_actor) {
        m_door->m_actor->FlushAnims(0);
        m_door->m_actor->PlayAnim(move.anim, 0, 0, m_row.speed);
    }
    m_room->m_sfxManager->PlaySfx(move.sound, 1, m_row.pitch);
}
