/*
 * Opens displays and checks the chosen mode, the numbers handed to the video hardware and the
 * pixels that come out. Tests that draw start a display, draw rectangles at chosen depths, call
 * Show and read the picture back. Which rectangle is seen tells whether colour and depth were
 * cleared. A display must be closed before another can be opened, while the screen offset outlives
 * it.
 */
#include "bDisplay/display.h"

#include "bDisplay/renderTarget.h"
#include "displayTest.h"

using Display = DisplayTest;

TEST_F(Display, ChoosesAVideoMode) {
    Start();
    // The picture is centred: (480 - 448) / 2 = 16 lines on NTSC, and 31 on PAL, where 512 + 2 *
    // 31 = 574. Sizes beyond the limit are cut, 600 to 480 and 700 to 640. Antialiasing draws 448
    // / 2 + 2 = 226 lines at a time, with 16 bits of depth.
    const struct {
        uint32_t flags;
        int width, height;
        int shownWidth, shownHeight, originY, drawnLines, bits;
        const char* log;
    } cases[] = {
        {BDISPLAY_NTSC, 512, 448, 512, 448, 16, 448, 24, "Set (512x448) 24 bpp 24 Z\n"},
        {BDISPLAY_PAL, 512, 512, 512, 512, 31, 512, 24, "alpha present in EFB"},
        {0, 512, 600, 512, 480, 0, 480, 24, "Unsupported Y-res (600), defaulting to max: 480\n"},
        {BDISPLAY_EURGB60, 700, 448, 640, 448, 16, 448, 24, "max: 640 [hardware max = 720]\n"},
        {BDISPLAY_ANTIALIAS, 512, 448, 512, 448, 16, 226, 16, "Auto selecting NTSC mode\n"},
    };
    for (const auto& c : cases) {
        const std::string log = LogOf([&] { EXPECT_TRUE(bdOpenDisplay(c.width, c.height, 0, 0, c.flags)); });
        EXPECT_TRUE(Contains(log, c.log)) << log;
        EXPECT_EQ(bDisplayInfo.width, c.shownWidth);
        EXPECT_EQ(bDisplayInfo.height, c.shownHeight);
        EXPECT_EQ(bDisplayInfo.renderMode.viYOrigin, c.originY);
        EXPECT_EQ(bDisplayInfo.renderMode.efbHeight, c.drawnLines);
        EXPECT_EQ(bDisplayInfo.zBits, c.bits);
        // A second open is refused while the display is up; closing it lets the next case begin.
        EXPECT_FALSE(bdOpenDisplay(512, 448, 0, 0, 0));
        bdCloseDisplay();
        EXPECT_FALSE(bdBeginScene());
    }
}

TEST_F(Display, KeepsTheScreenOffset) {
    StartDisplay();
    // 4 is added to the centred 40, and -300 is held at -50.
    bdSetScreenOffset(4, -300);
    EXPECT_EQ(bDisplayInfo.renderMode.viXOrigin, 44);
    EXPECT_EQ(bDisplayInfo.renderMode.viYOrigin, 16 - 50);
    bdCloseDisplay();
    bdOpenDisplay(kWidth, kHeight, 0, 0, 0);
    EXPECT_EQ(bDisplayInfo.renderMode.viXOrigin, 44);
    // The offset is kept beyond the display, so it has to be put back for later ones.
    bdSetScreenOffset(0, 0);
}

// Nothing of what an earlier display was drawn with shows in a new one.
TEST_F(Display, OpensAnew) {
    StartDisplay();
    _TBTexture* texture = bdCreateTexture(8, 8, 1, 1, 0);
    // Leaves a bound and scrolled texture behind. If either lasted into the new display, the plain
    // green rectangle would not come out plain.
    bdScrollTexture(texture, texture, 0.5f, 0);
    bdSetTexture(0, texture);
    DrawRectangle(0, 0, 100, 100, {200, 0, 0});
    bdCloseDisplay();
    LogOf([] { bdOpenDisplay(kWidth, kHeight, 0, 0, 0); });
    bdBeginScene();
    DrawRectangle(0, 0, 100, 100, {0, 200, 0});
    Show();
    EXPECT_TRUE(Near(Pixel(50, 50), {0, 200, 0}));
    bDeleteTexture(texture);
}

