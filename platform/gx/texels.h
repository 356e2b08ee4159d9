// Texture images as the console stores them: tiles from left to right and from top to bottom, texels in rows inside
// a tile, big-endian. A picture that does not fill its last tiles still has them whole.
//
// Decoded texels are those of TextureLevel in texture.h.
#pragma once

#include <cstddef>
#include <cstdint>

#include "console/gx.h"

namespace gx {

constexpr int kLargestTile = 8;  // texels each way

size_t TexelBytes(GXTexFmt format, int width, int height);  // 0 for a format that does not exist

int PaletteEntries(GXTexFmt format);  // 0 for a format without a palette
void DecodePalette(GXTlutFmt format, const void* colors, int entries, uint32_t* out);

// Writes whole tiles: out needs room for width and height rounded up to the largest tile.
void DecodeTexels(GXTexFmt format, const void* texels, int width, int height, const uint32_t* palette,
                  uint32_t* out, int stride);

// Does nothing for a format that cannot be copied to. Pixels outside of the texture's size are not read.
void EncodeTexels(GXTexFmt format, const uint32_t* pixels, int stride, int width, int height, void* out);

}  // namespace gx
