// WATER: a rippling surface in a room. Its place at the start is the corner with the least x and z.
#pragma once

#include "effects/fxInstance.h"
#include "effects/water.h"

class QGM_FxWater : public QGM_FxInstance {
  public:
    explicit QGM_FxWater(QGM_FxStart& start);
    int Update(float seconds) override;
    void Draw() override;

    int ContainsPoint(float x, float z) const;

    std::unique_ptr<CWater3> m_surface;  // NULL until there is a place

  private:
    void FindSurface();

    QGM_FxTexture m_reflection, m_caustics;
    const int m_columns, m_rows;
    float m_clock = 0;  // two for each frame of the caustics
    float m_scroll = 0;
};
