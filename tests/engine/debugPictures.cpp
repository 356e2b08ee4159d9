// What development tools draw over the game's picture.

#include "bDisplay/console.h"
#include "bDisplay/graph.h"
#include "bKernel/heap.h"
#include "bKernel/heapBlock.h"
#include "bKernel/perfMonitor.h"
#include "bKernel/timer.h"
#include "textTest.h"

namespace {

// Reads the drawn tools back from pixels: CountInRow measures bars and curves, FindInRow gives the
// leftmost pixel of a colour.
class DebugPictures : public TextTest {
  protected:
    DebugPictures() { LeaveSceneStates(); }

    int CountInRow(int y, Rgb colour) const {
        int count = 0;
        for (int x = 0; x < kWidth; ++x) count += bool(Near(Pixel(x, y), colour));
        return count;
    }
    // -1 when no pixel of the row has the colour.
    int FindInRow(int y, Rgb colour) const {
        int x = 0;
        while (x < kWidth && !Near(Pixel(x, y), colour)) ++x;
        return x < kWidth ? x : -1;
    }
};

// Lines are 10 pixels high, their characters 10 pixels wide.
TEST_F(DebugPictures, ConsoleShowsTheLastLines) {
    const auto shown = [this] {
        Show();
        std::vector<int> lengths;
        // Samples the middle of five text lines; ink divided by the 10 pixels of a character gives
        // the number of characters.
        for (int y = 5; y < 50; y += 10) lengths.push_back(InkInRow(y) / 10);
        return lengths;
    };
    bdConsoleWindowPrintf("lost");
    bdEnableConsoleWindow(1);
    bdConsoleWindowPrintf("a\n");
    EXPECT_EQ(shown(), std::vector({0, 0, 0, 0, 0})) << "without a font";
    bdSetConsoleWindowFont(m_font, 1, 128, 128, 128, 128);
    bdFormatConsoleWindow(-256, 224, 39);
    // A backslash followed by n ends a line like a real newline. The finished lines are then 1, 2,
    // 3 and 3 characters long, of which a height of 39 holds the last three; "open" waits for its
    // newline.
    bdConsoleWindowPrintf("bb\\nccc\nd\\ed\nopen");
    EXPECT_EQ(shown(), std::vector({2, 3, 3, 0, 0})) << "as many as fit into the height";

    // The first of these, an empty string, finishes "open". The last three have i = 82, 83 and 84,
    // hence lengths 2, 3 and 4.
    for (int i = 0; i < 85; ++i) bdConsoleWindowPrintf("%s\n", std::string(size_t(i % 10), 'a').c_str());
    EXPECT_EQ(shown(), std::vector({2, 3, 4, 0, 0})) << "the ring has gone round";
    // Stays one line: a picture 512 pixels wide shows 51 whole characters of it, and its
    // neighbours keep their places.
    bdConsoleWindowPrintf("%s\n", std::string(1100, 'a').c_str());
    bdConsoleWindowPrintf("a\n");
    EXPECT_EQ(shown(), std::vector({4, 51, 1, 0, 0}));
    // One pixel short of a line, so nothing fits. The height goes back to 30 before the reset, so
    // that the empty window after it is due to the reset.
    bdFormatConsoleWindow(-1, -1, 9);
    EXPECT_EQ(shown(), std::vector({0, 0, 0, 0, 0}));
    bdFormatConsoleWindow(-1, -1, 30);
    bdResetConsoleWindow();
    EXPECT_EQ(shown(), std::vector({0, 0, 0, 0, 0}));
    bdEnableConsoleWindow(0);
}

TEST_F(DebugPictures, GraphsScrollTheirMarkersOut) {
    // The graph covers columns 60 to 379. A marker enters at the right and moves one column per
    // frame, so after 100 + 220 frames it would be at 379 - 320 = 59, just outside.
    constexpr int kRight = 60 + 319, kRow = 448 - 60 - 100;  // between two lines of the grid
    constexpr Rgb kMarker = {10, 200, 250};
    bdSetGraphMarker(1, 2, 3);
    bdEnableFrameTimeGraph(1);
    for (int i = 0; i < 3; ++i) Show();
    bdEnableFrameTimeGraph(1);
    bdSetGraphMarker(200, 0, 0);
    // Two markers in one frame: the later colour is the one that shows.
    bdSetGraphMarker(kMarker.r, kMarker.g, kMarker.b);
    Show();
    EXPECT_EQ(FindInRow(kRow, kMarker), kRight);
    for (int i = 0; i < 100; ++i) Show();
    EXPECT_EQ(FindInRow(kRow, kMarker), kRight - 100);
    for (int i = 0; i < 220; ++i) Show();
    EXPECT_EQ(FindInRow(kRow, kMarker), -1);

    // A steady frame's curve lies on the first line of the grid, which the next graph must not draw again.
    bdEnableMemoryGraph(1, BMEMGRAPH_HEAP, 1 << 20, 0);
    Show();
    EXPECT_GT(CountInRow(448 - 60 - 40, {255, 0, 0}), 300);
    bdEnableMemoryGraph(0, BMEMGRAPH_HEAP, 0, 0);
    bdEnableFrameTimeGraph(0);
    Show();
    EXPECT_EQ(CountInRow(448 - 60, {255, 255, 0}), 0);
}

TEST_F(DebugPictures, MemoryGraphsStayAboveTheirBase) {
    constexpr Rgb kBlue = {0, 0, 255};
    const int free = bkHeapFreeSpace() >> 10;
    // The curve stands 40 rows high for the whole of the free memory. A base of half of it leaves
    // 20 rows; one of twice as much would give -40 and is held at 0.
    for (const auto& [base, row] : {std::pair{0, 40}, {free / 2, 20}, {2 * free, 0}}) {
        bdEnableMemoryGraph(1, BMEMGRAPH_HEAP, free, base);
        for (int i = 0; i < 10; ++i) Show();
        int found = 0;
        for (int y = -2; y <= 2; ++y) found += CountInRow(448 - 60 - row + y, kBlue);
        EXPECT_GE(found, 9) << base;
        bdEnableMemoryGraph(0, BMEMGRAPH_HEAP, 0, 0);
    }
}

TEST_F(DebugPictures, HeapViewShowsBlocksAtScale) {
    // One block of half the heap should fill half the map's 448 - 2 * 24 = 400 rows, so about 200
    // pixels of this column have the module's colour, full or at half brightness.
    void* block = bkHeapAlloc(bHeap.size / 2, BHEAP_SOUND);
    const _THeapModule& module = bHeapModule(BHEAP_SOUND);
    bkHeapShowGraphical(kAllHeapGroups, 0, nullptr);
    Show();
    int rows = 0;
    for (int y = 0; y < kHeight; ++y) {
        const Rgb pixel = Pixel(70, y);
        rows += Near(pixel, {module.red, module.green, module.blue}) ||
                Near(pixel, {module.red / 2, module.green / 2, module.blue / 2});
    }
    EXPECT_NEAR(rows, (kHeight - 2 * 24) / 2, 2);

    bkHeapShowGraphical(bHeapGroup("nobody"), 100, m_font);
    Show();
    EXPECT_TRUE(Near(Pixel(70, 224), {}));
    bkHeapFree(block);
}

TEST_F(DebugPictures, PerformanceMonitorShowsWhereTimeWent) {
    constexpr int kLabels = 96, kFrame = 160;
    // Called before bkPerfMonInit on purpose: without a monitor these must do nothing harmful.
    bPerfMonPrepare();
    bkPerfMonStart(0);
    bPerfMonDraw();
    bkPerfMonInit(2);
    bdSetRenderState(BRENDERSTATE_LIGHTING, 1);  // as a scene may leave it
    bdSetRenderState(BRENDERSTATE_CULL, BCULL_BACK);
    Show();
    bkPerfMonStart(1);
    bkPerfMonStart(2);
    bkSleep(8, 0);
    bkPerfMonEnd(1);
    Show();
    Show();
    int red = 0;
    for (int x = kLabels; x < kLabels + kFrame; ++x) red += Pixel(x, 60).r > 100 && Pixel(x, 60).g < 80;
    // The bar is 160 pixels for a sixtieth of a second, so 8 ms come to 160 * 8 * 60 / 1000, about
    // 76 pixels.
    EXPECT_NEAR(red, kFrame * 8 * 60 / 1000, 3);
    EXPECT_EQ(CountInRow(46, Pixel(kLabels, 60)), 0) << "the other event never ran";
    bkPerfMonShutdown();
}

}  // namespace
