// Bitmap fonts and the layout of 16-bit text. Texts are drawn in the current projection, y up, with the caller's
// render states. All text functions share one vertex buffer, so a callback must neither draw nor measure text.
//
// Escapes in formatted text: @[name] a loaded texture, @(text) a glyph that the callback makes, \n a new line,
// @@ and \\ the characters themselves, as are the units 1 and 2.
#pragma once

#include "bDisplay/primitive.h"
#include "bDisplay/texture.h"

struct _TBFontGlyphRecord {
    int16_t u = 0, v = 0;  // the top-left texel
    int16_t width = 0, height = 0;
};

struct _TBFont : _TBResourceInfo {
    _TBTexture texture;                                // the page with all glyphs
    float height = 0;                                  // of every glyph, and the least height of a line
    const _TBFontGlyphRecord* glyphRecords = nullptr;  // from code 32 up
    int32_t glyphCount = 0;
};

enum EBFontAlign : int32_t {
    BALIGN_LEFT = 0,
    BALIGN_TOP = 1,
    BALIGN_CENTRE = 2,
    BALIGN_RIGHT = 3,
    BALIGN_BOTTOM = 4,
    BALIGN_JUSTIFIED = 5
};

struct _TBFontFormatting {
    float x = 0, y = 0;  // the top-left corner
    float width = 0, height = 0;
    int32_t horizontal = BALIGN_LEFT;
    int32_t vertical = BALIGN_TOP;
    int32_t wrap = 0;
    float spacing = 0;  // added between lines
};

struct _TBFontGlyph {
    _TBTexture* texture = nullptr;
    float width = 0, height = 0;
    float u[4] = {}, v[4] = {};  // top left, bottom left, bottom right, top right
    int32_t code = 0;            // character code - 32; -1 made by an escape; -2 a line break
};

struct _TBFontLineInfo {
    _TBFontGlyph* first = nullptr;
    int32_t count = 0;
    float width = 0, height = 0;
};

enum EBFontCallbackReason : int32_t {
    BFONT_GLYPHDRAWN,     // its four vertices are written and may be changed
    BFONT_CALLBACKGLYPH,  // @(text): fill in the glyph
    BFONT_INLINETEXTURE   // @[name]: the glyph may be changed
};

struct _TBFontCallbackInfo {
    _TBPrimVertex* vertices = nullptr;
    _TBPrimVertex* glyphVertices = nullptr;
    _TBFontGlyph* glyphs = nullptr;
    _TBFontGlyph* glyph = nullptr;  // the one at hand
    const char* text = nullptr;     // of the escape
    int32_t line = 0, index = 0, count = 0;
    void* context = nullptr;
};

// For the last two reasons 0 drops the glyph.
using _TBFontCallback = int (*)(EBFontCallbackReason reason, _TBFontCallbackInfo* info);

_TBFont* bLoadFontByCRC(_TBPackageIndex* package, NameCRC nameCRC);
void bDeleteFont(_TBFont* font);
const _TBFontGlyphRecord& bGetFontGlyph(const _TBFont* font, char16_t unit);  // of any unit
int bInitFont();
void bShutdownFont();

// At most 1024 units and 64 lines. 0 when there is no font or the display is not open.
int bdPrintFont(_TBFont* font, const char16_t* text, int count, const _TBFontFormatting* formatting, int red,
                int green, int blue, int alpha, _TBFontCallback callback = nullptr, void* context = nullptr);
// One line of plain characters, x and y being its top-left corner.
int bdPrintFontLite(_TBFont* font, const char16_t* text, int count, float x, float y, int red, int green, int blue,
                    int alpha, _TBFontCallback callback = nullptr, void* context = nullptr);

// min x, min y, max x, max y of the glyphs. With no glyphs the result and the sizes are 0.
int bdFontFormattedRect(float* rect, _TBFont* font, const char16_t* text, int count,
                        const _TBFontFormatting* formatting, _TBFontCallback callback = nullptr,
                        void* context = nullptr);
int bdFontExtent(_TBFont* font, const char16_t* text, int count, float* width, float* height,
                 _TBFontCallback callback = nullptr, void* context = nullptr);
void bdShowFont(_TBFont* font, float x, float y, float width, float height);
