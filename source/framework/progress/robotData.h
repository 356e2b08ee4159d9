// Statistics of the robots. Without their script all are 0.
#pragma once

#include "resources/fileResources.h"
#include "resources/packageNames.h"

struct _QGM_RobotStatistics {
    int maxHealth = 0;
    int maxBonus = 0;
};

class QGM_BattleScriptResource : public QGM_ScriptResource {
  public:
    using QGM_ScriptResource::QGM_ScriptResource;

    int GetMaxHealth(int robot) const { return m_robots[robot].maxHealth; }
    int GetMaxBonus(int robot) const { return m_robots[robot].maxBonus; }

    _QGM_RobotStatistics m_robots[QGM_ROBOT_COUNT];
};

inline QGM_BattleScriptResource* g_robotData = nullptr;
