// Marks that lie flat on the ground until they are stopped.
#pragma once

#include <vector>

#include "effects/fxInstance.h"

// SCORCH: one picture, as its place was turned at the start.
class QGM_FxScorch : public QGM_FxInstance {
  public:
    explicit QGM_FxScorch(QGM_FxStart& start);
    void Draw() override;

  private:
    QGM_FxTexture m_texture;
    float m_x = 0, m_z = 0, m_yaw = 0;
    bool m_isPlaced = false;
};

// MULTISCORCH: a track behind its place.
class QGM_FxMultiScorch : public QGM_FxInstance {
  public:
    explicit QGM_FxMultiScorch(QGM_FxStart& start);
    int Update(float seconds) override;
    void Draw() override;

  private:
    struct Point {
        float x, z;
    };

    QGM_FxTexture m_texture;
    std::vector<Point> m_points;
};
