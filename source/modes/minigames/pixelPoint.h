// All games look at their scene from the same place: straight ahead, from before the origin.
#pragma once

#include <array>

constexpr float kMinigameEye[4] = {0, 0, -250, 1}, kMinigameTarget[4] = {0, 0, 0, 1};  // for QGM_OwnView

// The point of the scene that is seen at a pixel, counted from the middle of the screen with y up, so many units in
// front of the eye. At 250, where the origin lies, a pixel is 0.7493 units wide and 0.5965 high.
std::array<float, 4> PointAtPixel(float x, float y, float depth = 250);
