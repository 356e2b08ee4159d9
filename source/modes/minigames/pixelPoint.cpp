#include "pixelPoint.h"

#include <cmath>

#include "core/displaySettings.h"

std::array<float, 4> PointAtPixel(float x, float y, float depth) {
    static const float kWide = std::tan(kGameFovX / 2), kHigh = std::tan(kGameFovX * kFovAspect / 2);
    constexpr float kHalfWidth = 256, kHalfHeight = 224;
    return {x / kHalfWidth * kWide * depth, y / kHalfHeight * kHigh * depth, kMinigameEye[2] + depth, 1};
}
