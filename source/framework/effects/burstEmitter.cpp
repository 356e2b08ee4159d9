/*
 * Times the bursts and gives each new sprite its starting values; the base class moves the sprites
 * on. Update counts down to a burst, Emit asks FindSource for the place and looks for free
 * sprites, and the second Emit fills in one of them. OnBorn comes last, so a derived kind can
 * change what was set.
 */
#include "effects/burstEmitter.h"

#include <algorithm>

#include "bMaths/matrix.h"
#include "bMaths/vector.h"
#include "effects/fxValues.h"

QGM_BurstEmitter::QGM_BurstEmitter(QGM_FxStart& start, const Style& style)
    : QGM_SpriteSystem(start), m_style(style) {}

int QGM_BurstEmitter::Update(float seconds) {
    m_timer -= seconds;
    if (m_timer <= 0 && m_state == QGM_FXSTATE_ALIVE) {
        // With an interval of 0.5, being 0.1 late leaves 0.4. An interval shorter than the step
        // gives one burst per update, not several.
        m_timer = std::max(m_timer + Number(4), 0.f);  // what it is late by counts towards the next
        Emit();
    }
    return QGM_SpriteSystem::Update(seconds);
}

int QGM_BurstEmitter::FindSource(float* point, float (*orientation)[4]) {
    const QGM_Place* const place = Place();
    if (!place) return 0;
    std::ranges::copy(place->position, point);
    std::copy_n(&place->orientation[0][0], 16, &orientation[0][0]);
    return 1;
}

void QGM_BurstEmitter::Emit() {
    Burst burst;
    // The timer has already moved on, so this burst is dropped, not put off. An override that
    // returns 1 must have filled in both the point and the orientation.
    if (!FindSource(burst.source, burst.orientation)) return;
    burst.count = Count(5, 0, int(m_sprites.size()));
    burst.even = Integer(15) != 0;
    // With both ends equal, the blend in the other Emit gives the source itself.
    if (!m_hasLastSource || !m_style.fillsTheWay) std::ranges::copy(burst.source, m_lastSource);
    int born = 0;
    for (QGM_Sprite& sprite : m_sprites) {
        if (born == burst.count) break;
        // A sprite that isn't born stays free and uses up no index, so an even spread gets no gap
        // from it.
        if (sprite.life <= 0) born += Emit(sprite, burst, born);
    }
    std::ranges::copy(burst.source, m_lastSource);
    m_hasLastSource = true;
}

int QGM_BurstEmitter::Emit(QGM_Sprite& sprite, const Burst& burst, int index) {
    const float duration = fxVary(Number(2), Number(3));
    if (duration <= 0) return 0;
    sprite = {.life = 1, .lifeRate = -1 / duration, .drag = Number(8), .gravity = Number(9) * kFxUnit};

    const float spin = Number(m_style.spinParameter), spinVariation = Number(m_style.spinParameter + 1);
    sprite.angularSpeed = (spin + spinVariation * fxRandom()) * kFullTurn / 2 * (bmRand() & 1 ? 1.f : -1.f);
    if (m_style.anyAngle || spin != 0 || spinVariation != 0) sprite.angle = fxRandom() * kFullTurn;

    for (int i = 0; i < 4; ++i) {
        sprite.colour[i] = std::clamp(fxVary(Number(17 + i), 0.1f) * m_style.full[i], 0.f, 255.f);
        // A parameter of 1 takes the colour away over one lifetime, 4 over a quarter of it.
        sprite.lateColourRate[i] = -sprite.colour[i] * Number(21 + i) / duration;
    }
    sprite.width = sprite.height = fxVary(Number(10), Number(12)) * kFxUnit;
    sprite.widthRate = sprite.heightRate = fxVary(Number(11), Number(12)) * kFxUnit;

    const auto angle = [&](int parameter) {
        // Four even sprites over one turn get -1/2, -1/4, 0 and 1/4. The end at 1/2 is left out,
        // as it would fall on the first.
        const float part = burst.even ? float(index) / float(burst.count) : fxRandom();
        return Number(parameter) * kFullTurn * (part - 0.5f);
    };
    constexpr float kUp[4] = {0, 1, 0, 0};
    float direction[4] = {};
    bmVectorRotateXY(direction, kUp, angle(13), angle(14));
    bmMatMultiplyVector(burst.orientation, direction);

    const float distance = Number(16) * kFxUnit * (burst.even ? 1 : fxRandom());
    bmVectorLerp4(sprite.position, m_lastSource, burst.source, fxRandom());
    bmVectorCombine(sprite.position, sprite.position, 1, direction, distance);
    const float speed = fxVary(Number(6), Number(7)) * kFxUnit;
    for (int i = 0; i < 3; ++i) sprite.velocity[i] = direction[i] * speed;
    OnBorn(sprite, direction, duration);
    return 1;
}
