// Off-screen pictures. Drawing goes to the frame buffer's corner and is copied out when the target changes or the
// picture is flipped; from then on the target is a texture. Also fog, the global alpha and depth textures.
#pragma once

#include <cstdint>

#include "bDisplay/texture.h"

enum EBRenderTargetFlag : uint32_t {
    BTARGET_OWNBITS = 1,  // use the bits given at creation, not the display's
    BTARGET_NOFILTER = 4  // copy without the display's copy filter
};

struct _TBRectangle {
    int32_t x = 0, y = 0, width = 0, height = 0;
    bool operator==(const _TBRectangle&) const = default;
};

// The texture that it is holds the colour copy.
struct _TBRenderTarget : _TBTexture {
    _TBRenderTarget* nextTarget = nullptr;
    _TBRenderTarget* prevTarget = nullptr;
    int32_t colourBits = 0;
    int32_t zBits = 0;
    uint32_t targetFlags = 0;
    _TBRectangle viewport, clip;
    uint8_t* zData = nullptr;  // the depth copy, or NULL
    GXTexObj zObject = {};
};

extern _TBRenderTarget bRenderTargetList;      // the screen, and the head of the ring of targets
extern _TBRenderTarget* bCurrentRenderTarget;  // NULL while the screen is current

_TBRenderTarget* bdCreateRenderTarget(int width, int height, int colourBits, int zBits, uint32_t flags);
void bdDeleteRenderTarget(_TBRenderTarget* target);  // NULL deletes all

// NULL is the screen. The flags (EBClearFlag) say what is cleared.
int bdSetRenderTarget(_TBRenderTarget* target, int red, int green, int blue, int alpha, float depth,
                      uint32_t flags);
void bdGetRenderTargetInfo(const _TBRenderTarget* target, int* width, int* height, int* colourBits, int* zBits);
void bdSetRenderTargetAsTexture(_TBRenderTarget* target, int stage);

int bSetRenderTargetAsZTexture(_TBRenderTarget* target, int stage);  // stage -1: behind the texture stages
void bSetNoZTexture();

void bdSetFogRange(float start, float end);
void bdSetFogColour(int red, int green, int blue);
void bUpdateFog();                // after the clip planes have changed
void bSetGlobalAlpha(int alpha);  // 0 to 255; what lies beyond counts as the nearest
int bUpdateEnvironmentMapMatrix();
