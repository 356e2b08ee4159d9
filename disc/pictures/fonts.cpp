#include "pictures/fonts.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <memory>
#include <stdexcept>

#include "packing/bytes.h"
#include "packing/sources.h"
#include "packing/words.h"
#include "pictures/textures.h"

constexpr int kFirst = 32, kLast = 126, kStandIn = 160;
constexpr int kPageWidth = 256;
constexpr int kGap = 2;  // between glyphs, so that scaled text doesn't show their neighbours
constexpr int kLinesPerInch = 72;
// With 72 lines to the inch a size of 24 gives an em 24 lines high and 24 * 58 / 72 = 19.3 pixels
// wide.
constexpr int kPixelsPerInch = 58;  // a pixel of the game's picture is a quarter wider than high

struct Glyph {
    int code = 0;
    int left = 0, top = 0;  // of the ink: right of the pen, above the base line
    int width = 0;          // to the next glyph
    Picture ink = {0, 0};
    int u = 0, v = 0;  // place on the page
};

// A pixel wide. Holes stay free, or they would clog.
static void AddRim(Glyph& glyph) {
    constexpr float kOpacity = 0.6f;
    const int width = glyph.ink.width + 2, height = glyph.ink.height + 2;
    // A glyph without ink, such as the blank, gets no rim and keeps its width.
    if (width == 2) return;
    Picture ink(width, height);
    for (int y = 0; y < glyph.ink.height; ++y) {
        for (int x = 0; x < glyph.ink.width; ++x) ink.At(x + 1, y + 1) = glyph.ink.At(x, y);
    }
    const auto around = [&](int x, int y, const auto& use) {
        for (int v = std::max(y - 1, 0); v <= std::min(y + 1, height - 1); ++v) {
            for (int u = std::max(x - 1, 0); u <= std::min(x + 1, width - 1); ++u) use(u, v);
        }
    };

    // Floods the clear pixels from the corner, which is clear because of the added border. Only
    // steps to the four sides count, so the flood can't slip through a stroke where two pixels
    // touch at their corners. What it doesn't reach is ink or a hole.
    std::vector<bool> outside(size_t(width) * height);
    std::vector<std::pair<int, int>> edge = {{0, 0}};
    while (!edge.empty()) {
        const auto [x, y] = edge.back();
        edge.pop_back();
        around(x, y, [&](int u, int v) {
            if ((u != x && v != y) || outside[size_t(v) * width + u] || ink.At(u, v).a >= 0.5f) return;
            outside[size_t(v) * width + u] = true;
            edge.push_back({u, v});
        });
    }

    glyph.ink = Picture(width, height);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            float near = 0;
            bool isRim = false;
            around(x, y, [&](int u, int v) {
                near = std::max(near, ink.At(u, v).a);
                isRim |= outside[size_t(v) * width + u];
            });
            // White ink lies over a dark rim. A clear pixel beside full ink becomes black with
            // alpha 0.6; one half covered gets dark = 0.5 * 1 * 0.6 = 0.3, so alpha 0.8 and shade
            // 0.5 / 0.8 = 0.625.
            const float white = ink.At(x, y).a, dark = isRim ? (1 - white) * near * kOpacity : 0;
            const float shade = white + dark > 0 ? white / (white + dark) : 1;
            glyph.ink.At(x, y) = {shade, shade, shade, white + dark};
        }
    }
    // The ink grew by a row above, so its top rises. The left side stays, which moves the letter
    // itself a pixel to the right and needs a wider step to the next glyph.
    ++glyph.top;
    glyph.width = std::max(glyph.width + 1, glyph.left + width);
}

static Glyph DrawGlyph(FT_Face face, int code) {
    if (FT_Load_Char(face, code == kStandIn ? '?' : FT_ULong(code), FT_LOAD_RENDER | FT_LOAD_TARGET_LIGHT))
        throw std::runtime_error("the typeface lacks a letter");
    const FT_GlyphSlot slot = face->glyph;
    const FT_Bitmap& bitmap = slot->bitmap;
    // Ink that would begin left of the pen is moved to the pen, so it can't reach into the glyph
    // before it on the page.
    Glyph glyph = {.code = code, .left = std::max(slot->bitmap_left, 0), .top = slot->bitmap_top};
    glyph.ink = Picture(int(bitmap.width), int(bitmap.rows));
    // The slot belongs to the face and is overwritten by the next letter, so the coverage is
    // copied here. Rows lie pitch bytes apart, which may be more than the width.
    for (int y = 0; y < glyph.ink.height; ++y) {
        for (int x = 0; x < glyph.ink.width; ++x)
            glyph.ink.At(x, y) = {1, 1, 1, float(bitmap.buffer[y * bitmap.pitch + x]) / 255};
    }
    // The advance is in 64ths of a pixel and is rounded: 672 is 10.5 pixels and gives 704 / 64 =
    // 11. The width covers the ink at least, since DrawPage reserves no more than that.
    glyph.width = std::max(int(slot->advance.x + 32) / 64, glyph.left + glyph.ink.width);
    return glyph;
}

