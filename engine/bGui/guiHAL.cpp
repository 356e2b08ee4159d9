/*
 * Connects the GUI to the pad and the display. Start-up looks for a pad and binds its inputs to
 * the shared channels; the drawing functions turn shapes, text and icons into primitives. Their
 * coordinates all pass through Vertex, which converts GUI pixels to the display's own system.
 * Characters and icons share one bitmap routine, which reads its colours and the transparency
 * setting from the shared state, so these must be set before printing.
 */
#include "bGui/guiHAL.h"

#include <algorithm>
#include <iterator>

#include "bDisplay/debugDraw.h"
#include "bDisplay/display.h"
#include "bGui/guiState.h"
#include "bInput/input.h"
#include "bInput/pad.h"
#include "bKernel/log.h"

constexpr _TBGuiBitmap kIcons[] = {{8,
                                    {"........", "........", "........", "...1....", "...11...", "...111..",
                                     "...1111.", "...111..", "...11...", "...1....", "........", "........"}},
                                   {8,
                                    {"........", "........", "........", "......1.", ".....11.", "1...111.",
                                     "11.111..", "11111...", ".111....", "..1.....", "........", "........"}}};

static bool s_locked;

// ---- Input

static int FindPort() {
    // The devices are read again after each miss, up to ten times. The search after the loop sees
    // the outcome of the last read and may still give a negative port.
    constexpr int kTries = 10;
    for (int attempt = 0; attempt < kTries && biFindPad(0) < 0; ++attempt) {
        bkPrintf("bInitGuiHAL: Test pad %d\n", attempt);
        biReadDevices();
    }
    return biFindPad(0);
}

void bInitGuiHAL() {
    // Rows follow the order of EBGuiChannel, because the row number picks the channel. A row with
    // one input has zero as its second, which is skipped when binding. The assertion below catches
    // a missing row but not two that are swapped.
    constexpr uint32_t kInputs[][2] = {{BPAD_LEFT, BPAD_STICK_X | BINPUT_NEGATE},
                                       {BPAD_RIGHT, BPAD_STICK_X},
                                       {BPAD_UP, BPAD_STICK_Y | BINPUT_NEGATE},
                                       {BPAD_DOWN, BPAD_STICK_Y},
                                       {BPAD_A_PRESSURE},
                                       {BPAD_B_PRESSURE},
                                       {BPAD_RIGHT_TRIGGER},
                                       {BPAD_LEFT_TRIGGER},
                                       {BPAD_START}};
    static_assert(std::size(kInputs) == BGUI_CHANNEL_COUNT);
    s_locked = false;
    bkPrintf("bInitGuiHAL\n");
    const int port = FindPort();
    if (port < 0) return;
    bkPrintf("bInitGuiHAL ..... \n");
    for (int i = 0; i < BGUI_CHANNEL_COUNT; ++i) {
        for (const uint32_t input : kInputs[i])
            if (input) biBindInput(bGuiState.channel[i], input | BINPUT_PORT(uint32_t(port)), 0);
    }
}

void bShutdownGuiHAL() {}

// ---- Shapes

void bGuiLockScreen() {
    if (s_locked) return;
    s_locked = true;
    bBeginDebugPicture();
}

void bGuiUnlockScreen() {
    if (!s_locked) return;
    s_locked = false;
    bEndDebugPicture();
}

// Moves the origin to the centre and turns y upwards. With half sizes of 320 and 240, pixel (0, 0)
// becomes (-320, 240).
static _TBPrimVertex Vertex(int x, int y, GXColor colour) {
    return bPlainVertex(float(x - bDisplayInfo.halfWidth), float(bDisplayInfo.halfHeight - y), colour);
}

GXColor bGuiDeltaRGB(GXColor colour, int delta) {
    // The sum is an int and is clamped before it is narrowed, so 230 + 64 gives 255 instead of
    // wrapping to 38.
    const auto add = [delta](int part) { return uint8_t(std::clamp(part + delta, 0, 255)); };
    return {add(colour.r), add(colour.g), add(colour.b), colour.a};
}

void bGuiFillRect(int x, int y, int width, int height, GXColor colour) {
    const _TBPrimVertex corners[] = {Vertex(x, y, colour), Vertex(x, y + height, colour),
                                     Vertex(x + width, y, colour), Vertex(x + width, y + height, colour)};
    bdDrawPrimitive(BPRIMKIND_QUADS, corners, 4);
}

