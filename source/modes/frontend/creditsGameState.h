// The credits climb up the screen, in perspective. With the sticks the player tilts and stretches them.
#pragma once

#include <vector>

#include "states/resourceGameState.h"

class QGM_OverlaySet;
class QGM_StringOverlay;

class QGM_CreditsGameState : public QGM_ResourceGameState {
  public:
    explicit QGM_CreditsGameState(const char* name);

    int Activate() override;
    void Update() override;

  private:
    void FollowSticks();

    QGM_OverlaySet* m_set;
    std::vector<QGM_StringOverlay*> m_creditsStrings;
    float m_seconds;  // until all have passed
};
