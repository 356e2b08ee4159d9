// Changes what robots can do in battles, on top of one or before it. What was saved goes into the disc's sources by
// hand.
#pragma once

#include "debug/debugList.h"
#include "progress/robotData.h"
#include "states/resourceGameState.h"

class QGM_BattleScriptEditor : public QGM_ResourceGameState {
  public:
    explicit QGM_BattleScriptEditor(const char* name);

    void Draw() override;
    void Update() override;

    int SaveScript();

  private:
    static constexpr char kHowToSave[] = "Press A to Save Script";

    std::vector<QGM_DebugRow> Rows();
    int GetRobot() const { return g_battleEnumerations[m_position].value; }
    _QGM_RobotStatistics& Robot() const { return g_robotData->m_robots[size_t(GetRobot())]; }

    int m_position = 0;  // in the order in which scripts name the robots
    QGM_DebugList m_list;
    const char* m_message = kHowToSave;
};
