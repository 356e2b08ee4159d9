// Lets the game go by without a player: battles of all robots, then every room of the town, finished and
// unfinished. Whatever is opened ends after a while. The story that was being played comes back unchanged.
#pragma once

#include "progress/battleInfo.h"
#include "states/resourceGameState.h"

enum QGM_EAutoTestPhase {
    QGM_AUTOTEST_BATTLES,
    QGM_AUTOTEST_PAUSE,
    QGM_AUTOTEST_FINISHEDROOMS,
    QGM_AUTOTEST_UNFINISHEDROOMS,
    QGM_AUTOTEST_DONE
};

class QGM_AutoTest : public QGM_ResourceGameState {
  public:
    explicit QGM_AutoTest(const char* name) : QGM_ResourceGameState(name) {}
    ~QGM_AutoTest() override;

    void Draw() override;
    void Update() override;

    // What comes next.
    int m_phase = QGM_AUTOTEST_BATTLES;
    int m_battleRow = 0;
    int m_district = 0, m_room = 0;

  private:
    void StartBattle();
    void OpenRoom(int finished);
    void GotoNextRoom();

    int m_pauseCount = 0;
    const QGM_GameSlotData m_story = g_gameData;
    const QGM_BonusData m_bonus = g_gameSave.m_bonus;  // scenes that were seen
    const QGM_BattleInfo m_battle = *g_battleInfo;
};
