// Texture images as the renderer samples them, and the cache that decodes them.
// A decoded image never changes: drawing keeps a reference and goes on while the caller's texels change.
#pragma once

#include <cstdint>
#include <memory>

#include "console/gx.h"

namespace gx {

constexpr int kMaxLevels = 11;

// Texels hold red in the lowest byte, then green, blue and alpha; an intensity fills all four. A texel of a depth
// format holds the depth in its lower 24 bits, a shorter one stretched so that its largest value is 0xFFFFFF.
// One more texel follows each row, a copy of the row's first, and one more row the last one, a copy of the first:
// a texel and its right and lower neighbours can be read together anywhere. The stride counts texels.
struct TextureLevel {
    const uint32_t* texels = nullptr;
    int32_t width = 0, height = 0, stride = 0;
};

struct TextureImage {
    TextureLevel levels[kMaxLevels];
    int levelCount = 0;
    std::unique_ptr<uint32_t[]> memory;
};

// The texture cache also has GXLoadTlut; GXLoadTexObj is the renderer's.
//
// The image for a texture object and, for a palette format, the palette that is loaded where the object says. NULL
// for a texture without texels or size.
std::shared_ptr<const TextureImage> FetchTexture(const GXTexObj& texture);

// Counts up whenever FetchTexture may give another image than before for the same object: texels or a palette were
// stored, copied into, loaded or invalidated.
uint32_t TextureVersion();

// A rectangle of the embedded frame buffer: colours laid out like texels, or 24-bit depths.
struct PixelRectangle {
    const uint32_t* pixels = nullptr;
    int32_t width = 0, height = 0, stride = 0;
};

// Writes the rectangle as a texture of this size and format, from its top left corner, in texture order. The format
// says whether the rectangle holds colours or depths.
void StoreTexture(void* texels, int width, int height, GXTexFmt format, const PixelRectangle& source);

}  // namespace gx
