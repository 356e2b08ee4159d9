#include "effects/fxPoints.h"

#include <algorithm>

#include "bMaths/vector.h"
#include "core/colour.h"
#include "effects/fxValues.h"

int QGM_FxImpactSystem::Update(float seconds) {
    if (!m_hasBurst) {
        if (const QGM_Place* place = Place()) Burst(*place);
    }
    return QGM_ParticleSystem::Update(seconds);
}

void QGM_FxImpactSystem::Burst(const QGM_Place& place) {
    m_hasBurst = true;
    for (QGM_Particle& particle : m_particles) {
        const float duration = fxVary(Number(1), Number(2));
        if (duration <= 0) continue;
        particle = {.life = 1, .lifeRate = -1 / duration};
        std::ranges::copy(place.position, particle.position);

        const float ahead[3] = {0, 0, fxVary(Number(3), Number(4)) * kFxUnit};
        bmVectorRotateXY(particle.velocity, ahead, fxRandom() * kFullTurn, fxRandom() * kFullTurn);

        // Mostly yellow, some red, some white.
        const float kind = fxRandom(), tint = fxRandom() / 4, bright = 0.75f + tint, dark = 0.25f + tint;
        const QGM_Colour colour = MakeColour(bright, kind < 0.2f ? dark : bright, kind > 0.8f ? bright : dark);
        const float bytes[4] = {float(colour.r), float(colour.g), float(colour.b), float(colour.a)};
        for (int i = 0; i < 4; ++i) {
            particle.colour[i] = bytes[i];
            particle.colourRate[i] = -bytes[i] / duration;
        }
    }
}
