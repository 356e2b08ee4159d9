/*
 * Draws a flame and has a burst emitter send out sprites as its exhaust. Update moves the flame's
 * power and texture scroll before it hands on to the emitter, and Draw paints the flame first and
 * the sprites after it. FindSource and OnBorn adapt the emitter: one turns its direction to the
 * flame's, the other gives each new sprite an early and a late stage of colour.
 */
#include "effects/fxJet.h"

#include "bDisplay/texture.h"
#include "bMaths/vector.h"
#include "core/matrixHelp.h"
#include "effects/fxDrawing.h"
#include "effects/fxValues.h"

constexpr float kIgnitionSeconds = 0.12f;  // in which the flame comes and goes

int QGM_FxJet::Update(float seconds) {
    const float change = seconds / kIgnitionSeconds;
    // The power rises only while the effect is alive and falls in the other states; a frame of
    // 0.03 s moves it by a quarter.
    m_power = std::clamp(m_power + (m_state == QGM_FXSTATE_ALIVE ? change : -change), 0.f, 1.f);
    m_scroll += 60 * seconds * Number(6) / 100;
    // Keeps the fraction, also when the scroll runs backwards: 1.02 becomes 0.02, and -0.1 becomes
    // 0.9.
    m_scroll -= std::floor(m_scroll);
    return QGM_BurstEmitter::Update(seconds);
}

// ---- The exhaust

// Sprites leave upwards, which is along the flame here.
int QGM_FxJet::FindSource(float* point, float (*orientation)[4]) {
    float place[4][4];
    if (!QGM_BurstEmitter::FindSource(point, place)) return 0;
    bmMatXRotation(orientation, kFullTurn / 4);
    bmMatCombine(orientation, place);
    return 1;
}

void QGM_FxJet::OnBorn(QGM_Sprite& sprite, const float* direction, float duration) {
    bmVectorCombine(sprite.position, sprite.position, 1, direction, Number(35) * 10);
    std::copy_n(sprite.lateColourRate, 3, sprite.earlyColourRate);

    // Has to be read before the early alpha overwrites it, since the rate of the late stage is
    // worked out from it.
    const float lateAlpha = sprite.colour[3];
    sprite.switchTime = Number(36);
    sprite.colour[3] = std::clamp(fxVary(Number(37), 0.1f) * kFullColour.a, 0.f, 255.f);
    // A stage without time gets a rate of 0 instead of a division by zero, and so does the late
    // stage of a sprite that dies before its switch time.
    const auto rate = [](float change, float time) { return time > 0 ? change / time : 0; };
    sprite.earlyColourRate[3] = rate(sprite.colour[3] * Number(20), sprite.switchTime);
    sprite.lateColourRate[3] = rate(lateAlpha * Number(24), duration - sprite.switchTime);
}

// ---- Drawing

void QGM_FxJet::Draw() {
    if (const QGM_Place* place = Place()) DrawFlame(*place);
    QGM_BurstEmitter::Draw();
}

// Two crossed pictures.
void QGM_FxJet::DrawFlame(const QGM_Place& place) {
    constexpr float kTipWidth = 2.5f, kBaseWidth = 5;  // to each side
    float matrix[4][4];
    bmMatXRotation(matrix, kFullTurn / 4);
    // Only the length follows the power, so the flame grows out of the place and shrinks back into
    // it.
    bmMatCombineScale(matrix, Number(28) * 25, Number(28) * 25, Number(29) * kFxUnit * m_power);
    bmMatCombine(matrix, place.matrix);

    const QGM_FxBlending blending(BBLEND_ADD);
    // The v coordinate runs from m_scroll to m_scroll + 1, past the edge of the picture, so the
    // texture has to repeat.
    const QGM_RenderStates wrap({{BRENDERSTATE_WRAP, BWRAP_REPEAT}});
    bdSetObjectMatrix(matrix);
    bdSetTexture(0, m_flameTexture);
    const auto byte = [&](int parameter) { return ColourByte(Number(parameter), 127); };
    QGM_FxQuadBatch batch;
    for (const bool isAcross : {true, false}) {
        _TBPrimVertex* corner = batch.Next();
        for (const float y : {1.f, 0.f}) {
            for (const float side : {1.f, -1.f}) {
                const float across = side * (y == 1 ? kTipWidth : kBaseWidth);
                *corner++ = {.x = isAcross ? across : 0,
                             .y = y,
                             .z = isAcross ? 0 : across,
                             .r = byte(31),
                             .g = byte(32),
                             .b = byte(33),
                             .a = y == 1 ? uint8_t(0) : byte(34),
                             .u = (side + 1) / 2,
                             .v = m_scroll + 1 - y};
            }
        }
        batch.Keep();
    }
}
