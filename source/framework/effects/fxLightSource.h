// LIGHTSOURCE: a light that follows its place. Its range grows at the start and shrinks towards the end.
#pragma once

#include "effects/fxInstance.h"
#include "effects/light.h"

class QGM_FxLightSource : public QGM_FxInstance {
  public:
    explicit QGM_FxLightSource(QGM_FxStart& start);
    int Update(float seconds) override;
    void Draw() override {}

  private:
    void Shine();

    const std::unique_ptr<QGM_LightSource> m_light;
};
