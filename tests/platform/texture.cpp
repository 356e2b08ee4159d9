/*
 * Checks how texture memory becomes RGBA texels, and how pixels become texture memory. The tests
 * lay out bytes by hand or have gx::StoreTexture write them, describe them with a GXTexObj, and
 * compare the image from gx::FetchTexture with values worked out separately. Images may be kept
 * between fetches, so a test that changes or reuses memory has to announce it through
 * GXInvalidateTexAll, DCStoreRange or a copy before it fetches again. Palettes are loaded into a
 * numbered slot that the texture object names.
 */
#include "gx/texture.h"

#include <array>
#include <cstdlib>
#include <string>
#include <vector>

#include "console/host.h"
#include "console/os.h"

namespace {

using Bytes = std::vector<uint8_t>;

// The object refers to the texels by address, so the vector must outlive every fetch made with it.
// The last argument leaves out smaller levels.
GXTexObj Texture(const Bytes& texels, int width, int height, GXTexFmt format) {
    GXTexObj texture;
    GXInitTexObj(&texture, texels.data(), uint16_t(width), uint16_t(height), format, GX_CLAMP, GX_CLAMP, false);
    return texture;
}

// Rows are a stride apart, not a width, and x or y may equal the size of the picture: the copy
// test reads one column and one row beyond it.
uint32_t TexelAt(const gx::TextureImage& image, int x, int y, int level = 0) {
    return image.levels[level].texels[y * image.levels[level].stride + x];
}

// Red is in the lowest byte and alpha in the highest, the order in which fetched texels are
// compared throughout.
uint32_t Rgba(uint32_t red, uint32_t green, uint32_t blue, uint32_t alpha) {
    return red | green << 8 | blue << 16 | alpha << 24;
}

// Each row stores one texel of a picture of 11 x 10 texels, which fills none of its last tiles.
TEST(Texture, TexelsAreFoundInTheirTiles) {
    // A palette of 256 two-byte entries, high byte first. Only entries 9 and 200 hold 0x5A3C, so a
    // wrong index gives a different colour.
    const Bytes colors = [] {
        Bytes bytes(512);
        bytes[2 * 9] = bytes[2 * 200] = 0x5A;
        bytes[2 * 9 + 1] = bytes[2 * 200 + 1] = 0x3C;
        return bytes;
    }();
    // Both come from 0x5A3C. As RGB565 its fields are 11, 17 and 28, widened by repeating their
    // top bits: 11 gives 88 + 2 = 90. As RGB5A3 the clear top bit means alpha 5 of 7, which is
    // 182, and colours 10, 3 and 12 of 15, each times 17.
    const uint32_t solid = Rgba(90, 69, 231, 255), clear = Rgba(170, 51, 204, 182);
    struct Part {
        // Tile number times tile size, plus the place within the tile. An I4 tile has 8 x 8 texels
        // in 32 bytes and the picture is two tiles wide, so texel (9, 9) is in tile 3, second row,
        // second texel: byte 4, low half. RGBA8 tiles take 64 bytes, with alpha and red in the
        // first 32 and green and blue in the rest.
        int offset;
        Bytes bytes;
    };
    const struct {
        const char* name;
        GXTexFmt format;
        GXTlutFmt colorFormat;
        std::vector<Part> stored;
        int x, y;
        uint32_t texel;
    } cases[] = {
        {"I4", GX_TF_I4, {}, {{3 * 32 + 4, {0x0B}}}, 9, 9, 0xBBBBBBBB},
        {"RGB565", GX_TF_RGB565, {}, {{4 * 32 + 10, {0x5A, 0x3C}}}, 5, 5, solid},
        {"RGB5A3 solid", GX_TF_RGB5A3, {}, {{4 * 32 + 10, {0xDA, 0x3C}}}, 5, 5, Rgba(181, 140, 231, 255)},
        {"RGB5A3 clear", GX_TF_RGB5A3, {}, {{4 * 32 + 10, {0x5A, 0x3C}}}, 5, 5, clear},
        {"RGBA8", GX_TF_RGBA8, {}, {{4 * 64 + 10, {4, 1}}, {4 * 64 + 42, {2, 3}}}, 5, 5, Rgba(1, 2, 3, 4)},
        {"C4", GX_TF_C4, GX_TL_RGB565, {{3 * 32 + 4, {0x09}}}, 9, 9, solid},
        {"C8", GX_TF_C8, GX_TL_RGB5A3, {{5 * 32 + 9, {200}}}, 9, 9, clear},
        {"Z8", GX_TF_Z8, {}, {{5 * 32 + 9, {0x12}}}, 9, 9, 0x121212},
        {"Z16", GX_TF_Z16, {}, {{4 * 32 + 10, {0x12, 0x34}}}, 5, 5, 0x123412},
        {"Z24X8", GX_TF_Z24X8, {}, {{4 * 64 + 11, {0x12}}, {4 * 64 + 42, {0x34, 0x56}}}, 5, 5, 0x123456},
    };
    for (const auto& [name, format, colorFormat, stored, x, y, texel] : cases) {
        SCOPED_TRACE(name);
        Bytes texels(GXGetTexBufferSize(11, 10, format, false, 0));
        for (const Part& part : stored) std::copy(part.bytes.begin(), part.bytes.end(), &texels.at(part.offset));
        GXTlutObj palette;
        GXInitTlutObj(&palette, colors.data(), colorFormat, 256);
        // Loaded for all formats alike, into the slot that the texture object below names; only C4
        // and C8 look at it.
        GXLoadTlut(&palette, 3);
        GXTexObj texture;
        GXInitTexObjCI(&texture, texels.data(), 11, 10, format, GX_CLAMP, GX_CLAMP, false, 3);
        GXInvalidateTexAll();  // the texels may lie where the last ones lay
        const auto image = gx::FetchTexture(texture);
        ASSERT_TRUE(image);
        EXPECT_EQ(TexelAt(*image, x, y), texel);
        // The left neighbour is made of zero bytes, so a stored value that spreads or lands one
        // texel off is noticed.
        EXPECT_NE(TexelAt(*image, x - 1, y), texel);
    }
}

TEST(Texture, CompressedBlocksMixTheirColours) {
    // One tile of 8 x 8 texels is four blocks of 8 bytes: top left, top right, bottom left, bottom
    // right. Bytes 8 and 16 thus start the blocks at (4, 0) and (0, 4).
    Bytes texels(32);
    // Two RGB565 colours, then the first row of indexes: 0x1B is 0, 1, 2, 3 in pairs of bits,
    // leftmost texel first.
    const Bytes topRight = {0xF8, 0x00, 0x00, 0x1F, 0x1B}, bottomLeft = {0x00, 0x1F, 0xF8, 0x00, 0x1B};
    std::copy(topRight.begin(), topRight.end(), &texels[8]);
    std::copy(bottomLeft.begin(), bottomLeft.end(), &texels[16]);
    const auto image = gx::FetchTexture(Texture(texels, 8, 8, GX_TF_CMPR));
    const uint32_t red = Rgba(255, 0, 0, 255), blue = Rgba(0, 0, 255, 255);
    // The first colour is the greater number, so indexes 2 and 3 are mixes by thirds: 255 * 2 / 3
    // = 170 and 85.
    const uint32_t solid[] = {red, blue, Rgba(170, 0, 85, 255), Rgba(85, 0, 170, 255)};
    // With the smaller number first, index 2 is the middle, 255 / 2 = 127, and index 3 the same
    // colour with alpha 0.
    const uint32_t clear[] = {blue, red, Rgba(127, 0, 127, 255), Rgba(127, 0, 127, 0)};
    for (int i = 0; i < 4; i++) {
        EXPECT_EQ(TexelAt(*image, 4 + i, 0), solid[i]) << i;
        EXPECT_EQ(TexelAt(*image, i, 4), clear[i]) << i;
    }
}

TEST(Texture, LevelsFollowEachOtherInWholeTiles) {
    const int sizes[][3] = {{16, 4, 4}, {8, 2, 2}, {4, 1, 1}, {2, 1, 1}, {1, 1, 1}};  // width, height, tiles
    Bytes texels;
    // Each level gets a byte value of its own, from 0x20 for the widest to 0x11 for the last, so a
    // level read from a wrong offset shows. A level smaller than a tile still takes 32 bytes; all
    // nine tiles make 288.
    for (const auto& [width, height, tiles] : sizes) texels.insert(texels.end(), tiles * 32, uint8_t(0x10 + width));
    // Ten levels are allowed, but the size ends with the fifth, which is 1 x 1.
    EXPECT_EQ(GXGetTexBufferSize(16, 4, GX_TF_RGB565, true, 10), texels.size());
    GXTexObj texture;
    GXInitTexObj(&texture, texels.data(), 16, 4, GX_TF_RGB565, GX_REPEAT, GX_REPEAT, true);
    const auto image = gx::FetchTexture(texture);
    ASSERT_EQ(image->levelCount, 5);
    for (int i = 0; i < 5; i++) {
        const auto& [width, height, tiles] = sizes[i];
        const Bytes fill(32, uint8_t(0x10 + width));
        GXInvalidateTexAll();  // it may lie where the last one lay
        // A texture of one texel with the same fill tells the expected colour, so that none has to
        // be worked out here.
        const auto alone = gx::FetchTexture(Texture(fill, 1, 1, GX_TF_RGB565));
        EXPECT_EQ(image->levels[i].width, width);
        EXPECT_EQ(image->levels[i].height, height);
        EXPECT_EQ(TexelAt(*image, width - 1, height - 1, i), TexelAt(*alone, 0, 0)) << i;
    }
    // A largest level of 2 leaves levels 0, 1 and 2 in use, though the memory holds five.
    GXInitTexObjLOD(&texture, GX_LIN_MIP_LIN, GX_LINEAR, 0, 2, 0, false, true, GX_ANISO_1);
    EXPECT_EQ(gx::FetchTexture(texture)->levelCount, 3);
}

// A picture whose pixels all differ, copied into a texture and read back from its memory.
TEST(Texture, CopiesReadBackAsTheyWere) {
    // The width and height fill no whole number of tiles, and the stride is wider than the
    // picture, so mixing up the two shows.
    constexpr int kWidth = 333, kHeight = 131, kStride = 336;  // more than one thread writes it
    std::vector<uint32_t> pixels(kStride * kHeight);
    // The factor is odd, so no two pixels get the same product modulo 2^32.
    for (size_t i = 0; i < pixels.size(); i++) pixels[i] = uint32_t(i + 1) * 0x9E3779B1;
    const struct {
        const char* name;
        GXTexFmt copied, read;
        // What is left of a pixel after the format's loss of bits. RGB565 keeps the top bits and
        // repeats them below: a red of 0x5F becomes 0x58 + 2 = 0x5A. Z16 fills its low byte from
        // the top one: 0x123456 becomes 0x123412.
        uint32_t (*expected)(uint32_t pixel);
    } cases[] = {
        {"RGBA8", GX_TF_RGBA8, GX_TF_RGBA8, [](uint32_t c) { return c; }},
        {"RGB565", GX_TF_RGB565, GX_TF_RGB565,
         [](uint32_t c) { return (c & 0xF8FCF8) | (c >> 5 & 0x070007) | (c >> 6 & 0x000300) | 0xFF000000; }},
        {"R4", GX_CTF_R4, GX_TF_I4, [](uint32_t c) { return (c >> 4 & 15) * 0x11111111; }},
        {"Z8", GX_TF_Z8, GX_TF_Z8, [](uint32_t z) { return (z >> 16 & 255) * 0x010101; }},
        {"Z16", GX_TF_Z16, GX_TF_Z16, [](uint32_t z) { return (z & 0xFFFF00) | (z >> 16 & 255); }},
        {"Z24X8", GX_TF_Z24X8, GX_TF_Z24X8, [](uint32_t z) { return z & 0xFFFFFF; }},
    };
    for (const auto& [name, copied, read, expected] : cases) {
        SCOPED_TRACE(name);
        // One byte more than the texture needs, to show that the copy does not write past its end.
        Bytes texels(GXGetTexBufferSize(kWidth, kHeight, read, false, 0) + 1, 0xEE);
        gx::StoreTexture(texels.data(), kWidth, kHeight, copied, {pixels.data(), kWidth, kHeight, kStride});
        EXPECT_EQ(texels.back(), 0xEE);
        for (int pass = 0; pass < 2; pass++) {
            const auto image = gx::FetchTexture(Texture(texels, kWidth, kHeight, read));
            // Goes one row and one column too far on purpose: there the image repeats its first
            // row and column, hence the remainders below.
            for (int y = 0; y <= kHeight; y++)
                for (int x = 0; x <= kWidth; x++)
                    ASSERT_EQ(TexelAt(*image, x, y), expected(pixels[y % kHeight * kStride + x % kWidth]))
                        << x << ' ' << y;
            GXInvalidateTexAll();  // now from the memory, whatever the copy kept
        }
    }
}

TEST(Texture, ACopyFromASmallerRectangleIsClearBeyondIt) {
    const uint32_t pixels[] = {1, 2, 3, 4};
    // Two RGBA8 tiles. The filler is not zero, so the zeros expected beyond the 2 x 2 pixels must
    // have been written by the copy.
    Bytes texels(2 * 64, 0xEE);
    gx::StoreTexture(texels.data(), 5, 3, GX_TF_RGBA8, {pixels, 2, 2, 2});
    const auto image = gx::FetchTexture(Texture(texels, 5, 3, GX_TF_RGBA8));
    EXPECT_EQ(TexelAt(*image, 1, 1), 4u);
    EXPECT_EQ(TexelAt(*image, 2, 1), 0u);
    EXPECT_EQ(TexelAt(*image, 1, 2), 0u);
}

// A texture of 64 x 64 texels in the middle third of its memory.
TEST(Texture, AnImageStaysUntilItsMemoryIsKnownToHaveChanged) {
    HostStart({});
    constexpr int kSize = 64 * 64;
    Bytes memory(3 * kSize, 7), colors(512);
    // Every texel is 7, so the picture shows entry 7, bytes 14 and 15; that is why the palette
    // cases change colors[14].
    for (size_t i = 0; i < colors.size(); i++) colors[i] = uint8_t(i * 37);
    // The last byte of the last tile, which is texel (63, 63).
    uint8_t *texels = &memory[kSize], *lastTexel = texels + kSize - 1;
    GXTlutObj palette;
    GXInitTlutObj(&palette, colors.data(), GX_TL_RGB565, 256);
    GXLoadTlut(&palette, 0);
    GXTexObj texture;
    GXInitTexObjCI(&texture, texels, 64, 64, GX_TF_C8, GX_CLAMP, GX_CLAMP, false, 0);

    const auto first = gx::FetchTexture(texture);
    GXInvalidateTexAll();
    // Stores right before and right after the texels must not count as changes to them, and
    // invalidating with equal bytes must give the same image object again.
    DCStoreRange(texels - 64, 64);
    DCStoreRange(texels + kSize, 64);
    EXPECT_EQ(gx::FetchTexture(texture), first);

    const struct {
        const char* name;
        uint8_t* changed;
        void (*tell)(uint8_t* changed);
    } cases[] = {
        {"palette stored", &colors[14], [](uint8_t* changed) { DCStoreRange(changed, 1); }},
        {"palette invalidated", &colors[14], [](uint8_t*) { GXInvalidateTexAll(); }},
        {"texels stored", lastTexel, [](uint8_t* changed) { DCStoreRange(changed, 1); }},
        {"texels invalidated", lastTexel, [](uint8_t*) { GXInvalidateTexAll(); }},
        {"copied into", lastTexel,
         [](uint8_t* changed) {
             const std::vector<uint32_t> depths(32, 0x630000);
             // A Z8 tile has 8 x 4 texels in 32 bytes, so the last one starts 31 bytes before the
             // last texel. The copy puts 0x63 into all of it, the top byte of the depth.
             gx::StoreTexture(changed - 31, 8, 4, GX_TF_Z8, {depths.data(), 8, 4, 8});
         }},
    };
    for (const auto& [name, changed, tell] : cases) {
        SCOPED_TRACE(name);
        // Fetched anew for each case, since the changes of earlier cases remain in the memory.
        const auto before = gx::FetchTexture(texture);
        const uint32_t texel = TexelAt(*before, 63, 63), version = gx::TextureVersion();
        ++*changed;
        tell(changed);
        EXPECT_NE(gx::TextureVersion(), version);
        EXPECT_NE(TexelAt(*gx::FetchTexture(texture), 63, 63), texel);
        EXPECT_EQ(TexelAt(*before, 63, 63), texel) << "a draw may still use it";
    }
}

// Zero width, an excessive size, a format number of 15 and an empty object each give a null image,
// so callers have to test the result before they use it.
TEST(Texture, NothingToSampleGivesNoImage) {
    const Bytes texels(64);
    EXPECT_FALSE(gx::FetchTexture(Texture(texels, 0, 8, GX_TF_I4)));
    EXPECT_FALSE(gx::FetchTexture(Texture(texels, 4000, 4000, GX_TF_I4)));
    EXPECT_FALSE(gx::FetchTexture(Texture(texels, 8, 8, GXTexFmt(15))));
    EXPECT_FALSE(gx::FetchTexture({}));
}

}  // namespace
