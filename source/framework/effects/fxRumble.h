// RUMBLE: shakes a controller. The controller goes on by itself, so the effect ends at once.
#pragma once

#include "core/controller.h"
#include "effects/fxInstance.h"

class QGM_FxRumble : public QGM_FxInstance {
  public:
    QGM_FxRumble(QGM_FxStart& start, int pad) : QGM_FxInstance(start), m_pad(pad) {}

    int Update(float seconds) override {
        g_controller[m_pad].AddRumble(Integer(0), Integer(1), Integer(2), Integer(3), Integer(4), Integer(5));
        return QGM_FxInstance::Update(seconds);
    }
    void Draw() override {}

  private:
    int m_pad;
};
