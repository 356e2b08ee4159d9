/*
 * Creates off-screen targets, switches drawing between them and the screen, and makes their copies
 * usable as colour or depth textures. The targets hang in a ring around bRenderTargetList, which
 * also stands in for the screen when no target is current. All drawing happens in the one frame
 * buffer, so bdSetRenderTarget must first save the picture of the target being left before it sets
 * up the next. The fog, alpha and environment map functions work on the shared bRenderState and
 * send their part to GX.
 */
#include "bDisplay/renderTarget.h"

#include <algorithm>
#include <utility>

#include "bActor/light.h"
#include "bDisplay/display.h"
#include "bDisplay/view.h"
#include "bKernel/heap.h"
#include "bKernel/log.h"

// Its links must point to itself before the first target is made, as bdCreateRenderTarget writes
// through prevTarget.
_TBRenderTarget bRenderTargetList;
_TBRenderTarget* bCurrentRenderTarget = nullptr;

// The format that sizes the buffer and the one used for copying differ for 4 bits: the texture is
// I4, but GX fills it through GX_CTF_R4, which takes the red channel.
struct ColourRow {
    EBTextureFormat format;
    GXTexFmt texels, copy;
    int bitsPerPixel;
};

static const ColourRow& ColourFormat(int colourBits) {
    static constexpr ColourRow kRGBA8 = {BTEXFORMAT_RGBA8, GX_TF_RGBA8, GX_TF_RGBA8, 32};
    static constexpr ColourRow kI4 = {BTEXFORMAT_I4, GX_TF_I4, GX_CTF_R4, 4};
    static constexpr ColourRow kRGB565 = {BTEXFORMAT_RGB565, GX_TF_RGB565, GX_TF_RGB565, 16};
    // Any depth other than 32 or 4 bits ends up as 16-bit RGB565.
    return colourBits == 32 ? kRGBA8 : colourBits == 4 ? kI4 : kRGB565;
}

// Expects a value that has passed SoundZBits and is not 0; what is neither 8 nor 16 is then 24.
static GXTexFmt DepthFormat(int zBits) { return zBits == 8 ? GX_TF_Z8 : zBits == 16 ? GX_TF_Z16 : GX_TF_Z24X8; }

// ---- Creating and deleting

static void ClampToScreen(const char* what, int* size, int screen) {
    // A target is drawn in the frame buffer, so it cannot be larger than the screen. Zero and
    // negative sizes pass here and are refused by bdCreateRenderTarget.
    if (*size <= screen) return;
    if (bIsVerbose(BVERBOSE_DISPLAY)) {
        bkPrintf(
            "bdCreateRenderTarget: *** specified %s (%d) exceeds screen %s (%d) and cannot be used, clamping to "
            "%d ***\n",
            what, *size, what, screen, screen);
    }
    *size = screen;
}

// 0 is valid and means no depth copy. 32 becomes 24, and any other odd value, such as 12, becomes
// 16.
static int SoundZBits(int zBits) {
    if (zBits == 0 || zBits == 8 || zBits == 16 || zBits == 24) return zBits;
    const int forced = zBits == 32 ? 24 : 16;
    bkPrintf("bdCreateRenderTarget: Invalid Z buffer size (%d bits): Forcing to %d bit\n", zBits, forced);
    return forced;
}

// Returns 0 when memory runs out. A depth buffer obtained before the failure stays in zData for
// the caller to free.
static int AllocateCopies(_TBRenderTarget* target) {
    if (target->zBits) {
        const GXTexFmt format = DepthFormat(target->zBits);
        const uint32_t bytes = GXGetTexBufferSize(target->width, target->height, format, false, 0);
        target->zData = static_cast<uint8_t*>(bAllocatePixels(bytes));
        if (!target->zData) {
            bkPrintf("bdCreateRenderTarget[3]: Out of memory\n");
            return 0;
        }
    }
    const ColourRow& colour = ColourFormat(target->colourBits);
    const uint32_t bytes = GXGetTexBufferSize(target->width, target->height, colour.texels, false, 0);
    target->image = bAllocatePixels(bytes);
    if (!target->image) {
        bkPrintf("bdCreateRenderTarget[1]: Out of memory\n");
        return 0;
    }
    target->format = colour.format;
    target->pixels = static_cast<uint8_t*>(target->image);
    // Counted from the buffer, which GX pads to whole tiles. A 100 by 50 target in RGB565 is
    // padded to 100 by 52: 10400 bytes, times 8, divided by 16, gives 5200 pixels rather than
    // 5000.
    target->pixelsPerFrame = bytes * 8 / colour.bitsPerPixel;
    return 1;
}

