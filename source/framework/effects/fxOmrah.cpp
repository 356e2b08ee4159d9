/*
 * Runs four emitters as one effect. Each generator wanders around the place of its owner and lets
 * its sprites out from there. Shutdown passes down from the effect to its generators, and death
 * comes back up once none of them is alive.
 */
#include "effects/fxOmrah.h"

#include <algorithm>

#include "bMaths/vector.h"
#include "effects/fxValues.h"

// ---- A generator

QGM_FxOmrahGenerator::QGM_FxOmrahGenerator(QGM_FxStart& start, QGM_FxInstance& owner)
    : QGM_BurstEmitter(start, {.anyAngle = true}), m_owner(owner) {
    // A generator doesn't go by its own time: the owner shuts it down.
    m_flags |= QGM_FX_ENDLESS;
    for (float* way : {m_velocity, m_acceleration}) {
        way[0] = 25 * fxRandomSigned();
        way[1] = 2 * fxRandom();
        way[2] = 25 * fxRandomSigned();
    }
}

int QGM_FxOmrahGenerator::Update(float seconds) {
    Wander(60 * seconds);
    return QGM_BurstEmitter::Update(seconds);
}

void QGM_FxOmrahGenerator::Wander(float steps) {
    constexpr float kFastest = 3;
    float farthest = 0;
    for (int i = 0; i < 3; ++i) {
        m_offset[i] += m_velocity[i] * steps;
        farthest = std::max(farthest, std::abs(m_offset[i]));
    }
    // The farthest offset is the largest on a single axis. With a box of 200, the velocity starts
    // to change beyond 100, and beyond 200 the generator jumps back to the middle.
    const float box = Number(29) * kFxUnit;
    for (int i = 0; i < 3; ++i) {
        if (farthest > box / 2) m_velocity[i] += m_acceleration[i] * steps;
        // Comes after the move, so a starting velocity of 25 counts in full for the first call
        // before it is cut to 3.
        m_velocity[i] = std::clamp(m_velocity[i], -kFastest, kFastest);
    }
    if (farthest <= box) return;
    for (int i = 0; i < 3; ++i) {  // it has got away, and begins anew in the middle
        m_offset[i] = 0;
        m_velocity[i] = 5 * fxRandomSigned();
        m_acceleration[i] = fxRandomSigned() / 2;
    }
}

int QGM_FxOmrahGenerator::FindSource(float* point, float (*orientation)[4]) {
    const QGM_Place* const place = m_owner.Place();
    if (!place) return 0;
    bmVectorCombine(point, place->position, 1, m_offset, 1);
    std::copy_n(&place->orientation[0][0], 16, &orientation[0][0]);
    return 1;
}

// ---- The effect

QGM_FxOmrah::QGM_FxOmrah(QGM_FxStart& start) : QGM_FxInstance(start, QGM_FX_SHUTSDOWN) {
    for (auto& generator : m_generators) generator = std::make_unique<QGM_FxOmrahGenerator>(start, *this);
}

int QGM_FxOmrah::Update(float seconds) {
    bool anyAlive = false;
    for (const auto& generator : m_generators) {
        // Only living generators are switched, so a dead one isn't put back into shutdown.
        if (m_state == QGM_FXSTATE_SHUTDOWN && generator->m_state == QGM_FXSTATE_ALIVE)
            generator->m_state = QGM_FXSTATE_SHUTDOWN;
        // The |= doesn't short-circuit, so the remaining generators are updated even after one was
        // found alive.
        anyAlive |= generator->FindDefinition() && generator->Update(seconds);
    }
    // Set before the base update, whose result tells the manager whether to delete the effect.
    if (!anyAlive) m_state = QGM_FXSTATE_DEATH;
    return QGM_FxInstance::Update(seconds);
}

void QGM_FxOmrah::Draw() {
    for (const auto& generator : m_generators) generator->Draw();
}

void QGM_FxOmrah::Restart() {
    QGM_FxInstance::Restart();
    for (const auto& generator : m_generators) generator->Restart();
}
