/*
 * Plays one film in a loop that runs once per retrace, with all its state in bVideoInfo, which the
 * player's callbacks and the sound callback reach too. Pictures go straight to the frame buffer
 * or, with BVIDEOPLAY_TOTEXTURE, through a texture that is drawn and then copied there. Sound runs
 * beside the loop: two blocks take turns, one being filled while the other plays. OpenFilm, Play
 * and Release follow in this order, and the sound must be stopped before Release, since its
 * callback uses bVideoInfo.
 */
#include "bDisplay/video.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "bDisplay/display.h"
#include "bDisplay/filmPlayer.h"
#include "bDisplay/filmReader.h"
#include "bDisplay/splash.h"
#include "bInput/input.h"
#include "bKernel/file.h"
#include "bKernel/heap.h"
#include "bKernel/log.h"
#include "bKernel/reset.h"
#include "console/ai.h"
#include "console/host.h"
#include "console/os.h"

constexpr uint32_t quitButton[] = {BPAD_A_PRESSURE,   BPAD_B_PRESSURE,   BPAD_X, BPAD_Y, BPAD_Z, BPAD_START,
                                   BPAD_LEFT_TRIGGER, BPAD_RIGHT_TRIGGER};
constexpr int noofQuitButtons = std::size(quitButton);

constexpr int bGlobalVideoVolume = 255;

struct _TBVideoInfo {
    uint32_t flags = 0;
    _TBVideoSize size;
    void* frameBuffers[2] = {};
    HVQM4PlayerObj player;
    void* buffer = nullptr;         // the player's
    _TBTexture* texture = nullptr;  // for BVIDEOPLAY_TOTEXTURE
    int16_t* soundBuffer[2] = {};
    // Index of the block handed over last, which waits its turn or is starting to play.
    int soundFilled = 0;
    bool soundEnds = false;
    // Blocks of silence handed over since soundEnds was set; StopSound waits for the second.
    int silentBlocks = 0;
    AIDCallback soundCallbackBefore = nullptr;
    _TBIChannelMap* quitMap = nullptr;
    _TBVideoCallback callback = nullptr;
    void* context = nullptr;
};
static _TBVideoInfo* bVideoInfo;  // while a film plays

// ---- Sound

constexpr int kSoundBlockSamples = kFilmSoundBlock / sizeof(int16_t);

static void PlaySoundBuffer() { AIInitDMA(bVideoInfo->soundBuffer[bVideoInfo->soundFilled], kFilmSoundBlock); }

// Swaps to the other block, fills it and queues it behind the one now playing. The block is
// cleared first, so it stays silent once soundEnds is set. The flush is needed because the DMA
// reads memory and not the cache.
static void bVideoAudioCallBack() {
    bVideoInfo->soundFilled ^= 1;
    int16_t* const samples = bVideoInfo->soundBuffer[bVideoInfo->soundFilled];
    std::fill_n(samples, kSoundBlockSamples, 0);
    if (bVideoInfo->soundEnds)
        ++bVideoInfo->silentBlocks;
    else
        HVQM4PlayerAudioNextFrame(&bVideoInfo->player, samples, kFilmSoundBlock, bGlobalVideoVolume / 2);
    DCFlushRange(samples, kFilmSoundBlock);
    PlaySoundBuffer();
}

// The callback before is kept for StopSound to put back. Block 0 goes out as it was allocated, and
// the film's sound begins with block 1, at the first callback.
static void StartSound() {
    bVideoInfo->soundCallbackBefore = AIRegisterDMACallback(bVideoAudioCallBack);
    PlaySoundBuffer();
    AIStartDMA();
}

// A sound that is cut off pops. The block that waits fades out, and the one behind it, which is silent, is cut off.
static void StopSound() {
    constexpr int kLongestWait = 6;  // retraces
    // Set before the fade, so that the callback puts no more of the film's sound behind the fading
    // block.
    bVideoInfo->soundEnds = true;
    int16_t* const samples = bVideoInfo->soundBuffer[bVideoInfo->soundFilled];
    // Falls in a straight line from full loudness at the first sample to 1 / kSoundBlockSamples of
    // it at the last.
    for (int i = 0; i < kSoundBlockSamples; ++i)
        samples[i] = int16_t(samples[i] * (kSoundBlockSamples - i) / kSoundBlockSamples);
    DCFlushRange(samples, kFilmSoundBlock);
    // The first silent block is queued behind the fading one; when the second is queued, the fade
    // is over and silence plays. The limit of 6 retraces keeps this from hanging if no callback
    // comes.
    for (int i = 0; i < kLongestWait && bVideoInfo->silentBlocks < 2; ++i) VIWaitForRetrace();
    AIStopDMA();
    AIRegisterDMACallback(bVideoInfo->soundCallbackBefore);
}

