/*
 * Holds up to 64 sparks, which Step moves, pulls down, dims and at last removes, and which Draw
 * turns into quads of the character's colour.
 */
#include "vossaSparks.h"

#include "effects/fxDrawing.h"

void QGM_VossaSparks::Add(const std::array<float, 4>& place, const std::array<float, 3>& speed, int character,
                          float light) {
    if (m_sparks.size() < kMost) m_sparks.push_back({place, speed, character, light});
}

void QGM_VossaSparks::Step() {
    constexpr float kFading = 0.01f;
    for (Spark& spark : m_sparks) {
        for (int axis = 0; axis < 3; ++axis) spark.place[axis] += spark.speed[axis];
        spark.speed[1] -= m_gravity;
        // A spark added with light 1 lasts about 100 steps, one with 1.5 about 150.
        spark.light -= kFading;
    }
    std::erase_if(m_sparks, [](const Spark& spark) { return spark.light <= 0; });
}

void QGM_VossaSparks::Draw() const {
    QGM_FxQuadBatch batch;
    for (const auto& [place, speed, character, light] : m_sparks) {
        const QGM_Colour colour = VossaColour(character, light);
        // The quads aren't turned to the eye: they stand upright at the spark's depth, which suits
        // a view that looks along z.
        const float left = place[0] - m_size, right = place[0] + m_size;
        const float bottom = place[1] - m_size, top = place[1] + m_size;
        const _TBPrimVertex corners[] = {
            fxVertex(left, top, place[2], colour, 0, 0), fxVertex(left, bottom, place[2], colour, 0, 1),
            fxVertex(right, top, place[2], colour, 1, 0), fxVertex(right, bottom, place[2], colour, 1, 1)};
        batch.Add(corners);
    }
}
