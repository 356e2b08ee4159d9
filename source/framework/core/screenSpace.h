// Drawing in display pixels from the screen's centre, y up.
#pragma once

#include "bDisplay/primitive.h"
#include "bDisplay/view.h"
#include "core/colour.h"
#include "core/displaySettings.h"

// The projection of before comes back at the end of the block.
class QGM_ScreenSpace {
  public:
    QGM_ScreenSpace() {
        bdPushProjectionMode(BPROJECTION_SCREEN);
        bdSetIdentityObjectMatrix();
    }
    QGM_ScreenSpace(const QGM_ScreenSpace&) = delete;
    ~QGM_ScreenSpace() { bdPopProjectionMode(); }
};

// With the texture of stage 0, whose top-left corner lies at the first point.
inline void DrawScreenQuad(float x1, float y1, float x2, float y2, float depth, QGM_Colour colour) {
    const auto [r, g, b, a] = colour;
    const _TBPrimVertex corners[] = {
        {.x = x1, .y = y1, .z = depth, .r = r, .g = g, .b = b, .a = a, .u = 0, .v = 0},
        {.x = x1, .y = y2, .z = depth, .r = r, .g = g, .b = b, .a = a, .u = 0, .v = 1},
        {.x = x2, .y = y1, .z = depth, .r = r, .g = g, .b = b, .a = a, .u = 1, .v = 0},
        {.x = x2, .y = y2, .z = depth, .r = r, .g = g, .b = b, .a = a, .u = 1, .v = 1}};
    bdDrawPrimitive(BPRIMKIND_TRISTRIP, corners, 4);
}

inline void DrawWholeScreen(float depth, QGM_Colour colour) {
    const float x = float(g_displaySettings.m_width) / 2, y = float(g_displaySettings.m_height) / 2;
    DrawScreenQuad(-x, y, x, -y, depth, colour);
}
