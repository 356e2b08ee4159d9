/*
 * Turns drawn pictures into the bytes of a texture format. EncodeTexels looks up the row of
 * g_formats; with a palette it first chooses one from all pictures together, stores it and keeps
 * the unrounded colours for matching pixels. Each picture is then prepared, by Bleed where there
 * is no palette and by Dither at 16 bits, and handed tile by tile to the row's encode function,
 * which appends to one shared buffer. Tiles read through Pixel, so a picture need not fill its
 * last tiles.
 */
#include "pictures/texels.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "packing/bytes.h"

// Rounds to the nearest level: 0.4 in 5 bits is 12.4 of 31, so 12. Values beyond 0 to 1 are
// clamped, which lets Dither shift a colour past either end.
static uint32_t Level(float value, int bits) {
    const float most = float((1 << bits) - 1);
    return uint32_t(std::clamp(value, 0.f, 1.f) * most + 0.5f);
}

static uint32_t RGB565(const Colour& c) { return Level(c.r, 5) << 11 | Level(c.g, 6) << 5 | Level(c.b, 5); }

static uint32_t RGB5A3(const Colour& c) {
    // Alpha from about 0.93 rounds to 7 of 7 and counts as opaque: the top bit is set and colours
    // get 5 bits each. Otherwise the top bit stays 0, and 3 bits of alpha leave 4 for each colour.
    if (Level(c.a, 3) == 7) return 0x8000 | Level(c.r, 5) << 10 | Level(c.g, 5) << 5 | Level(c.b, 5);
    return Level(c.a, 3) << 12 | Level(c.r, 4) << 8 | Level(c.g, 4) << 4 | Level(c.b, 4);
}

// ---- Palettes

static float Difference(const Colour& a, const Colour& b) {
    // Squares suffice, as results are only compared with each other. Alpha weighs double.
    const float r = a.r - b.r, g = a.g - b.g, blue = a.b - b.b, alpha = a.a - b.a;
    return r * r + g * g + blue * blue + 2 * alpha * alpha;
}

// Gives an index into the palette; of equally near colours the first wins.
static size_t Nearest(const std::vector<Colour>& palette, const Colour& colour) {
    const auto nearer = [&](const Colour& a, const Colour& b) {
        return Difference(a, colour) < Difference(b, colour);
    };
    return size_t(std::min_element(palette.begin(), palette.end(), nearer) - palette.begin());
}

struct Spread {
    float Colour::*part = &Colour::r;
    float width = 0;
};

// Needs at least one colour. A width of 0 means that they are all the same; on a tie the earlier
// part is kept.
static Spread WidestSpread(std::span<const Colour> colours) {
    Spread widest;
    for (auto part : {&Colour::r, &Colour::g, &Colour::b, &Colour::a}) {
        const auto [low, high] = std::minmax_element(colours.begin(), colours.end(),
                                                     [&](auto& a, auto& b) { return a.*part < b.*part; });
        if ((*high).*part - (*low).*part > widest.width) widest = {part, (*high).*part - (*low).*part};
    }
    return widest;
}

