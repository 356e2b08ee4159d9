/*
 * Provides the console's clock, interrupt switch, threads, mutexes, conditions and message queues
 * on top of the host's own scheduler. Each OS call but OSReport passes a ServicePoint, where
 * callbacks may run. Threads that wait for a mutex or a message sleep on the object's address and
 * test again once woken, because another thread may have been faster.
 */
#include "console/os.h"

#include <chrono>
#include <cstdarg>
#include <cstdio>
#include <utility>

#include "processor.h"
#include "run.h"
#include "service.h"
#include "window.h"

namespace {
OSSoundMode g_soundMode = OS_SOUND_MODE_STEREO;
}

OSTime OSGetTime() {
    ServicePoint();
    return ConsoleTime();  // read last, so that it is never older than a time that a callback has noted
}

uint32_t OSGetBusClock() {
    ServicePoint();
    return kTicksPerSecond * 4;
}

void OSTicksToCalendarTime(OSTime time, OSCalendarTime* calendar) {
    using namespace std::chrono;
    // Time counts from the start of 2000, and the division drops parts of a second: 90061 seconds
    // give 2 January, 01:01:01.
    const sys_seconds moment = sys_days{year{2000} / 1 / 1} + seconds{time / kTicksPerSecond};
    const year_month_day date{floor<days>(moment)};
    const hh_mm_ss clock{moment - floor<days>(moment)};
    *calendar = {.second = int(clock.seconds().count()),
                 .minute = int(clock.minutes().count()),
                 .hour = int(clock.hours().count()),
                 .day = int(unsigned(date.day())),
                 .month = int(unsigned(date.month())),
                 .year = int(date.year())};
    ServicePoint();
}

void OSReport(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::vprintf(format, arguments);
    va_end(arguments);
}

bool OSDisableInterrupts() { return OSRestoreInterrupts(false); }
bool OSEnableInterrupts() { return OSRestoreInterrupts(true); }

// Returns the state before, so that nested sections can put back what they found.
bool OSRestoreInterrupts(bool enabled) {
    const bool before = SetInterrupts(enabled);
    ServicePoint();
    return before;
}

namespace {

bool TakeMutex(OSMutex* mutex) {
    const Thread* const me = RunningThread();
    // The owner may lock again, which only raises the count; as many unlocks have to follow.
    if (mutex->owner && mutex->owner != me) return false;
    mutex->owner = me;
    mutex->count++;
    return true;
}

void FreeMutex(OSMutex* mutex) {
    *mutex = {};
    // The owner is cleared first, so that a woken thread can take the mutex.
    Wake(mutex);
}

}  // namespace

void OSInitMutex(OSMutex* mutex) {
    *mutex = {};
    ServicePoint();
}

void OSLockMutex(OSMutex* mutex) {
    while (!TakeMutex(mutex)) Wait(mutex);
    ServicePoint();
}

bool OSTryLockMutex(OSMutex* mutex) {
    const bool taken = TakeMutex(mutex);
    ServicePoint();
    return taken;
}

void OSUnlockMutex(OSMutex* mutex) {
    // The owner is tested before the count goes down, so an unlock by another thread changes
    // nothing.
    if (mutex->owner == RunningThread() && --mutex->count == 0) FreeMutex(mutex);
    ServicePoint();
}

void OSInitCond(OSCond*) { ServicePoint(); }

void OSWaitCond(OSCond* cond, OSMutex* mutex) {
    // A mutex locked three times is released in one go, and its count of 3 is put back after it
    // has been taken again; otherwise the first unlock would free it.
    const int count = mutex->count;
    FreeMutex(mutex);
    Wait(cond);
    while (!TakeMutex(mutex)) Wait(mutex);
    mutex->count = count;
    ServicePoint();
}

void OSSignalCond(OSCond* cond) {
    Wake(cond);
    ServicePoint();
}

bool OSCreateThread(OSThread* thread, OSThreadFunction function, void* argument, void*, uint32_t, int priority,
                    uint16_t) {
    thread->state = AddThread(priority, function, argument);
    ServicePoint();
    return true;
}

void OSResumeThread(OSThread* thread) {
    ResumeThread(static_cast<Thread*>(thread->state));
    ServicePoint();
}

void OSYieldThread() {
    ServicePoint();
    YieldThread();
}

void OSInitMessageQueue(OSMessageQueue* queue, OSMessage* messages, int32_t capacity) {
    *queue = {.messages = messages, .capacity = capacity};
    ServicePoint();
}

bool OSSendMessage(OSMessageQueue* queue, OSMessage message) {
    const bool fits = queue->count < queue->capacity;
    if (fits) {
        // A ring: with first 3, count 2 and capacity 4 the message goes to slot 1. A full queue
        // refuses it at once instead of waiting.
        queue->messages[(queue->first + queue->count++) % queue->capacity] = message;
        Wake(queue);
    }
    ServicePoint();
    return fits;
}

bool OSReceiveMessage(OSMessageQueue* queue, OSMessage* message, OSMessageFlags flags) {
    // Wait may return false, which ends even a blocking call without a message.
    while (queue->count == 0 && flags == OS_MESSAGE_BLOCK && Wait(queue)) {
    }
    const bool received = queue->count > 0;
    if (received) {
        *message = queue->messages[queue->first];
        queue->first = (queue->first + 1) % queue->capacity;
        queue->count--;
    }
    ServicePoint();
    return received;
}

bool OSGetResetButtonState() {
    ServicePoint();
    return TakeReset();
}

OSLanguage OSGetLanguage() {
    ServicePoint();
    return OS_LANG_ENGLISH;
}

OSSoundMode OSGetSoundMode() {
    ServicePoint();
    return g_soundMode;
}

void OSSetSoundMode(OSSoundMode mode) {
    g_soundMode = mode;
    ServicePoint();
}

void OSSetEuRgb60Mode(int) { ServicePoint(); }
