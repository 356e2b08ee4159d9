#pragma once
#include <cstdint>

// The font that the console carries in itself: printable ASCII, drawn in white on sheets of equal cells.
// A glyph begins at its cell's left edge, and its width tells how much of the cell it fills.
//
// OSInitFont fills a buffer of the caller's, of OS_FONT_SIZE_ANSI bytes, that begins with the header.
// The images that OSGetFontTexture returns lie in the buffer initialised last, so free it only after drawing.

enum : uint16_t { OS_FONT_ENCODE_ANSI = 0, OS_FONT_ENCODE_SJIS = 1 };

constexpr uint32_t OS_FONT_SIZE_ANSI = 131360;

struct OSFontHeader {
    uint16_t ascent, descent;  // together the cell's height
    uint16_t leading;          // from one line to the next
    uint16_t cellWidth, cellHeight;
    uint16_t sheetFormat, sheetWidth, sheetHeight;  // as GXInitTexObj takes them
};

uint16_t OSGetFontEncode();

bool OSInitFont(OSFontHeader* font);

// Finds the first character of a string: the sheet, its cell's place there and its width, all in texels.
// Returns the rest of the string.
const char* OSGetFontTexture(const char* string, void** image, int32_t* x, int32_t* y, int32_t* width);
