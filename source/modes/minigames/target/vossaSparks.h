// Lights that scatter, fall and fade: what a rocket leaves behind, and what is left of a board that is hit. With
// all of them in the air, new ones are left out.
#pragma once

#include <array>
#include <cstddef>
#include <vector>

#include "core/colour.h"

// By character. They are only ever added to what lies behind them, or shine on it.
constexpr std::array<float, 3> kVossaColours[] = {
    {1, 0.8f, 0.1f}, {0.2f, 0.45f, 1}, {0.15f, 0.85f, 0.3f}, {1, 0.35f, 0.65f}};

constexpr QGM_Colour VossaColour(int character, float light = 1) {
    const auto& [red, green, blue] = kVossaColours[character];
    return MakeColour(red * light, green * light, blue * light);
}

class QGM_VossaSparks {
  public:
    QGM_VossaSparks(float size, float gravity) : m_size(size), m_gravity(gravity) {}

    void Add(const std::array<float, 4>& place, const std::array<float, 3>& speed, int character, float light = 1);
    void Step();
    void Clear() { m_sparks.clear(); }
    void Draw() const;  // with the texture and the states that stand

  private:
    static constexpr size_t kMost = 64;

    struct Spark {
        std::array<float, 4> place;
        std::array<float, 3> speed;
        int character;
        float light;
    };
    const float m_size, m_gravity;
    std::vector<Spark> m_sparks;
};
