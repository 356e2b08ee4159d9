// The state that has teams chosen for a battle, or shows the garage.
#pragma once

#include "fight/tutorial.h"
#include "states/resourceGameState.h"
#include "teams/teamSelection.h"

class QGM_BattleTeamSelect : public QGM_ResourceGameState {
  public:
    // The teams stay as they are until they are confirmed. A team size of 0: the player only visits the garage,
    // where the cursor begins on that robot. Entrants are the names of a tournament's two.
    QGM_BattleTeamSelect(int type, int startRobot, int teamSize, QGM_ChosenTeams* teams = nullptr,
                         const char* entrantA = nullptr, const char* entrantB = nullptr);

    int Activate() override;
    void Update() override;

  private:
    void StartTutorial(int teamSize);

    QGM_BattleTeamSelection m_selection;
    std::unique_ptr<QGM_BattleTutorial> m_tutorial;  // NULL: there is nothing to learn
    QGM_ChosenTeams* m_teams;
    bool m_isShown = false;
};