_TBRenderTarget* bdCreateRenderTarget(int width, int height, int colourBits, int zBits, uint32_t flags) {
    constexpr uint16_t kTextureFlags = 32;
    ClampToScreen("width", &width, bDisplayInfo.width);
    ClampToScreen("height", &height, bDisplayInfo.height);
    if (width <= 0 || height <= 0) return nullptr;
    auto* target = bkHeapNew<_TBRenderTarget>(BHEAP_DISPLAY);
    if (!target) return nullptr;
    const bool ownBits = flags & BTARGET_OWNBITS;
    target->width = width;
    target->height = height;
    // Without BTARGET_OWNBITS the two bit arguments are ignored and the display's are used.
    target->colourBits = ownBits ? colourBits : bDisplayInfo.colourBits;
    target->zBits = SoundZBits(ownBits ? zBits : bDisplayInfo.zBits);
    target->targetFlags = flags;
    target->flags = kTextureFlags;
    target->mipLevels = target->frames = 1;
    target->viewport = target->clip = {0, 0, width, height};
    target->flipStamp = bFlipCount - 1;
    if (!AllocateCopies(target)) {
        bkHeapFree(target->zData, "target->zData");
        bkHeapFree(target, "target");
        return nullptr;
    }
    // Linked in at the end of the ring, and only once both copies exist, so the failure path above
    // has nothing to unlink. In an empty ring prevTarget is the head itself, and both its links
    // then point to the new target.
    target->nextTarget = &bRenderTargetList;
    target->prevTarget = bRenderTargetList.prevTarget;
    target->prevTarget->nextTarget = bRenderTargetList.prevTarget = target;
    return target;
}

void bdDeleteRenderTarget(_TBRenderTarget* target) {
    if (!target) {
        // Each call unlinks the first target, so the loop ends when the head points to itself
        // again.
        while (bRenderTargetList.nextTarget != &bRenderTargetList)
            bdDeleteRenderTarget(bRenderTargetList.nextTarget);
        return;
    }
    // Must come before anything is freed: leaving the target copies the frame buffer into its
    // image and zData one last time.
    if (target == bCurrentRenderTarget) bdSetRenderTarget(nullptr, 0, 0, 0, 255, 1, 0);
    // The texture object lies inside the target, so zTexture would point into freed memory.
    if (bRenderState.zTexture == &target->zObject) bSetNoZTexture();
    target->prevTarget->nextTarget = target->nextTarget;
    target->nextTarget->prevTarget = target->prevTarget;
    bReleaseTexture(target);
    if (target->zData) bkHeapFree(target->zData, "target->zData");
    bkHeapFree(target, "target");
}

// ---- Drawing into a target

static void CopyOut(const _TBRenderTarget* target) {
    const GXRenderModeObj& mode = bDisplayInfo.renderMode;
    const bool unfiltered = target->targetFlags & BTARGET_NOFILTER;
    if (unfiltered) GXSetCopyFilter(false, mode.sample_pattern, false, mode.vfilter);
    GXSetTexCopySrc(0, 0, target->width, target->height);
    // Depth has to be copied before colour, because the colour copy clears the frame buffer, depth
    // included.
    if (target->zData) {
        GXSetTexCopyDst(target->width, target->height, DepthFormat(target->zBits));
        GXCopyTex(target->zData, false);
    }
    GXSetTexCopyDst(target->width, target->height, ColourFormat(target->colourBits).copy);
    bBeginCopyClear(BCLEAR_COLOUR | BCLEAR_DEPTH);
    GXCopyTex(target->image, true);
    bEndCopyClear();
    // Keeps later drawing from overtaking the copy in the pipeline.
    GXPixModeSync();
    if (unfiltered) GXSetCopyFilter(mode.aa, mode.sample_pattern, true, mode.vfilter);
}

int bdSetRenderTarget(_TBRenderTarget* target, int red, int green, int blue, int alpha, float depth,
                      uint32_t flags) {
    // The picture is saved even if the same target is set again, and CopyOut leaves the frame
    // buffer cleared.
    if (bCurrentRenderTarget) CopyOut(bCurrentRenderTarget);
    bCurrentRenderTarget = target;
    _TBRenderTarget* current = target ? target : &bRenderTargetList;
    bDisplayInfo.renderTarget = current;
    const _TBRectangle viewport = current->viewport, clip = current->clip;  // setting them stores them again
    bdSetViewport(viewport.x, viewport.y, viewport.width, viewport.height);
    bdSetClipRectangle(clip.x, clip.y, clip.width, clip.height);
    if (flags & (BCLEAR_COLOUR | BCLEAR_DEPTH)) bdClear(red, green, blue, alpha, depth, 0, flags);
    return 1;
}

