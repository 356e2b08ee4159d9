/*
 * Plays the part of the console's video output: it takes settings from the game, keeps the beat of
 * 60 retraces a second and passes pictures on to the window and the host. Settings move through
 * three stages: the VI calls change the next ones, VIFlush makes them the flushed ones, and a
 * retrace makes those the shown ones. Pictures are counted at the flush and not at the retrace.
 * Retrace runs as a callback that sets itself up again, and it also wakes the threads in
 * VIWaitForRetrace and spreads the wish to close.
 */
#include "console/vi.h"

#include <png.h>

#include <utility>

#include "frameBuffer.h"
#include "processor.h"
#include "run.h"
#include "service.h"
#include "window.h"

namespace {

// 40,500,000 / 60 = 675,000 ticks, without a remainder.
constexpr OSTime kRetracePeriod = kTicksPerSecond / 60;
constexpr int kVisibleLeft = 40;  // the window shows the raster from here on

constexpr GXRenderModeObj Interlaced(VITVMode tvMode, uint16_t lines, bool antiAliased) {
    GXRenderModeObj mode;
    mode.viTVmode = tvMode;
    mode.fbWidth = 640;
    // With anti-aliasing the embedded frame buffer holds half the lines and two more: 242 for 480,
    // 264 for 524.
    mode.efbHeight = antiAliased ? lines / 2 + 2 : lines;
    mode.xfbHeight = lines;
    mode.viXOrigin = 40;
    // Centres the lines in the height of the raster: 528 lines in PAL begin at (574 - 528) / 2 =
    // 23, 480 in the other modes at 0.
    mode.viYOrigin = ((tvMode == VI_TVMODE_PAL_INT ? 574 : 480) - lines) / 2;
    mode.viWidth = 640;
    mode.viHeight = lines;
    mode.xFBmode = VI_XFBMODE_DF;
    mode.aa = antiAliased;
    return mode;
}

struct Settings {
    GXRenderModeObj mode = Interlaced(VI_TVMODE_NTSC_INT, 480, false);
    void* frameBuffer = nullptr;
    bool black = false;
};

struct Video {
    Settings next, flushed, shown;
    bool newPicture = false;  // since the last flush
    int pictures = 0;
    // Begins as an empty picture rather than null, so HostShownPicture can be asked before the
    // first one.
    std::shared_ptr<const Picture> picture = std::make_shared<Picture>();  // the last one shown
    bool pictureBlack = false;
    uint32_t retraces = 0;
    OSTime nextRetrace = 0;
    VIRetraceCallback preRetrace = nullptr;
    VIRetraceCallback postRetrace = nullptr;
};
Video g_video;

std::shared_ptr<const Picture> PictureOf(const Settings& settings) {
    return ReadFrameBuffer(settings.frameBuffer, settings.mode.fbWidth, settings.mode.xfbHeight);
}

void WriteShot(const std::string& file) {
    // Goes through HostShownPicture, so a picture flushed as black is written black.
    const HostPicture picture = HostShownPicture();
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = picture.width;
    image.height = picture.height;
    image.format = PNG_FORMAT_RGB;
    if (!png_image_write_to_file(&image, file.c_str(), 0, picture.rgb.data(), 0, nullptr))
        ReportFailure("Picture %d could not be written to %s: %s", g_video.pictures, file.c_str(), image.message);
}

void ShowPicture() {
    // Counted first: the first picture is number 1, and shots are compared with this number. The
    // picture and its blackness must also be set before WriteShot reads them.
    g_video.pictures++;
    g_video.picture = PictureOf(g_video.flushed);
    g_video.pictureBlack = g_video.flushed.black;
    for (const HostShot& shot : Options().shots)
        if (shot.picture == g_video.pictures) WriteShot(shot.file);
    PictureShown(g_video.pictures);
}

void PostToWindow(const Settings& settings) {
    const GXRenderModeObj& mode = settings.mode;
    ShowInWindow({.picture = settings.black ? nullptr : PictureOf(settings),
                  .x = mode.viXOrigin - kVisibleLeft,
                  .y = mode.viYOrigin,
                  .width = mode.viWidth,
                  .height = mode.viHeight});
}

void Retrace() {
    // Counted from the time that was due, so that a late service point doesn't shift the retraces
    // after it.
    g_video.nextRetrace += kRetracePeriod;
    CallAt(g_video.nextRetrace, Retrace);
    g_video.retraces++;
    // What this callback flushes is still shown at this retrace; what the later one flushes has to
    // wait for the next.
    if (g_video.preRetrace) g_video.preRetrace(g_video.retraces);
    g_video.shown = g_video.flushed;
    if (!Options().headless) PostToWindow(g_video.shown);
    if (g_video.postRetrace) g_video.postRetrace(g_video.retraces);
    // The counter's address is what VIWaitForRetrace waits for. The counter has gone up before
    // this, so the woken threads see the change.
    Wake(&g_video.retraces);
    if (HostClosing()) {
        NoticeClosing();
        // Repeated at each retrace while closing is wanted, so a thread that waits again is
        // released again.
        WakeAllForClosing();
    }
}

}  // namespace

