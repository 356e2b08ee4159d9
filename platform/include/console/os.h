// The console's operating system: clock, memory, threads, interrupts, reset.
//
// One console thread runs at a time, so records shared between threads need no lock as long as no call below is
// made in between. Every call but OSReport is a service point: with interrupts enabled it runs the callbacks that
// are due and gives way to a more urgent thread. A loop that polls must make one. A callback runs at interrupt
// level: interrupts count as disabled there, and it must not wait.
#pragma once

#include <cstdint>

void OSInit();  // makes the arena whole and empty again

// Ticks since 2000 began. OSGetBusClock() / 4 of them are a second.
using OSTime = int64_t;
OSTime OSGetTime();
uint32_t OSGetBusClock();

struct OSCalendarTime {
    int second = 0;
    int minute = 0;
    int hour = 0;
    int day = 0;    // of the month, from 1
    int month = 0;  // from 1
    int year = 0;   // in full
};
void OSTicksToCalendarTime(OSTime time, OSCalendarTime* calendar);

// The arena is the memory that the program divides up by itself, 64 MB, mapped until the process ends.
void* OSGetArenaLo();
void* OSGetArenaHi();
void OSSetArenaLo(void* lo);

// Heaps of the system lie inside the arena. OSInitAlloc keeps their table at lo and returns the first byte after
// it.
using OSHeapHandle = int;
void* OSInitAlloc(void* lo, void* hi, int maxHeaps);
OSHeapHandle OSCreateHeap(void* lo, void* hi);     // -1 when the range is too small or the table full
OSHeapHandle OSSetCurrentHeap(OSHeapHandle heap);  // returns the one before, -1 for none
void OSDestroyHeap(OSHeapHandle heap);
int32_t OSCheckHeap(OSHeapHandle heap);  // free bytes, or -1 for a heap that is damaged or does not exist

// Memory that the graphics processor or the video interface reads: call one of the first two after writing to it.
void DCStoreRange(const void* start, uint32_t bytes);
void DCFlushRange(const void* start, uint32_t bytes);
void DCInvalidateRange(const void* start, uint32_t bytes);

[[gnu::format(printf, 1, 2)]] void OSReport(const char* format, ...);
// Reports the message with its place and ends the process with a failure.
[[noreturn, gnu::format(printf, 3, 4)]] void OSPanic(const char* file, int line, const char* format, ...);

// All three return whether interrupts were enabled. Each thread has a setting of its own.
bool OSDisableInterrupts();
bool OSEnableInterrupts();
bool OSRestoreInterrupts(bool enabled);

// A record of zeros is a free mutex. The thread that holds one may lock it again, and unlocks it as often.
struct OSMutex {
    const void* owner = nullptr;
    int count = 0;
};
void OSInitMutex(OSMutex* mutex);
void OSLockMutex(OSMutex* mutex);
bool OSTryLockMutex(OSMutex* mutex);
void OSUnlockMutex(OSMutex* mutex);  // does nothing unless the caller holds it

// Waiting unlocks the mutex, however often it is locked, and locks it again before it returns. It may return early
// once closing is wanted (host.h), so look at the condition again.
struct OSCond {};  // known by its address
void OSInitCond(OSCond* cond);
void OSWaitCond(OSCond* cond, OSMutex* mutex);
void OSSignalCond(OSCond* cond);  // wakes all that wait

// Threads with a smaller priority go first; the main thread has 16. A new thread stands still until it is resumed.
// The stack is not used: every thread gets a large one of its own.
constexpr int OS_PRIORITY_MAIN = 16;
constexpr uint16_t OS_THREAD_ATTR_DETACH = 1;
struct OSThread {
    void* state = nullptr;
};
using OSThreadFunction = void* (*)(void* argument);
bool OSCreateThread(OSThread* thread, OSThreadFunction function, void* argument, void* stackTop, uint32_t stackSize,
                    int priority, uint16_t attributes);
void OSResumeThread(OSThread* thread);
void OSYieldThread();  // lets threads of the same priority run

// A queue of integers in the caller's array.
using OSMessage = intptr_t;
enum OSMessageFlags { OS_MESSAGE_NOBLOCK = 0, OS_MESSAGE_BLOCK = 1 };
struct OSMessageQueue {
    OSMessage* messages = nullptr;
    int32_t capacity = 0;
    int32_t first = 0;
    int32_t count = 0;
};
void OSInitMessageQueue(OSMessageQueue* queue, OSMessage* messages, int32_t capacity);
bool OSSendMessage(OSMessageQueue* queue, OSMessage message);  // false when full: the message is dropped
// False when there was none; with OS_MESSAGE_BLOCK only once closing is wanted.
bool OSReceiveMessage(OSMessageQueue* queue, OSMessage* message, OSMessageFlags flags);

bool OSGetResetButtonState();  // true while it is held

// Starts the program afresh, or ends it when the console's menu is wanted. Without a window it ends either way,
// with an exit code that tells a reset (host.h).
enum OSReset { OS_RESET_RESTART = 0, OS_RESET_HOTRESET = 1 };
[[noreturn]] void OSResetSystem(OSReset reset, uint32_t resetCode, bool toMenu);

enum OSLanguage {
    OS_LANG_ENGLISH,
    OS_LANG_GERMAN,
    OS_LANG_FRENCH,
    OS_LANG_SPANISH,
    OS_LANG_ITALIAN,
    OS_LANG_DUTCH,
};
OSLanguage OSGetLanguage();

enum OSSoundMode { OS_SOUND_MODE_MONO, OS_SOUND_MODE_STEREO };
OSSoundMode OSGetSoundMode();
void OSSetSoundMode(OSSoundMode mode);

void OSSetEuRgb60Mode(int on);  // accepted: the picture always has 60 fields a second
