/*
 * Starts and stops the whole kernel on the simulated console and checks what the log, the mutexes
 * and the reset handling show. Kernel runs the host around each test, and Reset starts the kernel
 * on top of it. Reset tests register a "_Reset" callback; without one a reset ends the process, so
 * those cases run as death tests.
 */
#include "bKernel/kernel.h"

#include <gtest/gtest.h>

#include "bDisplay/display.h"
#include "bInput/input.h"
#include "bKernel/event.h"
#include "bKernel/heap.h"
#include "bKernel/reset.h"
#include "console/dvd.h"
#include "console/host.h"
#include "console/os.h"
#include "displayTest.h"
#include "logOf.h"

constexpr uint32_t kInitFlags = 5;

class Kernel : public testing::Test {
  protected:
    Kernel() { HostStart({.disc = testing::TempDir()}); }
    ~Kernel() { HostStop(); }
};

TEST_F(Kernel, StartsAndStopsCleanly) {
    // The second run shows that shutdown leaves nothing behind that would spoil another start.
    for (int run = 0; run < 2; run++) {
        std::string start = LogOf([] { ASSERT_TRUE(bkInit(0, 0x1400000, kInitFlags)); });
        EXPECT_TRUE(Contains(start, "bInitHeap: Allocated 65535 Kb DYNAMIC heap at 0x00000000\n")) << start;
        EXPECT_GT(bkGetSystemFreeMemory(), 0);
        for (int i = 0; i < 3; i++) bkUpdate(BUPDATE_ALL);
        std::string stop = LogOf(bkShutdown);
        EXPECT_TRUE(Contains(stop, "Resource list is clean\n")) << stop;
        EXPECT_TRUE(Contains(stop, "Heap is clean")) << stop;
    }
}

TEST_F(Kernel, RecoversFromAFailedStart) {
    for (uint32_t size : {0x7FFFFFFFu, 0x4000000u}) {  // the second leaves the console nothing
        std::string log = LogOf([=] { EXPECT_FALSE(bkInit(0, size, 0)); });
        EXPECT_TRUE(Contains(log, "Unable to allocate aligned memory")) << log;
    }
    // There was no bkShutdown after the failed attempts, so bkInit itself must have undone what it
    // had begun.
    EXPECT_TRUE(bkInit(0, 0x1400000, 0));
    bkShutdown();
}

TEST_F(Kernel, NamesTheLinesOfLeaks) {
    LogOf([] { bkInit(0, 0, kInitFlags); });
    // Nothing may come between this allocation and the next line, not even a comment, because
    // __LINE__ - 1 has to give the line of this call.
    bkHeapAlloc(100, BHEAP_DATA);
    std::string place = "tests/engine/kernel.cpp(" + std::to_string(__LINE__ - 1) + ")";
    std::string log = LogOf(bkShutdown);
    EXPECT_TRUE(Contains(log, place)) << log;
}

TEST_F(Kernel, LocksOnlyWithInterrupts) {
    OSMutex mutex;
    bkCreateMutex(&mutex);
    bool interrupts = OSDisableInterrupts();
    // With interrupts off the wait reports success without taking the mutex, so the result alone
    // does not tell whether it is held.
    EXPECT_TRUE(bkWaitMutex(&mutex));
    EXPECT_EQ(mutex.owner, nullptr);
    OSRestoreInterrupts(interrupts);
    EXPECT_TRUE(bkWaitMutex(&mutex));
    EXPECT_NE(mutex.owner, nullptr);
    EXPECT_TRUE(bkReleaseMutex(&mutex));
    EXPECT_TRUE(bkDeleteMutex(&mutex));
}

TEST_F(Kernel, NamesFilesByFlipAndClock) {
    bFlipCount = 42;
    char name[64];
    std::string text = bkGenerateUniqueFilename(name, sizeof(name), "shot", ".bmp");
    // The time and date change from run to run, so only the length is compared, while the flip
    // count is checked as five digits.
    EXPECT_EQ(text.size(), std::string("shot00042_1305_211226.bmp").size());
    EXPECT_TRUE(text.starts_with("shot00042_")) << text;
}

class Reset : public Kernel {
  protected:
    Reset() {
        LogOf([] { bkInit(0, 0, kInitFlags); });
    }
};

TEST_F(Reset, ReachesTheGameOnce) {
    // Static, so that the lambda can reach it without a capture.
    static int resets;
    bkTrapEventCallback(
        "_Reset", [](auto...) { resets++; }, nullptr);
    EXPECT_FALSE(bResetCheck(BRESET_CHECK));
    EXPECT_TRUE(bResetCheck(BRESET_SOFT));
    // The reset has been delivered, so a further check must not report it again.
    EXPECT_FALSE(bResetCheck(BRESET_CHECK));
    EXPECT_EQ(resets, 1);
}

using ResetCombination = DisplayTest;

TEST_F(ResetCombination, CountsOnceHoweverLongItIsHeld) {
    // The first hold lasts 90 frames, three times what a reset needs, yet may count only once. The
    // second begins at 96 and counts about 30 frames later, near 126.
    StartDisplay("1-90 1 x b start\n91-95 1\n96-199 1 x b start");
    static std::vector<int> resets;
    bkTrapEventCallback(
        "_Reset", [](auto...) { resets.push_back(HostPicturesShown()); }, nullptr);
    // Nothing here calls bResetCheck; reading the devices and flipping is enough to have the
    // callback run.
    while (HostPicturesShown() < 180) {
        biReadDevices();
        bdFlip(0, 0, 0, 128, BFLIP_SERVICES);
    }
    // An assertion, because the lines below index both entries.
    ASSERT_EQ(resets.size(), 2u);
    EXPECT_NEAR(resets[0], 30, 5);
    EXPECT_NEAR(resets[1], 126, 5);
}

TEST_F(Reset, FallsBackToTheConsole) {
    // In this style each death test runs in a newly started process, so the exit does not end the
    // test program.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(bResetCheck(BRESET_SOFT), testing::ExitedWithCode(HOST_EXIT_RESET), "");
    bkTrapEventCallback(
        "_Reset", [](auto...) {}, nullptr);
    // A callback does not hold back a reset to the menu: the process still exits.
    EXPECT_EXIT(bResetCheck(BRESET_MENU), testing::ExitedWithCode(HOST_EXIT_MENU), "");
    // Without a disc even a soft reset exits, although the callback is still registered.
    DVDForceState(DVD_STATE_NO_DISK);
    EXPECT_EXIT(bResetCheck(BRESET_SOFT), testing::ExitedWithCode(HOST_EXIT_RESET), "");
}
