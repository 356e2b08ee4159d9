// Draws the lanes and what is built into them, each in its player's colour. The scene's models stand in between.
#pragma once

#include "tolvarRules.h"

class QGM_TextureResource;

class QGM_TolvarLanes {
  public:
    explicit QGM_TolvarLanes(const QGM_Seats& seats);

    void DrawBackdrop() const;
    void DrawLevel(const QGM_TolvarRules& rules, float seconds) const;  // that spikes have moved
    void DrawBackdropMask() const;                                      // over what reaches out of the lanes below

  private:
    struct Pictures {
        QGM_TextureResource *top, *bottom;
        QGM_TextureResource *emitter, *floor, *corner, *nozzle;
    };

    void DrawField(const QGM_TolvarPlayer& player, const Pictures& pictures, float left) const;
    void DrawMaze(int layout, const Pictures& pictures, float left, int frame) const;

    const QGM_Seats m_seats;
    QGM_TextureResource* m_ground;
    QGM_TextureResource* m_steam;
    QGM_TextureResource* m_spikes;
    QGM_PerSeat<Pictures> m_pictures;
};
