// Draws pictures from words, one layer over the other, all in the same hand: shapes are lit from above and have a
// dark rim. A layer is
//     WHAT:COLOUR[:COLOUR][:flat][:KEY=NUMBER...]
// A word WHAT is a symbol (outline.cpp), "text=Some_words" or a pattern (picture.cpp). With two colours the first
// is on top and the second below; palette.h explains them. A shape of the colour clear is a hole in those before
// it.
//     x, y          centre, from -1 to 1 over the picture
//     size, w, h    half extent, and its stretch across and down
//     turn          clockwise, in degrees
//     alpha         opacity
//     corner        how round corners are, from 0 to 1
//     rim           width of the rim
//     count         of stripes, tiles or rays of a pattern
// "in=WIDTHxHEIGHT,X,Y" is no layer: what follows lies in that part of the picture, as in a picture of its own.
// A number may be FROM..TO: it then moves on over the frames of an animation.
// "model=PACKAGE\FILE" is a model of the disc, seen from the side of its own camera. It has no colour. Here size, w
// and h are shares of the picture, into which the model is fitted, or with node=NAME what hangs on a node: the rest
// of it is there too. pose=ANIMATION and time, from 0 to 1, give it a pose, and turn turns it round.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "pictures/palette.h"

struct Picture {
    int width = 0, height = 0;
    std::vector<Colour> pixels;

    Picture(int w, int h) : width(w), height(h), pixels(size_t(w) * h) {}
    Colour& At(int x, int y) { return pixels[size_t(y) * width + x]; }
    const Colour& At(int x, int y) const { return pixels[size_t(y) * width + x]; }
};

struct PictureArea {
    int x = 0, y = 0, width = 0, height = 0;
};
PictureArea ReadArea(const std::string& text);  // "WIDTHxHEIGHT", and a place behind it if there is one

// What lies in the area of a picture of that size. Time runs from 0 to 1 over an animation.
Picture DrawPicture(int width, int height, const PictureArea& area, std::span<const std::string> layers,
                    float time);
Picture HalfSize(const Picture& picture);