// Cuts the group that spreads widest in two until there are enough groups, and takes their means.
static std::vector<Colour> ChoosePalette(std::span<const Picture> pictures, size_t size) {
    std::vector<Colour> colours;
    for (const Picture& picture : pictures)
        colours.insert(colours.end(), picture.pixels.begin(), picture.pixels.end());
    struct Group {
        std::span<Colour> colours;
        Spread spread;
    };
    // Groups are spans into colours and get reordered in place, so that vector must not grow from
    // here on.
    std::vector<Group> groups = {{colours, WidestSpread(colours)}};
    while (groups.size() < size) {
        const auto widest = std::max_element(groups.begin(), groups.end(),
                                             [](auto& a, auto& b) { return a.spread.width < b.spread.width; });
        // Each group is down to a single colour, so the palette may end up smaller than asked.
        if (widest->spread.width == 0) break;
        const std::span<Colour> all = widest->colours;
        const auto part = widest->spread.part;
        const auto [low, high] =
            std::minmax_element(all.begin(), all.end(), [&](auto& a, auto& b) { return a.*part < b.*part; });
        // The cut is at the middle of the range, not at the median: of 0, 0.2 and 1 the first two
        // go below 0.5 and the last above.
        const float middle = ((*low).*part + (*high).*part) / 2;
        const auto cut = std::partition(all.begin(), all.end(), [&](auto& c) { return c.*part <= middle; });
        const std::span<Colour> lower(all.begin(), cut), upper(cut, all.end());
        *widest = {lower, WidestSpread(lower)};
        // This may move the groups in memory and leave widest dangling, so the lower half is
        // written before it.
        groups.push_back({upper, WidestSpread(upper)});
    }
    std::vector<Colour> palette;
    for (const Group& group : groups) {
        Colour sum;
        // A colour counts once for each pixel that has it, so frequent colours pull the mean
        // towards them.
        for (const Colour& c : group.colours) sum.r += c.r, sum.g += c.g, sum.b += c.b, sum.a += c.a;
        const float n = float(group.colours.size());
        palette.push_back({sum.r / n, sum.g / n, sum.b / n, sum.a / n});
    }
    return palette;
}

// ---- Tiles

using Tile = void (*)(Bytes& out, const Picture& picture, int x, int y, const std::vector<Colour>& palette);

// Repeats the last column and row where a tile reaches over the right or bottom edge. Negative
// places are not caught here.
static const Colour& Pixel(const Picture& picture, int x, int y) {
    return picture.At(std::min(x, picture.width - 1), std::min(y, picture.height - 1));
}

template <uint32_t (*encode)(const Colour&)>
static void Tile16(Bytes& out, const Picture& picture, int x, int y, const std::vector<Colour>&) {
    for (int i = 0; i < 16; ++i) out.U16(encode(Pixel(picture, x + i % 4, y + i / 4)));
}

// The 64 bytes come in two halves: alpha and red of all 16 pixels, then green and blue of the same
// pixels.
static void TileRGBA8(Bytes& out, const Picture& picture, int x, int y, const std::vector<Colour>&) {
    for (int i = 0; i < 16; ++i) {
        const Colour& c = Pixel(picture, x + i % 4, y + i / 4);
        out.U8(Level(c.a, 8)), out.U8(Level(c.r, 8));
    }
    for (int i = 0; i < 16; ++i) {
        const Colour& c = Pixel(picture, x + i % 4, y + i / 4);
        out.U8(Level(c.g, 8)), out.U8(Level(c.b, 8));
    }
}

static void TileC8(Bytes& out, const Picture& picture, int x, int y, const std::vector<Colour>& palette) {
    for (int i = 0; i < 32; ++i) out.U8(uint32_t(Nearest(palette, Pixel(picture, x + i % 8, y + i / 8))));
}

static void TileC4(Bytes& out, const Picture& picture, int x, int y, const std::vector<Colour>& palette) {
    for (int i = 0; i < 64; i += 2) {
        // Numbers the pixels of the tile row by row: j = 10 is x + 2, y + 1. The left pixel of a
        // pair goes into the high four bits, and an index fits there as the palette has at most 16
        // colours.
        const auto at = [&](int j) { return uint32_t(Nearest(palette, Pixel(picture, x + j % 8, y + j / 8))); };
        out.U8(at(i) << 4 | at(i + 1));
    }
}

// The brightness of what shows.
static void TileI4(Bytes& out, const Picture& picture, int x, int y, const std::vector<Colour>&) {
    const auto at = [&](int j) {
        const Colour& c = Pixel(picture, x + j % 8, y + j / 8);
        // Alpha darkens, as the format stores no opacity: white at alpha 0.4 becomes level 6 of
        // 15.
        return Level((c.r * 0.3f + c.g * 0.59f + c.b * 0.11f) * c.a, 4);
    };
    for (int i = 0; i < 64; i += 2) out.U8(at(i) << 4 | at(i + 1));
}

