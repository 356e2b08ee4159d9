// The pictures of development tools: plain shapes on the screen.
#pragma once

#include "bDisplay/primitive.h"
#include "console/gx.h"

// What is drawn between them shows on top, whatever render states the scene left: in screen pixels, blended,
// without a texture.
void bBeginDebugPicture();
void bEndDebugPicture();

inline _TBPrimVertex bPlainVertex(float x, float y, GXColor colour) {
    return {.x = x, .y = y, .r = colour.r, .g = colour.g, .b = colour.b, .a = colour.a};
}

inline void bDrawPlainLine(const _TBPrimVertex& from, const _TBPrimVertex& to) {
    const _TBPrimVertex ends[] = {from, to};
    bdDrawPrimitive(BPRIMKIND_LINES, ends, 2);
}

inline void bDrawPlainRectangle(float left, float bottom, float right, float top, GXColor colour) {
    const _TBPrimVertex corners[] = {bPlainVertex(left, top, colour), bPlainVertex(left, bottom, colour),
                                     bPlainVertex(right, top, colour), bPlainVertex(right, bottom, colour)};
    bdDrawPrimitive(BPRIMKIND_QUADS, corners, 4);
}
