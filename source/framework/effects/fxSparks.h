// SPARKS: bursts of streaks that fall and bounce.
#pragma once

#include <vector>

#include "effects/fxInstance.h"

class QGM_FxSparks : public QGM_FxInstance {
  public:
    explicit QGM_FxSparks(QGM_FxStart& start);
    int Update(float seconds) override;
    void Draw() override;

  private:
    struct Spark {
        float position[4] = {0, 0, 0, 1};
        float velocity[3] = {};
        QGM_Colour colour;
        float size = 0;
        float life = 0;  // seconds. Below 0 it fades, until the end
        float end = 0;
        float gravity = 0;
        bool IsLive() const { return life > end; }
    };
    void Emit(const QGM_Place& place);
    int Emit(Spark& spark, const QGM_Place& place, float part);
    void Move(Spark& spark, float seconds) const;

    std::vector<Spark> m_sparks;
    QGM_FxTexture m_texture;
    float m_timer = 0;
    float m_lastPosition[4];  // of the emitter
    bool m_hasLastPosition = false;
};
