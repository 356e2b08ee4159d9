/*
 * Converts between tiled texture formats and rows of 32-bit texels with red in the lowest byte.
 * DecodeTexels and EncodeTexels look up the format in kFormats and walk over the image tile by
 * tile, left to right and top to bottom, calling that format's function for each. The tile
 * functions handle whole tiles only, and their stride counts texels, not bytes. Stored 16-bit
 * numbers have their high byte first, and the conversions that load or store them through memcpy
 * rely on a little-endian processor.
 */
#include "gx/texels.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <iterator>

namespace gx {
namespace {

// ---- colours ----

constexpr uint32_t Pack(uint32_t red, uint32_t green, uint32_t blue, uint32_t alpha) {
    return red | green << 8 | blue << 16 | alpha << 24;
}

// A shorter number stretched to 8 bits so that its largest value is 255.
constexpr uint32_t From3(uint32_t v) { return v << 5 | v << 2 | v >> 1; }
constexpr uint32_t From4(uint32_t v) { return v << 4 | v; }
// The highest bits are repeated at the bottom: 31 gives 248 + 7 = 255, and 16 gives 128 + 4 = 132.
constexpr uint32_t From5(uint32_t v) { return v << 3 | v >> 2; }
constexpr uint32_t From6(uint32_t v) { return v << 2 | v >> 4; }

constexpr uint32_t FromRgb565(uint32_t v) { return Pack(From5(v >> 11), From6(v >> 5 & 63), From5(v & 31), 255); }

constexpr uint32_t FromRgb5a3(uint32_t v) {
    // The top bit chooses the layout: set, there are 5 bits for each colour and no alpha; clear,
    // there are 3 bits of alpha and 4 for each colour. 0x7FFF is therefore opaque white too, as
    // its alpha of 7 stretches to 255.
    uint32_t opaque = Pack(From5(v >> 10 & 31), From5(v >> 5 & 31), From5(v & 31), 255);
    uint32_t clear = Pack(From4(v >> 8 & 15), From4(v >> 4 & 15), From4(v & 15), From3(v >> 12 & 7));
    return v & 0x8000 ? opaque : clear;
}

// Keeps the highest 5, 6 and 5 bits without rounding, and drops alpha.
constexpr uint32_t ToRgb565(uint32_t c) { return (c & 0xF8) << 8 | (c >> 5 & 0x7E0) | (c >> 19 & 0x1F); }
constexpr uint32_t Same(uint32_t c) { return c; }

// The high byte is repeated below, so that 0xFFFF becomes the farthest depth, 0xFFFFFF.
constexpr uint32_t FromZ16(uint32_t v) { return v << 8 | v >> 8; }
constexpr uint32_t ToZ16(uint32_t z) { return z >> 8; }
// A 24-bit depth has its highest byte where the red is.
constexpr uint32_t SwapDepth(uint32_t z) { return (z >> 16 & 0xFF) | (z & 0xFF00) | (z & 0xFF) << 16; }

template <size_t kCount>
constexpr std::array<uint32_t, kCount> Ramp(uint32_t step) {
    std::array<uint32_t, kCount> ramp{};
    // With the step 0x11111111, entry i has i in all eight hex digits, so alpha follows the grey;
    // entry 15 is 0xFFFFFFFF. The depth ramp likewise ends at 0xFFFFFF, and neither product
    // carries from one byte into the next.
    for (uint32_t i = 0; i < kCount; i++) ramp[i] = i * step;
    return ramp;
}
constexpr auto kGreys = Ramp<16>(0x11111111);
constexpr auto kDepths8 = Ramp<256>(0x010101);

constexpr uint16_t Swap16(uint16_t v) { return static_cast<uint16_t>(v << 8 | v >> 8); }

// ---- one tile ----

template <uint32_t (*kFrom)(uint32_t)>
void DecodeTile16(const uint8_t* tile, uint32_t* out, int stride, const uint32_t*) {
    uint16_t stored[16];
    uint32_t texels[16];
    // Copying to a local array first means that the tile needs no alignment.
    std::memcpy(stored, tile, 32);
    for (int i = 0; i < 16; i++) texels[i] = kFrom(Swap16(stored[i]));
    for (int y = 0; y < 4; y++) std::memcpy(out + y * stride, texels + 4 * y, 16);
}

template <uint32_t (*kTo)(uint32_t)>
void EncodeTile16(const uint32_t* pixels, int stride, uint8_t* tile) {
    uint32_t texels[16];
    uint16_t stored[16];
    for (int y = 0; y < 4; y++) std::memcpy(texels + 4 * y, pixels + y * stride, 16);
    for (int i = 0; i < 16; i++) stored[i] = Swap16(static_cast<uint16_t>(kTo(texels[i])));
    std::memcpy(tile, stored, 32);
}

// A tile of 32-bit texels holds the pairs (alpha, red) of all its texels, then their pairs (green, blue).
template <uint32_t (*kFrom)(uint32_t)>
void DecodeTile32(const uint8_t* tile, uint32_t* out, int stride, const uint32_t*) {
    uint16_t stored[32];
    uint32_t texels[16];
    std::memcpy(stored, tile, 64);
    for (int i = 0; i < 16; i++) {
        uint32_t alphaRed = stored[i], greenBlue = stored[16 + i];
        // The bytes are not swapped here, so alpha is the low byte of its pair and red the high
        // one. The shift by 24 pushes red out at the top and leaves alpha alone there.
        texels[i] = kFrom(alphaRed >> 8 | greenBlue << 8 | alphaRed << 24);
    }
    for (int y = 0; y < 4; y++) std::memcpy(out + y * stride, texels + 4 * y, 16);
}

template <uint32_t (*kTo)(uint32_t)>
void EncodeTile32(const uint32_t* pixels, int stride, uint8_t* tile) {
    uint32_t texels[16];
    uint16_t stored[32];
    for (int y = 0; y < 4; y++) std::memcpy(texels + 4 * y, pixels + y * stride, 16);
    for (int i = 0; i < 16; i++) {
        uint32_t texel = kTo(texels[i]);
        // The cast cuts off green and what is above it, leaving red over alpha.
        stored[i] = static_cast<uint16_t>(texel >> 24 | texel << 8);
        stored[16 + i] = static_cast<uint16_t>(texel >> 8);
    }
    std::memcpy(tile, stored, 64);
}

void DecodeTile8(const uint8_t* tile, uint32_t* out, int stride, const uint32_t* palette) {
    for (int y = 0; y < 4; y++, out += stride)
        for (int x = 0; x < 8; x++) out[x] = palette[*tile++];
}

void EncodeTileZ8(const uint32_t* pixels, int stride, uint8_t* tile) {
    // The highest byte of a 24-bit depth is in bits 16 to 23.
    for (int y = 0; y < 4; y++, pixels += stride)
        for (int x = 0; x < 8; x++) *tile++ = static_cast<uint8_t>(pixels[x] >> 16);
}

void DecodeTile4(const uint8_t* tile, uint32_t* out, int stride, const uint32_t* palette) {
    for (int y = 0; y < 8; y++, out += stride) {
        for (int x = 0; x < 8; x += 2, tile++) {
            // The left texel is in the high half of the byte.
            out[x] = palette[*tile >> 4];
            out[x + 1] = palette[*tile & 15];
        }
    }
}

void EncodeTileR4(const uint32_t* pixels, int stride, uint8_t* tile) {
    // Takes the upper four bits of red: 0xAB followed by 0xCD is stored as 0xAC.
    for (int y = 0; y < 8; y++, pixels += stride)
        for (int x = 0; x < 8; x += 2)
            *tile++ = static_cast<uint8_t>((pixels[x] & 0xF0) | (pixels[x + 1] >> 4 & 15));
}

// The colour at a third of the way, or half way, from a to b.
template <uint32_t kParts>
uint32_t Mix(uint32_t a, uint32_t b) {
    // The first colour has the larger share: from 255 to 0, a third of the way gives 510 / 3 =
    // 170, and half way gives 127.
    auto channel = [&](int shift) { return ((kParts - 1) * (a >> shift & 255) + (b >> shift & 255)) / kParts; };
    return Pack(channel(0), channel(8), channel(16), 255);
}

// Four blocks of 4 x 4 texels, each with two colours of its own and two mixed from them. Where the first is not the
// larger, the fourth is clear; it keeps the mixed colour, so that filtering draws no dark edge round it.
void DecodeTileCmpr(const uint8_t* tile, uint32_t* out, int stride, const uint32_t*) {
    for (int block = 0; block < 4; block++, tile += 8) {
        uint32_t first = tile[0] << 8 | tile[1], second = tile[2] << 8 | tile[3];
        uint32_t a = FromRgb565(first), b = FromRgb565(second);
        uint32_t half = Mix<2>(a, b);
        uint32_t colours[4] = {a, b, half, half & 0xFFFFFF};
        // The stored 16-bit numbers are compared, not the colours made from them; their order is
        // what tells the two kinds of block apart.
        if (first > second) {
            colours[2] = Mix<3>(a, b);
            colours[3] = Mix<3>(b, a);
        }
        // The blocks go left to right, then down: block 2 starts four rows below block 0. In each
        // row's byte the leftmost texel has the top two bits.
        uint32_t* row = out + block / 2 * 4 * stride + block % 2 * 4;
        for (int y = 0; y < 4; y++, row += stride)
            for (int x = 0; x < 4; x++) row[x] = colours[tile[4 + y] >> (6 - 2 * x) & 3];
    }
}

// ---- formats ----

struct Format {
    // The palette functions index without a check, so a palette must cover every index: 16 entries
    // for 4-bit texels and 256 for 8-bit ones. A null encode means that the format can only be
    // read.
    int tileWidth, tileHeight, tileBytes;
    int paletteEntries;
    const uint32_t* fixedPalette;
    void (*decode)(const uint8_t* tile, uint32_t* out, int stride, const uint32_t* palette);
    void (*encode)(const uint32_t* pixels, int stride, uint8_t* tile);
};

constexpr Format kFormats[] = {
    {8, 8, 32, 0, kGreys.data(), DecodeTile4, nullptr},                        // I4
    {4, 4, 32, 0, nullptr, DecodeTile16<FromRgb565>, EncodeTile16<ToRgb565>},  // RGB565
    {4, 4, 32, 0, nullptr, DecodeTile16<FromRgb5a3>, nullptr},                 // RGB5A3
    {4, 4, 64, 0, nullptr, DecodeTile32<Same>, EncodeTile32<Same>},            // RGBA8
    {8, 8, 32, 16, nullptr, DecodeTile4, nullptr},                             // C4
    {8, 4, 32, 256, nullptr, DecodeTile8, nullptr},                            // C8
    {8, 8, 32, 0, nullptr, DecodeTileCmpr, nullptr},                           // CMPR
    {8, 4, 32, 0, kDepths8.data(), DecodeTile8, EncodeTileZ8},                 // Z8
    {4, 4, 32, 0, nullptr, DecodeTile16<FromZ16>, EncodeTile16<ToZ16>},        // Z16
    {4, 4, 64, 0, nullptr, DecodeTile32<SwapDepth>, EncodeTile32<SwapDepth>},  // Z24X8
    {8, 8, 32, 0, kGreys.data(), DecodeTile4, EncodeTileR4},                   // R4
};
// The format's number is the index, so the rows must stand in the enumeration's order; this checks
// only how many there are.
static_assert(std::size(kFormats) == GX_CTF_R4 + 1);

const Format* Find(GXTexFmt format) {
    return format >= 0 && static_cast<size_t>(format) < std::size(kFormats) ? &kFormats[format] : nullptr;
}

// Rounds up: 9 texels in tiles of 8 take 2 tiles.
int Tiles(int texels, int tile) { return (texels + tile - 1) / tile; }

}  // namespace

size_t TexelBytes(GXTexFmt format, int width, int height) {
    const Format* f = Find(format);
    if (!f) return 0;
    // Partly filled tiles count in full: 5 x 4 texels of RGB565 take 2 tiles, or 64 bytes. An
    // unknown format gives 0.
    return static_cast<size_t>(Tiles(width, f->tileWidth)) * Tiles(height, f->tileHeight) * f->tileBytes;
}

int PaletteEntries(GXTexFmt format) {
    const Format* f = Find(format);
    return f ? f->paletteEntries : 0;
}

void DecodePalette(GXTlutFmt format, const void* colors, int entries, uint32_t* out) {
    auto stored = static_cast<const uint8_t*>(colors);
    for (int i = 0; i < entries; i++, stored += 2) {
        uint32_t color = stored[0] << 8 | stored[1];
        // Any format other than RGB565 is read as RGB5A3.
        out[i] = format == GX_TL_RGB565 ? FromRgb565(color) : FromRgb5a3(color);
    }
}

void DecodeTexels(GXTexFmt format, const void* texels, int width, int height, const uint32_t* palette,
                  uint32_t* out, int stride) {
    const Format* f = Find(format);
    if (!f) return;
    if (f->fixedPalette) palette = f->fixedPalette;
    auto tile = static_cast<const uint8_t*>(texels);
    // Whole tiles are written even at the edges, so the output needs room for both sizes rounded
    // up to the tile: 10 x 10 texels of CMPR fill 16 x 16. The stride must cover the rounded
    // width, or a row's end would run into the next row.
    for (int y = 0; y < height; y += f->tileHeight)
        for (int x = 0; x < width; x += f->tileWidth, tile += f->tileBytes)
            f->decode(tile, out + y * stride + x, stride, palette);
}

void EncodeTexels(GXTexFmt format, const uint32_t* pixels, int stride, int width, int height, void* out) {
    const Format* f = Find(format);
    if (!f || !f->encode) return;
    auto tile = static_cast<uint8_t*>(out);
    for (int y = 0; y < height; y += f->tileHeight) {
        for (int x = 0; x < width; x += f->tileWidth, tile += f->tileBytes) {
            const uint32_t* at = pixels + y * stride + x;
            int columns = std::min(f->tileWidth, width - x), rows = std::min(f->tileHeight, height - y);
            if (columns == f->tileWidth && rows == f->tileHeight) {
                f->encode(at, stride, tile);
                continue;
            }
            // An encoder reads a whole tile, which at the edge would go beyond the image. The
            // texels that exist are copied to a zeroed block, so the rest of the tile is encoded
            // from zeros.
            uint32_t part[kLargestTile * kLargestTile] = {};
            for (int row = 0; row < rows; row++) std::copy_n(at + row * stride, columns, part + row * kLargestTile);
            f->encode(part, kLargestTile, tile);
        }
    }
}

}  // namespace gx
