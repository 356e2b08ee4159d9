// The heap as a picture.

#include <algorithm>
#include <cmath>

#include "bDisplay/debugDraw.h"
#include "bDisplay/display.h"
#include "bDisplay/font.h"
#include "bDisplay/texture.h"
#include "bKernel/heap.h"
#include "bKernel/heapBlock.h"
#include "bKernel/text.h"

// Pixels between the screen's edge and the outer side of a bar.
constexpr int kBarMargin = 52;
// The right bar shows 1 MB of the heap.
constexpr uint32_t kZoomBytes = 0x100000;
constexpr GXColor kBlack = {0, 0, 0, 255}, kGrey = {127, 127, 127, 255}, kJoin = {255, 255, 255, 255};

namespace {

struct Figures {
    int blocks = 0, wasted = 0, used = 0;
};

// A part of the heap, its first byte at the bottom.
struct Bar {
    float left, bottom, right, top;
    // Offsets in bytes from the heap's root; end is the first byte no longer shown.
    uint32_t first, end;

    // Pixels per byte. The lower limit of 1 avoids a division by zero for an empty range.
    float Scale() const { return (top - bottom) / float(std::max(end - first, 1u)); }
    // The offset comes as a double because a float can't hold every byte offset above 16 MB. The
    // result isn't limited to the bar, so callers clamp it.
    float Row(double offset) const { return bottom + float(offset - first) * Scale(); }
    // The origin is the middle of the screen, so the left half has negative x.
    bool OnTheLeft() const { return left < 0; }
};

// Neighbouring blocks thinner than a pixel that share a row.
struct Crowd {
    int row = 0, blocks = 0;
};

}  // namespace

static GXColor ColourOf(const _THeapBlock* block, bool dark) {
    const _THeapModule& module = bHeapModule(block->flags);
    // The dark shade halves each component, 200 to 100.
    const int shift = dark;
    return {uint8_t(module.red >> shift), uint8_t(module.green >> shift), uint8_t(module.blue >> shift), 255};
}

// Draws a line beside the bar, one pixel long for each block of the crowd and pointing away from
// the middle of the screen. It stops at the bar's own width and turns black there: with a bar 40
// pixels wide, 40 blocks are still grey and 41 are black.
static void DrawCrowd(const Bar& bar, const Crowd& crowd) {
    const float most = bar.right - bar.left, length = std::min(float(crowd.blocks), most);
    const GXColor colour = float(crowd.blocks) > most ? kBlack : kGrey;
    const float from = bar.OnTheLeft() ? bar.left - length : bar.right;
    bDrawPlainRectangle(from, float(crowd.row), from + length, float(crowd.row + 1), colour);
}

static Figures DrawBlocks(const Bar& bar, uint32_t group) {
    Figures figures;
    Crowd crowd;
    bool dark = false;
    ForEachBlock([&](const _THeapBlock* block) {
        if (!block->inUse || !IsInGroup(block, group)) return;
        const double offset = double(Payload(block) - reinterpret_cast<const uint8_t*>(bHeap.root));
        // A block that only partly lies in the range is kept. It counts with its full size in the
        // figures, and only its drawing is cut.
        if (offset >= bar.end || offset + Capacity(block) <= bar.first) return;
        figures.blocks++;
        // Header, trailer and rounding all count as waste: 100 bytes requested in a block of 256
        // waste 156.
        figures.wasted += int(block->size - block->requested);
        figures.used += int(block->size);

        const float bottom = bar.Row(offset);
        float top = bar.Row(offset + Capacity(block));
        if (top - bottom < 1) {
            const int row = int(std::floor(bottom));
            // A thin block in the same row adds to the crowd, one in another row starts again at
            // 1. The line is drawn anew for each block and so grows with the crowd.
            crowd = {row, row == crowd.row ? crowd.blocks + 1 : 1};
            DrawCrowd(bar, crowd);
            // Makes the block one pixel high, or it might not be seen at all.
            top = bottom + 1;
        } else {
            crowd = {};
            // Alternating shades keep large neighbours of one module apart.
            dark = !dark;
        }
        bDrawPlainRectangle(bar.left, std::max(bottom, bar.bottom), bar.right, std::min(top, bar.top),
                            ColourOf(block, dark));
    });
    return figures;
}

template <class... T>
static void Print(_TBFont* font, float x, float y, bool rightAligned, const char* format, const T&... arguments) {
    char16_t text[64];
    bkStringSprintf16(text, std::size(text), format, arguments...);
    const int length = bkStringLength16(text);
    float width = 0;
    // Only right-aligned text needs its width, since x is then its right end.
    if (rightAligned) bdFontExtent(font, text, length, &width, nullptr);
    bdPrintFontLite(font, text, length, x - width, y, 128, 128, 128, 128);
}

void bHeapShowGraphical(uint32_t group, float left, float bottom, float right, float top, uint32_t firstByte,
                        uint32_t endByte, _TBFont* font) {
    constexpr float kGap = 4;
    const Bar bar = {left, bottom, right, top, firstByte, endByte};
    bdSetTexture(0, nullptr);
    // Free memory isn't drawn later and stays black.
    bDrawPlainRectangle(left, bottom, right, top, kBlack);
    const Figures figures = DrawBlocks(bar, group);
    if (!font) return;
    // The figures stand on the inner side of each bar, towards the middle of the screen.
    const bool rightAligned = !bar.OnTheLeft();
    const float x = rightAligned ? left - kGap : right + kGap;
    const float y = rightAligned ? bottom + 4 * font->height : top;  // long figures of two bars don't meet
    Print(font, x, y, rightAligned, "Blocks %d", figures.blocks);
    Print(font, x, y - font->height, rightAligned, "Bytes Wasted %d", figures.wasted);
    Print(font, x, y - 2 * font->height, rightAligned, "Used %d", figures.used);
}

void bkHeapShowGraphical(uint32_t group, float startPercent, _TBFont* font) {
    bBeginDebugPicture();
    int width, height;
    bdGetDisplayInfo(&width, &height, nullptr, nullptr);
    const float margin = font ? 2 * font->height : 24;
    const float top = float(height / 2) - margin, bottom = -top;
    const float outer = float(width / 2 - kBarMargin), inner = outer - float(width / 16);
    // For a heap of 24 MB, 25 percent starts the right bar at 6 MB. Near 100 percent its range
    // runs past the heap's end, and the part beyond stays black.
    const auto start = uint32_t(bHeap.size * std::clamp(startPercent, 0.0f, 100.0f) / 100);
    bHeapShowGraphical(group, -outer, bottom, -inner, top, 0, bHeap.size, font);
    bHeapShowGraphical(group, inner, bottom, outer, top, start, start + kZoomBytes, font);

    // The left bar once more, only to find the rows where the range of the right bar begins and
    // ends. Two lines join them to that bar's corners.
    const Bar whole = {-outer, bottom, -inner, top, 0, bHeap.size};
    bdSetTexture(0, nullptr);
    bDrawPlainLine(bPlainVertex(-inner, whole.Row(start), kJoin), bPlainVertex(inner, bottom, kJoin));
    // The range may end beyond the heap, so the line is held at the top of the bar.
    bDrawPlainLine(bPlainVertex(-inner, std::min(whole.Row(double(start) + kZoomBytes), top), kJoin),
                   bPlainVertex(inner, top, kJoin));
    if (font) Print(font, -outer, top + font->height, false, "Max %d", bHeap.peak);
    bEndDebugPicture();
}
