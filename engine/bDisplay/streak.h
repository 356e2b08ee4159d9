// Textured bands between points of the world, drawn on the screen, and ribbons through many points.
// Widths reach to each side of the centre line; tails run on beyond the ends. Colours are r, g, b, a of each point.
// With an array for the eight vertices a streak is not drawn. Ribbons are never drawn here: draw the records that
// they fill as a triangle strip in projection mode 2.
#pragma once

#include <span>

#include "bDisplay/primitive.h"

struct _TBTexture;

// An end of a line that bClipLine cuts.
struct _TBClipVert {
    float position[4] = {};
    float clip[4] = {};  // the position before the cut, in clip space
    float colour[4] = {};
    float width = 0;
};

// Sizes in display pixels. The end point's fourth component becomes 1.
int bdDrawFixedStreak(const float* start, float startWidth, float startTail, const int* startColour, float* end,
                      float endWidth, float endTail, const int* endColour, _TBTexture* texture,
                      _TBPrimVertex2D* vertices, float depthBias);
// Sizes in units of the world. The clipped form draws the part in front of the viewer.
int bdDrawStreak(const float* start, float startWidth, float startTail, const int* startColour, float* end,
                 float endWidth, float endTail, const int* endColour, _TBTexture* texture,
                 _TBPrimVertex2D* vertices, float depthBias);
int bdDrawStreakClipped(const float* start, float startWidth, float startTail, const int* startColour,
                        const float* end, float endWidth, float endTail, const int* endColour, _TBTexture* texture,
                        _TBPrimVertex2D* vertices, float depthBias);

// A ribbon through n points takes 2 n + 4 records and returns how many it filled, or 0. The widths become pixels of
// the viewport.
int bdDrawFixedMultiStreak(int n, const float* points, float* widths, const int* colours,
                           std::span<_TBPrimVertex2D> vertices, float depthBias);
// The screen widths are written; both arrays may be the same.
int bdDrawMultiStreak(int n, const float* points, const float* worldWidths, float* screenWidths, const int* colours,
                      std::span<_TBPrimVertex2D> vertices, float depthBias);
// Fills the visible runs, joined into one strip: at most 6 n + 2 records. A run without room is left out.
int bdDrawMultiStreakClipped(int n, const float* points, const float* worldWidths, float* screenWidths,
                             const int* colours, std::span<_TBPrimVertex2D> vertices, float depthBias);

// 0: both ends are behind the viewer; 1 or 2: that end was and has been moved; 3: nothing to do.
int bClipLine(_TBClipVert* a, _TBClipVert* b);
