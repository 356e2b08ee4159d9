/*
 * Exercises the threads, message queues, interrupts, clock and arena that the host provides.
 * Threads take turns: control changes hands at calls such as resuming, yielding, sending or
 * waiting, so plain strings, flags and counters are enough to record the order of events. The
 * clock tests run the host both without a window, where time must repeat exactly, and with one,
 * where it must follow the real clock.
 */
#include <string>
#include <vector>

#include "console/host.h"
#include "console/os.h"
#include "console/vi.h"

namespace {

// Nothing empties it between tests, and two tests compare all of it, so each of them needs a
// process to itself.
std::string g_trace;

void* Trace(void* letter) {
    g_trace += *static_cast<const char*>(letter);
    return nullptr;
}

// A new thread is suspended until it is resumed. If it is more urgent than the caller, it may have
// run to its end before this returns.
void Start(OSThread* thread, OSThreadFunction function, void* argument, int priority) {
    ASSERT_TRUE(OSCreateThread(thread, function, argument, nullptr, 4096, priority, OS_THREAD_ATTR_DETACH));
    OSResumeThread(thread);
}

// A smaller number is more urgent. The thread one step above the main one runs as soon as it is
// resumed; the other two stay ready until the main thread yields or waits.
TEST(Threads, RunByPriorityThenInTurn) {
    HostStart({});
    char letters[] = "lsu";
    OSThread less, same, urgent;
    Start(&less, Trace, &letters[0], OS_PRIORITY_MAIN + 1);
    Start(&same, Trace, &letters[1], OS_PRIORITY_MAIN);
    EXPECT_EQ(g_trace, "");
    Start(&urgent, Trace, &letters[2], OS_PRIORITY_MAIN - 1);
    EXPECT_EQ(g_trace, "u") << "a more urgent thread runs at once";
    OSYieldThread();
    EXPECT_EQ(g_trace, "us") << "yielding is for threads of the same priority";
    VIWaitForRetrace();
    EXPECT_EQ(g_trace, "usl") << "a wait lets all others run";
}

// The flags are plain because both sides run in turn. The worker sets waiting just before it waits
// and clears it just after, so it tells the kicker whether a signal would find it there.
struct Worker {
    OSThread thread;
    OSMutex mutex;
    OSCond kick;
    bool waiting = false, quit = false, ended = false;
    int work = 0;
};

void* Work(void* argument) {
    auto& worker = *static_cast<Worker*>(argument);
    OSLockMutex(&worker.mutex);
    OSLockMutex(&worker.mutex);  // the wait must give up both
    while (!worker.quit) {
        worker.waiting = true;
        // Gives up both holds on the mutex while it sleeps and has both again when it returns, as
        // the unlocking at the end relies on.
        OSWaitCond(&worker.kick, &worker.mutex);
        worker.waiting = false;
        worker.work++;
    }
    OSUnlockMutex(&worker.mutex);
    EXPECT_TRUE(OSTryLockMutex(&worker.mutex)) << "still held once";
    // Two unlocks: one for the try just above and one for the first lock.
    OSUnlockMutex(&worker.mutex);
    OSUnlockMutex(&worker.mutex);
    worker.ended = true;
    return nullptr;
}

TEST(Threads, AWorkerIsKickedThroughItsCondition) {
    HostStart({});
    Worker worker;
    Start(&worker.thread, Work, &worker, OS_PRIORITY_MAIN);
    // Signals only once the worker waits, since a condition does not remember a signal. The first
    // yield gives the woken worker its chance, but it cannot get the mutex; after the unlock the
    // second yield lets it through to its next wait or its end.
    const auto kick = [&] {
        while (!worker.waiting) OSYieldThread();
        OSLockMutex(&worker.mutex);
        OSSignalCond(&worker.kick);
        OSYieldThread();
        EXPECT_TRUE(worker.waiting) << "the worker must not run while the mutex is held";
        OSUnlockMutex(&worker.mutex);
        OSYieldThread();
    };
    for (int i = 0; i < 3; i++) kick();
    EXPECT_EQ(worker.work, 3);
    // Set before the kick, because the worker looks at it only after it has been woken.
    worker.quit = true;
    kick();
    EXPECT_TRUE(worker.ended);
    EXPECT_TRUE(OSTryLockMutex(&worker.mutex));
}

// Message 0 ends the loop and leaves a dot, which shows that the thread got to its end.
void* Collect(void* argument) {
    auto* const queue = static_cast<OSMessageQueue*>(argument);
    OSMessage message = 0;
    while (OSReceiveMessage(queue, &message, OS_MESSAGE_BLOCK) && message) g_trace += std::to_string(message);
    g_trace += '.';
    return nullptr;
}

TEST(Threads, MessagesKeepTheirOrderAndAreDroppedWhenFull) {
    HostStart({});
    OSMessage array[2], message = 0;
    OSMessageQueue queue;
    OSInitMessageQueue(&queue, array, 2);
    EXPECT_FALSE(OSReceiveMessage(&queue, &message, OS_MESSAGE_NOBLOCK));
    // Three rounds of two messages in two slots make the queue wrap around and fill up again each
    // time.
    for (int round = 0; round < 3; round++) {
        EXPECT_TRUE(OSSendMessage(&queue, 1));
        EXPECT_TRUE(OSSendMessage(&queue, 2));
        EXPECT_FALSE(OSSendMessage(&queue, 3));
        for (const OSMessage expected : {1, 2}) {
            EXPECT_TRUE(OSReceiveMessage(&queue, &message, OS_MESSAGE_BLOCK));
            EXPECT_EQ(message, expected);
        }
    }
    OSThread reader;
    // The reader is more urgent than the main thread: it blocks on the empty queue at once and
    // takes each message as it is sent. Otherwise four messages would not fit in two slots.
    Start(&reader, Collect, &queue, 8);
    for (const OSMessage sent : {4, 5, 6, 0}) OSSendMessage(&queue, sent);
    EXPECT_EQ(g_trace, "456.");
}

int g_retraces = 0, g_depth = 0;

void CountRetrace(uint32_t) {
    EXPECT_EQ(g_depth++, 0) << "one callback inside another";
    EXPECT_FALSE(OSEnableInterrupts()) << "interrupts count as disabled here";
    const OSTime start = OSGetTime();
    // Stays for a 50th of a second, longer than the 60th between retraces, so that the next one
    // falls due while this callback still runs.
    while (OSGetTime() - start < OSGetBusClock() / 4 / 50) {
    }
    g_retraces++;
    g_depth--;
}

TEST(Interrupts, CallbacksWaitUntilInterruptsAreEnabled) {
    HostStart({});
    VISetPostRetraceCallback(CountRetrace);
    EXPECT_TRUE(OSDisableInterrupts());
    const OSTime start = OSGetTime();
    // A 20th of a second is 50 ms, in which three retraces of 16.7 ms fall due; their callbacks
    // have to wait.
    while (OSGetTime() - start < OSGetBusClock() / 4 / 20) {
    }
    EXPECT_EQ(g_retraces, 0);
    // The result is the state before the call, here disabled; the callbacks held back run before
    // it returns.
    EXPECT_FALSE(OSRestoreInterrupts(true));
    EXPECT_EQ(g_retraces, 3) << "none is lost";
    EXPECT_TRUE(OSRestoreInterrupts(true));
}

void* Poll(void* running) {
    while (*static_cast<bool*>(running)) OSGetTime();
    return nullptr;
}

// A game in small: a poll against the clock, a thread that always has work, waits for the retrace.
std::vector<OSTime> TimesOfARun() {
    HostStart({});
    std::vector<OSTime> times;
    bool running = true;
    OSThread decoder;
    // 31 is the least urgent priority, so the poll gets its turn only while the main thread waits.
    Start(&decoder, Poll, &running, 31);
    for (int frame = 0; frame < 60; frame++) {
        VIWaitForRetrace();
        times.push_back(OSGetTime());
        // More yields in each later frame make the work uneven, which must not show in the times.
        for (int i = 0; i < frame; i++) OSYieldThread();
    }
    running = false;
    // Lets the poll see the flag and end before the flag and the thread, both locals, go away.
    VIWaitForRetrace();
    HostStop();
    return times;
}

TEST(Clock, RunsWithoutAWindowRepeatExactly) {
    const std::vector<OSTime> times = TimesOfARun();
    EXPECT_EQ(times, TimesOfARun());
    // 60 readings have 59 intervals between them, hence 59 / 60 of a second.
    const double seconds = double(times.back() - times.front()) / (OSGetBusClock() / 4);
    EXPECT_NEAR(seconds, 59 / 60.0, 0.00001) << "nobody's work may delay a retrace";
}

TEST(Clock, HostClockPacesTheRetraces) {
    HostStart({.headless = false});
    const OSTime start = OSGetTime();
    const auto hostStart = std::chrono::steady_clock::now();
    for (int i = 0; i < 30; i++) VIWaitForRetrace();
    const std::chrono::duration<double> hostSeconds = std::chrono::steady_clock::now() - hostStart;
    const double seconds = double(OSGetTime() - start) / (OSGetBusClock() / 4);
    // The first retrace may come at once, so only 29 whole intervals are certain.
    EXPECT_GT(hostSeconds.count(), 29 / 60.0 - 0.001);
    EXPECT_NEAR(seconds, hostSeconds.count(), 0.001);
    HostStop();
}

// Time 0 is the start of the year 2000 and months count from 1. January and the leap February have
// 31 + 29 = 60 days, so one tick less than 60 days is the last second of February 29.
TEST(Clock, TellsTheCalendar) {
    const int64_t day = 86'400ll * (OSGetBusClock() / 4);
    const struct {
        OSTime time;
        const char* expected;
    } cases[] = {
        {0, "2000-1-1 0:0:0"},
        {60 * day - 1, "2000-2-29 23:59:59"},
        {9851 * day + day / 2, "2026-12-21 12:0:0"},
    };
    for (const auto& [time, expected] : cases) {
        OSCalendarTime c;
        OSTicksToCalendarTime(time, &c);
        char text[64];
        snprintf(text, sizeof text, "%d-%d-%d %d:%d:%d", c.year, c.month, c.day, c.hour, c.minute, c.second);
        EXPECT_STREQ(text, expected);
    }
}

TEST(Arena, IsWholeAgainAfterEachStart) {
    // The first pass leaves a changed last byte and an arena of no size; the second finds out
    // whether OSInit undoes both.
    for (int start = 0; start < 2; start++) {
        OSInit();
        auto* const lo = static_cast<char*>(OSGetArenaLo());
        auto* const hi = static_cast<char*>(OSGetArenaHi());
        ASSERT_EQ(hi - lo, 64 << 20);
        EXPECT_EQ(hi[-1], 0);
        hi[-1] = 1;

        // Takes the heap table from the start of the last 1024 bytes and returns where the rest
        // begins, so the heap has a little less than 1024 bytes free.
        void* const heapLo = OSInitAlloc(hi - 1024, hi, 1);
        const OSHeapHandle heap = OSCreateHeap(heapLo, hi);
        EXPECT_EQ(OSCreateHeap(heapLo, hi), -1) << "the table has room for one";
        EXPECT_NEAR(OSCheckHeap(heap), 1000, 24);
        // Changes the heap's own bookkeeping at its start, which the check must notice.
        static_cast<char*>(heapLo)[0]++;
        EXPECT_EQ(OSCheckHeap(heap), -1) << "damaged";
        OSDestroyHeap(heap);
        EXPECT_EQ(OSCheckHeap(heap), -1);
        OSSetArenaLo(hi);
        EXPECT_EQ(OSGetArenaLo(), hi);
    }
}

}  // namespace
