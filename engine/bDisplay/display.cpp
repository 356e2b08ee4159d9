/*
 * Runs the picture from start-up to shutdown. bInitDisplay sets up the graphics processor once,
 * bdOpenDisplay turns a size and flags into a video mode with frame buffers, and bdFlip ends a
 * frame by waiting for the processor, copying the picture out and handing it to the video output.
 * They share bDisplayInfo: its started field gates the frame calls, while BDISPLAY_OPEN in its
 * flags gates opening and closing. Clearing is an ordinary rectangle drawn with the render states
 * changed for a moment, so it can cover a part of the screen.
 */
#include "bDisplay/display.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "bActor/light.h"
#include "bActor/renderMode.h"
#include "bActor/stages.h"
#include "bDisplay/console.h"
#include "bDisplay/font.h"
#include "bDisplay/graph.h"
#include "bDisplay/primitive.h"
#include "bDisplay/renderTarget.h"
#include "bDisplay/vertexBuffer.h"
#include "bDisplay/view.h"
#include "bKernel/heap.h"
#include "bKernel/kernel.h"
#include "bKernel/log.h"
#include "bKernel/perfMonitor.h"
#include "bKernel/timer.h"
#include "console/os.h"

_TBDisplayInfo bDisplayInfo;
uint32_t bFlipCount = 0;
uint16_t bDrawSyncID = 0;
uint64_t bLastFrameDuration = 0;
uint64_t bIdleDuration = 0;
float bFPS = 0;

constexpr uint32_t kFifoBytes = 0x40000;
constexpr int kMaxWidth = 640;
constexpr int kHardwareMaxWidth = 720;
constexpr int kRasterWidth = 720;
constexpr int kMaxScreenOffset = 50;
// The largest 24-bit depth: a flip that clears depth leaves the whole buffer at the far end.
constexpr uint32_t kFarDepth = 0xFFFFFF;
constexpr uint16_t kFrameEndToken = 0xFFFF;

// Searched from the top, so the first row whose flag is set wins; the first row is also the
// fallback. The lines limit the height of a display and serve to centre it.
constexpr struct {
    EBDisplayFlag flag;
    const GXRenderModeObj *plain, *antiAliased;
    int lines;
} kVideoModes[] = {
    {BDISPLAY_NTSC, &GXNtsc480IntDf, &GXNtsc480IntAa, 480},
    {BDISPLAY_PAL, &GXPal528IntDf, &GXPal524IntAa, 574},
    {BDISPLAY_MPAL, &GXMpal480IntDf, &GXMpal480IntAa, 480},
    {BDISPLAY_EURGB60, &GXEurgb60Hz480IntDf, &GXEurgb60Hz480IntAa, 480},
};

// A console format without a row here adds no flag, and ChooseDisplay then decides with the
// caller's flags alone.
constexpr struct {
    uint32_t format;
    EBDisplayFlag flag;
    const char* name;
} kTvFormats[] = {
    {VI_PAL, BDISPLAY_PAL, "PAL"}, {VI_NTSC, BDISPLAY_NTSC, "NTSC"}, {VI_MPAL, BDISPLAY_MPAL, "MPAL"}};

static _TBStopwatch s_fpsStopwatch;
static uint64_t s_frameStart = 0;
static int s_lines = 480;  // of the chosen video mode
static int s_offsetX = 0, s_offsetY = 0;

static void (*s_vsyncCallback)(void* context);
static void* s_vsyncContext;
// True while the retrace hook runs. A flip made in the hook must not wait for a retrace, since the
// wait would block the very interrupt that has to end it.
static bool s_vsyncInCallback = false;
static int (*s_preFlipCallback)(void* context);
static void* s_preFlipContext;

// ---- Start and stop

static void RestartDrawSync() {
    GXSetDrawSync(1);
    bDrawSyncID = 2;
}

