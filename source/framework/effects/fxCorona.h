// Lights that dazzle.
#pragma once

#include <deque>

#include "effects/fxInstance.h"

// CORONA: the reflections of a light in a lens, on the line from the light through the middle of the screen.
class QGM_FxCoronaSpriteSystem : public QGM_FxInstance {
  public:
    explicit QGM_FxCoronaSpriteSystem(QGM_FxStart& start);
    void Draw() override;

  private:
    std::deque<QGM_FxTexture> m_textures;  // one for each layer
};

// SPARKLE: a glow at each position that the place has, for trying out places.
class QGM_FxSparkle : public QGM_FxInstance {
  public:
    explicit QGM_FxSparkle(QGM_FxStart& start);
    void Draw() override;

  private:
    QGM_FxTexture m_texture;
};