// ---- Pictures

static void ClearFrameBuffers() {
    // Luma 16 and chroma 128 give black, and the two alternate byte by byte in the frame buffer.
    // Zeros would not be black.
    constexpr uint8_t kBlack[] = {16, 128};
    const uint32_t bytes = bFrameBufferRowBytes() * bDisplayInfo.height;
    for (void* frameBuffer : bVideoInfo->frameBuffers) {
        if (!frameBuffer) continue;
        for (uint32_t i = 0; i < bytes; i++) static_cast<uint8_t*>(frameBuffer)[i] = kBlack[i % 2];
        DCStoreRange(frameBuffer, bytes);
    }
}

static void bVideoBeforeDraw(void** frameBuffer) {
    *frameBuffer = bVideoInfo->texture ? nullptr : bDisplayInfo.frameBufferDrawn;
}

// Without a new picture the buffers are not swapped, so the last one stays on the screen. With a
// texture, what DrawPicture drew must first be copied to the frame buffer that is about to be
// shown.
static void bVideoDoneDraw(void*, bool drawn) {
    if (!drawn) return;
    if (bVideoInfo->texture) {
        GXCopyDisp(bDisplayInfo.frameBufferDrawn, true);
    }
    bShowFrameBuffer();
}

static void ConvertYuv2Tpl(const uint8_t* picture, uint32_t) {
    _TBTexture* const texture = bVideoInfo->texture;
    uint8_t* const texels = bdLockTexture(texture, 0, nullptr, nullptr, nullptr, nullptr, nullptr);
    if (!texels) return;
    Yuv4112TplRGBA8(picture, texture->width, texture->height, texels);
    bdUnlockTexture(texture, 0, BUNLOCK_PIXELS);
}

// Without a callback the answer is 1, which means go on for each reason.
static int Call(EBVideoReasonCode reason, void* info) {
    return bVideoInfo->callback ? bVideoInfo->callback(reason, 0, info, bVideoInfo->context) : 1;
}

// The callback gets a copy, so it can put another texture in info for this one picture, and the
// film's own remains in bVideoInfo. Waiting for the drawing to finish keeps the next picture from
// being written into texels still being read.
static void DrawPicture(uint32_t) {
    _TBVideoTexture info = {bVideoInfo->texture, bVideoInfo->size};
    if (Call(BVIDEO_TEXTURE, &info)) bdDrawSplash(info.texture, -1, -1, 0);
    GXDrawDone();
}

// ---- Set-up

// A button that is held counts after its release.
static void MakeQuitMap() {
    _TBIChannelMap* const map = bVideoInfo->quitMap = biCreateMap(noofQuitButtons);
    // Without a map the film still plays, but no button skips it.
    if (!map) return;
    for (uint32_t button : quitButton) {
        _TBIInputChannel* channel = biCreateChannel(map, "Quit", BCHANNEL_DIGITAL, BCHANNEL_DEBOUNCE, 0, 0, 0);
        biBindInput(channel, button | BINPUT_PORT(kBothPorts), 0);
        biForceDebounce(channel);
    }
    if (!(bVideoInfo->flags & BVIDEOPLAY_NONEXCLUSIVE)) bExclusiveMap = map;
}

// On failure it returns at once and leaves what it has made to Release. The buffer can only be
// allocated after the film is open, as its size comes from the player.
static bool OpenFilm(const char* path) {
    _TBVideoInfo& video = *bVideoInfo;
    for (int16_t*& buffer : video.soundBuffer) {
        buffer = static_cast<int16_t*>(bkHeapCalloc(kFilmSoundBlock, 0, BHEAP_DISPLAY));
        if (!buffer) return false;
    }
    video.frameBuffers[0] = bDisplayInfo.frameBuffer1;
    video.frameBuffers[1] = bDisplayInfo.frameBuffer2;
    HVQM4PlayerCreate(video.frameBuffers, video.frameBuffers[1] ? 2 : 1);
    if (!HVQM4Init() || HVQM4PlayerOpen(path, &video.player) != 0) return false;

    video.size = {HVQM4PlayerGetWidth(&video.player), HVQM4PlayerGetHeight(&video.player)};
    video.buffer = bkHeapCalloc(HVQM4PlayerGetBufferSize(&video.player), 0, BHEAP_DISPLAY);
    if (!video.buffer) return false;
    HVQM4PlayerSetBuffer(&video.player, video.buffer);
    HVQM4PlayerSetBeforeDraw(bVideoBeforeDraw);
    HVQM4PlayerSetDoneDraw(bVideoDoneDraw);
    if (!(video.flags & BVIDEOPLAY_TOTEXTURE)) return true;
    bkPrintf("BVIDEOPLAY_TOTEXTURE ...\n");
    video.texture = bdCreateTexture(video.size.width, video.size.height, 1, 1, 0);
    HVQM4PlayerSetDonePictureDecode(&video.player, ConvertYuv2Tpl);
    HVQM4PlayerSetDispPicture(&video.player, DrawPicture);
    return video.texture != nullptr;
}