int bInitDisplay() {
    VIInit();
    bDisplayInfo = {};
    bDisplayInfo.fifoQueue = static_cast<uint8_t*>(bkHeapAlloc(kFifoBytes, BHEAP_DISPLAY));
    if (!bDisplayInfo.fifoQueue) return 0;
    // Commands reach this memory past the data cache, so stale cached lines must go, or they could
    // be written back over the commands later.
    DCInvalidateRange(bDisplayInfo.fifoQueue, kFifoBytes);
    bDisplayInfo.fifo = GXInit(bDisplayInfo.fifoQueue, kFifoBytes);
    bDisplayInfo.renderTarget = &bRenderTargetList;
    // A list that points to itself is empty; the screen's own record is its head.
    bRenderTargetList.nextTarget = bRenderTargetList.prevTarget = &bRenderTargetList;
    bCurrentRenderTarget = nullptr;
    bFlipCount = 0;
    bInitView();
    bkInitStopwatch(&s_fpsStopwatch, 30);
    if (!bTextureInit()) return 0;
    RestartDrawSync();
    return 1;
}

// Does nothing without a queue, so a second call is harmless. The two loops rely on each destroy
// call unlinking the head of its list, since they end when the list points back to itself.
void bShutdownDisplay() {
    if (!bDisplayInfo.fifoQueue) return;
    if (bDisplayInfo.flags & BDISPLAY_OPEN) bdCloseDisplay();
    bTextureShutdown();
    while (bVertexBufferList.next != &bVertexBufferList) bdVertexBufferDestroy(bVertexBufferList.next);
    while (bIndexBufferList.next != &bIndexBufferList) bdIndexBufferDestroy(bIndexBufferList.next);
    // The processor must have read the last command before the memory of its queue is freed.
    GXDrawDone();
    bkHeapFree(std::exchange(bDisplayInfo.fifoQueue, nullptr), "bDisplayInfo.fifoQueue");
}

// ---- Opening

static uint32_t ChooseTvFlag(uint32_t flags) {
    if (flags & (BDISPLAY_NTSC | BDISPLAY_PAL | BDISPLAY_MPAL)) return flags;
    const uint32_t console = VIGetTvFormat();
    for (const auto& [format, flag, name] : kTvFormats) {
        if (format != console) continue;
        bkPrintf("bChooseDisplay: Auto selecting %s mode\n", name);
        return flags | flag;
    }
    return flags;
}

// Centres the picture and adds the user's offset. With 640 x 448 in a 480-line mode the origin is
// (720 - 640) / 2 = 40 and (480 - 448) / 2 = 16. It reads s_lines and the mode's size, so both
// must be set before.
static void PlacePicture() {
    GXRenderModeObj& mode = bDisplayInfo.renderMode;
    mode.viXOrigin = (kRasterWidth - mode.viWidth) / 2 + s_offsetX;
    mode.viYOrigin = (s_lines - mode.viHeight) / 2 + s_offsetY;
}

static void ChooseDisplay(int width, int height, uint32_t flags) {
    const uint32_t wanted = ChooseTvFlag(flags);
    const auto* row = std::find_if(std::begin(kVideoModes), std::end(kVideoModes),
                                   [&](const auto& mode) { return wanted & mode.flag; });
    if (row == std::end(kVideoModes)) {
        bkPrintf("bChooseDisplay: NTSC & PAL flags both unset, defaulting to NTSC\n");
        row = kVideoModes;
    }
    const bool antiAliased = flags & BDISPLAY_ANTIALIAS;
    s_lines = row->lines;
    // Set either way, so that the choice of an earlier display does not linger.
    OSSetEuRgb60Mode(row->flag == BDISPLAY_EURGB60);

    if (height > s_lines) {
        bkPrintf("bChooseDisplay: Unsupported Y-res (%d), defaulting to max: %d\n", height, s_lines);
        height = s_lines;
    }
    if (width > kMaxWidth) {
        bkPrintf("bChooseDisplay: Unsupported X-res (%d), defaulting to max: %d [hardware max = %d]\n", width,
                 kMaxWidth, kHardwareMaxWidth);
        width = kMaxWidth;
    }

    _TBDisplayInfo& d = bDisplayInfo;
    d.flags = flags | row->flag;
    // At least one pixel each way, since a height of zero would later be a divisor in the copy's
    // scale.
    d.width = std::max(width, 1), d.height = std::max(height, 1);
    d.halfWidth = d.width / 2, d.halfHeight = d.height / 2;
    // These must agree with the pixel formats that bSetZBuffer picks: RGB565 with 16 bits of
    // depth, or RGBA6 with 24.
    d.colourBits = d.zBits = antiAliased ? 16 : 24;
    d.renderMode = antiAliased ? *row->antiAliased : *row->plain;
    d.renderMode.fbWidth = d.width;
    // Anti-aliasing keeps several samples for a pixel, so the embedded buffer has room for about
    // half the lines: 480 become 242.
    d.renderMode.efbHeight = antiAliased ? d.height / 2 + 2 : d.height;
    // A frame buffer that holds both fields needs all lines, one that holds a single field needs
    // half of them.
    d.renderMode.xfbHeight = d.renderMode.xFBmode == VI_XFBMODE_DF ? d.height : d.height / 2;
    // The video output stretches narrower pictures to this width.
    d.renderMode.viWidth = kMaxWidth;
    d.renderMode.viHeight = d.height;
    PlacePicture();
}

