/*
 * Lays out 16-bit text as textured quads, to be drawn or only measured. Units become glyphs in a
 * static array, glyphs are gathered into lines that point into that array, and each line is placed
 * and written as four vertices a glyph into one vertex buffer. The buffer is locked when a
 * Printing is made and has to be unlocked before anything is drawn from it. Drawing then walks the
 * lines again in the order of writing, while measuring takes the bounds of the vertices. bInitFont
 * must have made the buffer; without it the text functions return 0.
 */
#include <algorithm>
#include <array>
#include <limits>
#include <span>

#include "bDisplay/font.h"
#include "bDisplay/vertexBuffer.h"
#include "bKernel/log.h"

constexpr int kMaxGlyphs = 1024;
constexpr int kMaxLines = 64;
constexpr int kMaxName = 63;

// Codes of laid-out glyphs.
constexpr int32_t kSpace = 0, kEscape = -1, kLineBreak = -2;

static _TBVertexBuffer* vbText;
static _TBFontGlyph glyphs[kMaxGlyphs];

namespace {

using Text = std::span<const char16_t>;

// One call of a text function.
struct Printing {
    _TBFont* font;
    Text text;
    uint8_t colour[4];
    _TBFontCallback callback;
    _TBFontCallbackInfo info;
    _TBPrimVertex* end = nullptr;  // of the vertices written

    // Locks the shared buffer, so each function that makes a Printing must also unlock it. The
    // colours are narrowed to bytes and have to lie in 0 to 255.
    Printing(_TBFont* font, Text text, std::array<int, 4> rgba, _TBFontCallback callback, void* context)
        : font(font), text(text), callback(callback) {
        std::copy(rgba.begin(), rgba.end(), colour);
        info.vertices = end = static_cast<_TBPrimVertex*>(bdVertexBufferLock(vbText));
        info.context = context;
    }

    bool Keeps(EBFontCallbackReason reason, _TBFontGlyph* glyph, const char* name) {
        info.glyph = glyph;
        info.text = name;
        const bool keeps = callback(reason, &info) != 0;
        // The name is a local array of the function that took the escape, so the pointer must not
        // outlive the call.
        info.text = nullptr;
        return keeps;
    }
    std::span<const _TBPrimVertex> Vertices() const { return {info.vertices, end}; }
};

struct Lines {
    _TBFontLineInfo line[kMaxLines];
    int count = 0;

    _TBFontLineInfo* begin() { return line; }
    _TBFontLineInfo* end() { return line + count; }
};

}  // namespace

int bInitFont() { return bdVertexBufferCreate(&vbText, 4 * kMaxGlyphs, BVERTTYPE_SINGLE, 0); }

void bShutdownFont() {
    if (vbText) bdVertexBufferDestroy(vbText);
    // From here on the text functions find no buffer and return 0.
    vbText = nullptr;
}

static Text Cut(const char16_t* text, int count) {
    if (count > kMaxGlyphs) {
        bkPrintf("bdPrintFont: *** WARNING : String length truncated to %d chars ***\n", kMaxGlyphs);
    }
    // A negative count gives an empty text. The upper limit keeps the text within both the glyph
    // array and the vertex buffer.
    return {text, size_t(std::clamp(count, 0, kMaxGlyphs))};
}

// ---- From text to glyphs

static char16_t Take(Text& text) {
    const char16_t unit = text.front();
    text = text.subspan(1);
    return unit;
}

static void TakeName(Text& text, char16_t close, char (&name)[kMaxName + 1]) {
    // The text starts behind the opening bracket. From "ab]c" the name is "ab" and "c" is left;
    // without a closing bracket the name takes all the rest. A name over 63 units is shortened,
    // but still taken whole from the text.
    const size_t length = std::find(text.begin(), text.end(), close) - text.begin();
    const size_t kept = std::min<size_t>(length, kMaxName);
    std::transform(text.begin(), text.begin() + kept, name, [](char16_t unit) { return char(unit); });
    name[kept] = 0;
    text = text.subspan(std::min(length + 1, text.size()));
}

static _TBFontGlyph GlyphOf(_TBFont* font, char16_t unit) {
    const _TBFontGlyphRecord& record = bGetFontGlyph(font, unit);
    // Floats, so that the divisions below give fractions of the page: a glyph at u 64 and 16 wide
    // on a page of 256 spans 0.25 to 0.3125. The quad gets the font's height, whatever the height
    // in the record.
    const float pageWidth = font->texture.width, pageHeight = font->texture.height;
    const float left = record.u / pageWidth, right = (record.u + record.width) / pageWidth;
    const float top = record.v / pageHeight, bottom = (record.v + record.height) / pageHeight;
    return {.texture = &font->texture,
            .width = float(record.width),
            .height = font->height,
            .u = {left, left, right, right},
            .v = {top, bottom, bottom, top},
            .code = unit - ' '};
}

