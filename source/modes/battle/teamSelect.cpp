/*
 * Runs m_selection as a game state and hands its outcome to the caller. Activate asks for the
 * packages, Update shows the selection once they are loaded, and when the selection reports its
 * end, the teams and the first attacker are written through the pointers given to the constructor,
 * which have to stay valid until then.
 */
#include "teamSelect.h"

#include "overlays/loadingScreen.h"
#include "resources/packageManager.h"
#include "sound/musicManager.h"

QGM_BattleTeamSelect::QGM_BattleTeamSelect(int type, int startRobot, int teamSize, QGM_ERobot* robots,
                                           uint8_t* variants, int* firstAttacker, const char* name, int,
                                           const char* entrantA, const char* entrantB)
    : QGM_ResourceGameState(name, QGM_STATE_TEAMSELECT),
      m_selection(m_overlayManager.get(), type, startRobot, teamSize, entrantA, entrantB),
      m_robots(robots),
      m_variants(variants),
      m_firstAttacker(firstAttacker) {
    m_pauseEnabled = teamSize > 0;
    SetEnvironmentMap("general\\effects", "envir01.bmp");
}

int QGM_BattleTeamSelect::Activate() {
    const int result = QGM_ResourceGameState::Activate();
    g_packageManager->SetMiscPackagePriority(QGM_MISC_BATTLERES, QGM_PRIORITY_NEEDED);
    m_selection.SetPackagePriorities();
    g_musicManager->SetCurrentTrack("battlemode_menuloop.wav", 0.5f, 2.5f, 255);
    return result;
}

void QGM_BattleTeamSelect::Update() {
    const bool wasPaused = m_paused;
    QGM_ResourceGameState::Update();
    // A frame that began in a pause is skipped even if the pause ended in it.
    if (wasPaused || m_paused || !g_packageManager->FinishedLoadingNeeded()) return;
    if (!m_isShown) {
        g_loadingScreen->HideLoading();
        m_selection.Show();
    }
    m_isShown = true;
    if (!m_selection.Update()) return;

    RequestShutdown();
    if (!m_robots) return;
    for (int team : {0, 1}) m_selection.GetTeam(team, m_robots + team * kTeamSize, m_variants + team * kTeamSize);
    const int first = m_selection.GetFirstReady();
    // The team that was ready first leaves the first attack to the other: 0 gives 1. A negative
    // result is passed on as -1.
    if (m_firstAttacker) *m_firstAttacker = first < 0 ? -1 : 1 - first;
}
