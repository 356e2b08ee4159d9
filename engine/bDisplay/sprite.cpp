/*
 * Projects a world point, builds a turned rectangle of four corners around it in screen pixels,
 * and either draws it as a strip or leaves the corners in the caller's array. The flat forms
 * repeat one colour for the four corners and call the Gouraud forms. The world-sized forms convert
 * their sizes and call the fixed ones, so all paths end in bdDrawFixedGouraudSprite.
 */
#include "bDisplay/sprite.h"

#include <array>
#include <cmath>

#include "bDisplay/renderState.h"
#include "bDisplay/texture.h"
#include "bDisplay/view.h"

int bProjectToScreen(const float* point, BScreenPoint* out) {
    float p[4];
    bdProjectVertices(p, point, 1);
    *out = {bViewInfo.centreX + p[0], bViewInfo.centreY - p[1], p[2], p[3]};
    // Depth runs from -1 at the near plane to 0 at the far one. The output is filled even when the
    // point is refused.
    return p[2] >= -1 && p[2] <= 0;
}

void bDrawScreenStrip(_TBTexture* texture, const _TBPrimVertex2D* vertices, int count) {
    bdSetTexture(0, texture);
    bdSetProjectionMode(BPROJECTION_SPRITE, 0);
    bdDrawPrimitive(BPRIMKIND_TRISTRIP, vertices, count);
    bdSetProjectionMode(BPROJECTION_PERSPECTIVE, 0);
}

// The top byte is 255 without fog and 0 beyond fogEnd. With fogStart 100, fogEnd 300 and fogScale
// 0.005, a distance of 200 gives 255 - 127 = 128.
static uint32_t FogWord(float distance) {
    const _TBRenderStateInfo& r = bRenderState;
    uint32_t clear = 255;
    if (bdGetRenderState(BRENDERSTATE_FOG) && distance >= r.fogStart) {
        clear = distance > r.fogEnd ? 0 : 255 - uint32_t((distance - r.fogStart) * r.fogScale * 255);
    }
    return clear << 24;
}

int bdDrawFixedGouraudSprite(const float* pos, float width, float height, float angle, _TBTexture* texture,
                             int flipU, int flipV, const int* colours, _TBPrimVertex2D* vertices, float depthBias) {
    // Corners are made in strip order: top right, bottom right, top left, bottom left. Colours
    // come anticlockwise from the top left, so the first corner takes colour 3.
    constexpr int kColourOfCorner[] = {3, 2, 0, 1};
    BScreenPoint centre;
    if (!bProjectToScreen(pos, &centre)) return 0;
    width *= bViewInfo.widthRatio;
    height *= bViewInfo.heightRatio;

    const float c = std::cos(angle), s = std::sin(angle);
    const uint32_t fog = FogWord(1 / centre.reciprocalW);
    _TBPrimVertex2D own[4];
    _TBPrimVertex2D* const corners = vertices ? vertices : own;
    for (int i = 0; i < 4; ++i) {
        const bool right = i < 2, bottom = i & 1;
        const float x = right ? width : -width, y = bottom ? height : -height;
        const int* colour = colours + 4 * kColourOfCorner[i];
        corners[i] = {.x = centre.x + x * c + y * s,
                      .y = centre.y + y * c - x * s,
                      .z = centre.depth + depthBias,
                      .w = 1,
                      .r = uint8_t(colour[0]),
                      .g = uint8_t(colour[1]),
                      .b = uint8_t(colour[2]),
                      .a = uint8_t(colour[3]),
                      .fog = fog,
                      .u = float(right != (flipU != 0)),
                      .v = float(bottom != (flipV != 0))};
    }
    if (!vertices) bDrawScreenStrip(texture, corners, 4);
    return 1;
}

// The result is a temporary that lives until the end of the calling expression, so its data()
// stays valid during the draw call.
static std::array<int, 16> FourTimes(int r, int g, int b, int a) {
    return {r, g, b, a, r, g, b, a, r, g, b, a, r, g, b, a};
}

int bdDrawFixedFlatSprite(const float* pos, float width, float height, float angle, _TBTexture* texture, int flipU,
                          int flipV, int r, int g, int b, int a, _TBPrimVertex2D* vertices, float depthBias) {
    return bdDrawFixedGouraudSprite(pos, width, height, angle, texture, flipU, flipV, FourTimes(r, g, b, a).data(),
                                    vertices, depthBias);
}

int bdDrawGouraudSprite(const float* pos, float width, float height, float angle, _TBTexture* texture, int flipU,
                        int flipV, const int* colours, _TBPrimVertex2D* vertices, float depthBias) {
    if (bdWorldToScreenSizeXY(pos, width, height, &width, &height) == 0) return 0;
    // The fixed form multiplies by the ratios, so the inverse ratios cancel that in advance.
    return bdDrawFixedGouraudSprite(pos, width * bViewInfo.inverseWidthRatio, height * bViewInfo.inverseHeightRatio,
                                    angle, texture, flipU, flipV, colours, vertices, depthBias);
}

int bdDrawFlatSprite(const float* pos, float width, float height, float angle, _TBTexture* texture, int flipU,
                     int flipV, int r, int g, int b, int a, _TBPrimVertex2D* vertices, float depthBias) {
    return bdDrawGouraudSprite(pos, width, height, angle, texture, flipU, flipV, FourTimes(r, g, b, a).data(),
                               vertices, depthBias);
}