// Four by four pixels from two colours and two between them, or one between them and a clear one.
static void BlockCMPR(Bytes& out, const Picture& picture, int x, int y) {
    std::array<Colour, 16> pixels;
    std::vector<Colour> solid;
    for (int i = 0; i < 16; ++i) {
        pixels[i] = Pixel(picture, x + i % 4, y + i / 4);
        if (pixels[i].a >= 0.5f) solid.push_back(pixels[i]), solid.back().a = 1;
    }
    const bool holes = solid.size() < 16;
    // A block that is wholly clear still needs two colours to store. They are equal, which selects
    // the palette with a clear entry, and each index becomes 3.
    if (solid.empty()) solid.push_back({});
    Colour low = solid[0], high = solid[0];
    for (const Colour& a : solid) {  // the two that differ most
        for (const Colour& b : solid)
            if (Difference(a, b) > Difference(low, high)) low = a, high = b;
    }
    uint32_t first = RGB565(low), second = RGB565(high);
    // The order of the stored colours selects the palette: first above second means four colours,
    // otherwise three and a clear one. The unrounded colours swap along, so that index 0 still
    // means first.
    if (holes ? first > second : first < second) std::swap(first, second), std::swap(low, high);
    const auto between = [&](float t) {
        return Colour{std::lerp(low.r, high.r, t), std::lerp(low.g, high.g, t), std::lerp(low.b, high.b, t), 1};
    };
    // Without holes this is still false if both colours round to the same 16 bits. Then three
    // colours serve, and index 3 is not used.
    const bool four = first > second;
    const std::vector<Colour> palette =
        four ? std::vector{low, high, between(1 / 3.f), between(2 / 3.f)} : std::vector{low, high, between(0.5f)};
    out.U16(first), out.U16(second);
    uint32_t indices = 0;
    for (const Colour& pixel : pixels) {
        const bool clear = !four && pixel.a < 0.5f;
        // The first pixel ends up in the top two bits. Alpha is set to 1 here as in the palette,
        // so that only colour decides.
        indices = indices << 2 | (clear ? 3 : uint32_t(Nearest(palette, {pixel.r, pixel.g, pixel.b, 1})));
    }
    out.U32(indices);
}

// The blocks go left to right, then down: at 0,0, then 4,0, then 0,4, then 4,4.
static void TileCMPR(Bytes& out, const Picture& picture, int x, int y, const std::vector<Colour>&) {
    for (int block = 0; block < 4; ++block) BlockCMPR(out, picture, x + block % 2 * 4, y + block / 2 * 4);
}

// ---- Formats

struct Format {
    // Bits are per pixel, so tile width times height times bits, over 8, is what encode must
    // append: 32 bytes, or 64 for RGBA8.
    int bits, tileWidth, tileHeight;
    Tile encode;
    int paletteSize = 0;
    uint32_t (*paletteColour)(const Colour&) = nullptr;
};

// FormatOf indexes this by distance from BTEXFORMAT_RGBA8, so the rows must keep the order of the
// enum.
static const Format g_formats[] = {
    {32, 4, 4, TileRGBA8},           // BTEXFORMAT_RGBA8
    {16, 4, 4, Tile16<RGB5A3>},      // BTEXFORMAT_RGB5A3
    {8, 8, 4, TileC8, 256, RGB565},  // BTEXFORMAT_C8_RGB565
    {8, 8, 4, TileC8, 256, RGB5A3},  // BTEXFORMAT_C8_RGB5A3
    {4, 8, 8, TileC4, 16, RGB565},   // BTEXFORMAT_C4_RGB565
    {4, 8, 8, TileC4, 16, RGB5A3},   // BTEXFORMAT_C4_RGB5A3
    {4, 8, 8, TileCMPR},             // BTEXFORMAT_CMPR
    {4, 8, 8, TileI4},               // BTEXFORMAT_I4
    {16, 4, 4, Tile16<RGB565>},      // BTEXFORMAT_RGB565
};

static const Format& FormatOf(EBTextureFormat format) { return g_formats[format - BTEXFORMAT_RGBA8]; }

int BitsPerPixel(EBTextureFormat format) { return FormatOf(format).bits; }

