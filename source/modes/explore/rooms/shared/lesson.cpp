/*
 * Starts a battle with a robot in the room and acts on its outcome when the room is active again.
 * Begin notes the fight and TakeResult uses that note once: a win may finish the room, and any
 * other result clears the room's saved state and enters it anew.
 */
#include "rooms/shared/lesson.h"

#include <utility>

#include "progress/battleInfo.h"
#include "resources/actorResource.h"
#include "rooms/storyRoom.h"

constexpr int kWon = 1;

void QGM_Lesson::Init() {
    if (!m_row.block) return;
    const bool isWon = g_gameData.m_garage.m_collected[m_row.robot];
    // The robot is won but the room isn't finished yet, so it is finished and built again. The
    // next time round this no longer holds, and the check below ends Init.
    if (isWon && m_row.finishesRoom && !m_room->IsRoomFinished()) {
        m_room->FinishRoom();
        return m_room->Restart();
    }
    if (isWon || (m_row.finishesRoom && m_room->IsRoomFinished())) return;
    m_room->Know(m_row.block, m_robot);
    m_room->ExpectBattle(m_row.robot);
    if (!m_robot || !m_robot->m_actor) return;
    m_robot->m_actor->FlushAnims(0);
    m_robot->m_actor->SetDefaultAnim("breathevirus", 0, 0);
}

void QGM_Lesson::Update() {
    if (m_robot && m_row.begins(*m_room, *m_robot)) Begin();
}

void QGM_Lesson::Begin() {
    m_fought = true;
    if (m_row.finishesRoom)
        m_room->m_collision.m_pendingRobot = m_robot;  // seen until the battle is there
    else
        m_robot->Remove();
    m_room->SpawnBattle(m_row.robot, m_row.number, m_row.finishesRoom);
}

void QGM_Lesson::TakeResult() {
    // Clears the note as it reads it, so a later activation without a fight doesn't take an old
    // result.
    if (!std::exchange(m_fought, false)) return;
    if (g_battleInfo->m_result == kWon) {
        if (!m_row.finishesRoom) return;
        g_gameData.m_respawn = m_row.wonAt;
        return m_room->FinishRoom();
    }
    const auto district = size_t(m_room->m_district), room = size_t(m_room->m_room);
    g_gameData.m_roomState[district][room] = 0;  // everyone speaks again
    g_gameData.m_cutsceneNumbers[district][room] = 0;
    g_gameData.m_respawn = m_row.lostAt;
    m_room->ChangeArea(m_room->m_room, m_room->m_district, m_room->m_room);
}
