// Encodes pictures in the texture formats of the console's graphics processor.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "bDisplay/textureFormat.h"
#include "pictures/picture.h"

// One after the other, each in whole tiles. Formats with a palette fill it, one for all pictures.
std::vector<uint8_t> EncodeTexels(std::span<const Picture> pictures, EBTextureFormat format,
                                  std::vector<uint8_t>* palette);
int BitsPerPixel(EBTextureFormat format);
