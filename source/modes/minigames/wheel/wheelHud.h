// Beside the portraits: the lap of each runner, or their strength. Above them, messages.
#pragma once

#include "playerStrip.h"
#include "wheelRules.h"

class QGM_OverlaySet;
class QGM_StringOverlay;
class QGM_TextureOverlay;
class QGM_TextureResource;

class QGM_WheelHud {
  public:
    QGM_WheelHud(QGM_OverlayManager& manager, const QGM_Seats& seats, bool race);

    void ShowLap(int seat, int lapsDone);  // and how many there are to go
    void ShowHealth(int seat, int health);
    void ShowPlace(int seat, int place);
    void PutOut(int seat);

  private:
    struct Bar {
        QGM_TextureOverlay* fill = nullptr;
        bool warns = false;
    };

    void AddLap(int seat, float alpha);
    void AddBar(int seat, float alpha);
    void Flash(int seat, const char16_t* text);

    QGM_OverlaySet* const m_set;  // before the strip
    QGM_PlayerStrip m_strip;
    QGM_PerSeat<QGM_StringOverlay*> m_messages;
    QGM_PerSeat<QGM_StringOverlay*> m_laps = {};
    QGM_PerSeat<Bar> m_bars;
    QGM_PerSeat<int> m_lapsDone = {-1, -1, -1, -1};
    QGM_TextureResource* m_strength = nullptr;
    QGM_TextureResource* m_warning = nullptr;
};
