// Points beside the portraits, and how they were won: in the first variant as numbers that rise from the robots, in
// the second one as bars. What was taken from another player lies on the bar in their colour for a moment.
#pragma once

#include "garbageRules.h"
#include "playerStrip.h"

class QGM_OverlaySet;
class QGM_StringOverlay;
class QGM_TextureOverlay;
class QGM_TextureResource;

class QGM_GarbageHud {
  public:
    QGM_GarbageHud(QGM_OverlayManager& manager, const QGM_Seats& seats, bool hasOmrahs);

    void Step(const QGM_GarbageRules& rules);  // after one of the rules

  private:
    struct Bar {
        QGM_TextureOverlay* fill = nullptr;
        QGM_TextureOverlay* spoils = nullptr;
        QGM_TextureResource* colour = nullptr;
        int points = 0;
    };

    void AddBar(int seat, int character);
    static void Fill(Bar& bar, int points, float seconds);
    void ShowSpoils(int robber, int victim, int points);
    void ShowGain(int seat, int gain);
    void ShowFaster();
    void ShowTime(const char* key);

    QGM_OverlaySet* const m_set;
    QGM_StringOverlay* const m_faster;
    QGM_StringOverlay* const m_time;  // when little or nothing is left
    QGM_PlayerStrip m_strip;
    QGM_PerSeat<QGM_StringOverlay*> m_gains;
    QGM_PerSeat<Bar> m_bars;
};
