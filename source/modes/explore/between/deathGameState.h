// The end of the game for whoever has lost his last life: after a press it leads back to what lies below it.
#pragma once

#include "overlays/fade.h"
#include "states/resourceGameState.h"

class QGM_DeathGameState : public QGM_ResourceGameState {
  public:
    explicit QGM_DeathGameState(const char* name);

    int Activate() override;
    void Update() override;
    void Draw() override;

  private:
    QGM_FadeManager m_fadeIn, m_fadeOut;
};