TEST_F(Display, FlipClearsWhatItsStateNames) {
    StartDisplay();
    const struct {
        uint32_t mask;
        Rgb behind;  // shown where the next frame draws something farther away
        Rgb beside;
    } cases[] = {
        {0, {200, 0, 0}, {200, 0, 0}},
        {BCLEAR_COLOUR, {0, 0, 50}, {0, 0, 50}},
        {BCLEAR_DEPTH, {0, 200, 0}, {200, 0, 0}},
        {BCLEAR_COLOUR | BCLEAR_DEPTH, {0, 200, 0}, {0, 0, 50}},
    };
    for (const auto& c : cases) {
        // Clears everything first, so no case inherits the colours or depths of the one before.
        bdSetRenderState(BRENDERSTATE_FLIPCLEAR, 255);
        Show();
        DrawRectangle(0, 0, 100, 100, {200, 0, 0}, 255, 0.3f);
        bdSetRenderState(BRENDERSTATE_FLIPCLEAR, c.mask);
        bdFlip(0, 0, 50, 128, 0);
        // Green at 0.6 lies behind red at 0.3, so it appears only where the flip cleared the
        // depth. With only the colour cleared, the old 0.3 still hides it and the flip's blue
        // shows.
        DrawRectangle(0, 0, 50, 50, {0, 200, 0}, 255, 0.6f);
        Show();
        EXPECT_TRUE(Near(Pixel(25, 25), c.behind)) << c.mask;
        EXPECT_TRUE(Near(Pixel(75, 75), c.beside)) << c.mask;
    }
}

TEST_F(Display, ClearsExactlyWhatTheFlagsName) {
    StartDisplay();
    // A clear must ignore the states of the scene; each of these could tint or drop what it draws.
    bdSetRenderState(BRENDERSTATE_LIGHTING, 1);
    bdSetRenderState(BRENDERSTATE_FOG, 1);
    bdSetRenderState(BRENDERSTATE_CULL, BCULL_FRONT);
    DrawRectangle(0, 0, 400, 400, {0, 0, 0}, 255, 0.1f);
    // Strips 100 pixels wide get colour, depth and nothing cleared, and the first 100 columns stay
    // untouched. The green band drawn later at depth 1 passes only in the depth strip, since the
    // others keep the black rectangle's 0.1.
    bdSetViewport(100, 0, 100, 200);
    bdClear(90, 80, 70, 255, 1, 0, BCLEAR_COLOUR);
    bdSetViewport(200, 0, 100, 200);
    bdClear(90, 80, 70, 255, 1, 0, BCLEAR_DEPTH);
    bdSetViewport(300, 0, 100, 200);
    bdClear(90, 80, 70, 255, 1, 0, 0);
    bdSetViewport(0, 0, kWidth, kHeight);

    bSetDefaultRenderStates();
    DrawRectangle(0, 100, 400, 100, {10, 200, 10}, 255, 1);
    Show();
    const struct {
        int x;
        Rgb cleared, drawn;
    } cases[] = {{50, {}, {}}, {150, {90, 80, 70}, {90, 80, 70}}, {250, {}, {10, 200, 10}}, {350, {}, {}}};
    for (const auto& c : cases) {
        EXPECT_TRUE(Near(Pixel(c.x, 50), c.cleared)) << c.x;
        EXPECT_TRUE(Near(Pixel(c.x, 150), c.drawn)) << c.x;
    }
}

// At interrupt level nothing may wait, so a flip in the retrace hook must not.
TEST_F(Display, FlipsFromTheRetraceHook) {
    StartDisplay();
    static int pictures = 0;
    bdSetPreFlipCallback([](void*) { return ++pictures; }, nullptr);
    bdSetVsyncCallback([](void*) { bdFlip(0, 0, 0, 128, 0); }, nullptr);
    const uint32_t count = bFlipCount;
    VIWaitForRetrace();
    // With the hook removed, the second retrace must not flip again, so both counts rise by
    // exactly one.
    bdSetVsyncCallback(nullptr, nullptr);
    VIWaitForRetrace();
    EXPECT_EQ(bFlipCount, count + 1);
    EXPECT_EQ(pictures, 1);
    bdSetPreFlipCallback(nullptr, nullptr);
}