static void WaitForRetraces(int count) {
    while (count-- > 0) VIWaitForRetrace();
}

// The hardware's viewport is always the whole display; smaller ones are made by the projections.
static void SetHardwareViewport(float nearZ, float farZ) {
    const GXRenderModeObj& mode = bDisplayInfo.renderMode;
    // Where each picture is a single field, the viewport is shifted by a part of a line to suit
    // the field that comes next.
    if (mode.field_rendering)
        GXSetViewportJitter(0, 0, mode.fbWidth, mode.efbHeight, nearZ, farZ, VIGetNextField());
    else
        GXSetViewport(0, 0, mode.fbWidth, mode.efbHeight, nearZ, farZ);
}

static uint8_t* AllocateFrameBuffer(uint32_t bytes) {
    auto* buffer = static_cast<uint8_t*>(bkHeapAlloc(bytes, BHEAP_DISPLAY));
    // The processor's copy writes straight to memory; a stale cached line written back later would
    // spoil the picture.
    if (buffer) DCInvalidateRange(buffer, bytes);
    return buffer;
}

// Both pointers must end up null. SetUpCopies fills frameBuffer2 only for double buffering, so an
// old pointer would make a later single-buffered display draw into freed memory.
static void FreeFrameBuffers() {
    bkHeapFree(std::exchange(bDisplayInfo.frameBuffer1, nullptr), "bDisplayInfo.frameBuffer1");
    if (bDisplayInfo.frameBuffer2) {
        bkHeapFree(std::exchange(bDisplayInfo.frameBuffer2, nullptr), "bDisplayInfo.frameBuffer2");
    }
}

// Makes the copy from the embedded buffer fill the frame buffer's height, then allocates what it
// needs. An anti-aliased display of 480 lines with both fields in one buffer is stretched by 480 /
// 242. The line count that GX returns for the scale sets both the copy's target and the buffer's
// size, so the two cannot differ.
static int SetUpCopies() {
    const GXRenderModeObj& mode = bDisplayInfo.renderMode;
    GXSetScissor(0, 0, mode.fbWidth, mode.efbHeight);
    GXSetDispCopySrc(0, 0, mode.fbWidth, mode.efbHeight);
    const uint32_t lines = GXSetDispCopyYScale(float(mode.xfbHeight) / mode.efbHeight);
    GXSetDispCopyDst(mode.fbWidth, lines);
    GXSetCopyFilter(mode.aa, mode.sample_pattern, true, mode.vfilter);
    GXSetDispCopyGamma(GX_GM_1_0);
    GXSetFieldMode(mode.field_rendering, mode.xfbHeight < mode.viHeight);

    // Two bytes a pixel, with rows rounded up to 16 pixels: 640 x 480 takes 1280 * 480 = 614,400
    // bytes.
    const uint32_t frameBytes = bFrameBufferRowBytes() * lines;
    bDisplayInfo.frameBuffer1 = AllocateFrameBuffer(frameBytes);
    if (!bDisplayInfo.frameBuffer1) return 0;
    // Failing to get the second buffer is no error: the display then works with the first one
    // alone.
    if (bDisplayInfo.flags & BDISPLAY_DOUBLEBUFFER) bDisplayInfo.frameBuffer2 = AllocateFrameBuffer(frameBytes);
    // bdOpenDisplay shows the first buffer, so drawing begins with the second.
    bDisplayInfo.frameBufferDrawn =
        bDisplayInfo.frameBuffer2 ? bDisplayInfo.frameBuffer2 : bDisplayInfo.frameBuffer1;
    return 1;
}

