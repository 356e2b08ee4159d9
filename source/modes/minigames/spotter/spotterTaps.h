// Shows people that their press has counted: their portrait blinks. How far they are stays their secret.
#pragma once

#include "spotterRules.h"

class QGM_OverlayManager;
class QGM_StringOverlay;
class QGM_TextureOverlay;

class QGM_SpotterTaps {
  public:
    QGM_SpotterTaps(QGM_OverlayManager& manager, const QGM_Seats& seats);

    void Step(const QGM_SpotterRules& rules);  // after one of the rules

  private:
    struct Tap {
        QGM_TextureOverlay* portrait = nullptr;  // none for computers
        QGM_StringOverlay* sign = nullptr;
    };
    QGM_PerSeat<Tap> m_taps;
};
