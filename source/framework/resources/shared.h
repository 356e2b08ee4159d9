// What the whole game shares: loaded by the boot state, or with the loading screen, and there until the game ends.
#pragma once

#include <cstdint>

class QGM_FontResource;
class QGM_TextureResource;

enum QGM_ESharedTexture {
    QGM_TEXTURE_BUTTON_Y,
    QGM_TEXTURE_BUTTON_B,
    QGM_TEXTURE_BUTTON_X,
    QGM_TEXTURE_BUTTON_A,
    QGM_TEXTURE_BUTTON_L,
    QGM_TEXTURE_BUTTON_R,
    QGM_TEXTURE_CARDBANNER,
    QGM_TEXTURE_CARDICON,
    QGM_TEXTURE_BUTTON_Z,
    QGM_TEXTURE_STICK,
    QGM_TEXTURE_CROSS,
    QGM_TEXTURE_COUNT
};

inline QGM_TextureResource* g_textures[QGM_TEXTURE_COUNT] = {};
inline QGM_FontResource* g_font = nullptr;
inline QGM_FontResource* g_numFont = nullptr;  // large digits
inline uint32_t g_heapsize = 0;                // bytes that the engine's heap had at the start
