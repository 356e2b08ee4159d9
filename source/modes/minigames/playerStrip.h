// Along the foot of the screen: the portrait of each player, on their colour, and a score. Who takes no part is
// dim.
#pragma once

#include "seats.h"

class QGM_OverlayManager;
class QGM_StringOverlay;
class QGM_TextureOverlay;
class QGM_TextureResource;

class QGM_PlayerStrip {
  public:
    // The caption is the key of a text under each score.
    QGM_PlayerStrip(QGM_OverlayManager& manager, const QGM_Seats& seats, float y = -165,
                    const char* caption = nullptr);

    void SetScore(int seat, int score);
    void SetPortrait(int seat, QGM_TextureResource* picture);
    void Dim(int seat, float alpha, float seconds);
    void DimPortrait(int seat, float alpha, float seconds);  // its score can still be read

    // For what a game shows beside the portraits.
    static constexpr float PortraitX(int seat) { return -192 + 112 * float(seat); }
    static constexpr float ScoreX(int seat) { return -139 + 112 * float(seat); }

  private:
    struct Place {
        QGM_TextureOverlay* portrait;
        QGM_StringOverlay* score;
        int shown = -1;
    };
    QGM_PerSeat<Place> m_places;
};