static void SetUpVertexFormats() {
    for (GXVtxFmt format : {GX_VTXFMT0, GX_VTXFMT1}) {
        GXSetVtxAttrFmt(format, GX_VA_POS, GX_POS_XYZ, GX_F32, 0);
        GXSetVtxAttrFmt(format, GX_VA_NRM, GX_NRM_XYZ, GX_F32, 0);
        GXSetVtxAttrFmt(format, GX_VA_CLR0, GX_CLR_RGBA, GX_RGBA8, 0);
        GXSetVtxAttrFmt(format, GX_VA_TEX0, GX_TEX_ST, GX_F32, 0);
    }
    // The one difference between the two formats: format 1 can carry a second colour.
    GXSetVtxAttrFmt(GX_VTXFMT1, GX_VA_CLR1, GX_CLR_RGBA, GX_RGBA8, 0);
}

// Pixels of alpha 0 are never drawn.
static void CutOutTransparentPixels() { GXSetAlphaCompare(GX_GREATER, 0, GX_AOP_OR, GX_GREATER, 0); }

static int StartDisplay() {
    const _TBDisplayInfo& d = bDisplayInfo;
    bkPrintf("bStartDisplay: Setting (%dx%d) %d bpp %d Z\n", d.width, d.height, d.colourBits, d.zBits);
    VIConfigure(&d.renderMode);
    VIFlush();
    // Flushed video settings are taken over at a retrace; two of them cover both fields of an
    // interlaced mode.
    WaitForRetraces(2);
    if (!SetUpCopies()) return 0;

    bkPrintf(d.renderMode.aa ? "Anti alias mode used .... no alpha in EFB: RGB565\n"
                             : "Non anti alias mode used alpha present in EFB: RGBA6\n");
    bSetZBuffer(GX_ZC_LINEAR);
    SetHardwareViewport(0, 1);
    bkPrintf("bStartDisplay: Set (%dx%d) %d bpp %d Z\n", d.renderMode.fbWidth, d.renderMode.xfbHeight, d.colourBits,
             d.zBits);

    GXSetNumTevStages(1);
    GXSetNumTexGens(1);
    // Depth is compared after texturing, because pixels that the alpha test drops would otherwise
    // still write their depth.
    GXSetZCompLoc(false);
    CutOutTransparentPixels();
    SetUpVertexFormats();
    bInitShaderSelector();
    bDisplayInfo.inScene = 0;
    bDisplayInfo.started = 1;
    return 1;
}

static void PostRetrace(uint32_t) {
    if (!s_vsyncCallback) return;
    s_vsyncInCallback = true;
    s_vsyncCallback(s_vsyncContext);
    s_vsyncInCallback = false;
}

