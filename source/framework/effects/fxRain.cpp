/*
 * Keeps 512 drops in world coordinates, whatever the place of the effect. Update lowers each drop
 * or, once it has reached the ground, throws it anew from the top, and Draw tests the same height
 * to choose between streak and splash.
 */
#include "effects/fxRain.h"

#include "effects/fxDrawing.h"
#include "effects/fxValues.h"

int QGM_FxRain::Update(float seconds) {
    constexpr float kSide = 8000;  // of the square, and its height
    for (Drop& drop : m_drops) {
        // Drops begin at 0, so the first update throws them all. A landed drop waits here until
        // the next update, which is how long its splash shows.
        if (drop.y > 0) {
            drop.y -= drop.speed * Number(0) * seconds;
            drop.speed += seconds / 2;
        } else {
            drop = {.x = fxRandom() * kSide,
                    .y = kSide,
                    .z = fxRandom() * kSide,
                    .length = fxRandom() * kSide / 2,
                    .speed = (1 + fxRandom()) / 2,
                    .splashX = fxRandom(),
                    .splashZ = fxRandom(),
                    .alpha = uint8_t(16 + bmRand() % 48)};
        }
    }
    return QGM_FxInstance::Update(seconds);
}

void QGM_FxRain::Draw() {
    const QGM_FxBlending blending(BBLEND_ALPHA);
    bdSetTexture(0, nullptr);
    QGM_Colour clear = Colour(1, 0, {1, 1, 1, 1});
    QGM_FxLineBatch batch;
    for (const Drop& drop : m_drops) {
        QGM_Colour colour = clear;
        colour.a = drop.alpha;
        const auto& [x, y, z, length, speed, splashX, splashZ, alpha] = drop;
        const float splash = length / 10;
        const _TBPrimVertex streak[] = {fxVertex(x, y, z, clear, 0, 0), fxVertex(x, y - length, z, colour, 0, 0)};
        // A length of 2000 gives a splash 200 high, and a splashX of 0.5 leans it by 100.
        const _TBPrimVertex landed[] = {fxVertex(x, 0, z, colour, 0, 0),
                                        fxVertex(x + splashX * splash, splash, z + splashZ * splash, clear, 0, 0)};
        batch.Add(y > 0 ? streak : landed);
    }
}
