// FIRE: flames that sway about a point.
#pragma once

#include "effects/fxDrawing.h"
#include "effects/fxInstance.h"

class QGM_FxFire : public QGM_FxInstance {
  public:
    explicit QGM_FxFire(QGM_FxStart& start);
    int Update(float seconds) override;
    void Draw() override;

  private:
    // In shares of the fire's size.
    struct Flame {
        float x, z;
        float halfWidth, height;
        float flicker;  // radians a second
        float sway[2], phaseSpread[2];
        float turn;
    };
    void AddFlame(const Flame& flame, QGM_FxQuadBatch& batch) const;

    Flame m_flames[32];
};
