// Statistics of the robots.
#pragma once

#include "gameObject.h"

class QGM_BattleScriptResource : public QGM_Object {
  public:
    int GetMaxHealth(int) const { return 0; }
    int GetMaxBonus(int) const { return 0; }
};