// Also called when OpenFilm has failed partway. The player is closed before the buffer it works in
// is freed.
static void Release() {
    _TBVideoInfo& video = *bVideoInfo;
    HVQM4PlayerClose(&video.player);
    HVQM4PlayerRelease();
    HVQM4Shutdown();
    if (video.texture) bDeleteTexture(video.texture);
    bkHeapFree(video.buffer, "buffer");
    for (int16_t* buffer : video.soundBuffer) bkHeapFree(buffer, "bVideoInfo->SoundBuffer");
    biDeleteMap(video.quitMap);  // which also ends being the exclusive one
    bkHeapDelete(std::exchange(bVideoInfo, nullptr), "bVideoInfo");
}

// ---- Playing

// The film stands still meanwhile. The message was drawn where the pictures don't reach, too.
static void ServeDiscErrors() {
    if (!bDriveError()) return;
    HVQM4PlayerPause(&bVideoInfo->player);
    bHandleDVDErrors();
    ClearFrameBuffers();
    HVQM4PlayerPlay(&bVideoInfo->player, 0);
}

static bool QuitIsPressed() {
    const _TBIChannelMap* const map = bVideoInfo->quitMap;
    return map &&
           std::any_of(map->channels, map->channels + map->count, [](const auto& c) { return c.value != 0; });
}

// Damaged data counts as played, so callers can't tell it from a normal end. Disc errors are
// served before the buttons are read and the callback is asked, and a closing host ends the film
// without asking it.
static EBVideoResult PlayFilm(const char* path) {
    _TBVideoInfo& video = *bVideoInfo;
    while (true) {
        const uint32_t status = HVQM4PlayerStatus(&video.player);
        if (status == BFILM_READ_ERROR) bkPrintf("bdVideoPlayStream: %s is damaged and ends early\n", path);
        if (status == BFILM_READ_ERROR || status == BFILM_STOPPED) return BVIDEO_PLAYED;
        ServeDiscErrors();
        bResetCheck(BRESET_CHECK);
        biReadDevices();
        if (QuitIsPressed()) return BVIDEO_SKIPPED;
        if (HostClosing() || !Call(BVIDEO_PICTURE, &video.size)) return BVIDEO_STOPPED;
        HVQM4PlayerDrawPicture();
        VIWaitForRetrace();
        // Counts retraces even when no new picture came, so that stamps taken from bFlipCount
        // during the film grow old as usual.
        ++bFlipCount;
    }
}

static EBVideoResult Play(const char* path) {
    _TBVideoInfo& video = *bVideoInfo;
    if (video.flags & BVIDEOPLAY_PRINTSIZE)
        bkPrintf("  Dimensions : %d x %d\n", video.size.width, video.size.height);
    if (!(video.flags & BVIDEOPLAY_NOSKIP)) MakeQuitMap();
    // A refusal comes before the sound starts, so there is nothing to stop.
    if (!Call(BVIDEO_START, &video.size)) return BVIDEO_REFUSED;

    // Cleared before the screen is unblanked, or old contents would show until the first picture.
    ClearFrameBuffers();
    if (std::exchange(bDisplayInfo.blackUntilFlip, 0)) VISetBlack(false);
    StartSound();
    const uint32_t draw = video.texture ? 0 : BFILM_DRAW;
    HVQM4PlayerPlay(&video.player, draw | BFILM_SOUND);
    const EBVideoResult result = PlayFilm(path);
    StopSound();
    return result;
}

EBVideoResult bdVideoPlayStream(const char* path, uint32_t flags, _TBVideoCallback callback, void* context) {
    bVideoInfo = bkHeapNew<_TBVideoInfo>(BHEAP_DISPLAY);
    if (!bVideoInfo) return BVIDEO_FAILED;
    bVideoInfo->flags = flags;
    bVideoInfo->callback = callback;
    bVideoInfo->context = context;
    if (!OpenFilm(path)) {
        bkPrintf("Unable to load %s\n", path);
        Release();
        return BVIDEO_FAILED;
    }
    const EBVideoResult result = Play(path);
    // The size is copied because BVIDEO_END comes after Release, when bVideoInfo is NULL; for the
    // same reason the callback is called directly and not through Call. It also comes after a
    // refusal, but not after BVIDEO_FAILED.
    _TBVideoSize size = bVideoInfo->size;
    Release();
    if (callback) callback(BVIDEO_END, 0, &size, context);
    return result;
}
