// Where the players are on Wimbo's board, in their colours: a marker for each, a frame on the first card that it
// has turned, and flashes on the pairs that it takes.
#pragma once

#include "memoryRules.h"

class QGM_OverlayManager;
class QGM_TextureOverlay;

class QGM_MemoryMarkers {
  public:
    QGM_MemoryMarkers(QGM_OverlayManager& manager, const QGM_Seats& seats, const QGM_MemoryRules& rules);

    void Step();  // after the rules
    void GreetTurn();
    void End();

  private:
    struct Marks {
        QGM_TextureOverlay* marker;
        QGM_TextureOverlay* firstCard;
        std::array<QGM_TextureOverlay*, 2> pair;
    };

    const QGM_Seats& m_seats;
    const QGM_MemoryRules& m_rules;
    QGM_PerSeat<Marks> m_marks;
};
