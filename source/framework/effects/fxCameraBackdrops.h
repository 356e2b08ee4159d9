// Backdrops that surround the camera and stay with it, whatever it does.
#pragma once

#include "effects/fxInstance.h"

// SWIRL: glowing bands circle, each in a path of its own and with a light at its head.
class QGM_FxBackdropSwirl : public QGM_FxInstance {
  public:
    explicit QGM_FxBackdropSwirl(QGM_FxStart& start);
    int Update(float seconds) override;
    void Draw() override;

  private:
    struct Band {
        float rates[3] = {};  // -1 to 1: of its speed and size, of its tilt, and of its blue
        float scale = 0;
        float orientation[4] = {};
    };

    void GetMatrix(const Band& band, float (*matrix)[4]) const;
    QGM_Colour ColourOf(const Band& band, float alpha) const;
    void DrawBands(float radius) const;
    void DrawHeads(float radius) const;

    Band m_bands[16];
};

// TUNNEL: a tube that winds away into the dark.
class QGM_FxTunnel : public QGM_FxInstance {
  public:
    explicit QGM_FxTunnel(QGM_FxStart& start) : QGM_FxInstance(start) {}
    void Draw() override;

  private:
    struct Ring {
        float halfWidth = 0, halfHeight = 0, z = 0;
        QGM_Colour colour;
    };

    Ring MakeRing(int index) const;
};
