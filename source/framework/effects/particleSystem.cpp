/*
 * Moves a fixed pool of particles and draws the live ones as untextured points with additive
 * blending. The pool gets its size in the constructor, and all slots start dead until a derived
 * kind gives one a life above 0.
 */
#include "effects/particleSystem.h"

#include "bDisplay/texture.h"
#include "effects/fxDrawing.h"

constexpr int kMostParticles = 4096;
constexpr int kPointSize = 3;  // pixels

QGM_ParticleSystem::QGM_ParticleSystem(QGM_FxStart& start)
    : QGM_FxInstance(start), m_particles(size_t(Count(0, 0, kMostParticles))) {}

int QGM_ParticleSystem::Update(float seconds) {
    for (QGM_Particle& particle : m_particles) {
        if (particle.life <= 0) continue;
        for (int i = 0; i < 3; ++i) {
            // Velocity changes first and the new one moves the point: from rest, an acceleration
            // of 10 over 0.5 seconds gives a speed of 5 and a move of 2.5.
            particle.velocity[i] += particle.acceleration[i] * seconds;
            particle.position[i] += particle.velocity[i] * seconds;
        }
        for (int i = 0; i < 4; ++i)
            particle.colour[i] = std::clamp(particle.colour[i] + particle.colourRate[i] * seconds, 0.f, 255.f);
        // Only a negative rate ends a particle: a life of 1 at -0.5 lasts two seconds.
        particle.life += particle.lifeRate * seconds;
    }
    return QGM_FxInstance::Update(seconds);
}

void QGM_ParticleSystem::Draw() {
    const QGM_FxBlending states(BBLEND_ADD);
    bdSetTexture(0, nullptr);
    bdSetPointSize(kPointSize);
    QGM_FxPointBatch batch;
    for (const QGM_Particle& particle : m_particles) {
        if (particle.life <= 0) continue;
        const auto& [x, y, z, w] = particle.position;
        const auto doubled = [&](int channel) {  // as the console does only with what has a texture
            // 100 becomes 200, and from 127.5 on it stays at 255 instead of wrapping round.
            return uint8_t(std::min(2 * particle.colour[channel], 255.f));
        };
        const _TBPrimVertex point = {
            .x = x, .y = y, .z = z, .r = doubled(0), .g = doubled(1), .b = doubled(2), .a = doubled(3)};
        batch.Add(&point);
    }
    // Must come before the size is reset, so that points still waiting are drawn at kPointSize.
    batch.Flush();
    bdSetPointSize(1);
}
