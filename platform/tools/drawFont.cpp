// Draws the built-in font from a typeface while the project is built: drawFont TYPEFACE OUTPUT
//
// Text is mostly shown at half the size of the sheet. So glyphs are fitted to the pixels of that size and then
// drawn twice as large: a pixel that takes the mean of its four texels gets sharp lines.
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstdio>
#include <span>

constexpr int kCell = 32, kColumns = 16, kRows = 6;
constexpr int kSheetWidth = kCell * kColumns, kSheetHeight = kCell * kRows;
constexpr int kFirst = ' ', kLast = '~', kGlyphs = kLast - kFirst + 1;
constexpr int kFittedSize = 14;  // pixels to the em, at half the size of the sheet
constexpr int kDescent = 8;      // texels below the base line

struct Font {
    std::array<uint8_t, kGlyphs> widths{};
    std::array<uint8_t, kSheetWidth * kSheetHeight / 2> sheet{};  // 4-bit texels in tiles of 8 x 8
};

static void SetTexel(Font* font, int x, int y, int value) {
    int tile = y / 8 * (kSheetWidth / 8) + x / 8;
    uint8_t& pair = font->sheet[tile * 32 + y % 8 * 4 + x % 8 / 2];
    pair |= x % 2 ? value : value << 4;
}

static bool DrawGlyph(FT_Face face, int index, Font* font) {
    if (FT_Load_Char(face, kFirst + index, FT_LOAD_TARGET_LIGHT | FT_LOAD_FORCE_AUTOHINT | FT_LOAD_NO_BITMAP))
        return false;
    FT_GlyphSlot glyph = face->glyph;
    font->widths[index] =
        2 * ((glyph->advance.x + 32) / 64 + 1);  // text sets characters one pixel closer than this

    const FT_Matrix twice = {2 << 16, 0, 0, 2 << 16};
    FT_Outline_Transform(&glyph->outline, &twice);
    if (FT_Render_Glyph(glyph, FT_RENDER_MODE_NORMAL)) return false;

    int left = std::max<int>(glyph->bitmap_left, 0), top = kCell - kDescent - glyph->bitmap_top;
    const FT_Bitmap& bitmap = glyph->bitmap;
    int width = bitmap.width, rows = bitmap.rows;
    if (left + width > kCell || top < 0 || top + rows > kCell) {
        std::fprintf(stderr, "drawFont: '%c' does not fit into its cell\n", kFirst + index);
        return false;
    }
    for (int y = 0; y < rows; y++)
        for (int x = 0; x < width; x++)
            SetTexel(font, index % kColumns * kCell + left + x, index / kColumns * kCell + top + y,
                     (bitmap.buffer[y * bitmap.pitch + x] * 15 + 127) / 255);
    return true;
}

static void Print(std::FILE* out, const char* name, std::span<const uint8_t> bytes) {
    std::fprintf(out, "constexpr uint8_t %s[] = {", name);
    for (size_t i = 0; i < bytes.size(); i++) std::fprintf(out, "%s%d,", i % 32 ? "" : "\n", bytes[i]);
    std::fprintf(out, "\n};\n");
}

int main(int argc, char** argv) {
    FT_Library library;
    FT_Face face;
    if (argc != 3 || FT_Init_FreeType(&library) || FT_New_Face(library, argv[1], 0, &face) ||
        FT_Set_Pixel_Sizes(face, 0, kFittedSize)) {
        std::fprintf(stderr, "usage: drawFont TYPEFACE OUTPUT\n");
        return 2;
    }
    static Font font;
    for (int i = 0; i < kGlyphs; i++)
        if (!DrawGlyph(face, i, &font)) return 1;
    FT_Done_FreeType(library);

    std::FILE* out = std::fopen(argv[2], "w");
    if (!out) return 1;
    std::fprintf(out, "constexpr int kCell = %d, kDescent = %d, kColumns = %d;\n", kCell, kDescent, kColumns);
    std::fprintf(out, "constexpr int kSheetWidth = %d, kSheetHeight = %d;\n", kSheetWidth, kSheetHeight);
    std::fprintf(out, "constexpr char kFirst = %d, kLast = %d;\n", kFirst, kLast);
    Print(out, "kWidths", font.widths);
    Print(out, "kSheet", font.sheet);
    return std::fclose(out) ? 1 : 0;
}
