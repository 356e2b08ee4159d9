// RAIN: falls on a square of the world, on x and z from 0 to 8000.
#pragma once

#include "effects/fxInstance.h"

class QGM_FxRain : public QGM_FxInstance {
  public:
    explicit QGM_FxRain(QGM_FxStart& start) : QGM_FxInstance(start) {}
    int Update(float seconds) override;
    void Draw() override;

  private:
    struct Drop {
        float x = 0, y = 0, z = 0;  // at or below 0 it splashes, and then falls anew
        float length = 0;
        float speed = 0;                 // a factor
        float splashX = 0, splashZ = 0;  // where to, in shares of its height
        uint8_t alpha = 0;
    };
    Drop m_drops[512];
};
