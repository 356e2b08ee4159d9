#include "pixelPoint.h"

#include <cmath>

#include "core/displaySettings.h"

// What a pixel is wide and high, one unit in front of the eye.
static const float kWide = std::tan(kGameFovX / 2) / 256, kHigh = std::tan(kGameFovX * kFovAspect / 2) / 224;

// Of the way that the view looks, and of the one that is up on the screen.
struct Slope {
    explicit Slope(const QGM_PixelView& view) {
        const float rise = view.target[1] - view.eye[1], way = view.target[2] - view.eye[2];
        sine = rise / std::hypot(rise, way);
        cosine = way / std::hypot(rise, way);
    }
    float sine, cosine;
};

std::array<float, 4> QGM_PixelView::PointAt(float x, float y, float z) const {
    const Slope slope(*this);
    const float rise = slope.sine + y * kHigh * slope.cosine, way = slope.cosine - y * kHigh * slope.sine;
    const float share = (z - eye[2]) / way;
    return {eye[0] + x * kWide * share, eye[1] + rise * share, z, 1};
}

std::array<float, 2> QGM_PixelView::PixelOf(const std::array<float, 4>& point) const {
    const Slope slope(*this);
    const float y = point[1] - eye[1], z = point[2] - eye[2];
    const float depth = y * slope.sine + z * slope.cosine;
    return {(point[0] - eye[0]) / depth / kWide, (y * slope.cosine - z * slope.sine) / depth / kHigh};
}

std::array<float, 4> PointAtPixel(float x, float y, float depth) {
    return kMinigameView.PointAt(x, y, kMinigameView.eye[2] + depth);
}
