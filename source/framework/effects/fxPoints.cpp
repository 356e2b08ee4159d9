/*
 * Gives the points of two particle systems their starting values and leaves the rest to the base
 * update, which is called last. The impact fills all its particles at once, while the spray
 * refills dead ones bit by bit.
 */
#include "effects/fxPoints.h"

#include <algorithm>

#include "bMaths/vector.h"
#include "core/colour.h"
#include "effects/fxValues.h"

// ---- IMPACT

int QGM_FxImpactSystem::Update(float seconds) {
    // The burst waits for the first update that has a place, and happens once.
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
        // Life falls from 1 to 0 over the duration: 2 seconds give a rate of -0.5. The assignment
        // replaces the whole particle, so the position has to be copied in after it.
        particle = {.life = 1, .lifeRate = -1 / duration};
        std::ranges::copy(place.position, particle.position);

        const float ahead[3] = {0, 0, fxVary(Number(3), Number(4)) * kFxUnit};
        bmVectorRotateXY(particle.velocity, ahead, fxRandom() * kFullTurn, fxRandom() * kFullTurn);

        // Mostly yellow, some red, some white.
        const float kind = fxRandom(), tint = fxRandom() / 4, bright = 0.75f + tint, dark = 0.25f + tint;
        // Bright starts at 0.75 and dark at 0.25. Red is always bright; a kind below 0.2 darkens
        // green too, and one above 0.8 brightens blue.
        const QGM_Colour colour = MakeColour(bright, kind < 0.2f ? dark : bright, kind > 0.8f ? bright : dark);
        const float bytes[4] = {float(colour.r), float(colour.g), float(colour.b), float(colour.a)};
        for (int i = 0; i < 4; ++i) {
            particle.colour[i] = bytes[i];
            particle.colourRate[i] = -bytes[i] / duration;
        }
    }
}

// ---- SPRAY

// Points come one after the other, as fast as they die later, so that the jet never breaks off.
int QGM_FxSpray::Update(float seconds) {
    const float lifetime = Number(1), fall = Number(5) * 60 * seconds;
    // With 100 points and a lifetime of 2 seconds, 0.02 s adds one point. The sum builds up while
    // there is no place or no dead point; the cap keeps it small enough for a float to still
    // register the subtraction of 1.
    if (lifetime > 0) m_due = std::min(m_due + float(m_particles.size()) * seconds / lifetime, 1e6f);
    const QGM_Place* const place = Place();
    for (QGM_Particle& particle : m_particles) {
        if (particle.life <= 0 && place && m_due >= 1) {
            // The random age spreads the births over the frame, so that points don't leave in
            // clumps.
            Emit(particle, *place, seconds * fxRandom());
            --m_due;
        }
        particle.velocity[1] -= fall;
    }
    return QGM_ParticleSystem::Update(seconds);
}

void QGM_FxSpray::Emit(QGM_Particle& particle, const QGM_Place& place, float age) const {
    constexpr float kSpeed = 600;
    const float duration = fxVary(Number(1), Number(2));
    if (duration <= 0) return;
    particle = {.velocity = {fxRandomSigned() * kSpeed, Number(3) * kSpeed, fxRandomSigned() * kSpeed},
                .life = 1,
                .lifeRate = -1 / duration};
    bmVectorCombine(particle.position, place.position, 1, particle.velocity, age);
    for (int i = 0; i < 4; ++i) particle.colour[i] = std::clamp(Number(6 + i) * 127, 0.f, 255.f);
}