// Returns 0 when a display is already open or a frame buffer could not be had. BDISPLAY_OPEN is
// set as the last step, so after a failure the call can be repeated.
int bdOpenDisplay(int width, int height, int, int, uint32_t flags) {
    if (bDisplayInfo.flags & BDISPLAY_OPEN) {
        bkPrintf("bbOpenDisplay: Display is already open\n");
        return 0;
    }
    // A caller's own BDISPLAY_OPEN is dropped, or a failed start would look like an open display.
    ChooseDisplay(width, height, flags & ~BDISPLAY_OPEN);
    if (!StartDisplay()) {
        FreeFrameBuffers();
        return 0;
    }
    VISetBlack(true);  // nothing was drawn there yet
    VISetNextFrameBuffer(bDisplayInfo.frameBuffer1);
    VISetPostRetraceCallback(PostRetrace);
    VIFlush();
    WaitForRetraces(2);
    bInitFont();

    bTextureInit();  // an earlier display may have left textures on the stages
    // The defaults have to come before the clear below, which pushes some of these states and
    // reads others back.
    bSetDefaultRenderStates();
    bdSetProjectionMode(BPROJECTION_PERSPECTIVE, 1);
    bdSetViewport(0, 0, bDisplayInfo.width, bDisplayInfo.height);
    bdSetFOV(kDefaultFovX, kDefaultFovY);
    bdSetViewClipPlanes(10, 10000);
    bdSetFogRange(8000, 10000);
    bdSetFogColour(0, 0, 0);
    bdClear(0, 0, 0, 255, 1, 0, BCLEAR_COLOUR | BCLEAR_DEPTH);  // what lies there is of an earlier display
    // The screen stays black until bShowFrameBuffer has a first picture for it.
    bDisplayInfo.blackUntilFlip = 1;
    bDisplayInfo.flags |= BDISPLAY_OPEN;
    return 1;
}

void bdCloseDisplay() {
    if (!(bDisplayInfo.flags & BDISPLAY_OPEN)) {
        bkPrintf("bdCloseDisplay: Display is not open\n");
        return;
    }
    // The video output reads the frame buffers all the time, so it is blanked and a retrace passes
    // before they are freed. GXDrawDone then makes sure that no copy into them is still under way.
    VISetBlack(true);
    VIFlush();
    bDisplayInfo.blackUntilFlip = 1;
    VIWaitForRetrace();
    GXDrawDone();
    FreeFrameBuffers();
    bShutdownFont();
    bDisplayInfo.started = 0;
    bDisplayInfo.flags &= ~BDISPLAY_OPEN;
}

// Returns whether the display was running. Buffers and BDISPLAY_OPEN stay, so bdCloseDisplay is
// still needed before the next opening.
int bStopDisplay() { return std::exchange(bDisplayInfo.started, 0); }

// ---- Frames

int bdBeginScene() {
    if (!bDisplayInfo.started) return 0;
    bDisplayInfo.inScene = 1;
    return 1;
}

// The development tools draw last, so that they lie over the finished scene.
void bdEndScene() {
    if (!bDisplayInfo.started) return;
    bDisplayInfo.inScene = 0;
    bPerfMonDraw();
    bRenderConsoleWindow();
    bRenderGraphs();
}

static void WaitForPicture() {
    GXSetDrawSync(kFrameEndToken);
    if (!s_vsyncInCallback) GXDrawDone();
    // Read after the processor is done, so that the idle time holds the wait for the retrace
    // alone. Without that wait it is close to zero.
    const uint64_t start = bkTimerRead();
    if (!s_vsyncInCallback && !(bDisplayInfo.flags & BDISPLAY_NOVSYNC)) VIWaitForRetrace();
    bIdleDuration = bkTimerDelta(start, bkTimerRead());
}

// The clear that goes with a copy obeys the write masks, so they are set here past the render
// states.
void bBeginCopyClear(uint32_t flags) {
    GXSetColorUpdate(flags & BCLEAR_COLOUR);
    GXSetAlphaUpdate(flags & BCLEAR_COLOUR);
    GXSetZMode(flags & BCLEAR_DEPTH, GX_ALWAYS, flags & BCLEAR_DEPTH);
}

// Sends the stored values of both states to the hardware again, since bBeginCopyClear changed it
// behind their back.
void bEndCopyClear() {
    for (EBRenderState state : {BRENDERSTATE_WRITEMASK, BRENDERSTATE_DEPTHWRITE}) {
        bSetRenderState(state, bdGetRenderState(state));
    }
}

