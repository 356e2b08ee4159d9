#include <SDL.h>

#include <chrono>
#include <csignal>
#include <cstdlib>
#include <functional>
#include <string>
#include <vector>

#include "console/card.h"
#include "console/os.h"
#include "runHost.h"
#include "temporaryFolder.h"

namespace {

// A window of SDL's dummy driver, which needs no screen.
int PlayInWindow(const std::vector<std::string>& arguments, HostProgram program) {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    return RunHost(arguments, program);
}

void Send(SDL_Scancode key, bool down) {
    SDL_Event event = {.type = uint32_t(down ? SDL_KEYDOWN : SDL_KEYUP)};
    event.key.keysym.scancode = key;
    SDL_PushEvent(&event);
}

void Tap(SDL_Scancode key) {
    Send(key, true);
    Send(key, false);
}

// Shows pictures until it is so, for at most two seconds, and returns how many seconds that took.
double PlayUntil(const std::function<bool()>& isSo) {
    const auto start = std::chrono::steady_clock::now();
    const auto seconds = [start] {
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    };
    while (!isSo() && seconds() < 2) ShowPictures(1);
    EXPECT_TRUE(isSo());
    return seconds();
}

TEST(Window, LivesWhileTheProgramRunsAndClosesInOrder) {
    const HostProgram program = [](int, char**) {
        const OSTime start = OSGetTime();
        ShowPictures(10);
        EXPECT_GT(OSGetTime() - start, OSGetBusClock() / 4 / 60 * 9);
        std::raise(SIGTERM);
        while (!HostClosing()) VIWaitForRetrace();
        return 0;
    };
    EXPECT_EQ(PlayInWindow({}, program), 0);
}

int32_t g_mounted;

int32_t MountFirst() {
    g_mounted = 1;
    CARDMountAsync(0, nullptr, nullptr, [](int32_t, int32_t result) { g_mounted = result; });
    while (g_mounted == 1) OSGetTime();
    return g_mounted;
}

TEST(Window, KeysTakeOutAndExchangeTheCard) {
    const TemporaryFolder folder;
    const HostProgram program = [](int, char**) {
        const auto slotIs = [](int32_t result) {
            return [=] { return CARDProbeEx(0, nullptr, nullptr) == result; };
        };
        CARDInit();
        EXPECT_EQ(MountFirst(), CARD_RESULT_READY);
        Tap(SDL_SCANCODE_F9);
        PlayUntil(slotIs(CARD_RESULT_NOCARD));
        Tap(SDL_SCANCODE_F9);
        PlayUntil(slotIs(CARD_RESULT_READY));

        for (const int32_t next : {CARD_RESULT_ENCODING, CARD_RESULT_READY}) {
            Tap(SDL_SCANCODE_F10);
            PlayUntil(slotIs(CARD_RESULT_NOCARD));
            EXPECT_NEAR(PlayUntil(slotIs(CARD_RESULT_READY)), 0.5, 0.1);
            EXPECT_EQ(MountFirst(), next) << "a blank card was made, then the first comes back";
        }
        return 0;
    };
    PlayInWindow({"--cards", folder.Path()}, program);
}

}  // namespace
