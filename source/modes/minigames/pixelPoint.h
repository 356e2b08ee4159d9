// From a pixel to the point of the scene that is seen there, and back. Pixels count from the middle of the screen,
// with y up.
#pragma once

#include <array>

// Looks along z, perhaps up or down as well, but not to the side. For QGM_OwnView, too.
struct QGM_PixelView {
    float eye[4], target[4];

    std::array<float, 4> PointAt(float x, float y, float z) const;  // the point with this z
    std::array<float, 2> PixelOf(const std::array<float, 4>& point) const;
};

// Most games look at their scene from the same place: straight ahead, from before the origin.
constexpr QGM_PixelView kMinigameView = {{0, 0, -250, 1}, {0, 0, 0, 1}};

// So many units in front of the eye. At 250, where the origin lies, a pixel is 0.7493 units wide and 0.5965 high.
std::array<float, 4> PointAtPixel(float x, float y, float depth = 250);
