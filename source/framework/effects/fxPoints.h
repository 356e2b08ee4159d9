// Effects made of many points.
#pragma once

#include "effects/particleSystem.h"

// IMPACT: one burst in all directions.
class QGM_FxImpactSystem : public QGM_ParticleSystem {
  public:
    explicit QGM_FxImpactSystem(QGM_FxStart& start) : QGM_ParticleSystem(start) {}
    int Update(float seconds) override;

  private:
    void Burst(const QGM_Place& place);

    bool m_hasBurst = false;
};

// SPRAY: a fountain.
class QGM_FxSpray : public QGM_ParticleSystem {
  public:
    explicit QGM_FxSpray(QGM_FxStart& start) : QGM_ParticleSystem(start) {}
    int Update(float seconds) override;

  private:
    void Emit(QGM_Particle& particle, const QGM_Place& place, float age) const;

    float m_due = 0;  // points to let out
};
