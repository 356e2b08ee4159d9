// Wants more and more packages, so that one sees which ones the package manager loads, keeps and drops.
#pragma once

#include "states/resourceGameState.h"

class QGM_TestLoad : public QGM_ResourceGameState {
  public:
    using QGM_ResourceGameState::QGM_ResourceGameState;

    void Draw() override;
    void Update() override;

    int m_stage = 0;  // of the list
};
