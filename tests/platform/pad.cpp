#include "console/pad.h"

#include "console/host.h"
#include "console/vi.h"

namespace {

PADStatus ReadPad(int port) {
    PADStatus pads[PAD_PORTS];
    PADRead(pads);
    PADClamp(pads);
    return pads[port];
}

void ShowPicture() {
    static uint16_t picture[640 * 480];
    VIConfigure(&GXNtsc480IntDf);
    VISetNextFrameBuffer(picture);
    VIFlush();
    VIWaitForRetrace();
}

TEST(Pads, FollowsThePadFile) {
    HostStart({.pads = "# walk, then jump\n"
                       "1-2 1 stick=0.5,-1 a\n"
                       "2-3 1 a b start   # overlaps\r\n"
                       "\n"
                       "2-2 3 off\n"
                       "3-9\t3 cstick=-1,1 l z up\n"});
    PADInit();
    VIInit();
    const struct {
        int port = 0, error = 0, button = 0, x = 0, y = 0, cx = 0, cy = 0, left = 0, right = 0;
    } pictures[3][3] = {
        {{0, 0, 0x0100, 36, -72}, {1, -1}, {2, 0}},
        {{0, 0, 0x1300, 36, -72}, {1, -1}, {2, -1}},
        {{0, 0, 0x1300}, {1, -1}, {2, 0, 0x0058, 0, 0, -59, 59, 150, 0}},
    };
    for (const auto& picture : pictures) {
        SCOPED_TRACE(HostPicturesShown() + 1);
        for (const auto& row : picture) {
            const PADStatus pad = ReadPad(row.port);
            EXPECT_EQ(pad.err, row.error) << row.port;
            EXPECT_EQ(pad.button, row.button) << row.port;
            EXPECT_EQ(pad.stickX, row.x);
            EXPECT_EQ(pad.stickY, row.y);
            EXPECT_EQ(pad.substickX, row.cx);
            EXPECT_EQ(pad.substickY, row.cy);
            EXPECT_EQ(pad.triggerLeft, row.left);
            EXPECT_EQ(pad.triggerRight, row.right);
            EXPECT_EQ(SIProbe(row.port), row.error ? 0x08u : 0x09000000u);
        }
        ShowPicture();
    }
    HostStop();
}

TEST(Pads, RefusesAPadFileThatIsWrong) {
    for (const char* line : {"1 1 a", "2-1 1 a", "0-1 1 a", "1-2 5 a", "1-2 0 a", "1-2 1 jump", "1-2 1 stick=1",
                             "1-2 1 stick=0,1.5", "1-2 1 stick=nan,0", "1-2 1 a=1", "x-2 1 a"}) {
        EXPECT_EXIT(HostStart({.pads = "1-1 1 a\n" + std::string(line)}), testing::ExitedWithCode(HOST_EXIT_OPTION),
                    "^--pads: line 2: [^\n]*\n$")
            << line;
    }
}

TEST(Pads, ClampsToTheRangesOfTheConsole) {
    PADStatus pads[PAD_PORTS];
    pads[3] = {.stickX = -128, .stickY = 127, .substickX = 127, .substickY = -128, .triggerLeft = 255};
    pads[3].triggerRight = 149;
    PADClamp(pads);
    EXPECT_EQ(pads[3].stickX, -72);
    EXPECT_EQ(pads[3].stickY, 72);
    EXPECT_EQ(pads[3].substickX, 59);
    EXPECT_EQ(pads[3].substickY, -59);
    EXPECT_EQ(pads[3].triggerLeft, 150);
    EXPECT_EQ(pads[3].triggerRight, 149);
}

}  // namespace