const GXRenderModeObj GXNtsc480IntDf = Interlaced(VI_TVMODE_NTSC_INT, 480, false);
const GXRenderModeObj GXNtsc480IntAa = Interlaced(VI_TVMODE_NTSC_INT, 480, true);
const GXRenderModeObj GXPal528IntDf = Interlaced(VI_TVMODE_PAL_INT, 528, false);
const GXRenderModeObj GXPal524IntAa = Interlaced(VI_TVMODE_PAL_INT, 524, true);
const GXRenderModeObj GXMpal480IntDf = Interlaced(VI_TVMODE_MPAL_INT, 480, false);
const GXRenderModeObj GXMpal480IntAa = Interlaced(VI_TVMODE_MPAL_INT, 480, true);
const GXRenderModeObj GXEurgb60Hz480IntDf = Interlaced(VI_TVMODE_EURGB60_INT, 480, false);
const GXRenderModeObj GXEurgb60Hz480IntAa = Interlaced(VI_TVMODE_EURGB60_INT, 480, true);

void StartVideo() {
    // Also drops the callbacks and counts of an earlier run.
    g_video = {};
    g_video.nextRetrace = ConsoleTime() + kRetracePeriod;
    CallAt(g_video.nextRetrace, Retrace);
}

void VIInit() {
    // Resets only the settings being prepared; what is shown stays until the next VIFlush.
    g_video.next = {};
    ServicePoint();
}

void VIConfigure(const GXRenderModeObj* mode) {
    g_video.next.mode = *mode;
    ServicePoint();
}

void VISetNextFrameBuffer(void* frameBuffer) {
    g_video.next.frameBuffer = frameBuffer;
    // Set even if the address is the same as before, since a game may draw again into the same
    // buffer.
    g_video.newPicture = true;
    ServicePoint();
}

void VISetBlack(bool black) {
    g_video.next.black = black;
    ServicePoint();
}

void VIFlush() {
    g_video.flushed = g_video.next;
    // A flush that changes just the mode or the blackness is not counted as a picture.
    if (std::exchange(g_video.newPicture, false)) ShowPicture();
    ServicePoint();
}

void VIWaitForRetrace() {
    // Waits again if it was woken without a retrace. Testing for a difference also holds when the
    // counter wraps round to 0.
    const uint32_t before = g_video.retraces;
    while (g_video.retraces == before) Wait(&g_video.retraces);
    ServicePoint();
}

uint32_t VIGetTvFormat() {
    ServicePoint();
    return VI_NTSC;
}

uint32_t VIGetNextField() {
    ServicePoint();
    // Read after the service point, which may have run a retrace; the field alternates between 0
    // and 1 with each.
    return g_video.retraces & 1;
}

VIRetraceCallback VISetPreRetraceCallback(VIRetraceCallback callback) {
    const VIRetraceCallback before = std::exchange(g_video.preRetrace, callback);
    ServicePoint();
    return before;
}

VIRetraceCallback VISetPostRetraceCallback(VIRetraceCallback callback) {
    const VIRetraceCallback before = std::exchange(g_video.postRetrace, callback);
    ServicePoint();
    return before;
}

HostPicture HostShownPicture() {
    const Picture& shown = *g_video.picture;
    // The bytes begin as 0, so a black picture is complete here and keeps its size.
    HostPicture picture{shown.width, shown.height, std::vector<uint8_t>(shown.pixels.size() * 3)};
    if (g_video.pictureBlack) return picture;
    uint8_t* out = picture.rgb.data();
    // The lowest byte comes first and the highest is left out: 0x00332211 gives 11, 22, 33.
    for (const uint32_t pixel : shown.pixels)
        for (int shift = 0; shift < 24; shift += 8) *out++ = uint8_t(pixel >> shift);
    return picture;
}

int HostPicturesShown() { return g_video.pictures; }
