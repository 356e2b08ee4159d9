// Backdrops that lie flat on the screen, behind the scene.
#pragma once

#include <vector>

#include "effects/fxInstance.h"

// GRADIENT: a texture between two colours, which turns and scrolls.
class QGM_FxBackdrop : public QGM_FxInstance {
  public:
    explicit QGM_FxBackdrop(QGM_FxStart& start) : QGM_FxInstance(start), m_texture(Name(7)) {}
    void Draw() override;

  private:
    QGM_FxTexture m_texture;
};

// BANZAI: a sun whose rays turn.
class QGM_FxBackdropBanzai : public QGM_FxInstance {
  public:
    explicit QGM_FxBackdropBanzai(QGM_FxStart& start);
    int Update(float seconds) override;
    void Draw() override;

  private:
    int m_rays;
    QGM_FxTexture m_rayTexture, m_backdropTexture;
    float m_angle = 0;
};

// STREAKS: bands of light rush over a scrolling texture.
class QGM_FxBackdropStreaks : public QGM_FxInstance {
  public:
    explicit QGM_FxBackdropStreaks(QGM_FxStart& start);
    void Draw() override;

  private:
    int m_streaks;
    QGM_FxTexture m_streakTexture, m_backdropTexture;
};

// SKY: clouds drift round the horizon and pass by as the camera turns.
class QGM_FxSky : public QGM_FxInstance {
  public:
    explicit QGM_FxSky(QGM_FxStart& start);
    int Update(float seconds) override;
    void Draw() override;

  private:
    struct Cloud {
        float u = 0;  // 0 to 1 round the horizon
        float height = 0, drift = 0, halfWidth = 0, halfHeight = 0;
        int texture = 0;
    };

    std::vector<Cloud> m_clouds;
    QGM_FxTexture m_textures[3];
};
