// JET: a flame and its exhaust, both along the z axis of the place.
#pragma once

#include "effects/burstEmitter.h"

class QGM_FxJet : public QGM_BurstEmitter {
  public:
    explicit QGM_FxJet(QGM_FxStart& start)
        : QGM_BurstEmitter(start, {.anyAngle = true}), m_flameTexture(Name(30)) {}
    int Update(float seconds) override;
    void Draw() override;

  protected:
    int FindSource(float* point, float (*orientation)[4]) override;
    void OnBorn(QGM_Sprite& sprite, const float* direction, float duration) override;

  private:
    void DrawFlame(const QGM_Place& place);

    QGM_FxTexture m_flameTexture;
    float m_scroll = 0;  // of that texture, from 0 to 1
    float m_power = 0;   // of the flame, from 0 to 1
};