static bool TakeInlineTexture(Printing& p, Text& text, _TBFontGlyph* glyph) {
    char name[kMaxName + 1];
    TakeName(text, ']', name);
    // A texture that isn't found still leaves a glyph, as wide as a W and as high as the font,
    // which the callback may change or drop.
    auto* texture = static_cast<_TBTexture*>(bLoadResource(nullptr, name, BRES_TEXTURE, kDefaultResourceGroup));
    *glyph = {.texture = texture,
              .width = float(texture ? texture->width : bGetFontGlyph(p.font, 'W').width),
              .height = texture ? float(texture->height) : p.font->height,
              .u = {0, 0, 1, 1},
              .v = {0, 1, 1, 0},
              .code = kEscape};
    return !p.callback || p.Keeps(BFONT_INLINETEXTURE, glyph, name);
}

static bool TakeCallbackGlyph(Printing& p, Text& text, _TBFontGlyph* glyph) {
    char name[kMaxName + 1];
    // Taken even when there is no callback, so that the text in the brackets is not printed.
    TakeName(text, ')', name);
    *glyph = {.code = kEscape};
    return p.callback && p.Keeps(BFONT_CALLBACKGLYPH, glyph, name);
}

// Takes one character or escape. False when it leaves no glyph.
static bool TakeGlyph(Printing& p, Text& text, _TBFontGlyph* glyph) {
    const char16_t unit = Take(text);
    const bool mark = unit == '@' || unit == '\\';
    const char16_t next = mark && !text.empty() ? Take(text) : unit;
    // Holds for a plain unit, for a doubled mark, which gives one character, and for a mark at the
    // very end of the text, which stands for itself.
    if (next == unit) {
        *glyph = GlyphOf(p.font, unit == 1 ? '@' : unit == 2 ? '\\' : unit);
        return true;
    }
    // Any unit but n is dropped together with its backslash.
    if (unit == '\\') {
        *glyph = {.code = kLineBreak};
        return next == 'n';
    }
    if (next == '[') return TakeInlineTexture(p, text, glyph);
    if (next == '(') return TakeCallbackGlyph(p, text, glyph);
    bkPrintf("Unknown escape sequence '%c'\n", next);
    return false;
}

static std::span<_TBFontGlyph> BuildGlyphs(Printing& p) {
    int count = 0;
    // Each turn takes at least one unit and adds at most one glyph, so the array can't overflow.
    // The slot of a dropped glyph is used again by the next one.
    for (Text text = p.text; !text.empty();) count += TakeGlyph(p, text, &glyphs[count]);
    return {glyphs, size_t(count)};
}

// ---- From glyphs to lines

// Returns the first glyph of the next line, or NULL when the text ends on this one. The glyph that crosses the room
// is still on the line, unless there is a space to break at.
static _TBFontGlyph* FillLine(_TBFontLineInfo& line, _TBFontGlyph* end, float room) {
    _TBFontGlyph* at = line.first;
    float width = 0;
    while (at != end && at->code != kLineBreak && !(width > room)) width += at++->width;
    line.count = int32_t(at - line.first);
    // The line break itself belongs to no line. When it is the last glyph, the result is the end
    // of the text and not NULL, so one more, empty line follows.
    if (!(width > room)) return at == end ? nullptr : at + 1;

    // Goes back to the last space, which is left out of both lines. With a room of 70 and glyphs
    // 20 wide, "ab cd" crosses at c with 80; the line keeps "ab" and the next begins at c.
    for (int i = line.count - 1; i >= 0; --i) {
        if (line.first[i].code != kSpace) continue;
        line.count = i;
        return line.first + i + 1;
    }
    return at;
}

static void Measure(_TBFontLineInfo& line, float leastHeight) {
    // Adds up the widths anew, because FillLine may have gone back to a space. An empty line still
    // gets the font's height.
    line.height = leastHeight;
    for (const _TBFontGlyph& glyph : std::span(line.first, line.count)) {
        line.width += glyph.width;
        line.height = std::max(line.height, glyph.height);
    }
}

