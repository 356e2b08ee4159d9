// SMOKE: puffs that a moving emitter leaves along its way.
#pragma once

#include "effects/burstEmitter.h"

class QGM_FxSmokeSpriteSystem : public QGM_BurstEmitter {
  public:
    explicit QGM_FxSmokeSpriteSystem(QGM_FxStart& start)
        : QGM_BurstEmitter(start, {.fillsTheWay = true, .full = {127, 127, 127, 127}}) {
        m_floorBounce = Integer(27) != 0;
        m_restitution = Number(28);
        m_blend = BlendMode(29);
    }
};
