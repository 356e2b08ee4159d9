/*
 * Runs a rippling water surface and draws it as a reflection with two layers of moving caustics on
 * top. The surface is a CWater3 that is made once, as soon as a place is known, and doesn't follow
 * the place afterwards. Until then Update just advances the clocks, Draw shows nothing and
 * ContainsPoint says no.
 */
#include "effects/fxWater.h"

#include "effects/fxValues.h"

constexpr int kMostPoints = 128;  // along each side

QGM_FxWater::QGM_FxWater(QGM_FxStart& start)
    : QGM_FxInstance(start),
      m_reflection(Name(1)),
      m_caustics(Name(2)),
      m_columns(Count(3, 3, kMostPoints)),
      m_rows(Count(4, 3, kMostPoints)) {
    FindSurface();
}

void QGM_FxWater::FindSurface() {
    if (const QGM_Place* place = Place())
        m_surface = std::make_unique<CWater3>(place->position, std::max(Number(5), 1.f), std::max(Number(6), 1.f),
                                              m_columns, m_rows);
}

int QGM_FxWater::Update(float seconds) {
    constexpr int kMostSplashes = 64;
    if (!m_surface) FindSurface();
    if (m_surface) {
        // Splashes and the ripple step go by calls of Update, while the clocks below go by
        // seconds.
        const int splashes = Count(7, 0, kMostSplashes);
        for (int i = 0; i < splashes; ++i) m_surface->RandomSplash(Number(12));
        m_surface->Update(Number(13));
    }
    const float frames = 60 * seconds;
    // At a speed of 1 the clock gains 60 a second, which is 30 frames of the caustics. The lower
    // limit of 1 keeps the divisor above 0.
    m_clock = std::fmod(m_clock + Number(0) * frames, 2.f * float(std::max(m_caustics->GetNumFrames(), 1)));
    m_scroll += Number(14) / 100 * frames;
    return QGM_FxInstance::Update(seconds);
}

void QGM_FxWater::Draw() {
    if (!m_surface) return;
    const QGM_FxBlending blending(Number(17) < 0 ? BBLEND_ALPHA : BBLEND_ADD);
    const QGM_RenderStates wrap({{BRENDERSTATE_WRAP, BWRAP_REPEAT}});
    constexpr QGM_Colour kFull = {127, 127, 127, 127};
    QGM_Colour colour = Colour(8, Number(11), kFull);
    m_surface->DrawEnvironmentMap(m_reflection, colour);
    if (Number(15) < 0 || Number(16) <= 0) return;

    // Two layers that drift against each other.
    m_caustics->SetFrame(int(m_clock / 2));
    // Each layer gets half of the colour, 63 of a full 127, since two are laid over each other.
    colour = {uint8_t(colour.r / 2), uint8_t(colour.g / 2), uint8_t(colour.b / 2), ColourByte(Number(16), kFull.a)};
    m_surface->DrawCaustics(m_caustics, colour, std::fmod(m_scroll, 1.f), 2);
    // Runs the other way at a fifth of the speed: a scroll of 2.5 gives 0.5 above and -0.5 here.
    m_surface->DrawCaustics(m_caustics, colour, std::fmod(-m_scroll / 5, 1.f), 1);
}

// Looks from above only, so the height doesn't matter. Points exactly on the edge are outside.
int QGM_FxWater::ContainsPoint(float x, float z) const {
    if (!m_surface) return 0;
    const CWater3& water = *m_surface;
    return x > water.m_position[0] && x < water.m_position[0] + water.m_width && z > water.m_position[2] &&
           z < water.m_position[2] + water.m_length;
}
