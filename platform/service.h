// What the devices of the console share.
//
// All of it belongs to the console thread that runs; only the calls that say so may come from other host threads.
#pragma once

#include <cstdint>
#include <functional>

#include "console/host.h"
#include "console/os.h"

constexpr OSTime kTicksPerSecond = 40'500'000;
constexpr OSTime Microseconds(int64_t count) { return count * 81 / 2; }

// To be called last by every console call that is a service point.
void ServicePoint();

OSTime ConsoleTime();  // is no service point itself

// Calls back at interrupt level, at the first service point from that time on; callbacks run in order of their
// times, never one inside another.
void CallAt(OSTime time, std::function<void()> callback);

const HostOptions& Options();

// A device puts a static one of these into its file to hear of what concerns all. Leave out what it doesn't need:
// static const Device g_disc{{.start = StartDisc, .closing = CancelReads}};
struct DeviceHooks {
    void (*start)() = nullptr;              // a console starts; forget what was before. Options() are set
    void (*picture)(int number) = nullptr;  // a picture was shown, counted from 1
    void (*closing)() = nullptr;            // closing has become wanted
    void (*stop)() = nullptr;               // the console ends or is reset
    void (*stored)(const void* start, uint32_t bytes) = nullptr;  // memory was written (DCStoreRange)
};
struct Device {
    explicit Device(const DeviceHooks& hooks);
};

// Ends the process as a wrong option does, with one line that says what is wrong.
[[noreturn]] void EndForOption(const char* format, ...) __attribute__((format(printf, 1, 2)));

// Keys by SDL_Scancode; without a window none is ever held.
bool KeyHeld(int scancode);
bool TakeKeyPress(int scancode);  // whether it went down since this was last asked

// What the window's title says after the game's name: a constant text, or NULL for nothing.
enum TitleNote { TITLE_KEYBOARD, TITLE_CARD, TITLE_NOTES };
void TellInTitle(TitleNote note, const char* text);
