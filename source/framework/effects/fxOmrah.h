// OMRAH: glowing clouds that wander about within a box around the place.
#pragma once

#include <array>

#include "effects/burstEmitter.h"

// Belongs to an effect, whose definition and place it shares.
class QGM_FxOmrahGenerator : public QGM_BurstEmitter {
  public:
    QGM_FxOmrahGenerator(QGM_FxStart& start, QGM_FxInstance& owner);
    int Update(float seconds) override;

  protected:
    int FindSource(float* point, float (*orientation)[4]) override;

  private:
    void Wander(float steps);

    QGM_FxInstance& m_owner;
    float m_offset[3] = {};  // from the owner's place
    float m_velocity[3];     // a step, of which 60 are taken in a second
    float m_acceleration[3];
};

class QGM_FxOmrah : public QGM_FxInstance {
  public:
    explicit QGM_FxOmrah(QGM_FxStart& start);
    int Update(float seconds) override;
    void Draw() override;
    void Restart() override;

  private:
    std::array<std::unique_ptr<QGM_FxOmrahGenerator>, 4> m_generators;
};
