// The console's picture: video mode, frame buffers, the frame and its flip.
// One frame is bdBeginScene, drawing, bdEndScene, bdFlip.
//
// Textures, render targets and vertex buffers carry the flip count of their last use by the graphics processor.
// Locking or deleting one that carries the current bFlipCount waits until the processor is idle; every flip waits
// for the processor before it counts on, so an older stamp is safe.
#pragma once

#include <cstdint>

#include "console/gx.h"
#include "console/vi.h"

struct _TBRenderTarget;

enum EBDisplayFlag : uint32_t {
    BDISPLAY_OPEN = 0x0001,  // set by the layer
    BDISPLAY_NTSC = 0x0002,
    BDISPLAY_PAL = 0x0004,
    BDISPLAY_DOUBLEBUFFER = 0x0010,
    BDISPLAY_ANTIALIAS = 0x0040,
    BDISPLAY_NOVSYNC = 0x0100,  // the flip does not wait for the retrace
    BDISPLAY_MPAL = 0x1000,
    BDISPLAY_EURGB60 = 0x2000,
};

enum EBClearFlag : uint32_t { BCLEAR_COLOUR = 1, BCLEAR_DEPTH = 2 };

enum EBFlipFlag : uint32_t { BFLIP_SERVICES = 1 };  // run the engine's per-frame services

struct _TBDisplayInfo {
    int32_t width = 0, height = 0;
    int32_t halfWidth = 0, halfHeight = 0;  // the origin of the orthographic screen space
    uint32_t flags = 0;
    int32_t colourBits = 0, zBits = 0;
    int32_t started = 0;
    int32_t inScene = 0;
    _TBRenderTarget* renderTarget = nullptr;  // the screen's own record when drawing to the screen
    uint8_t* frameBuffer1 = nullptr;
    uint8_t* frameBuffer2 = nullptr;  // NULL with single buffering
    uint8_t* frameBufferDrawn = nullptr;
    uint8_t* fifoQueue = nullptr;
    int32_t polyCount = 0;
    int32_t blackUntilFlip = 0;
    GXRenderModeObj renderMode = {};
    GXFifoObj* fifo = nullptr;
};

extern _TBDisplayInfo bDisplayInfo;
extern uint32_t bFlipCount;
extern uint16_t bDrawSyncID;         // the next draw-sync token of this frame
extern uint64_t bLastFrameDuration;  // timer ticks between the last two flips
extern uint64_t bIdleDuration;       // timer ticks that the last flip waited for the retrace
extern float bFPS;

int bInitDisplay();
void bShutdownDisplay();

// The bits of colour and depth follow from anti-aliasing; the arguments have no effect.
int bdOpenDisplay(int width, int height, int colourBits, int zBits, uint32_t flags);
void bdCloseDisplay();
int bStopDisplay();
inline uint32_t bFrameBufferRowBytes() { return ((bDisplayInfo.renderMode.fbWidth + 15) & ~15) * 2; }

int bdBeginScene();  // 0 when the display is not open: draw nothing then
void bdEndScene();
void bdFlip(int red, int green, int blue, int alpha, uint32_t flags);
void bShowFrameBuffer();  // the one that was drawn; the next picture goes into the other one, if there is one

// Clears what the flags name within the current viewport and scissor. Depth 1.0 is the far end.
void bdClear(int red, int green, int blue, int alpha, float depth, uint32_t value, uint32_t flags);
void bClear(int x, int y, int width, int height, int red, int green, int blue, int alpha, float depth,
            uint32_t value, uint32_t flags);

// Around a copy that clears: lets it clear what the flags name, whatever the render states mask.
void bBeginCopyClear(uint32_t flags);
void bEndCopyClear();

void bdGetDisplayInfo(int* width, int* height, int* colourBits, int* zBits);
int bGetDisplayFrequency();
void bdSetScreenOffset(int x, int y);  // pixels from the centred position, each clamped to -50..50
int bdGetScanline();
int bdScreenshot(const char* path);
void bSetZBuffer(GXZFmt16 depthFormat);

// The retrace hook runs at interrupt level; a flip made inside it waits for nothing.
int bdSetVsyncCallback(void (*callback)(void* context), void* context);
int bdSetPreFlipCallback(int (*callback)(void* context), void* context);

// Kept for callers; this console's graphics processor neither hangs nor runs out of room for commands.
int bUpdateFifoSize(uint32_t size);
void bEnableGPHangWorkaround();
