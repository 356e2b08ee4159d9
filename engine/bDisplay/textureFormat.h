// The formats of stored textures. The names say how texels, or texels and palette, are encoded.
#pragma once

#include <cstdint>

enum EBTextureFormat : int32_t {
    BTEXFORMAT_RGBA8 = 15,
    BTEXFORMAT_RGB5A3,
    BTEXFORMAT_C8_RGB565,
    BTEXFORMAT_C8_RGB5A3,
    BTEXFORMAT_C4_RGB565,
    BTEXFORMAT_C4_RGB5A3,
    BTEXFORMAT_CMPR,
    BTEXFORMAT_I4,
    BTEXFORMAT_RGB565,
};
