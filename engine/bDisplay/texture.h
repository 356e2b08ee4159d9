// Textures: records over texels that stay in the console's own format.
// A texture of a package that is held whole shares the package's texels until its first lock, which copies them.
// Vertex colours and alphas of 128 show a texture as it is (stage 0 doubles the product).
#pragma once

#include <cstdint>
#include <span>

#include "bDisplay/renderState.h"
#include "bDisplay/textureFormat.h"
#include "bKernel/resource.h"

enum EBTextureCallback : int32_t { BTEXCALLBACK_BIND, BTEXCALLBACK_UNBIND };
enum EBTextureUnlock : uint32_t { BUNLOCK_PIXELS = 1, BUNLOCK_PALETTE = 2 };

using _TBTextureCallback = int (*)(_TBTexture* texture, int stage, void* context);

struct _TBTexture : _TBResourceInfo {
    int32_t width = 0, height = 0;
    EBTextureFormat format = {};
    uint16_t flags = 0;
    uint8_t mipLevels = 0;  // 0 counts as 1
    uint8_t frames = 0;
    int32_t totalTime = 0;  // of the animation, in milliseconds; 0: not animated by time
    uint8_t blendMode = 0;  // EBBlendMode for drawers that use this as a second texture
    uint8_t frame = 0;
    int32_t pixelsPerFrame = 0;  // with all mip levels
    uint32_t flipStamp = 0;
    uint32_t version = 0;  // counts changes of frame and contents
    const uint8_t* palette = nullptr;
    const uint8_t* pixels = nullptr;
    const uint8_t* durations = nullptr;  // milliseconds of each frame as stored, or NULL
    void* image = nullptr;               // the heap block that holds texels and palette; NULL when a package does
    _TBTextureCallback callback[2] = {};
    void* callbackContext[2] = {};
    float scrollU = 0, scrollV = 0;
};

_TBTexture* bLoadTextureByCRC(_TBPackageIndex* package, NameCRC nameCRC);
void bDeleteTexture(_TBTexture* texture);

int bTextureInit();
void bTextureShutdown();

// For records that hold a texture within themselves: fills it from a stored image, whose texels it goes on using.
int bReadTextureImage(_TBTexture* texture, std::span<const uint8_t> image);
void* bAllocatePixels(uint32_t bytes);  // all 0
// Unbinds it and frees what it has allocated, but not the record.
void bReleaseTexture(_TBTexture* texture);

void bdSetTexture(int stage, _TBTexture* texture);  // NULL unbinds
int bSetTexture(int stage, _TBTexture* texture, uint32_t channel, int force);
void bSetAlphaEnable(int stage, const _TBTexture* texture, uint32_t blending);
inline _TBTexture* const kKeepTexture = reinterpret_cast<_TBTexture*>(1);  // binding it leaves the stage as it is

int bdEnableTextureMatrix(int stage, EBTextureMatrixType type);
int bdDisableTextureMatrix(int stage);
int bEnableTextureGeneration(int stage, EBTextureMatrixType type, int coordinate);
int bDisableTextureGeneration(int stage);
int bdSetTextureMatrix(int stage, const float (*matrix)[4], const float (*postMatrix)[4]);
void bdSetMipBias(float bias);

// The texels are big-endian and in the console's tiles. Between lock and unlock nothing may draw with the texture.
uint8_t* bdLockTexture(_TBTexture* texture, int frame, int* width, int* height, int* pitch, int* format,
                       uint8_t** palette);
void bdUnlockTexture(_TBTexture* texture, int frame, uint32_t flags);
_TBTexture* bdCreateTexture(int width, int height, int mipLevels, int frames, uint32_t flags);

void bdGetTextureInfo(const _TBTexture* texture, int* width, int* height, int* format, int* frames,
                      int* currentFrame);
int bdSetTextureFrame(_TBTexture* texture, int frame);  // counted round; -1 is the last
int bdSetTextureFrameByTime(_TBTexture* texture, int milliseconds);
int bdGetTextureFrameByTime(const _TBTexture* texture, int milliseconds);
void bdScrollTexture(_TBTexture* unused, _TBTexture* target, float u, float v);
void bdSetTextureCallback(_TBTexture* texture, int which, _TBTextureCallback callback, void* context);

void bBlockUntilIdle();  // until the graphics processor has finished
