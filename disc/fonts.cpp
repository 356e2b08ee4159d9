/*
 * Turns a typeface into the disc's font data: a table with one record for each character code,
 * followed by a texture page with the glyphs. ReadSource draws the glyphs with FreeType and finds
 * the common height, DrawPage gives each a place and copies its ink there, and MakeFont writes the
 * result. DrawPage has to run before the records are written, because it fills in their u and v.
 */
#include "fonts.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <memory>
#include <stdexcept>

#include "bytes.h"
#include "sources.h"
#include "textures.h"
#include "words.h"

// Codes 32 to 126 are printable ASCII. The one at 160 is drawn as a question mark.
constexpr int kFirst = 32, kLast = 126, kStandIn = 160;
constexpr int kPageWidth = 256;
constexpr int kGap = 2;  // between glyphs, so that scaled text doesn't show their neighbours
constexpr int kLinesPerInch = 72;
// At 72 lines an inch a point is one pixel high, and 72 / 1.25 is about 58, which draws the glyphs
// narrower to make up for the wide pixels.
constexpr int kPixelsPerInch = 58;  // a pixel of the game's picture is a quarter wider than high

struct Glyph {
    int code = 0;
    int left = 0, top = 0;  // of the ink: right of the pen, above the base line
    int width = 0;          // to the next glyph
    Picture ink = {0, 0};
    int u = 0, v = 0;  // place on the page
};

static Glyph DrawGlyph(FT_Face face, int code) {
    if (FT_Load_Char(face, code == kStandIn ? '?' : FT_ULong(code), FT_LOAD_RENDER | FT_LOAD_TARGET_LIGHT))
        throw std::runtime_error("the typeface lacks a letter");
    const FT_GlyphSlot slot = face->glyph;
    const FT_Bitmap& bitmap = slot->bitmap;
    // Ink that would begin left of the pen is moved to it, so that it stays within the glyph's own
    // space on the page.
    Glyph glyph = {.code = code, .left = std::max(slot->bitmap_left, 0), .top = slot->bitmap_top};
    glyph.ink = Picture(int(bitmap.width), int(bitmap.rows));
    for (int y = 0; y < glyph.ink.height; ++y) {
        for (int x = 0; x < glyph.ink.width; ++x)
            glyph.ink.At(x, y) = {1, 1, 1, float(bitmap.buffer[y * bitmap.pitch + x]) / 255};
    }
    // FreeType counts in 64ths of a pixel: an advance of 700 becomes 732 / 64 = 11. The width
    // never falls below the ink's right edge, or neighbours would overlap on the page.
    glyph.width = std::max(int(slot->advance.x + 32) / 64, glyph.left + glyph.ink.width);
    return glyph;
}

static std::vector<Glyph> DrawGlyphs(const std::string& file, int size) {
    FT_Library library;
    FT_Face face;
    if (FT_Init_FreeType(&library)) throw std::runtime_error("could not start the font library");
    // Freeing the library frees the face with it, also when something below throws.
    const std::unique_ptr<FT_LibraryRec_, decltype(&FT_Done_FreeType)> owner(library, FT_Done_FreeType);
    NoteFile(file);
    if (FT_New_Face(library, file.c_str(), 0, &face)) throw std::runtime_error("there is no typeface " + file);
    if (FT_Set_Char_Size(face, 0, size * 64, kPixelsPerInch, kLinesPerInch))
        throw std::runtime_error("a font has no such size");
    std::vector<Glyph> glyphs;
    for (int code = kFirst; code <= kLast; ++code) glyphs.push_back(DrawGlyph(face, code));
    glyphs.push_back(DrawGlyph(face, kStandIn));
    return glyphs;
}

struct Font {
    std::vector<Glyph> glyphs;
    int ascent = 0, descent = 0;

    int Height() const { return ascent + descent; }
};

static Font ReadSource(const DiscSource& source) {
    Font font = {DrawGlyphs(TYPEFACES "/" + source.words.at(0), ToWholeNumber(source.words.at(1)))};
    for (const Glyph& glyph : font.glyphs) {
        font.ascent = std::max(font.ascent, glyph.top);
        // Ink 12 high whose top is 9 above the base line reaches 3 below it.
        font.descent = std::max(font.descent, glyph.ink.height - glyph.top);
    }
    return font;
}

// Places all glyphs on one page.
static Picture DrawPage(Font& font) {
    int u = kGap, v = kGap;
    for (Glyph& glyph : font.glyphs) {
        if (u + glyph.width + kGap > kPageWidth) u = kGap, v += font.Height() + kGap;
        glyph.u = u, glyph.v = v;
        u += glyph.width + kGap;
    }
    // Rounds up to whole blocks of 8 lines, so 93 becomes 96.
    Picture page(kPageWidth, (v + font.Height() + kGap + 7) / 8 * 8);
    // Clear but white, so that filtering at a glyph's edge doesn't blend in a dark colour.
    std::fill(page.pixels.begin(), page.pixels.end(), Colour{1, 1, 1, 0});
    for (const Glyph& glyph : font.glyphs) {
        const int left = glyph.u + glyph.left, top = glyph.v + font.ascent - glyph.top;
        for (int y = 0; y < glyph.ink.height; ++y) {
            for (int x = 0; x < glyph.ink.width; ++x) page.At(left + x, top + y) = glyph.ink.At(x, y);
        }
    }
    return page;
}

DiscData MakeFont(const DiscSource& source) {
    constexpr size_t kRecordBytes = 8;
    Font font = ReadSource(source);
    const Picture page = DrawPage(font);

    Bytes out;
    out.Zeros(36);
    const size_t pageOffset = out.Size();
    out.U32(0);
    out.F32(float(font.Height()));
    out.Zeros(4);
    const size_t records = out.Size();
    for (const Glyph& glyph : font.glyphs) {
        // Fills the codes without a glyph, 127 to 159, with empty records, so that code - 32 finds
        // a record directly: 160 has number 128, at byte 1024 of the table.
        out.Zeros(records + size_t(glyph.code - kFirst) * kRecordBytes - out.Size());
        for (const int field : {glyph.u, glyph.v, glyph.width, font.Height()}) out.U16(uint32_t(field));
    }
    out.PadTo(32);
    // The page's offset is known only after the padding, so it replaces the zero written earlier.
    out.SetU32(pageOffset, uint32_t(out.Size()));
    out.Data(StoreTexture({page}, {.format = BTEXFORMAT_C4_RGB5A3}));
    return {out.Take()};
}
