/*
 * Runs the program on a thread of its own while the main thread serves the window and watches the
 * time. HostMain hands RunProgram to that thread, which starts the devices, calls the program and
 * stops them again. Devices register their hooks beforehand, and TellDevices passes them events
 * such as start, picture and stop. Closing is a request that the program must notice by itself;
 * EndWhenLate ends the process if it doesn't.
 */
#include "console/host.h"

#include <fcntl.h>
#include <linux/close_range.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <future>
#include <string_view>
#include <tuple>
#include <utility>

#include "processor.h"
#include "run.h"
#include "service.h"
#include "window.h"

namespace {

using std::chrono::steady_clock;

constexpr std::chrono::seconds kTimeToEnd{5};
constexpr std::chrono::milliseconds kLook{20};

HostOptions g_options;
char** g_commandLine = nullptr;  // as the process got it; none when the console was started by HostStart
// Atomic because HostStart sets it on the program's thread while the main thread reads it in
// EndWhenLate.
std::atomic<bool> g_closing = false;
bool g_closingNoticed = false;
bool g_failed = false;

// The list lives inside the function, so a Device built before main in another file finds it
// ready.
std::vector<DeviceHooks>& Devices() {
    static std::vector<DeviceHooks> devices;
    return devices;
}

// Calls the hooks in the order of registration and skips devices that left theirs null. Types is
// deduced from the hook and from the values, so the values must have exactly the hook's types.
template <class... Types>
void TellDevices(void (*DeviceHooks::*hook)(Types...), Types... values) {
    for (const DeviceHooks& device : Devices())
        if (device.*hook) (device.*hook)(values...);
}

void ReportLine(const char* format, va_list arguments) {
    std::fflush(stdout);
    std::vfprintf(stderr, format, arguments);
    std::fputc('\n', stderr);
}

// Without the clean-up of exit, since the other threads still stand in the middle of their work.
[[noreturn]] void EndProcess(int code) {
    std::fflush(nullptr);
    std::_Exit(code);
}

[[noreturn]] void RestartProcess() {
    std::fflush(nullptr);
    // Marks the descriptors instead of closing them, so they go only if execv succeeds. 0 to 2
    // pass to the new process.
    close_range(3, ~0U, CLOSE_RANGE_CLOEXEC);
    execv("/proc/self/exe", g_commandLine);
    std::perror("The program could not be started afresh");
    std::_Exit(EXIT_FAILURE);
}

int RunProgram(const HostOptions& options, std::vector<char*> arguments, HostProgram program) {
    HostStart(options);
    const int count = int(arguments.size());
    // Argument lists end with a null pointer, which count must not include, so it is taken before.
    arguments.push_back(nullptr);
    const int result = program(count, arguments.data());
    for (const HostShot& shot : options.shots)
        if (shot.picture > HostPicturesShown()) ReportFailure("Picture %d was never shown", shot.picture);
    HostStop();
    if (!options.headless) LeaveWindow();
    // The program's own code goes first: 0 after a reported failure becomes EXIT_FAILURE, but 3
    // stays 3.
    return result == 0 && g_failed ? EXIT_FAILURE : result;
}

// The program may hang with anything in its hands, so this needs neither the console nor the C library's streams.
void EndWhenLate(steady_clock::time_point& closingSince) {
    const auto now = steady_clock::now();
    // Moves along until closing is wanted and then stands still, so the time to end counts from
    // the last look before that.
    if (!HostClosing()) closingSince = now;
    if (now - closingSince < kTimeToEnd) return;
    constexpr std::string_view kLine = "The program did not end in time\n";
    std::ignore = write(STDERR_FILENO, kLine.data(), kLine.size());
    std::_Exit(EXIT_FAILURE);
}

}  // namespace

Device::Device(const DeviceHooks& hooks) { Devices().push_back(hooks); }

int HostMain(int argc, char** argv, HostProgram program, const std::vector<HostSetting>& settings) {
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    g_commandLine = argv;
    // A copy, so that g_commandLine keeps the whole list for a restart, whatever TakeOptions
    // removes here.
    std::vector<char*> arguments(argv, argv + argc);
    const HostOptions options = TakeOptions(arguments, settings);

    if (!options.headless) OpenWindow();
    // The thread borrows these locals by reference. That holds because HostMain doesn't return
    // before the future is ready.
    std::future<int> result = std::async(
        std::launch::async, [&]() noexcept { return RunProgram(options, std::move(arguments), program); });
    auto closingSince = steady_clock::now();
    while (result.wait_for(options.headless ? kLook : kLook * 0) != std::future_status::ready) {
        if (!options.headless) UpdateWindow();
        EndWhenLate(closingSince);
    }
    if (!options.headless) CloseWindow();
    return result.get();
}

bool HostClosing() { return g_closing; }

bool HostHasWindow() { return !g_options.headless; }

void HostStart(const HostOptions& options) {
    g_options = options;
    // Cleared here so that a second HostStart in the same process doesn't begin as closing or
    // failed.
    g_closing = g_closingNoticed = g_failed = false;
    StartProcessor(options.headless);
    StartVideo();
    TellDevices(&DeviceHooks::start);
}

// The reverse of HostStart: the devices stop while the processor is still there.
void HostStop() {
    TellDevices(&DeviceHooks::stop);
    StopProcessor();
}

const HostOptions& Options() { return g_options; }

void PictureShown(int number) {
    TellDevices(&DeviceHooks::picture, number);
    if (g_options.onPicture) g_options.onPicture(number);
    // Equality, so the request is made at one picture and not again at later ones.
    if (number != g_options.frames) return;
    WantClosing();
    CallAt(ConsoleTime(), NoticeClosing);
}

void WantClosing() { g_closing = true; }

void NoticeClosing() {
    // The flag is set before the hooks run, so a further call, even from inside a hook, does
    // nothing until the next HostStart.
    if (!std::exchange(g_closingNoticed, true)) TellDevices(&DeviceHooks::closing);
}

void ReportFailure(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    ReportLine(format, arguments);
    va_end(arguments);
    g_failed = true;
}

void EndForOption(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    ReportLine(format, arguments);
    va_end(arguments);
    EndProcess(HOST_EXIT_OPTION);
}

void OSPanic(const char* file, int line, const char* format, ...) {
    std::fflush(stdout);
    std::fprintf(stderr, "%s(%d): ", file, line);
    va_list arguments;
    va_start(arguments, format);
    ReportLine(format, arguments);
    va_end(arguments);
    EndProcess(EXIT_FAILURE);
}

// Doesn't return. Headless, the exit code tells a reset from a return to the menu; with a window,
// a reset starts the process anew if its command line is known.
void OSResetSystem(OSReset, uint32_t, bool toMenu) {
    TellDevices(&DeviceHooks::stop);
    if (g_options.headless) EndProcess(toMenu ? HOST_EXIT_MENU : HOST_EXIT_RESET);
    if (toMenu || !g_commandLine) EndProcess(EXIT_SUCCESS);
    RestartProcess();
}

void DCStoreRange(const void* start, uint32_t bytes) {
    TellDevices(&DeviceHooks::stored, start, bytes);
    ServicePoint();
}

void DCFlushRange(const void* start, uint32_t bytes) { DCStoreRange(start, bytes); }

// Stores nothing, so no device is told, but it is a service point like the other two.
void DCInvalidateRange(const void*, uint32_t) { ServicePoint(); }
