// Small lights that burst from a place, rise, fall and fade. Their owner sets the texture and how they blend.
#pragma once

#include <array>
#include <vector>

#include "core/colour.h"

class QGM_Sparkles {
  public:
    explicit QGM_Sparkles(unsigned most) : m_sparkles(most) {}

    void Start(const std::array<float, 4>& place, int count, float lift = 0);
    void Update();  // a 60th of a second

    // The light of each falls from 2 to 0, and its kind, from 0 to 3, is up to chance.
    void Draw(QGM_Colour (*colourOf)(float light, int kind)) const;

  private:
    struct Sparkle {
        std::array<float, 3> place, speed;
        float turn = 0;
        int kind = 0;
        int age = 0;  // in steps; 0: there is none
    };
    std::vector<Sparkle> m_sparkles;
};
