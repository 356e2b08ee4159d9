/*
 * Prints text with the console's built-in font, one textured quad for each character.
 * bdPrintROMFont loads the font on first use, lets SetUpDrawing take over stage 0 and the vertex
 * format, walks through the text with a Pen, and has FinishDrawing hand the stage back to the
 * texture code. Between those two calls GX is driven directly, so nothing else may draw there. The
 * glyph sheets are used in place inside the loaded font.
 */
#include "bDisplay/romFont.h"

#include <utility>

#include "bActor/light.h"
#include "bActor/stages.h"
#include "bDisplay/renderState.h"
#include "bDisplay/texture.h"
#include "bDisplay/view.h"
#include "bKernel/heap.h"
#include "bKernel/log.h"
#include "bMaths/matrix.h"
#include "console/font.h"
#include "console/os.h"

constexpr uint32_t kJapaneseFontBytes = 1183488;

static OSFontHeader* bROMFont;
static const void* bROMLastTexture;  // the sheet in texture map 0

// ---- Loading

static uint32_t FontBytes() {
    switch (OSGetFontEncode()) {
        case OS_FONT_ENCODE_ANSI: return OS_FONT_SIZE_ANSI;
        case OS_FONT_ENCODE_SJIS: return kJapaneseFontBytes;
        // A size of 0 makes bdLoadROMFont fail without asking for memory.
        default: return 0;
    }
}

int bdLoadROMFont() {
    if (bROMFont) return 1;
    const uint32_t size = FontBytes();
    void* memory = size ? bkHeapAlloc(size, BHEAP_DISPLAY) : nullptr;
    if (!memory) {
        bkPrintf("bLoadROMFont: Unable to allocate memory to load ROM font data\n");
        return 0;
    }
    auto* font = static_cast<OSFontHeader*>(memory);
    if (!OSInitFont(font)) {
        bkPrintf("bLoadROMFont: ROM font is only available in boot ROM ver 0.8 or later.");
        bkHeapFree(font, "bROMFont");
        return 0;
    }
    // The processor wrote the font through its cache, but the graphics processor reads main
    // memory, so the data must be written back before a sheet is drawn.
    DCFlushRange(font, size);
    // Set only after success, so a failed load is tried again at the next call.
    bROMFont = font;
    return 1;
}

void bdFreeROMFont() {
    if (!bROMFont) return;
    bBlockUntilIdle();  // the sheets lie in the font
    bkHeapFree(std::exchange(bROMFont, nullptr), "bROMFont");
}

// ---- Printing. Lengths are in sixteenths of a pixel.

namespace {

struct Pen {
    int x, y;
    int size;  // of a cell's width
    GXColor colour;

    // Multiplies before dividing to keep the sixteenths. With cells 24 texels wide and a size of
    // 24 pixels (384), 12 texels give 12 * 384 / 24 = 192, which is 12 pixels.
    int Scaled(int texels) const { return texels * size / bROMFont->cellWidth; }
};

}  // namespace

// What the scene left would darken or hide the text.
constexpr _TBRenderStateSetting kStates[] = {
    {BRENDERSTATE_LIGHTING, 0}, {BRENDERSTATE_FOG, 0}, {BRENDERSTATE_CULL, BCULL_NONE}};

static void SetUpDrawing() {
    for (const auto& [state, value] : kStates) bdPushRenderState(state, value);
    bCalcTotalMatrix();
    // LoadSheet loads texture map 0 behind the back of the stage record, so the stage's own
    // texture is taken off first. Forgetting the last sheet makes the first character load its
    // own.
    bdSetTexture(0, nullptr);
    bROMLastTexture = nullptr;

    bdEnableTextureMatrix(0, BTEXMATRIX_TEXCOORD);
    float texelsToSheet[4][4];
    // The vertices carry whole texels, which this matrix turns into fractions of the sheet: column
    // 128 of a sheet 512 wide becomes 0.25.
    bmMatScale(texelsToSheet, 1.0f / bROMFont->sheetWidth, 1.0f / bROMFont->sheetHeight, 1);
    bdSetTextureMatrix(0, texelsToSheet, nullptr);

    GXSetNumChans(1);
    GXSetNumTevStages(1);
    GXSetTevOrder(0, GX_TEXCOORD0, GX_TEXMAP0, GX_COLOR0A0);
    // GXSetTevOrder was called directly, so the stage's record has to be told of the channel.
    bRenderState.stage[0].channel = GX_COLOR0A0;
    // With zero for the first and last input the combiner yields texture times vertex colour;
    // alpha below works the same way.
    GXSetTevColorIn(0, GX_CC_ZERO, GX_CC_TEXC, GX_CC_RASC, GX_CC_ZERO);
    GXSetTevColorOp(0, GX_TEV_ADD, GX_TB_ZERO, GX_CS_SCALE_1, GX_TEVPREV);
    GXSetTevAlphaIn(0, GX_CA_ZERO, GX_CA_TEXA, GX_CA_RASA, GX_CA_ZERO);
    GXSetTevAlphaOp(0, GX_TEV_ADD, GX_TB_ZERO, GX_CS_SCALE_1, GX_TEVPREV);

    // Four fraction bits make the unit a sixteenth of a pixel, matching Pen. In 16 signed bits
    // that reaches from -2048 to just under 2048 pixels.
    GXSetVtxAttrFmt(GX_VTXFMT2, GX_VA_POS, GX_POS_XYZ, GX_S16, 4);
    GXSetVtxAttrFmt(GX_VTXFMT2, GX_VA_CLR0, GX_CLR_RGBA, GX_RGBA8, 0);
    GXSetVtxAttrFmt(GX_VTXFMT2, GX_VA_TEX0, GX_TEX_ST, GX_S16, 0);
    GXClearVtxDesc();
    for (GXAttr attribute : {GX_VA_POS, GX_VA_CLR0, GX_VA_TEX0}) GXSetVtxDesc(attribute, GX_DIRECT);
}

