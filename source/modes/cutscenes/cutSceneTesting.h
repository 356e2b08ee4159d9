// Starts any scene from the debug menu.
#pragma once

#include "states/resourceGameState.h"

class QGM_CutSceneTesting : public QGM_ResourceGameState {
  public:
    explicit QGM_CutSceneTesting(const char* name) : QGM_ResourceGameState(name) {}

    void Draw() override;
    void CreateGUI() override;
};
