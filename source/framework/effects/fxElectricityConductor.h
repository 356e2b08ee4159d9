// ELECTRICITYCONDUCTOR: throws arcs of lightning at others of the same value that are near, or else into the air,
// along the z axis of its place. With QGM_FX_KINDSWITCH the widths of arcs count in pixels.
#pragma once

#include <vector>

#include "core/bezier.h"
#include "effects/fxDrawing.h"
#include "effects/fxInstance.h"

class QGM_FxElectricityConductor : public QGM_FxInstance {
  public:
    explicit QGM_FxElectricityConductor(QGM_FxStart& start);
    ~QGM_FxElectricityConductor() override;
    int Update(float seconds) override;
    void Draw() override;

  private:
    struct Arc {
        QGM_BezierController curve;
        float angles[4] = {}, radii[4] = {};           // by which its four points stand off the straight way
        float fractions[4] = {};                       // of the way, at which they stand
        float spreadX = 0, spreadY = 0;                // of a free arc
        QGM_FxElectricityConductor* target = nullptr;  // NULL: a free arc
        float timer = -1;                              // until it takes another form. Below 0 it has none yet
        bool isDark = false;                           // for a moment
    };
    struct Look {
        float width, jitter, colour[4];
    };

    QGM_FxElectricityConductor* CheckForNearbyInfluence();
    void Reform(Arc& arc);
    void Bend(Arc& arc, const QGM_Place& place) const;
    Look LookOf(int part) const;  // 0: the start of an arc, 1: its middle, 2: its free end
    void DrawArc(const Arc& arc, QGM_FxSpriteBatch& batch) const;

    std::vector<Arc> m_arcs;
    QGM_FxTexture m_arcTexture, m_glowTexture;
    float m_scale = 1;
    float m_fade = 1;
};
