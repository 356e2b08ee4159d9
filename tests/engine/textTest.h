// A display with a font that is easy to reckon with: all characters are solid blocks, 10 pixels high.
// Letters are 10 wide, W 12, the space 4 and characters that the font lacks 6. The x has stripes of a pixel.
#pragma once

#include "bDisplay/font.h"
#include "displayTest.h"
#include "packing/bytes.h"
#include "pictures/textures.h"

inline std::vector<uint8_t> StoredFont(int lastCode = 160) {
    Picture page(32, 16);
    std::fill(page.pixels.begin(), page.pixels.end(), Colour{1, 1, 1, 1});
    for (int i = 0; i < 16 * 5; ++i) page.At(17 + i % 5 * 2, i / 5).a = 0;
    Bytes out;
    out.Zeros(36);
    out.U32(uint32_t(48 + 8 * (lastCode - 31)));
    out.F32(10);
    out.Zeros(4);
    for (int code = 32; code <= lastCode; ++code) {
        const int width = code == ' ' ? 4 : code == 'W' ? 12 : code == 160 ? 6 : code == 'z' || code > 126 ? 0 : 10;
        for (const int field : {code == 'x' ? 16 : 2, 2, width, 10}) out.U16(uint32_t(field));
    }
    out.Data(StoreTexture({page}, {.format = BTEXFORMAT_RGBA8}));
    return out.Take();
}

class TextTest : public DisplayTest {
  protected:
    TextTest() {
        const auto picture = MakeTexture({{}, {"rgba8", "16x20", "fill:ff0000"}}).bytes;
        Put("fonts.gcp", WritePackage(2, {{"font", "FONT", StoredFont()}, {"picture", "TEXR", picture}}));
        StartDisplay();
        LogOf([this] {
            m_package = bkLoadPackage(nullptr, "fonts", nullptr);
            EXPECT_EQ(bLoadPackageResources(m_package, kAllResourceTypes, kDefaultResourceGroup, 0), 2);
        });
        m_font = static_cast<_TBFont*>(bLoadResource(nullptr, "font", BRES_FONT, kDefaultResourceGroup));
        bdPushProjectionMode(BPROJECTION_SCREEN);
        bdSetRenderState(BRENDERSTATE_BLENDING, 1);
    }
    ~TextTest() override { bkClosePackage(m_package); }

    // Lit pixels in a row of the picture shown last.
    int InkInRow(int y) const {
        int ink = 0;
        for (int x = 0; x < kWidth; ++x) ink += Pixel(x, y).r > 128;
        return ink;
    }

    _TBPackageIndex* m_package = nullptr;
    _TBFont* m_font = nullptr;
};
