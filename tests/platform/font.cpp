/*
 * Asks the built-in font for the picture, place and width of each printable ASCII character,
 * decodes the sheet and counts the texels that are set inside and beyond that width.
 */
#include "console/font.h"

#include <string>
#include <vector>

#include "gx/texture.h"

namespace {

// A glyph that reaches beyond its width runs into the next; one that touches its cell's edge shows in its
// neighbour.
TEST(Font, EveryPrintableCharacterIsDrawnWithinItsWidth) {
    ASSERT_EQ(OSGetFontEncode(), OS_FONT_ENCODE_ANSI);
    std::vector<uint8_t> memory(OS_FONT_SIZE_ANSI);
    auto header = reinterpret_cast<OSFontHeader*>(memory.data());
    ASSERT_TRUE(OSInitFont(header));
    EXPECT_EQ(header->ascent + header->descent, header->cellHeight);

    std::string text;
    for (char c = ' '; c <= '~'; c++) text += c;
    int total = 0;
    // OSGetFontTexture returns the place of the next character, so the loop ends at the
    // terminating zero.
    for (const char* at = text.c_str(); *at;) {
        SCOPED_TRACE(*at);
        const bool blank = *at == ' ';
        void* image;
        int32_t left, top, width;
        at = OSGetFontTexture(at, &image, &left, &top, &width);
        total += width;

        GXTexObj texture;
        GXInitTexObj(&texture, image, header->sheetWidth, header->sheetHeight, GXTexFmt(header->sheetFormat),
                     GX_CLAMP, GX_CLAMP, false);
        const auto sheet = gx::FetchTexture(texture);
        ASSERT_TRUE(sheet);
        // The cell must lie on the sheet, else the index below would leave the level's texels.
        ASSERT_LE(left + header->cellWidth, header->sheetWidth);
        ASSERT_LE(top + header->cellHeight, header->sheetHeight);
        int inside = 0, outside = 0;
        for (int y = 0; y < header->cellHeight; y++)
            for (int x = 0; x < header->cellWidth; x++)
                if (sheet->levels[0].texels[(top + y) * sheet->levels[0].stride + left + x])
                    (x < width ? inside : outside)++;
        EXPECT_EQ(inside == 0, blank);
        EXPECT_EQ(outside, 0);
    }
    // A font whose letters all took the whole cell would reach 1.0 here instead of 0.6.
    EXPECT_LT(total, 0.6 * header->cellWidth * double(text.size()));
}

}  // namespace