static std::vector<Glyph> DrawGlyphs(const std::string& file, int size, bool hasRim) {
    FT_Library library;
    FT_Face face;
    if (FT_Init_FreeType(&library)) throw std::runtime_error("could not start the font library");
    // Freeing the library frees the face too, also when something below throws. The glyphs hold
    // copies of their ink and outlive both.
    const std::unique_ptr<FT_LibraryRec_, decltype(&FT_Done_FreeType)> owner(library, FT_Done_FreeType);
    NoteFile(file);
    if (FT_New_Face(library, file.c_str(), 0, &face)) throw std::runtime_error("there is no typeface " + file);
    if (FT_Set_Char_Size(face, 0, size * 64, kPixelsPerInch, kLinesPerInch))
        throw std::runtime_error("a font has no such size");
    std::vector<Glyph> glyphs;
    for (int code = kFirst; code <= kLast; ++code) glyphs.push_back(DrawGlyph(face, code));
    glyphs.push_back(DrawGlyph(face, kStandIn));
    if (hasRim) std::ranges::for_each(glyphs, AddRim);
    return glyphs;
}

struct Font {
    std::vector<Glyph> glyphs;
    int ascent = 0, descent = 0;

    int Height() const { return ascent + descent; }
};

static Font ReadSource(const DiscSource& source) {
    const bool hasRim = source.words.size() > 2;
    if (hasRim && source.words[2] != "rim")
        throw std::runtime_error("'" + source.words[2] + "' means nothing here");
    // The rim is on the glyphs already when they are measured, so the ascent and descent include
    // it.
    Font font = {DrawGlyphs(TYPEFACES "/" + source.words.at(0), ToWholeNumber(source.words.at(1)), hasRim)};
    for (const Glyph& glyph : font.glyphs) {
        font.ascent = std::max(font.ascent, glyph.top);
        font.descent = std::max(font.descent, glyph.ink.height - glyph.top);
    }
    return font;
}

// Places all glyphs on one page.
static Picture DrawPage(Font& font) {
    int u = kGap, v = kGap;
    for (Glyph& glyph : font.glyphs) {
        // Starts a new row when the glyph and its gap would pass the right edge: a width of 20
        // still fits at u = 234, but not at 235.
        if (u + glyph.width + kGap > kPageWidth) u = kGap, v += font.Height() + kGap;
        glyph.u = u, glyph.v = v;
        u += glyph.width + kGap;
    }
    // The height is rounded up to a multiple of 8, so 98 becomes 104.
    Picture page(kPageWidth, (v + font.Height() + kGap + 7) / 8 * 8);
    // Clear pixels are white, so that filtering at the edge of a letter mixes in no dark colour.
    std::fill(page.pixels.begin(), page.pixels.end(), Colour{1, 1, 1, 0});
    for (const Glyph& glyph : font.glyphs) {
        // Puts all base lines of a row at v + ascent. With an ascent of 14, a glyph whose top is
        // 10 begins 4 lines down.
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
    // A place for the page's offset, which is known only after the table.
    out.U32(0);
    out.F32(float(font.Height()));
    out.Zeros(4);
    const size_t records = out.Size();
    for (const Glyph& glyph : font.glyphs) {
        // A record is found by its code, so codes without a glyph need empty ones. After 126 come
        // 33 of them, and code 160 lands at (160 - 32) * 8 = 1024 bytes into the table.
        out.Zeros(records + size_t(glyph.code - kFirst) * kRecordBytes - out.Size());
        for (const int field : {glyph.u, glyph.v, glyph.width, font.Height()}) out.U16(uint32_t(field));
    }
    out.PadTo(32);
    out.SetU32(pageOffset, uint32_t(out.Size()));
    out.Data(StoreTexture({page}, {.format = BTEXFORMAT_C4_RGB5A3}));
    return {out.Take()};
}