// Filters mix colours across the edge of what shows, so clear pixels take the colour of their neighbours.
static Picture Bleed(Picture picture) {
    // Each pass carries colour one pixel further.
    constexpr int kReach = 4;
    for (int pass = 0; pass < kReach; ++pass) {
        // Reading from a copy keeps a pass to one pixel; otherwise colour would run on along the
        // row being filled.
        const Picture before = picture;
        for (int y = 0; y < picture.height; ++y) {
            for (int x = 0; x < picture.width; ++x) {
                Colour& pixel = picture.At(x, y);
                if (pixel.a > 0 || pixel.r + pixel.g + pixel.b > 0) continue;
                Colour sum;
                for (int i = 0; i < 9; ++i) {
                    const Colour& c = before.At(std::clamp(x + i % 3 - 1, 0, picture.width - 1),
                                                std::clamp(y + i / 3 - 1, 0, picture.height - 1));
                    // The alpha of the sum serves as the count of neighbours that have a colour.
                    if (c.a > 0 || c.r + c.g + c.b > 0) sum.r += c.r, sum.g += c.g, sum.b += c.b, sum.a += 1;
                }
                if (sum.a > 0) pixel = {sum.r / sum.a, sum.g / sum.a, sum.b / sum.a, 0};
            }
        }
    }
    return picture;
}

constexpr float kStep = 1 / 31.f;  // of 16-bit colours

static bool IsGradient(const Picture& picture, int x, int y) {
    const Colour& c = picture.At(x, y);
    constexpr int kSides[4][2] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}};
    return std::ranges::any_of(kSides, [&](const int(&side)[2]) {
        // Beyond an edge this is the pixel itself, whose change of 0 does not count.
        const Colour& next = Pixel(picture, std::max(x + side[0], 0), std::max(y + side[1], 0));
        const float change = std::max({std::abs(next.r - c.r), std::abs(next.g - c.g), std::abs(next.b - c.b)});
        return change > 0 && change < kStep;
    });
}

// Soft gradients would show the few steps of 16-bit colours: mix neighbouring steps. Flat colours stay flat.
static void Dither(Picture& picture) {
    constexpr float kThresholds[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};
    // Neighbours are compared as they were before any shift, or the dithering itself would look
    // like a gradient.
    const Picture before = picture;
    for (int y = 0; y < picture.height; ++y) {
        for (int x = 0; x < picture.width; ++x) {
            if (!IsGradient(before, x, y)) continue;
            // Shifts run from -15/32 to 15/32 of a step and cancel out over 4 by 4 pixels. A red
            // of 10.25 steps rises to 11 at the thresholds 12 to 15 and stays 10 at the others,
            // which is 10.25 on average.
            const float shift = ((kThresholds[y % 4][x % 4] + 0.5f) / 16 - 0.5f) * kStep;
            Colour& c = picture.At(x, y);
            // Green moves half as far, since RGB565 has 63 steps of it instead of 31.
            c.r += shift, c.g += shift / 2, c.b += shift;
        }
    }
}

std::vector<uint8_t> EncodeTexels(std::span<const Picture> pictures, EBTextureFormat format,
                                  std::vector<uint8_t>* palette) {
    const Format& f = FormatOf(format);
    std::vector<Colour> colours;
    if (f.paletteSize) {
        colours = ChoosePalette(pictures, size_t(f.paletteSize));
        Bytes stored;
        for (const Colour& colour : colours) stored.U16(f.paletteColour(colour));
        // The palette takes its full size, 512 or 32 bytes, even if fewer colours were found.
        stored.PadTo(size_t(f.paletteSize) * 2);
        *palette = stored.Take();
    }
    Bytes out;
    for (const Picture& picture : pictures) {
        // Paletted pictures stay as drawn, because the palette was chosen from just those pixels.
        Picture bled = f.paletteSize ? picture : Bleed(picture);
        if (f.bits == 16) Dither(bled);
        for (int y = 0; y < picture.height; y += f.tileHeight)
            for (int x = 0; x < picture.width; x += f.tileWidth) f.encode(out, bled, x, y, colours);
    }
    return out.Take();
}