static void CopyPicture() {
    // The state's value is itself a set of clear flags; zero copies without clearing.
    const uint32_t clear = bdGetRenderState(BRENDERSTATE_FLIPCLEAR);
    if (clear) bBeginCopyClear(clear);
    GXCopyDisp(bDisplayInfo.frameBufferDrawn, clear != 0);
    GXFlush();
    if (clear) bEndCopyClear();
}

void bShowFrameBuffer() {
    VISetNextFrameBuffer(bDisplayInfo.frameBufferDrawn);
    // Black is lifted in the same flush that hands over the buffer, so the two take effect
    // together.
    if (std::exchange(bDisplayInfo.blackUntilFlip, 0)) VISetBlack(false);
    VIFlush();
    if (bDisplayInfo.frameBuffer2) {
        const bool first = bDisplayInfo.frameBufferDrawn == bDisplayInfo.frameBuffer1;
        bDisplayInfo.frameBufferDrawn = first ? bDisplayInfo.frameBuffer2 : bDisplayInfo.frameBuffer1;
    }
}

// The last duration spans flip to flip, while the stopwatch leaves out what bdFlip does between
// stopping it and this restart. The flip count may only rise after the wait for the processor,
// because waits on textures and buffers are judged by it.
static void CountFrame() {
    const uint64_t now = bkTimerRead();
    bLastFrameDuration = bkTimerDelta(s_frameStart, now);
    s_frameStart = now;
    bkStartStopwatch(&s_fpsStopwatch);
    bDisplayInfo.polyCount = 0;
    ++bFlipCount;
}

void bdFlip(int red, int green, int blue, int alpha, uint32_t flags) {
    GXSetCopyClear({uint8_t(red), uint8_t(green), uint8_t(blue), uint8_t(alpha)}, kFarDepth);
    if (!bDisplayInfo.started) return;
    // The copy takes what is in the embedded buffer, so drawing must be back on the screen first.
    if (bCurrentRenderTarget) bdSetRenderTarget(nullptr, 0, 0, 0, 255, 1, 0);
    // Done before the wait, so the services run while the processor is still drawing.
    if (flags & BFLIP_SERVICES) bkUpdate(BUPDATE_ALL);

    WaitForPicture();
    CopyPicture();
    if (bkStopStopwatch(&s_fpsStopwatch)) bFPS = bkTimerToFPS(s_fpsStopwatch.average);
    // The hook comes after the copy is ordered and before the buffer is handed over; its result is
    // ignored.
    if (s_preFlipCallback) s_preFlipCallback(s_preFlipContext);
    bShowFrameBuffer();
    RestartDrawSync();
    bPerfMonFinish();
    bPerfMonPrepare();

    // Set anew for each frame, since with field rendering the shift depends on the next field.
    SetHardwareViewport(0, 1);
    // The program may have changed vertices and textures in memory, and the processor's caches
    // would still hold the old ones.
    GXInvalidateVtxCache();
    GXInvalidateTexAll();
    bSetNoZTexture();
    CountFrame();
}

// ---- Clearing

void bdClear(int red, int green, int blue, int alpha, float depth, uint32_t value, uint32_t flags) {
    bClear(0, 0, bDisplayInfo.width, bDisplayInfo.height, red, green, blue, alpha, depth, value, flags);
}