static void DrawOutline(int x, int y, int width, int height, GXColor topLeft, GXColor bottomRight) {
    // The size counts pixels, so the last one lies at start + size - 1: x 10 with width 5 ends at
    // 14.
    const int right = x + width - 1, bottom = y + height - 1;
    const _TBPrimVertex upper[] = {Vertex(x, bottom, topLeft), Vertex(x, y, topLeft), Vertex(right, y, topLeft)};
    const _TBPrimVertex lower[] = {Vertex(right, y, bottomRight), Vertex(right, bottom, bottomRight),
                                   Vertex(x, bottom, bottomRight)};
    bdDrawPrimitive(BPRIMKIND_LINESTRIP, upper, 3);
    bdDrawPrimitive(BPRIMKIND_LINESTRIP, lower, 3);
}

void bGuiDrawFrame(int x, int y, int width, int height, int style, GXColor colour) {
    constexpr int kContrast = 64;
    const GXColor light = bGuiDeltaRGB(colour, kContrast), dark = bGuiDeltaRGB(colour, -kContrast);
    switch (style) {
        case BGUI_FRAME_RAISED: DrawOutline(x, y, width, height, light, dark); break;
        case BGUI_FRAME_SUNKEN: DrawOutline(x, y, width, height, dark, light); break;
        case BGUI_FRAME_PLAIN: DrawOutline(x, y, width, height, colour, colour); break;
        case BGUI_FRAME_DOUBLERAISED:
        case BGUI_FRAME_DOUBLESUNKEN: {
            // Depends on the order of EBGuiFrameStyle: the double styles 3 and 4 become 0 and 1,
            // raised and sunken.
            const int single = style - BGUI_FRAME_DOUBLERAISED;
            bGuiDrawFrame(x, y, width, height, single, colour);
            // The inner frame is 2 pixels smaller each way, so below 3 nothing would be left of
            // it.
            if (width >= 3 && height >= 3) bGuiDrawFrame(x + 1, y + 1, width - 2, height - 2, single, colour);
        }
    }
}

void bGuiDrawVBar(int x, int y, int height, GXColor colour) {
    const GXColor dark = bGuiDeltaRGB(colour, -32), light = bGuiDeltaRGB(colour, 48);
    bDrawPlainLine(Vertex(x, y, dark), Vertex(x, y + height - 1, dark));
    bDrawPlainLine(Vertex(x + 1, y, light), Vertex(x + 1, y + height - 1, light));
}

// ---- Text

static void DrawBitmap(const _TBGuiBitmap& bitmap, int x, int y) {
    constexpr int kMaxWidth = 12;
    // Room for 12 by 12 points. The column loop stops at kMaxWidth for the same reason, so a wider
    // bitmap is cut off on the right instead of overrunning the array.
    _TBPrimVertex points[kMaxWidth * kGuiTextHeight];
    int count = 0;
    for (int row = 0; row < kGuiTextHeight; ++row) {
        for (int column = 0; column < std::min(bitmap.width, kMaxWidth); ++column) {
            const bool ink = bitmap.rows[row][column] == '1';
            if (!ink && bGuiState.transparentText) continue;
            const GXColor colour = bGuiState.colour[ink ? BGUI_COLOUR_TEXT : BGUI_COLOUR_TEXTBACKGROUND];
            points[count++] = Vertex(x + column, y + row, colour);
        }
    }
    bdDrawPrimitive(BPRIMKIND_POINTS, points, count);
}

const _TBGuiBitmap& bGuiCharacter(const _TBGuiFont* font, char character) {
    const _TBGuiFont& f = font ? *font : bDefGuiFont;
    // 'A' is 65 - 32 = 33. A code below the space wraps to a huge unsigned number, so the single
    // comparison below catches both ends, and such characters take the first slot.
    const unsigned index = unsigned(character) - ' ';
    return f.characters[index < std::size(f.characters) ? index : 0];
}

void bGuiPrintText(const _TBGuiFont* font, int x, int y, const char* text) {
    for (; *text; ++text) {
        const _TBGuiBitmap& character = bGuiCharacter(font, *text);
        DrawBitmap(character, x, y);
        x += character.width;
    }
}

void bGuiPrintIcon(EBGuiIcons icon, int x, int y) { DrawBitmap(kIcons[icon], x, y); }

int bGuiTextExtent(const _TBGuiFont* font, const char* text) {
    int width = 0;
    for (; *text; ++text) width += bGuiCharacter(font, *text).width;
    return width;
}

void bGuiCentreText(const _TBGuiFont* font, int x0, int x1, int y, const char* text) {
    // An odd remainder is rounded up: text 6 wide between 0 and 11 leaves 5 and starts at 3. Text
    // wider than the range starts to the left of x0 and sticks out on both sides.
    bGuiPrintText(font, x0 + ((x1 - x0 - bGuiTextExtent(font, text) + 1) >> 1), y, text);
}

void bGuiRightText(const _TBGuiFont* font, int x, int y, const char* text) {
    bGuiPrintText(font, x - bGuiTextExtent(font, text), y, text);
}
