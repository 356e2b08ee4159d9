// Textured rectangles that face the screen, placed at a point of the world.
// Points are four floats with w = 1. Width and height are half extents: the sprite covers twice each. A positive
// angle turns it anticlockwise on the screen.
// With an array for the four vertices nothing is drawn: draw them later, as a triangle strip in projection mode 2.
// A sprite that is drawn leaves projection mode 1 selected. The result is 0 when the point is out of depth range.
#pragma once

#include "bDisplay/primitive.h"

struct _TBTexture;

// Sizes in display pixels of a full-screen viewport; in a smaller one sprites shrink with it.
int bdDrawFixedFlatSprite(const float* pos, float width, float height, float angle, _TBTexture* texture, int flipU,
                          int flipV, int r, int g, int b, int a, _TBPrimVertex2D* vertices, float depthBias);
// 16 colour components: r, g, b, a of the corners, anticlockwise from the top left.
int bdDrawFixedGouraudSprite(const float* pos, float width, float height, float angle, _TBTexture* texture,
                             int flipU, int flipV, const int* colours, _TBPrimVertex2D* vertices, float depthBias);

// Sizes in units of the world.
int bdDrawFlatSprite(const float* pos, float width, float height, float angle, _TBTexture* texture, int flipU,
                     int flipV, int r, int g, int b, int a, _TBPrimVertex2D* vertices, float depthBias);
int bdDrawGouraudSprite(const float* pos, float width, float height, float angle, _TBTexture* texture, int flipU,
                        int flipV, const int* colours, _TBPrimVertex2D* vertices, float depthBias);

// A projected point: display pixels from the top-left corner.
struct BScreenPoint {
    float x = 0, y = 0;
    float depth = 0;
    float reciprocalW = 0;
};

int bProjectToScreen(const float* point, BScreenPoint* out);  // 0: out of depth range
void bDrawScreenStrip(_TBTexture* texture, const _TBPrimVertex2D* vertices, int count);
