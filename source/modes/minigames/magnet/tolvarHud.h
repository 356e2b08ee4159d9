// What stands beside the lanes: a small robot for each one that is still to be pulled down, and at the end the
// places.
#pragma once

#include "tolvarRules.h"

class QGM_OverlayManager;
class QGM_OverlaySet;
class QGM_StringOverlay;
class QGM_TextureOverlay;
class QGM_TextureResource;

class QGM_TolvarHud {
  public:
    QGM_TolvarHud(QGM_OverlayManager& manager, const QGM_Seats& seats);

    void TakeRobot(int seat, int robots);  // so many are down now
    void ShowPlace(int seat, int place);   // 1 to 4; the last one appears first
    void HidePlaces();

  private:
    struct Place {
        QGM_OverlaySet* set;
        QGM_StringOverlay* text;
        QGM_TextureOverlay* picture;
        int place = 0;  // that it shows
    };

    std::array<QGM_TextureResource*, kSeats> m_numbers;
    QGM_PerSeat<Place> m_places;
    QGM_PerSeat<std::array<QGM_TextureOverlay*, QGM_TolvarRules::kRobots>> m_robots = {};
};
