// The state that has teams chosen for a battle, or shows the garage.
#pragma once

#include "fight/tutorial.h"
#include "states/resourceGameState.h"
#include "teams/teamSelection.h"

class QGM_BattleTeamSelect : public QGM_ResourceGameState {
  public:
    // robots, variants: places for two teams of three, as the battle keeps them. They stay as they are until the
    // teams are confirmed. A team size of 0: the player only visits the garage, where the cursor begins on that
    // robot. Entrants are the names of a tournament's two.
    QGM_BattleTeamSelect(int type, int startRobot, int teamSize, QGM_ERobot* robots = nullptr,
                         uint8_t* variants = nullptr, int* firstAttacker = nullptr, const char* entrantA = nullptr,
                         const char* entrantB = nullptr);

    int Activate() override;
    void Update() override;

  private:
    void StartTutorial(int teamSize);

    QGM_BattleTeamSelection m_selection;
    std::unique_ptr<QGM_BattleTutorial> m_tutorial;  // NULL: there is nothing to learn
    QGM_ERobot* m_robots;
    uint8_t* m_variants;
    int* m_firstAttacker;
    bool m_isShown = false;
};
