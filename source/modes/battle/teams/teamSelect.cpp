/*
 * Wraps the team selection in a game state. Once the needed packages are loaded, it shows the
 * selection a single time and updates it until it reports an end, then asks for shutdown and
 * copies the teams to the caller's structure, if there is one. A lesson, when one is due, is
 * created in the constructor and lent to the selection.
 */
#include "teams/teamSelect.h"

#include "overlays/loadingScreen.h"
#include "progress/gameData.h"
#include "resources/packageManager.h"
#include "sound/musicManager.h"

QGM_BattleTeamSelect::QGM_BattleTeamSelect(int type, int startRobot, int teamSize, QGM_ChosenTeams* teams,
                                           const char* entrantA, const char* entrantB)
    : QGM_ResourceGameState("Battle Team Select", QGM_STATE_TEAMSELECT),
      m_selection(m_overlayManager.get(), type, startRobot, teamSize, entrantA, entrantB),
      m_teams(teams) {
    m_pauseEnabled = teamSize > 0;
    SetEnvironmentMap("general\\effects", "envir01.bmp");
    if (g_gameData.m_garage.IsCurrent()) StartTutorial(teamSize);
}

// Each once in a story, and only when there is something to try it on.
void QGM_BattleTeamSelect::StartTutorial(int teamSize) {
    const auto isSet = [](uint32_t flag) { return g_gameData.CheckFlagStatus(flag) != 0; };
    int number = 0;
    if (teamSize > 0) {
        if (g_gameData.m_garage.m_robotCount <= kTeamSize || isSet(QGM_STORY_TEAMSEXPLAINED)) return;
        g_gameData.SetFlag(QGM_STORY_TEAMSEXPLAINED, 1);
        number = 4;
    } else if (isSet(QGM_STORY_EXPLAINBATTERY) && !isSet(QGM_STORY_BATTERYEXPLAINED)) {
        // Unlike the other two lessons, this one sets no flag here, so it starts again on each
        // visit until QGM_STORY_BATTERYEXPLAINED is set.
        number = 5;
    } else if (isSet(QGM_STORY_EXPLAINEXPERIENCE)) {
        g_gameData.SetFlag(QGM_STORY_EXPLAINEXPERIENCE, 0);
        g_gameData.SetFlag(QGM_STORY_EXPERIENCEEXPLAINED, 1);
        number = 6;
    } else {
        return;
    }
    m_tutorial = std::make_unique<QGM_BattleTutorial>(nullptr);
    m_tutorial->SetState(number);
    m_selection.SetupStrunnTutorial(m_tutorial.get());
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
    // The frame in which a pause ends is skipped too, so the selection doesn't read the pads in
    // it.
    if (wasPaused || m_paused || !g_packageManager->FinishedLoadingNeeded()) return;
    if (!m_isShown) {
        g_loadingScreen->HideLoading();
        m_selection.Show();
    }
    m_isShown = true;
    if (!m_selection.Update()) return;

    RequestShutdown();
    if (!m_teams) return;
    // The variants of both teams lie in one array, so those of team 1 begin at index kTeamSize.
    for (int team : {0, 1}) m_selection.GetTeam(team, m_teams->Robots(team), m_teams->variants + team * kTeamSize);
    const int first = m_selection.GetFirstReady();
    m_teams->firstAttacker = first < 0 ? -1 : 1 - first;
}
