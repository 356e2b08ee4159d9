/*
 * Rewrites the pixels of a loaded paletted texture in place. Load keeps a copy of the pixels
 * before anything changes them; grass is drawn from that copy and Restore writes it back, while
 * static and water write straight over the picture. All of them reach the pixels through
 * ChangePicture, which locks the texture, runs the change and unlocks it.
 */
#include "resources/proceduralTexture.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "bDisplay/texture.h"
#include "bMaths/random.h"

constexpr int kTileLines = 4;  // of pictures with 8 bits a pixel
constexpr int kSparkles = 16;

struct QGM_ProceduralTexture::Picture {
    std::span<uint8_t> pixels;
    std::span<uint8_t> palette;  // big-endian words: an opaque bit and 5 bits for each channel
};

// 0 for pictures that stay as they are.
static int BitsPerPixel(EBTextureFormat format) {
    if (format == BTEXFORMAT_C8_RGB5A3) return 8;
    return format == BTEXFORMAT_C4_RGB5A3 ? 4 : 0;
}

static void SetColour(std::span<uint8_t> palette, size_t index, uint16_t colour) {
    palette[index * 2] = uint8_t(colour >> 8);
    palette[index * 2 + 1] = uint8_t(colour);
}

static void SetGreyRamp(std::span<uint8_t> palette) {
    const size_t entries = palette.size() / 2;
    for (size_t i = 0; i < entries; ++i) {
        // With 256 entries grey rises by one every 8 entries up to 31; with 16 it goes 0, 2, 4 and
        // so on to 30.
        const auto grey = uint16_t(i * 32 / entries);
        SetColour(palette, i, uint16_t(0x8000 | grey << 10 | grey << 5 | grey));
    }
}

static void UpdateStatic(std::span<uint8_t> pixels) {
    for (uint8_t& pixel : pixels) pixel = uint8_t(bmRand() >> 7);
}

// Returns 1 if the change was run. The spans that it receives are valid only until the unlock, so
// a change must not keep them.
template <class Change>
int QGM_ProceduralTexture::ChangePicture(Change change) {
    const int bits = BitsPerPixel(m_format);
    if (!m_texture || !bits) return 0;
    uint8_t* palette = nullptr;
    uint8_t* pixels = bdLockTexture(m_texture, 0, nullptr, nullptr, nullptr, nullptr, &palette);
    if (!pixels) return 0;
    change(Picture{{pixels, size_t(m_width) * m_height * bits / 8}, {palette, size_t(2) << bits}});
    bdUnlockTexture(m_texture, 0, BUNLOCK_PIXELS | BUNLOCK_PALETTE);
    return 1;
}

int QGM_ProceduralTexture::Load(_TBPackageIndex* package) {
    if (!QGM_TextureResource::Load(package)) return 0;
    ChangePicture([this](const Picture& picture) {
        m_copy.assign(picture.pixels.begin(), picture.pixels.end());
        if (m_kind == QGM_PROCEDURAL_STATIC) SetGreyRamp(picture.palette);
    });
    return 1;
}

void QGM_ProceduralTexture::Unload() {
    m_copy = {};
    QGM_TextureResource::Unload();
}

int QGM_ProceduralTexture::Restore() {
    return ChangePicture([this](const Picture& picture) { std::ranges::copy(m_copy, picture.pixels.begin()); });
}

static void UpdateWater(std::span<uint8_t> pixels, std::span<uint8_t> palette) {
    // The last colour becomes fully transparent. A byte of 0xFF selects it in either format: as
    // index 255, or as two pixels of index 15.
    SetColour(palette, palette.size() / 2 - 1, 0);
    for (int i = 0; i < kSparkles; ++i) pixels[bmRand() % pixels.size()] = 0xFF;
}

// Whole rows of tiles move.
void QGM_ProceduralTexture::UpdateGrass(const Picture& picture) {
    const int rows = m_height / kTileLines;
    if (m_format != BTEXFORMAT_C8_RGB5A3) return;
    // The picture moves 50 lines a second, give or take a wobble of 1.5, rounded down to whole
    // tile rows. At clock 1 that is 48 lines or 12 rows, so with 16 rows, row 10 shows row 22 % 16
    // = 6 of the copy.
    const int offset = int(m_clock * 50 + std::sin(m_clock * 5) * 1.5f) / kTileLines;
    const int rowBytes = m_width * kTileLines;
    for (int row = 0; row < rows; ++row)
        std::copy_n(m_copy.begin() + (row + offset) % rows * rowBytes, rowBytes,
                    picture.pixels.begin() + row * rowBytes);
}

void QGM_ProceduralTexture::Update(float seconds) {
    m_clock += seconds;
    // Returning here spares these kinds a needless lock.
    if (m_kind == QGM_PROCEDURAL_FIRE || m_kind == QGM_PROCEDURAL_MIST) return;
    ChangePicture([this](const Picture& picture) {
        if (m_kind == QGM_PROCEDURAL_STATIC) UpdateStatic(picture.pixels);
        if (m_kind == QGM_PROCEDURAL_WATER) UpdateWater(picture.pixels, picture.palette);
        if (m_kind == QGM_PROCEDURAL_GRASS) UpdateGrass(picture);
    });
}
