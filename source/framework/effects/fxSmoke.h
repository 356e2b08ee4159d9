// Puffs and bubbles: plain bursts of sprites.
#pragma once

#include "effects/burstEmitter.h"

// SMOKE: a moving emitter leaves its puffs along its way.
class QGM_FxSmokeSpriteSystem : public QGM_BurstEmitter {
  public:
    explicit QGM_FxSmokeSpriteSystem(QGM_FxStart& start)
        : QGM_BurstEmitter(start, {.fillsTheWay = true, .full = {127, 127, 127, 127}}) {
        m_floorBounce = Integer(27) != 0;
        m_restitution = Number(28);
        m_blend = BlendMode(29);
    }
};

// BUBBLES: they rise from anywhere in a square, and move and turn along with it.
class QGM_FxBubbleSpriteSystem : public QGM_BurstEmitter {
  public:
    explicit QGM_FxBubbleSpriteSystem(QGM_FxStart& start)
        : QGM_BurstEmitter(start, {.spinParameter = 26, .fillsTheWay = true}) {
        m_blend = BlendMode(28);
    }
    void Draw() override;

  protected:
    int FindSource(float* point, float (*orientation)[4]) override;
};
