/*
 * Formats messages into one buffer and hands them to the outputs that the current stream's flags
 * choose. bkPrintf goes through bkVPrintf, which holds a mutex from the formatting to the last
 * output. bkStreamPrintf instead writes to the file of the stream it is given, and is the one
 * place where the file flag counts. bInitDebug has to run before the first message, as it creates
 * the mutex and sets up the default stream.
 */
#include "bKernel/log.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "bDisplay/console.h"
#include "bKernel/file.h"
#include "bKernel/heap.h"
#include "bKernel/kernel.h"
#include "bKernel/timer.h"
#include "console/host.h"
#include "console/os.h"

namespace {

constexpr const char* kMonthNames[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                       "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};

_TBDebugStream g_defaultStream;
// Never NULL, as bkSetDebugStream puts the default stream in its place; bkVPrintf relies on that.
_TBDebugStream* g_currentStream = &g_defaultStream;
char g_buffer[2048];
OSMutex g_printfMutex;
int g_printPause;
int g_verboseLevel = 4;
uint32_t g_verboseModules = 0xFFFFFFFF;

void WriteBanner() {
    bkPrintf("\n-----------------------------------------\n");
    bkPrintf("  Ambit 67.05 \n");
    bkPrintf("-----------------------------------------\n");
    _TBClock clock;
    if (bkReadClock(&clock)) {
        // Months count from 1, the table from 0.
        bkPrintf("Current time is %02d:%02d:%02d, %d %s 20%02d\n", clock.hour, clock.minute, clock.second,
                 clock.day, kMonthNames[clock.month - 1], clock.year);
    } else {
        bkPrintf("Current time is unavailable\n");
    }
}

// Returns the stamp's length, so that the caller can write its text right behind it. "07/03/24
// 14:05:09 " gives 18; without a clock there is no stamp and the text starts at 0.
int WriteStamp() {
    _TBClock clock;
    if (!bkReadClock(&clock)) return 0;
    return std::snprintf(g_buffer, sizeof(g_buffer), "%02d/%02d/%02d %02d:%02d:%02d ", clock.day, clock.month,
                         clock.year, clock.hour, clock.minute, clock.second);
}

}  // namespace

void bInitDebug() {
    bkCreateMutex(&g_printfMutex);
    if (bBkInitFlags & BINIT_SILENT_LOG) {
        // With no flags set, messages are still formatted but reach no output.
        bkCreateDebugStream(&g_defaultStream, nullptr, 0);
    } else {
        bkCreateDebugStream(&g_defaultStream, "debugLog.txt", BSTREAM_REPORT | BSTREAM_FILE);
    }
    bkSetDebugStream(nullptr);
    WriteBanner();
}

void bShutdownDebug() { bkDeleteMutex(&g_printfMutex); }

void bkPrintf(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    bkVPrintf(format, arguments);
    va_end(arguments);
}

void bkVPrintf(const char* format, va_list arguments) {
    bkWaitMutex(&g_printfMutex);
    uint32_t flags = g_currentStream->flags;
    int stamp = flags & BSTREAM_STAMP ? WriteStamp() : 0;
    // The stamp takes its share of the room: after 18 characters 2030 bytes are left, one of them
    // for the closing zero.
    std::vsnprintf(g_buffer + stamp, sizeof(g_buffer) - stamp, format, arguments);
    // The text goes through "%s" because it may itself contain percent signs.
    if (flags & BSTREAM_CONSOLE) bdConsoleWindowPrintf("%s", g_buffer);
    if (flags & BSTREAM_REPORT) OSReport("%s", g_buffer);
    // The wait happens while the mutex is held, so messages of other threads are held back as
    // well.
    if (g_printPause) bkSleep(g_printPause, 0);
    bkReleaseMutex(&g_printfMutex);
}

// Doesn't look at the current stream's flags, so it reports even when the log is silent.
void bPrintfNoMutex(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(g_buffer, sizeof(g_buffer), format, arguments);
    va_end(arguments);
    OSReport("%s", g_buffer);
    if (g_printPause) bkSleep(g_printPause, 0);
}

void bkAlert(const char* text) { OSReport("%s", text); }

bool bAssertFailed(const std::source_location& place) {
    // Goes straight to stderr and needs neither the log's mutex nor a stream.
    std::fprintf(stderr, "%s:%d: an assert failed\n", place.file_name(), int(place.line()));
    if (!HostHasWindow()) std::abort();
    return false;
}

_TBDebugStream* bkCreateDebugStream(_TBDebugStream* stream, const char* name, uint32_t flags) {
    if (!stream) {
        stream = bkHeapNew<_TBDebugStream>(BHEAP_KERNEL);
        if (!stream) return nullptr;
        // Marks the stream as ours to free. bkDeleteDebugStream leaves the memory of a caller's
        // own stream alone.
        flags |= BSTREAM_ALLOCATED;
    }
    stream->name[0] = 0;
    if (name && name[0]) std::snprintf(stream->name, sizeof(stream->name), "%s%s", bHomeDirectory, name);
    stream->flags = flags;
    // The file is created only with the first text, so a stream that is never written to leaves no
    // file.
    stream->file = -1;
    return stream;
}

void bkDeleteDebugStream(_TBDebugStream* stream) {
    if (!stream) return;
    // Must come before the free, or the log would go on using a stream that is gone.
    if (stream == g_currentStream) bkSetDebugStream(nullptr);
    if (stream->file >= 0) bkHostCloseFile(stream->file);
    if (stream->flags & BSTREAM_ALLOCATED) bkHeapFree(stream, "stream");
}

void bkSetDebugStream(_TBDebugStream* stream) { g_currentStream = stream ? stream : &g_defaultStream; }

void bkSetDebugStreamFlags(_TBDebugStream* stream, uint32_t mask, uint32_t value) {
    if (!stream) stream = g_currentStream;
    // Only bits in the mask change: flags 0x06 with mask 0x0A and value 0x08 become 0x04 | 0x08 =
    // 0x0C. A mask that covers BSTREAM_ALLOCATED would also change who frees the stream.
    stream->flags = (stream->flags & ~mask) | (value & mask);
}

int bkStreamPrintf(_TBDebugStream* stream, const char* format, ...) {
    if (!stream || !(stream->flags & BSTREAM_FILE) || !stream->name[0]) return 0;
    // If the file can't be created the handle stays negative, and the next text tries again.
    if (stream->file < 0 && !bkHostCreateFile(stream->name, &stream->file)) return 0;
    const int stamp = stream->flags & BSTREAM_STAMP ? WriteStamp() : 0;
    va_list arguments;
    va_start(arguments, format);
    // vsnprintf returns the length that the whole text needs, even if it was cut. A total of 2047
    // still fits, 2048 doesn't.
    const int length = stamp + std::vsnprintf(g_buffer + stamp, sizeof(g_buffer) - stamp, format, arguments);
    va_end(arguments);
    if (length >= int(sizeof(g_buffer))) return 0;  // half a line of a script is worse than none
    return bkHostWriteToFile(stream->file, g_buffer, length) == length;
}

void bkFlushDebugStreamToFile(_TBDebugStream*) {}

void bkSetVerboseLevel(int level, uint32_t modules) {
    g_verboseLevel = level;
    g_verboseModules = modules;
}

// Level 0 silences all modules, whatever the mask.
bool bIsVerbose(uint32_t module) { return g_verboseLevel > 0 && (g_verboseModules & module); }

void bSetPrintPause(int milliseconds) { g_printPause = milliseconds; }

char* bkDataToSafeString(const void* data, int length, char* output, int outputSize) {
    auto bytes = static_cast<const uint8_t*>(data);
    // One byte is kept for the closing zero, so outputSize must be at least 1. NULL data or a
    // negative length gives an empty text.
    int copied = data ? std::clamp(length, 0, outputSize - 1) : 0;
    // The bytes 0x10 0x41 0x0A become ".A."; those from 0x20 up pass unchanged, also above 0x7E.
    std::transform(bytes, bytes + copied, output, [](uint8_t byte) { return byte < 0x20 ? '.' : char(byte); });
    output[copied] = 0;
    return output;
}
