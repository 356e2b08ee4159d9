// ELECTRIC: a ball of lightning. Tendrils grow out of its glowing middle, turn for a moment and vanish.
#pragma once

#include <span>
#include <vector>

#include "bDisplay/primitive.h"
#include "effects/fxInstance.h"

class QGM_FxElectric : public QGM_FxInstance {
  public:
    explicit QGM_FxElectric(QGM_FxStart& start);
    int Update(float seconds) override;
    void Draw() override;

  private:
    struct Tendril {
        float turnZ = 0, turnX = 0;
        float speed = 0;
        float timeLeft = 0;
        float rootWidth = 0, tipWidth = 0;  // shares of the radius, as all lengths of a tendril
    };
    void BuildStrips(const Tendril& tendril, const QGM_Place& place);
    void DrawStrips(_TBTexture* texture, std::span<const _TBPrimVertex> vertices) const;

    std::vector<Tendril> m_tendrils;
    const int m_points;  // of a tendril
    QGM_FxTexture m_coreTexture, m_glowTexture, m_centreTexture;
    std::vector<_TBPrimVertex> m_core, m_glow;  // the strips of all tendrils
};
