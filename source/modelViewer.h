// Shows the game's models.
#pragma once

#include "nextStates.h"

class QGM_ModelView : public QGM_AbsentGameState {
  public:
    using QGM_AbsentGameState::QGM_AbsentGameState;
};
