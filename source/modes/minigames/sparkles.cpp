/*
 * Keeps a fixed number of sparkles in a vector that never grows: Start fills free slots, Update
 * flies and ages them, and Draw collects them as quads in one batch. An age of 0 marks a free
 * slot, and all three go by it.
 */
#include "sparkles.h"

#include <cmath>

#include "effects/fxDrawing.h"

constexpr int kSteps = 120;  // that one lasts

void QGM_Sparkles::Start(const std::array<float, 4>& place, int count, float lift) {
    constexpr float kSpread = 10, kMostTurn = 6;
    for (Sparkle& sparkle : m_sparkles) {
        if (sparkle.age) continue;
        // A count of 0 or less starts none, and whatever finds no free slot is dropped.
        if (count-- <= 0) return;
        sparkle = {.place = {place[0], place[1] + kSpread * bmRandShare(), place[2]},
                   .speed = {2 * bmRandShare() - 1, lift + 2 * bmRandShare(), 2 * bmRandShare() - 1},
                   .turn = kMostTurn * bmRandShare(),
                   .kind = bmRand() & 3,
                   .age = 1};
    }
}

void QGM_Sparkles::Update() {
    constexpr float kGravity = 0.05f, kTurning = 0.01f;
    for (Sparkle& sparkle : m_sparkles) {
        if (!sparkle.age) continue;
        for (int axis = 0; axis < 3; ++axis) sparkle.place[axis] += sparkle.speed[axis];
        sparkle.speed[1] -= kGravity;
        sparkle.turn += kTurning;
        if (++sparkle.age > kSteps) sparkle.age = 0;
    }
}

void QGM_Sparkles::Draw(QGM_Colour (*colourOf)(float light, int kind)) const {
    constexpr float kHalf = 2;
    QGM_FxQuadBatch batch;
    for (const Sparkle& sparkle : m_sparkles) {
        if (!sparkle.age) continue;
        const auto& [x, y, z] = sparkle.place;
        // At age 60 the light is (120 - 60) / 60 = 1, at 120 it is 0; younger ones exceed 1, which
        // colourOf has to expect.
        const QGM_Colour colour = colourOf(float(kSteps - sparkle.age) / (kSteps / 2.f), sparkle.kind);
        // A square of side 4 turns in the plane of x and y; at turn 0 its corners lie 2 from the
        // middle along both axes.
        const float across = kHalf * std::cos(sparkle.turn), along = kHalf * std::sin(sparkle.turn);
        const _TBPrimVertex corners[] = {fxVertex(x - across - along, y + across - along, z, colour, 0, 0),
                                         fxVertex(x - across + along, y - across - along, z, colour, 0, 1),
                                         fxVertex(x + across - along, y + across + along, z, colour, 1, 0),
                                         fxVertex(x + across + along, y - across + along, z, colour, 1, 1)};
        batch.Add(corners);
    }
}
