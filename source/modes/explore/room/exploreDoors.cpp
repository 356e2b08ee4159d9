// How the player comes into a room and leaves it.
#include <utility>

#include "progress/gameData.h"
#include "room/explore.h"
#include "states/gameStateStack.h"

void QGM_Explore::ChangeArea(int room, int district, int lastExit) {
    g_gameData.m_room = room;
    g_gameData.m_district = district;
    g_gameData.m_entryPoint = lastExit;
    Restart();
}

void QGM_Explore::Restart() {
    RequestShutdown();
    g_gameStateStack->m_nextState = QGM_NEXT_EXPLORE;
}

void QGM_Explore::FadeIn() {
    m_fadeIn.StartFade();
    m_fadeInState = QGM_FADESTATE_DELAYED;
}

void QGM_Explore::UpdateFadeIn() {
    m_fadeInState = m_fadeIn.Update();
    if (m_fadeInState == QGM_FADESTATE_IN) m_camera.ResetOrientation(1);
    if (m_fadeInState == QGM_FADESTATE_FINISHED && !m_leaving) m_player->m_controlsLocked = 0;
}

// 1 when the picture is dark and the room ends. A door leads to another one, a hazard to the same again or, without
// a life, out of the game.
int QGM_Explore::UseDoor() {
    if (m_player->m_exitRoom == kNoExit) return 0;
    m_player->m_controlsLocked = 1;
    if (!std::exchange(m_leaving, true)) m_fadeOut.StartFade();
    if (m_fadeOut.Update() != QGM_FADESTATE_LASTFRAME) return 0;
    if (g_gameData.m_lives >= 0) {
        ChangeArea(m_player->m_exitRoom, m_district, m_room);
        return 1;
    }
    g_gameData.m_respawn = -1;
    RequestShutdown();
    g_gameStateStack->m_nextState = QGM_NEXT_DEATH;
    return 1;
}
