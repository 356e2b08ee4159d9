/*
 * Offers a built-in font: OSInitFont lays header and sheet out in the caller's memory, and
 * OSGetFontTexture finds a character's cell there. s_font only points to that memory, so it has to
 * outlive the use of the font.
 */
#include "console/font.h"

#include <cstring>

#include "console/gx.h"

namespace {

#include "builtInFont.inc"

struct Font {
    OSFontHeader header;
    uint8_t sheet[sizeof kSheet];
};
static_assert(sizeof(Font) <= OS_FONT_SIZE_ANSI);

Font* s_font = nullptr;

}  // namespace

uint16_t OSGetFontEncode() { return OS_FONT_ENCODE_ANSI; }

bool OSInitFont(OSFontHeader* font) {
    s_font = reinterpret_cast<Font*>(font);
    s_font->header = {.ascent = kCell - kDescent,
                      .descent = kDescent,
                      .leading = kCell,
                      .cellWidth = kCell,
                      .cellHeight = kCell,
                      .sheetFormat = GX_TF_I4,
                      .sheetWidth = kSheetWidth,
                      .sheetHeight = kSheetHeight};
    std::memcpy(s_font->sheet, kSheet, sizeof kSheet);
    return true;
}

const char* OSGetFontTexture(const char* string, void** image, int32_t* x, int32_t* y, int32_t* width) {
    // Characters outside the sheet are shown as '?'. At the closing zero the same pointer comes
    // back, so a caller can't step past the end.
    bool known = *string >= kFirst && *string <= kLast;
    int glyph = (known ? *string : '?') - kFirst;
    *image = s_font ? s_font->sheet : nullptr;
    *x = glyph % kColumns * kCell;
    *y = glyph / kColumns * kCell;
    *width = kWidths[glyph];
    return *string ? string + 1 : string;
}
