// Effects on the whole screen.
#pragma once

#include "effects/fxInstance.h"

// SCREENFLASH: the screen in one colour, which goes through three. It ends by itself.
class QGM_FxScreenFlash : public QGM_FxInstance {
  public:
    explicit QGM_FxScreenFlash(QGM_FxStart& start);
    int Update(float seconds) override;
    void Draw() override;

  private:
    float m_elapsed = 0;
};

// SCREENOVERLAY: a picture somewhere on the screen, or over all of it.
class QGM_FxScreenOverlay : public QGM_FxInstance {
  public:
    explicit QGM_FxScreenOverlay(QGM_FxStart& start) : QGM_FxInstance(start), m_texture(Name(0)) {}
    void Draw() override;

  private:
    QGM_FxTexture m_texture;
};