static void BuildLines(Lines& lines, std::span<_TBFontGlyph> text, const _TBFontFormatting& f, float leastHeight) {
    // Never negative: a line would then be full before its first glyph and the text would not move
    // on. At 0 or more each line uses up at least one glyph or break.
    const float room = f.wrap ? std::max(f.width, 0.0f) : std::numeric_limits<float>::infinity();
    // Text beyond the last of the 64 lines is left out.
    for (_TBFontGlyph* first = text.data(); first && lines.count < kMaxLines; ++lines.count) {
        _TBFontLineInfo& line = lines.line[lines.count];
        line.first = first;
        first = FillLine(line, text.data() + text.size(), room);
        Measure(line, leastHeight);
    }
}

// ---- Placing

static float Top(Lines& lines, const _TBFontFormatting& f) {
    // Spacing lies only between lines, and there is at least one line here. As y points up, moving
    // down subtracts: centred in a height of 60 from y 100, a text 20 high starts at 100 - 40 / 2
    // = 80.
    float height = f.spacing * float(lines.count - 1);
    for (const _TBFontLineInfo& line : lines) height += line.height;
    switch (f.vertical) {
        case BALIGN_CENTRE: return f.y - (f.height - height) / 2;
        case BALIGN_BOTTOM: return f.y - (f.height - height);
        default: return f.y;
    }
}

// A line with a single space stays as it is.
static void Justify(_TBFontLineInfo& line, float width) {
    const std::span<_TBFontGlyph> text(line.first, line.count);
    const auto spaces = std::count_if(text.begin(), text.end(), [](auto& glyph) { return glyph.code == kSpace; });
    if (spaces < 2) return;
    // The missing width is shared out evenly: a line of 170 in a width of 200 with three spaces
    // makes each space 10 wider. Only the glyphs change, not the line's own width.
    for (_TBFontGlyph& glyph : text) {
        if (glyph.code == kSpace) glyph.width += (width - line.width) / float(spaces);
    }
}

static float Left(_TBFontLineInfo& line, const _TBFontFormatting& f) {
    switch (f.horizontal) {
        case BALIGN_CENTRE: return f.x + (f.width - line.width) / 2;
        case BALIGN_RIGHT: return f.x + f.width - line.width;
        // Widens the spaces in the glyphs themselves, so this has to run before the line's
        // vertices are written.
        case BALIGN_JUSTIFIED: Justify(line, f.width); [[fallthrough]];
        default: return f.x;
    }
}

static void WriteGlyph(Printing& p, _TBFontGlyph& glyph, float x, float top, int line, int index) {
    // Bit 1 of the vertex number means right and bit 0 means top, so the vertices run bottom left,
    // top left, bottom right, top right. This table finds the matching entry in the glyph's u and
    // v, which go round the quad instead.
    constexpr int kCorner[] = {1, 0, 2, 3};  // the vertices are in strip order
    _TBPrimVertex* vertices = p.end;
    for (int i = 0; i < 4; ++i) {
        *p.end++ = {.x = i & 2 ? x + glyph.width : x,
                    .y = i & 1 ? top : top - glyph.height,
                    .r = p.colour[0],
                    .g = p.colour[1],
                    .b = p.colour[2],
                    .a = p.colour[3],
                    .u = glyph.u[kCorner[i]],
                    .v = glyph.v[kCorner[i]]};
    }
    if (!p.callback) return;
    // The buffer is still locked here, so the callback can change the vertices in place. The
    // callers advance by the glyph's width only afterwards, so a width changed here moves the
    // glyphs that follow. The count includes this glyph.
    p.info.glyph = &glyph;
    p.info.glyphVertices = vertices;
    p.info.line = line;
    p.info.index = index;
    p.info.count = int32_t(p.Vertices().size() / 4);
    p.callback(BFONT_GLYPHDRAWN, &p.info);
}

// Writes the vertices of all lines, one line after the other.
static Lines bPrintFontVerts(Printing& p, const _TBFontFormatting& f) {
    Lines lines;
    // Set before the glyphs are built, since escapes already call the callback.
    p.info.glyphs = glyphs;
    const std::span<_TBFontGlyph> text = BuildGlyphs(p);
    if (text.empty()) return lines;
    BuildLines(lines, text, f, p.font->height);

    float top = Top(lines, f);
    for (_TBFontLineInfo& line : lines) {
        float x = Left(line, f);
        for (int i = 0; i < line.count; ++i) {
            _TBFontGlyph& glyph = line.first[i];
            // A glyph lower than its line is centred in it: one of 16 in a line of 32 starts 8
            // below the top.
            WriteGlyph(p, glyph, x, top - (line.height - glyph.height) / 2, int(&line - lines.line), i);
            x += glyph.width;
        }
        top -= line.height + f.spacing;
    }
    return lines;
}

// ---- Drawing

