// The players' cursors, and their rockets with the light that goes along and the trails that stay behind.
#pragma once

#include <vector>

#include "vossaRules.h"
#include "vossaSparks.h"

class QGM_LightManager;
class QGM_LightSource;
class QGM_TextureResource;

class QGM_VossaShots {
  public:
    QGM_VossaShots(QGM_LightManager& lights, const QGM_Seats& seats);

    void Step(const QGM_VossaRules& rules);  // after one of the rules
    void Draw(const QGM_VossaRules& rules) const;
    void End();  // puts the lights out

  private:
    void DrawRockets(const QGM_VossaRules& rules) const;
    void DrawCursor(const QGM_VossaCursor& cursor, int character) const;

    const QGM_Seats m_seats;
    QGM_PerSeat<QGM_LightSource*> m_lights;
    std::vector<QGM_VossaSparks> m_trails;  // by seat, then by rocket
    QGM_TextureResource *m_cursor, *m_rocket, *m_glow;
    int m_steps = 0;
};
