// The execution log. A message begins with the reporting function's name and a colon and ends with a newline;
// warnings and errors are framed by "***". A message is cut at 2047 characters.
#pragma once

#include <cstdarg>
#include <cstdint>
#include <source_location>

enum EBDebugStreamFlags : uint32_t {
    BSTREAM_ALLOCATED = 0x01,
    BSTREAM_REPORT = 0x02,   // the console's report output
    BSTREAM_FILE = 0x04,     // a file of the development host
    BSTREAM_STAMP = 0x08,    // begin each message with date and time
    BSTREAM_CONSOLE = 0x10,  // the console window on the screen
};

struct _TBDebugStream {
    char name[512] = {};  // below the home directory
    uint32_t flags = 0;
    int file = -1;  // opened by the first text of bkStreamPrintf
};

void bInitDebug();
void bShutdownDebug();

[[gnu::format(printf, 1, 2)]] void bkPrintf(const char* format, ...);
[[gnu::format(printf, 1, 0)]] void bkVPrintf(const char* format, va_list arguments);
[[gnu::format(printf, 1, 2)]] void bPrintfNoMutex(const char* format, ...);  // report output only, without waiting
void bkAlert(const char* text);

// For what only a mistake of our own can break. It tells the place and ends the program; only while somebody plays
// in its window the game goes on, and the caller has to put up with false.
bool bAssertFailed(const std::source_location& place);
inline bool bkAssert(bool holds, const std::source_location& place = std::source_location::current()) {
    return holds || bAssertFailed(place);
}

// Tools print scripts through streams of their own, whose name is that of the file.
// Deleting the current stream makes the log itself current.
_TBDebugStream* bkCreateDebugStream(_TBDebugStream* stream, const char* name, uint32_t flags);
void bkDeleteDebugStream(_TBDebugStream* stream);
void bkSetDebugStream(_TBDebugStream* stream);
void bkSetDebugStreamFlags(_TBDebugStream* stream, uint32_t mask, uint32_t value);
[[gnu::format(printf, 2, 3)]] int bkStreamPrintf(_TBDebugStream* stream, const char* format,
                                                 ...);  // 0: not written
void bkFlushDebugStreamToFile(_TBDebugStream* stream);

// Traces of the modules in the mask are logged while the level is above 0.
enum EBVerboseModule : uint32_t {
    BVERBOSE_DISPLAY = 0x01,
    BVERBOSE_FILE = 0x08,
    BVERBOSE_GAME_SAVE = 0x10,
};
void bkSetVerboseLevel(int level, uint32_t modules);
bool bIsVerbose(uint32_t module);

void bSetPrintPause(int milliseconds);  // a wait after each message, for long listings

// Bytes as text for a report: control characters become ".".
char* bkDataToSafeString(const void* data, int length, char* output, int outputSize);
