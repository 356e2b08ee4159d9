// The video interface: shows a frame buffer on the screen, 60 times a second.
//
// Settings are collected, released together by VIFlush, and take effect at the retrace after that.
// A flush after VISetNextFrameBuffer shows a picture, even when the buffer is the same: frames are counted so.
#pragma once

#include <cstdint>

enum VITVMode { VI_TVMODE_NTSC_INT = 0, VI_TVMODE_PAL_INT = 4, VI_TVMODE_MPAL_INT = 8, VI_TVMODE_EURGB60_INT = 20 };
enum VIXFBMode { VI_XFBMODE_SF = 0, VI_XFBMODE_DF = 1 };  // one field, or both, in a frame buffer

struct GXRenderModeObj {
    VITVMode viTVmode = VI_TVMODE_NTSC_INT;
    uint16_t fbWidth = 0;
    uint16_t efbHeight = 0;  // lines drawn at a time
    uint16_t xfbHeight = 0;  // lines of the frame buffer
    int16_t viXOrigin = 0;   // place and size of the picture on the raster, 720 pixels wide
    int16_t viYOrigin = 0;
    uint16_t viWidth = 0;
    uint16_t viHeight = 0;
    VIXFBMode xFBmode = VI_XFBMODE_SF;
    uint8_t field_rendering = 0;
    uint8_t aa = 0;
    uint8_t sample_pattern[12][2] = {};
    uint8_t vfilter[7] = {};
};

// Interlaced modes with the deflicker filter (Df) or anti-aliased (Aa).
extern const GXRenderModeObj GXNtsc480IntDf, GXNtsc480IntAa;
extern const GXRenderModeObj GXPal528IntDf, GXPal524IntAa;
extern const GXRenderModeObj GXMpal480IntDf, GXMpal480IntAa;
extern const GXRenderModeObj GXEurgb60Hz480IntDf, GXEurgb60Hz480IntAa;

void VIInit();
void VIConfigure(const GXRenderModeObj* mode);
void VISetNextFrameBuffer(void* frameBuffer);
void VISetBlack(bool black);
void VIFlush();
void VIWaitForRetrace();

constexpr uint32_t VI_NTSC = 0, VI_PAL = 1, VI_MPAL = 2;
uint32_t VIGetTvFormat();
uint32_t VIGetNextField();  // 1 when the next field is the upper one, else 0

// Called at interrupt level, before and after the flushed settings take effect. Both return the callback before.
using VIRetraceCallback = void (*)(uint32_t retraceCount);
VIRetraceCallback VISetPreRetraceCallback(VIRetraceCallback callback);
VIRetraceCallback VISetPostRetraceCallback(VIRetraceCallback callback);
