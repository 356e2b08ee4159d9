// Statistics of the robots.
#pragma once

#include "fileResources.h"

class QGM_BattleScriptResource : public QGM_ScriptResource {
  public:
    using QGM_ScriptResource::QGM_ScriptResource;

    // Both maxima are 0 for any argument, so don't divide by them.
    int GetMaxHealth(int) const { return 0; }
    int GetMaxBonus(int) const { return 0; }
};
