/*
 * Runs small programs in a window as the host would and plays the user: they push SDL key events
 * or raise a signal, then show pictures until the pads, the reset button or the memory card react.
 * The programs are plain functions without captures, so anything from outside reaches them through
 * arguments or globals. Waiting is bounded by the real clock, so a missing reaction fails a test
 * instead of hanging it.
 */
#include <SDL.h>

#include <chrono>
#include <csignal>
#include <cstdlib>
#include <functional>
#include <string>
#include <vector>

#include "console/card.h"
#include "console/os.h"
#include "console/pad.h"
#include "runHost.h"
#include "temporaryFolder.h"

namespace {

// A window of SDL's dummy driver, which needs no screen.
int PlayInWindow(const std::vector<std::string>& arguments, HostProgram program) {
    // Set before the host starts SDL, which reads them when it opens its video and sound; the 1
    // replaces values already set.
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    return RunHost(arguments, program);
}

// The scancode is the place of the key and the keycode its letter, so a test can combine them as
// another keyboard layout does.
void Send(SDL_Scancode key, bool down, SDL_Keycode letter = SDLK_UNKNOWN) {
    SDL_Event event = {.type = uint32_t(down ? SDL_KEYDOWN : SDL_KEYUP)};
    event.key.keysym.scancode = key;
    event.key.keysym.sym = letter;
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
    // Asked once before any picture, so a condition that already holds costs no time.
    bool so = isSo();
    for (; !so && seconds() < 2; so = isSo()) ShowPictures(1);
    EXPECT_TRUE(so);
    return seconds();
}

TEST(Window, LivesWhileTheProgramRunsAndClosesInOrder) {
    const HostProgram program = [](int, char**) {
        const OSTime start = OSGetTime();
        ShowPictures(10);
        // Ten pictures have at least nine whole intervals between them, whatever part of one the
        // first takes.
        EXPECT_GT(OSGetTime() - start, OSGetBusClock() / 4 / 60 * 9);
        // The signal must not end the process; it makes HostClosing true, and the program itself
        // returns, with its 0 coming out of HostMain.
        std::raise(SIGTERM);
        while (!HostClosing()) VIWaitForRetrace();
        return 0;
    };
    EXPECT_EQ(PlayInWindow({}, program), 0);
}

PADStatus ReadPad(int port) {
    PADStatus pads[PAD_PORTS];
    PADRead(pads);
    return pads[port];
}

TEST(Window, ButtonsLieOnTheirLettersAndTheKeyboardMoves) {
    const HostProgram program = [](int, char**) {
        const struct {
            SDL_Keycode letter;
            SDL_Scancode key;
            // The letter decides where it is a Latin one: A works in the place of Q. For a
            // Cyrillic letter the place of the key counts instead.
            uint16_t button;
        } cases[] = {{SDLK_a, SDL_SCANCODE_Q, PAD_BUTTON_A},  // as on French keyboards
                     {SDLK_RETURN, SDL_SCANCODE_RETURN, PAD_BUTTON_A},
                     {SDLK_BACKSPACE, SDL_SCANCODE_BACKSPACE, PAD_BUTTON_B},
                     {SDLK_y, SDL_SCANCODE_Z, PAD_BUTTON_Y},  // as on German ones
                     {0x444, SDL_SCANCODE_A, PAD_BUTTON_A},   // as on Russian ones
                     {SDLK_l, SDL_SCANCODE_L, PAD_TRIGGER_L},
                     {SDLK_ESCAPE, SDL_SCANCODE_ESCAPE, PAD_BUTTON_START}};
        // F8 moves the keyboard to the other port, so each round first waits until this port has a
        // pad and the other has none. Going back to 0 shows that the move works both ways.
        for (const int port : {0, 1, 0}) {
            PlayUntil([=] { return ReadPad(port).err == PAD_ERR_NONE && ReadPad(1 - port).err != PAD_ERR_NONE; });
            for (const auto& c : cases) {
                Send(c.key, true, c.letter);
                // Compares the whole button word, so a second button pressed along with it would
                // fail too.
                PlayUntil([&] { return ReadPad(port).button == c.button; });
                Send(c.key, false, c.letter);
                PlayUntil([&] { return ReadPad(port).button == 0; });
            }
            Tap(SDL_SCANCODE_F8);
        }
        return 0;
    };
    PlayInWindow({}, program);
}

TEST(Window, OnlyALongPressResets) {
    const HostProgram program = [](int, char**) {
        Tap(SDL_SCANCODE_F12);
        // 70 pictures last longer than a second, more than the hold that a reset needs, so a tap
        // that counted as held would show.
        for (int i = 0; i < 70; i++) {
            EXPECT_FALSE(OSGetResetButtonState());
            ShowPictures(1);
        }
        Send(SDL_SCANCODE_F12, true);
        // PlayUntil stops at the first true reading, so the next line already sees the button let
        // go, although the key is still down.
        EXPECT_GT(PlayUntil(OSGetResetButtonState), 0.9);
        EXPECT_FALSE(OSGetResetButtonState()) << "the reset comes when the button is let go of";
        return 0;
    };
    PlayInWindow({}, program);
}

// 1 means that no answer has come yet, as results are zero or negative. The callback cannot
// capture, hence a global.
int32_t g_mounted;

int32_t MountFirst() {
    g_mounted = 1;
    CARDMountAsync(0, nullptr, nullptr, [](int32_t, int32_t result) { g_mounted = result; });
    while (g_mounted == 1) OSGetTime();
    return g_mounted;
}

TEST(Window, KeysTakeOutAndExchangeTheCard) {
    // Gives the test cards of its own, so the first mount does not depend on earlier runs.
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

        // Each F10 takes the card out and puts the other in after a pause of more than 0.4
        // seconds, long enough for a program to notice the empty slot. The blank card is present
        // but not formatted, so it mounts with an encoding error.
        for (const int32_t next : {CARD_RESULT_ENCODING, CARD_RESULT_READY}) {
            Tap(SDL_SCANCODE_F10);
            PlayUntil(slotIs(CARD_RESULT_NOCARD));
            EXPECT_GT(PlayUntil(slotIs(CARD_RESULT_READY)), 0.4);
            EXPECT_EQ(MountFirst(), next) << "a blank card was made, then the first comes back";
        }
        return 0;
    };
    PlayInWindow({"--cards", folder.Path()}, program);
}

}  // namespace