// Neighbours with the same texture are drawn together.
static void DrawLines(Lines& lines) {
    // Both count glyphs in the order in which they were written, so glyph n has its vertices from
    // 4 * n on. Breaks and the spaces dropped at a wrap are in no line and were not written
    // either.
    int first = 0, end = 0;
    _TBTexture* texture = nullptr;
    const auto draw = [&] {
        if (first == end) return;
        bdSetTexture(0, texture);
        bdDrawPrimitiveVB(BPRIMKIND_QUADS, vbText, 4 * first, 4 * (end - first));
        first = end;
    };
    for (const _TBFontLineInfo& line : lines) {
        for (const _TBFontGlyph& glyph : std::span(line.first, line.count)) {
            // The run so far must go out with its old texture before the new one is noted. Three
            // letters, an inline texture and two letters make three draws, of 12, 4 and 8
            // vertices.
            if (glyph.texture != texture) draw();
            texture = glyph.texture;
            ++end;
        }
    }
    draw();
}

int bdPrintFont(_TBFont* font, const char16_t* text, int count, const _TBFontFormatting* formatting, int red,
                int green, int blue, int alpha, _TBFontCallback callback, void* context) {
    if (!font || !vbText) return 0;
    Printing p(font, Cut(text, count), {red, green, blue, alpha}, callback, context);
    Lines lines = bPrintFontVerts(p, *formatting);
    bdVertexBufferUnlock(vbText);
    DrawLines(lines);
    return 1;
}

int bdPrintFontLite(_TBFont* font, const char16_t* text, int count, float x, float y, int red, int green, int blue,
                    int alpha, _TBFontCallback callback, void* context) {
    if (!font || !vbText) return 0;
    Printing p(font, Cut(text, count), {red, green, blue, alpha}, callback, context);
    for (size_t i = 0; i < p.text.size(); ++i) {
        // Escapes are not read here, so an @ is printed as it stands. The glyph is a local copy,
        // and since all are drawn with the font's page, a texture that the callback sets in it has
        // no effect.
        _TBFontGlyph glyph = GlyphOf(font, p.text[i]);
        WriteGlyph(p, glyph, x, y, 0, int(i));
        x += glyph.width;
    }
    bdVertexBufferUnlock(vbText);
    bdSetTexture(0, &font->texture);
    bdDrawPrimitiveVB(BPRIMKIND_QUADS, vbText, 0, int(p.Vertices().size()));
    return 1;
}

// ---- Measuring

int bdFontFormattedRect(float* rect, _TBFont* font, const char16_t* text, int count,
                        const _TBFontFormatting* formatting, _TBFontCallback callback, void* context) {
    if (!font || !vbText) return 0;
    Printing p(font, Cut(text, count), {}, callback, context);
    // Runs the whole layout with its callbacks, so vertices that a callback moves count in the
    // bounds.
    bPrintFontVerts(p, *formatting);
    bdVertexBufferUnlock(vbText);
    std::fill_n(rect, 4, 0.0f);
    if (p.Vertices().empty()) return 0;
    const auto [left, right] = std::ranges::minmax(p.Vertices(), {}, &_TBPrimVertex::x);
    const auto [bottom, top] = std::ranges::minmax(p.Vertices(), {}, &_TBPrimVertex::y);
    rect[0] = left.x, rect[1] = bottom.y, rect[2] = right.x, rect[3] = top.y;
    return 1;
}

int bdFontExtent(_TBFont* font, const char16_t* text, int count, float* width, float* height,
                 _TBFontCallback callback, void* context) {
    // No wrapping and the corner at 0, so only line breaks in the text begin a new line.
    constexpr _TBFontFormatting kUnformatted;
    // Zeroed here because the call leaves it untouched when there is no font or no buffer.
    float rect[4] = {};
    const int found = bdFontFormattedRect(rect, font, text, count, &kUnformatted, callback, context);
    if (width) *width = rect[2] - rect[0];
    if (height) *height = rect[3] - rect[1];
    return found;
}

void bdShowFont(_TBFont* font, float x, float y, float width, float height) {
    if (!font) return;
    _TBPrimVertex corners[4];
    for (int i = 0; i < 4; ++i) {
        // The same vertex order as in WriteGlyph. v runs down the page while y points up, so the
        // top corners get v 0.
        const int right = i >> 1, top = i & 1;
        corners[i] = {.x = x + float(right) * width,
                      .y = top ? y : y - height,
                      .r = 127,
                      .g = 127,
                      .b = 127,
                      .a = 127,
                      .u = float(right),
                      .v = float(!top)};
    }
    bdSetTexture(0, &font->texture);
    bdDrawPrimitive(BPRIMKIND_QUADS, corners, 4);
}
