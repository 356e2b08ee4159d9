// GEOSPHERE: a sphere that spins and grows. The nearer it is, the finer it is drawn.
#pragma once

#include "effects/fxDrawing.h"
#include "effects/fxInstance.h"

class QGM_FxGeosphere : public QGM_FxInstance {
  public:
    explicit QGM_FxGeosphere(QGM_FxStart& start);
    int Update(float seconds) override;
    void Draw() override;

  private:
    void DrawFace(size_t index, float level, QGM_Colour colour, QGM_FxTriangleBatch& batch) const;

    float m_colour[4];
    float m_radius;
    float m_turn[2] = {};  // about x and y
    float m_scroll = 0, m_scrollSpeed;
};
