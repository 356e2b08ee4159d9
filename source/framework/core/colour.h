// Colours from 0 to 1 as the console takes them: it doubles those of vertices and of lights, so that they can also
// brighten a texture, and half a byte is full. Red is held back because it bleeds on a television.
#pragma once

#include <cstdint>

#include "bMaths/random.h"

struct QGM_Colour {
    uint8_t r = 0, g = 0, b = 0, a = 127;
};

constexpr QGM_Colour kFullColour = {117, 127, 127, 128};
constexpr QGM_Colour kEvenColour = {127, 127, 127, 128};  // leaves a texture's colours as they are

// Up to twice as bright as full; what lies beyond is cut off.
constexpr uint8_t ColourByte(float value, uint8_t full) { return bmFloatToInt<uint8_t>(value * float(full)); }

constexpr QGM_Colour MakeColour(float r, float g, float b, float a = 1, QGM_Colour full = kFullColour) {
    return {ColourByte(r, full.r), ColourByte(g, full.g), ColourByte(b, full.b), ColourByte(a, full.a)};
}
