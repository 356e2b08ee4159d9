// The base of kinds that show many points under simple physics. The kind brings particles to life.
#pragma once

#include <vector>

#include "effects/fxInstance.h"

// All rates are per second.
struct QGM_Particle {
    float position[4] = {0, 0, 0, 1};
    float velocity[3] = {};
    float acceleration[3] = {};
    float colour[4] = {};  // in bytes
    float colourRate[4] = {};
    float life = 0;  // it lives while this is above 0
    float lifeRate = 0;
};

class QGM_ParticleSystem : public QGM_FxInstance {
  public:
    int Update(float seconds) override;
    void Draw() override;  // adds the points to the picture

  protected:
    explicit QGM_ParticleSystem(QGM_FxStart& start);

    std::vector<QGM_Particle> m_particles;  // as many as parameter 0 says
};
