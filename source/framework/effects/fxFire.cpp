/*
 * Draws a fire as upright sheets in one additive batch. The constructor gives each flame its
 * random shape once, and after that only its turn about the y axis is stored and advanced. The
 * sway is worked out from the effect's age while drawing, and the object matrix brings the flames
 * from shares to their real size.
 */
#include "effects/fxFire.h"

#include "core/matrixHelp.h"
#include "core/utilities.h"
#include "effects/fxValues.h"

QGM_FxFire::QGM_FxFire(QGM_FxStart& start) : QGM_FxInstance(start) {
    for (Flame& flame : m_flames) {
        flame = {.x = fxRandomSigned() * 0.2f,
                 .z = fxRandomSigned() * 0.2f,
                 .halfWidth = Number(8) * (1 + fxRandom()) / 2,
                 .height = (1 + fxRandom()) / 2,
                 .flicker = fxRandomSigned() * Number(9),
                 .sway = {fxRandomSigned() * Number(10), fxRandomSigned() * Number(11)},
                 .phaseSpread = {fxRandomSigned() * Number(12), fxRandomSigned() * Number(13)},
                 .turn = fxRandom() * kFullTurn};
    }
}

int QGM_FxFire::Update(float seconds) {
    // The factor 60 makes the parameter a rate per frame at 60 frames a second. The sign of
    // flicker also decides which way a flame turns.
    for (Flame& flame : m_flames) flame.turn += flame.flicker * Number(14) * 60 * seconds;
    return QGM_FxInstance::Update(seconds);
}

void QGM_FxFire::Draw() {
    const QGM_Place* const place = Place();
    if (!place) return;
    float matrix[4][4];
    // Only scaled and moved: the orientation of the place is ignored, so flames stand upright.
    bmMatScale(matrix, Number(0) * kFxUnit, Number(1) * kFxUnit, Number(2) * kFxUnit);
    bmMatCombineTranslate(matrix, place->position[0], place->position[1], place->position[2]);
    bdSetObjectMatrix(matrix);

    const QGM_FxBlending blending(BBLEND_ADD);
    const QGM_RenderStates states({{BRENDERSTATE_CULL, BCULL_NONE}, {BRENDERSTATE_WRAP, BWRAP_CLAMP}});
    bdSetTexture(0, utilTextureInAHurry(Name(3)));
    // Declared after the states, so it is destroyed, and thereby drawn, while they still hold.
    QGM_FxQuadBatch batch;
    for (const Flame& flame : m_flames) AddFlame(flame, batch);
}

// A sheet that narrows and fades towards its top, and sways most there.
void QGM_FxFire::AddFlame(const Flame& flame, QGM_FxQuadBatch& batch) const {
    constexpr int kRows = 4;
    _TBPrimVertex strip[2 * kRows], *out = strip;
    for (int row = 0; row < kRows; ++row) {
        // Rows run from the top, where down is 0 and the alpha with it, to the base. The half
        // width is 0.5, 0.5, 0.67 and 1 of the full one, and the factor up keeps the base from
        // swaying.
        const float down = float(row) / (kRows - 1), up = 1 - down;
        float sway = 0;
        for (int i = 0; i < 2; ++i)
            sway += std::sin(m_age * flame.flicker + up * flame.phaseSpread[i]) * flame.sway[i] * up;
        const QGM_Colour colour = Colour(4, Number(7) * down, {127, 127, 127, 127});
        for (const float side : {1.f, -1.f}) {
            float at[3] = {flame.x + side * flame.halfWidth * std::max(down, 0.5f) + sway, up * flame.height,
                           flame.z};
            // Turned after x and z are added, so a flame circles the middle of the fire and not
            // its own axis.
            bmVectorRotateY(at, at, flame.turn);
            *out++ = fxVertex(at[0], at[1], at[2], colour, (side + 1) / 2, down);
        }
    }
    batch.AddStrip(strip, 2 * kRows);
}
