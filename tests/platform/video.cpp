/*
 * Checks which picture the video interface shows, and when. A frame buffer has two forms: the
 * full-colour picture of the last copy, and the brightness and colour pairs in its memory, which
 * take over once DCStoreRange reports them. Each test starts the host, sets a mode of 16 x 4
 * pixels and then shows, counts or waits for pictures.
 */
#include <cstring>
#include <string>
#include <vector>

#include "console/host.h"
#include "console/os.h"
#include "console/vi.h"
#include "frameBuffer.h"

namespace {

constexpr int kWidth = 16, kHeight = 4;
// Two bytes a pixel, as two neighbours share their colour values.
alignas(32) uint8_t g_frameBuffer[kWidth * kHeight * 2];

void SetUpVideo() {
    VIInit();
    GXRenderModeObj mode = GXNtsc480IntDf;
    mode.fbWidth = kWidth;
    mode.xfbHeight = kHeight;
    VIConfigure(&mode);
}

// Fills the full-colour picture and also writes its lines to the memory as pairs, as a copy would.
void FillByCopy(uint32_t color) {
    Picture& picture = BeginFrameBuffer(g_frameBuffer, kWidth, kHeight);
    picture.pixels.assign(picture.pixels.size(), color);
    StoreLines(picture, 0, kHeight, g_frameBuffer);
}

// Sets and flushes the buffer, then returns red, green and blue of pixel x in the first row.
std::vector<int> Show(int x = 0) {
    VISetNextFrameBuffer(g_frameBuffer);
    VIFlush();
    const HostPicture picture = HostShownPicture();
    EXPECT_EQ(picture.width, kWidth);
    EXPECT_EQ(picture.height, kHeight);
    const auto pixel = picture.rgb.begin() + x * 3;
    return {pixel, pixel + 3};
}

using Color = std::vector<int>;

TEST(Video, ShowsTheCopyInFullColourAndDirectWritesAsPairs) {
    HostStart({});
    SetUpVideo();
    FillByCopy(0xFF332211);
    EXPECT_EQ(Show(), Color({0x11, 0x22, 0x33}));

    // Both ways through the pairs keep a colour to within the rounding of a step or two.
    DCStoreRange(g_frameBuffer, sizeof g_frameBuffer);
    const Color color = Show();
    for (int i = 0; i < 3; i++) EXPECT_NEAR(color[i], 0x11 * (i + 1), 3);

    // Brightness of the first pixel, shared blue difference, brightness of the second, shared red
    // difference. 235 is white, 16 is black, and 128 means no colour.
    const uint8_t whiteAndBlack[4] = {235, 128, 16, 128};
    std::memcpy(g_frameBuffer, whiteAndBlack, sizeof whiteAndBlack);
    EXPECT_EQ(Show(), color) << "memory counts once it is stored";
    DCStoreRange(g_frameBuffer, sizeof whiteAndBlack);
    EXPECT_EQ(Show(0), Color({255, 255, 255}));
    EXPECT_EQ(Show(1), Color({0, 0, 0}));
    // Only four bytes were stored, so the third pixel keeps its colour.
    EXPECT_EQ(Show(2), color);

    FillByCopy(0xFF332211);
    VISetBlack(true);
    EXPECT_EQ(Show(), Color({0, 0, 0}));
    VISetBlack(false);
    EXPECT_EQ(Show(), Color({0x11, 0x22, 0x33}));
}

TEST(Video, CountsAFlushAfterTheNextFrameBufferWasSet) {
    std::vector<int> counted;
    HostStart({.onPicture = [&](int picture) { counted.push_back(picture); }});
    SetUpVideo();
    // No buffer has been set yet, so this flush does not count, nor does the second of the two in
    // a row below.
    VIFlush();
    VISetNextFrameBuffer(g_frameBuffer);
    EXPECT_EQ(HostPicturesShown(), 0);
    VIFlush();
    VIFlush();
    VISetNextFrameBuffer(g_frameBuffer);
    VIFlush();
    EXPECT_EQ(counted, std::vector({1, 2}));
}

std::string g_trace;

TEST(Video, CallsBackAroundEachRetrace) {
    HostStart({});
    SetUpVideo();
    VISetPreRetraceCallback([](uint32_t count) { g_trace += "<" + std::to_string(count); });
    VISetPostRetraceCallback([](uint32_t count) { g_trace += std::to_string(count) + ">"; });
    const uint32_t field = VIGetNextField();
    VIWaitForRetrace();
    EXPECT_NE(VIGetNextField(), field);
    VIWaitForRetrace();
    // Each callback writes its count on its own side: before and after retrace 1, then before and
    // after retrace 2.
    EXPECT_EQ(g_trace, "<11><22>");
}

}  // namespace
