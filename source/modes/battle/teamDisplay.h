// The pages on which a team chooses robot, stance and card for a round, and its statistics at the end.
#pragma once

#include "battleTeam.h"

class QGM_Battle;
class QGM_OverlayManager;

// Stands in until there are pages: the first robot that can attacks with all its force.
class QGM_BattleTeamDisplay : public QGM_Object {
  public:
    // pad -1: the computer chooses, and the display follows it.
    QGM_BattleTeamDisplay(QGM_OverlayManager*, int /*pad*/, int /*side*/, QGM_Battle*, QGM_BattleTeam* team)
        : m_team(team) {}

    void Show(int active, int statistics) { m_choosing = active && !statistics; }
    void Hide() { m_choosing = false; }
    int Update() {  // 1 in the frame in which the choice is made
        if (!m_choosing) return 0;
        for (m_robot = 0; m_robot < kTeamSize - 1 && m_team->m_robots[m_robot].health <= 0;) ++m_robot;
        m_choosing = false;
        return 1;
    }
    int IsActive() const { return m_choosing; }
    int IsShuttingDown() const { return 0; }
    void ForceShutdown() { m_choosing = false; }

    int m_robot = 0;
    int m_stance = QGM_STANCE_AGGRESSIVE;
    int m_card = -1;  // the place of the robot that brought it, or none

  private:
    QGM_BattleTeam* m_team;
    bool m_choosing = false;
};