// Draws a rectangle in the clear colour. Settings with a render state are pushed and popped; those
// made directly on GX are put back by hand from the stored states.
void bClear(int x, int y, int width, int height, int red, int green, int blue, int alpha, float depth, uint32_t,
            uint32_t flags) {
    const _TBRenderStateSetting states[] = {
        {BRENDERSTATE_WRITEMASK, flags & BCLEAR_COLOUR ? BWRITE_ALL : BWRITE_NONE},
        {BRENDERSTATE_DEPTHWRITE, (flags & BCLEAR_DEPTH) != 0},
        {BRENDERSTATE_DEPTHCOMPARE, BDEPTH_ALWAYS},
        {BRENDERSTATE_OBJECTMATRIX, 0},
        {BRENDERSTATE_LIGHTING, 0},
        {BRENDERSTATE_FOG, 0},
        {BRENDERSTATE_CULL, BCULL_NONE},
    };
    _TBPrimVertex corners[4];
    // Bit 2 of the corner means right and bit 1 means bottom, with the origin in the middle of the
    // screen and y upwards. A full 640 x 480 clear runs from (-320, 240) to (320, -240).
    for (int corner = 0; corner < 4; ++corner) {
        corners[corner] = {.x = float(x - bDisplayInfo.halfWidth + (corner & 2 ? width : 0)),
                           .y = float(bDisplayInfo.halfHeight - y - (corner & 1 ? height : 0)),
                           .z = 0.5f,
                           .r = uint8_t(red),
                           .g = uint8_t(green),
                           .b = uint8_t(blue),
                           .a = uint8_t(alpha)};
    }

    for (const auto& [state, setting] : states) bdPushRenderState(state, setting);
    bdPushProjectionMode(BPROJECTION_SCREEN);
    bdSetTexture(0, nullptr);
    bSetAlphaBlendMode(BBLEND_OPAQUE);
    // Alpha comes from the vertices alone, and the test below lets everything pass, so that an
    // alpha of 0 is written too.
    bSetStageAlpha(0, GX_CA_ZERO, GX_CA_ZERO, GX_CA_ZERO, GX_CA_RASA);
    GXSetAlphaCompare(GX_ALWAYS, 0, GX_AOP_OR, GX_ALWAYS, 0);
    SetHardwareViewport(depth, depth);  // whatever the projection, this is the depth written

    bdDrawPrimitive(BPRIMKIND_QUADS, corners, 4);

    SetHardwareViewport(0, 1);
    CutOutTransparentPixels();
    // Blending was changed without a push, so these states still hold the caller's values.
    bSetAlphaEnable(0, nullptr, bdGetRenderState(BRENDERSTATE_BLENDING));
    bSetAlphaBlendMode(bdGetRenderState(BRENDERSTATE_BLENDMODE));
    bdPopProjectionMode();
    for (const auto& [state, setting] : states) bdPopRenderState(state);
}

// ---- Settings

void bdGetDisplayInfo(int* width, int* height, int* colourBits, int* zBits) {
    if (width) *width = bDisplayInfo.width;
    if (height) *height = bDisplayInfo.height;
    if (colourBits) *colourBits = bDisplayInfo.colourBits;
    if (zBits) *zBits = bDisplayInfo.zBits;
}

int bGetDisplayFrequency() { return VIGetTvFormat() == VI_NTSC ? 60 : 50; }

// Without a running display the offset is just kept, and ChooseDisplay applies it at the next
// opening.
void bdSetScreenOffset(int x, int y) {
    s_offsetX = std::clamp(x, -kMaxScreenOffset, kMaxScreenOffset);
    s_offsetY = std::clamp(y, -kMaxScreenOffset, kMaxScreenOffset);
    if (!bDisplayInfo.started) return;
    PlacePicture();
    VIConfigure(&bDisplayInfo.renderMode);
    VIFlush();
}

int bdGetScanline() { return -1; }
int bdScreenshot(const char*) { return 0; }

void bSetZBuffer(GXZFmt16 depthFormat) {
    GXSetPixelFmt(bDisplayInfo.renderMode.aa ? GX_PF_RGB565_Z16 : GX_PF_RGBA6_Z24, depthFormat);
}

int bdSetVsyncCallback(void (*callback)(void* context), void* context) {
    s_vsyncCallback = callback;
    s_vsyncContext = context;
    return 1;
}

int bdSetPreFlipCallback(int (*callback)(void* context), void* context) {
    s_preFlipCallback = callback;
    s_preFlipContext = context;
    return 1;
}

// Judges the size and changes nothing: 0x10000 passes, 0x10010 fails because it is no multiple of
// 32.
int bUpdateFifoSize(uint32_t size) { return size >= 0x10000 && size % 32 == 0; }
void bEnableGPHangWorkaround() {}