static void FinishDrawing() {
    bdDisableTextureMatrix(0);
    // Each state has its own stack, so popping in the order of pushing is fine.
    for (const auto& [state, value] : kStates) bdPopRenderState(state);
    bUpdateColourChannelStatus();
    bSetTexture(0, nullptr, bMainColourChannel, 1);  // the combiner was ours
    bRenderState.textureStagesLaidOut = 0;           // so that the stages are laid out again
    bSetNumberOfActiveStages(bRenderState.textureStages, 0);
}

static void LoadSheet(const void* image) {
    // Neighbouring characters often share a sheet, which then needs no new load.
    if (image == bROMLastTexture) return;
    // May be local, because GXLoadTexObj sends its contents to the hardware and keeps no pointer
    // to it.
    GXTexObj sheet;
    GXInitTexObj(&sheet, image, bROMFont->sheetWidth, bROMFont->sheetHeight, GXTexFmt(bROMFont->sheetFormat),
                 GX_CLAMP, GX_CLAMP, false);
    GXInitTexObjLOD(&sheet, GX_LINEAR, GX_LINEAR, 0, 0, 0, false, false, GX_ANISO_1);
    GXLoadTexObj(&sheet, GX_TEXMAP0);
    bROMLastTexture = image;
}

static void bDrawROMFontChar(const Pen& pen, int column, int row) {
    const int left = pen.x, right = pen.x + pen.size;
    const int bottom = pen.y - pen.Scaled(bROMFont->ascent), top = pen.y + pen.Scaled(bROMFont->descent);
    const int lastColumn = column + bROMFont->cellWidth, lastRow = row + bROMFont->cellHeight;
    const struct {
        int x, y, s, t;
    } corners[] = {{left, bottom, column, lastRow},
                   {right, bottom, lastColumn, lastRow},
                   {right, top, lastColumn, row},
                   {left, top, column, row}};
    GXBegin(GX_QUADS, GX_VTXFMT2, 4);
    // Position, colour and texture coordinate must be sent in this order, as the vertex descriptor
    // lists them.
    for (const auto& corner : corners) {
        GXPosition3s16(int16_t(corner.x), int16_t(corner.y), 0);
        GXColor4u8(pen.colour.r, pen.colour.g, pen.colour.b, pen.colour.a);
        GXTexCoord2s16(int16_t(corner.s), int16_t(corner.t));
    }
    GXEnd();
}

int bdPrintROMFont(const char16_t* text, int count, int x, int y, int red, int green, int blue, int alpha, int size,
                   int* lineHeight) {
    if (!bdLoadROMFont()) return 0;
    SetUpDrawing();
    const int start = x * 16;
    Pen pen = {.x = start,
               .y = y * 16,
               .size = 16 * (size ? size : bROMFont->cellWidth),
               .colour = {uint8_t(red), uint8_t(green), uint8_t(blue), uint8_t(alpha)}};
    const int line = pen.Scaled(bROMFont->leading);
    for (; count > 0 && *text; --count, ++text) {
        // OSGetFontTexture reads a string, hence the closing zero.
        const char character[] = {char(*text), 0};
        if (*character == '\n') {
            pen.x = start;
            pen.y -= line;
            continue;
        }
        void* image;
        int32_t column, row, width;
        OSGetFontTexture(character, &image, &column, &row, &width);
        LoadSheet(image);
        bDrawROMFontChar(pen, column, row);
        pen.x += pen.Scaled(width) - 16;  // characters overlap by a pixel
    }
    FinishDrawing();
    // Rounded up to whole pixels: 385 sixteenths are a little over 24 pixels and count as 25. The
    // same goes for the width returned.
    if (lineHeight) *lineHeight = (line + 15) / 16;
    return (pen.x - start + 15) / 16;
}