void bdGetRenderTargetInfo(const _TBRenderTarget* target, int* width, int* height, int* colourBits, int* zBits) {
    if (width) *width = target->width;
    if (height) *height = target->height;
    if (colourBits) *colourBits = target->colourBits;
    if (zBits) *zBits = target->zBits;
}

void bdSetRenderTargetAsTexture(_TBRenderTarget* target, int stage) {
    const int height = target->height;
    // A target of 480 lines is bound as 240, and its real height is put back straight after.
    if (bDisplayInfo.renderMode.aa) target->height = height / 2;  // as many lines as were drawn
    bdSetTexture(stage, target);
    target->height = height;
}

// ---- Depth textures

void bSetNoZTexture() {
    if (!(bRenderState.tevFeatures & BTEVFEATURE_ZTEXTURE)) return;
    bRenderState.tevFeatures &= ~BTEVFEATURE_ZTEXTURE;
    bRenderState.zTexture = nullptr;
    GXSetZTexture(GX_ZT_DISABLE, GX_TF_Z8, 0);
    // GX reads a depth texture in the last active stage, so that stage gets the texture in its
    // record bound again.
    const int last = bRenderState.stagesInUse - 1;
    bSetTexture(last, bRenderState.stage[last].texture, bMainColourChannel, 1);
}

int bSetRenderTargetAsZTexture(_TBRenderTarget* target, int stage) {
    if (!target) {
        bSetNoZTexture();
        return 0;
    }
    // Stages count from 0, so with two texture stages this gives 2, the first one behind them. The
    // stage serves only to choose the wrap bits here.
    if (stage == -1) stage = bRenderState.textureStages;
    if (!target->zData) {
        GXSetZTexture(GX_ZT_DISABLE, GX_TF_Z8, 0);
        return 0;
    }
    const GXTexFmt format = DepthFormat(target->zBits);
    const uint32_t wrap = bRenderState.stage[stage].wrap;
    GXSetZTexture(GX_ZT_REPLACE, format, 0);
    GXInitTexObj(&target->zObject, target->zData, target->width, target->height, format,
                 wrap & BWRAP_REPEATS ? GX_REPEAT : GX_CLAMP, wrap & BWRAP_REPEATT ? GX_REPEAT : GX_CLAMP, false);
    // Unfiltered, since a mix of two neighbouring depths would belong to neither surface.
    GXInitTexObjLOD(&target->zObject, GX_NEAR, GX_NEAR, 0, 0, 0, false, true, GX_ANISO_1);
    bRenderState.tevFeatures |= BTEVFEATURE_ZTEXTURE;
    // The object is filled in and noted here but not loaded into a texture map. It belongs to the
    // target, which must live as long as it is in use.
    bRenderState.zTexture = &target->zObject;
    return 1;
}

// ---- Fog, global alpha, environment map

void bUpdateFog() {
    // The lock is tested here because bSetRenderState ignores it. With fog off nothing needs
    // sending, as switching it on sends the current range and colour.
    if (bdGetRenderState(BRENDERSTATE_FOG) && !bRenderState.lock[BRENDERSTATE_FOG]) {
        bSetRenderState(BRENDERSTATE_FOG, bdGetRenderState(BRENDERSTATE_FOG));
    }
}

void bdSetFogRange(float start, float end) {
    bRenderState.fogStart = start;
    bRenderState.fogEnd = end;
    // A range of 10 to 10000 gives 1/9990; an empty range gives 0 instead of a division by zero.
    bRenderState.fogScale = end != start ? 1 / (end - start) : 0;
    bUpdateFog();
}

void bdSetFogColour(int red, int green, int blue) {
    bRenderState.fogColour = {uint8_t(red), uint8_t(green), uint8_t(blue), 255};
    bUpdateFog();
}

void bSetGlobalAlpha(int alpha) {
    alpha = std::clamp(alpha, 0, 255);
    GXSetTevColor(GX_TEVREG1, {0, 0, 0, uint8_t(alpha)});
    // At 255 the alpha changes nothing, so the feature is dropped. An argument of 300 is clamped
    // to 255 and ends here too.
    if (alpha < 255)
        bRenderState.tevFeatures |= BTEVFEATURE_GLOBALALPHA;
    else
        bRenderState.tevFeatures &= ~BTEVFEATURE_GLOBALALPHA;
}

int bUpdateEnvironmentMapMatrix() {
    constexpr int kMaxStage = 10;
    const int stage = bRenderState.environmentStage;
    // The stage is stored plus one: 1 to 10 stand for texture stages 0 to 9, and 0 means there is
    // no environment map.
    if (stage < 1 || stage > kMaxStage) return 0;
    bCalcTotalMatrix();
    bdSetTextureMatrix(stage - 1, bNormalMatrix, nullptr);
    return 1;
}
