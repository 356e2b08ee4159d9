// The lights of a state.
#pragma once

#include "gameObject.h"

class QGM_LightManager : public QGM_Object {
  public:
    void EnableAllLightSources(int /*force*/) {}
    void DisableAllLightSources(int /*force*/) {}
};
