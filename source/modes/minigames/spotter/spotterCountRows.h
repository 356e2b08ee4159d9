// How many robots each player has counted: in words, or as a bar for each of three counts, beside which the right
// number is marked.
#pragma once

#include "spotterRules.h"

class QGM_OverlayManager;
class QGM_OverlaySet;
class QGM_StringOverlay;
class QGM_TextureOverlay;
class QGM_TextureResource;

class QGM_SpotterCountRows {
  public:
    QGM_SpotterCountRows(QGM_OverlayManager& manager, const QGM_Seats& seats, bool asBars);

    void Show(const QGM_SpotterRules& rules);
    void Hide();

  private:
    struct Bar {
        QGM_TextureOverlay *sign, *truth, *bar;
    };

    void AddBars(int seat, float y);
    void ShowText(const QGM_SpotterRules& rules, int seat);
    void ShowBars(const QGM_SpotterRules& rules, int seat);

    const QGM_Seats m_seats;
    QGM_OverlaySet* m_set;
    QGM_PerSeat<QGM_StringOverlay*> m_texts = {};
    QGM_PerSeat<std::array<Bar, kSpotterCounts>> m_bars = {};
    QGM_TextureResource *m_tick = nullptr, *m_cross = nullptr;
};
