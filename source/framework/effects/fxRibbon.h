// RIBBON: a trail along the way of its place.
#pragma once

#include <vector>

#include "effects/fxInstance.h"

class QGM_FxRibbon : public QGM_FxInstance {
  public:
    explicit QGM_FxRibbon(QGM_FxStart& start);
    int Update(float seconds) override;
    void Draw() override;
    void Restart() override;

  private:
    struct Point {
        float position[4];
        float squaredWay;  // from the one before
    };
    void Record(const float* position);

    QGM_FxTexture m_texture;
    std::vector<Point> m_points;  // the last one first
    float m_length;               // its square is what the squared ways of the trail add up to
};
