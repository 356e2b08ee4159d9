/*
 * Runs the console's threads as host threads of which one at a time goes on, the others blocked on
 * their own semaphore until the baton is passed to them. Beside the threads stand a clock, virtual
 * or taken from the host, and a list of callbacks sorted by time. Running code reaches both
 * through ServicePoint, which moves the virtual clock, runs the callbacks that are due and gives
 * way to a more urgent thread. When no thread is ready, PassBaton lets time pass from callback to
 * callback until one of them makes a thread ready. Cpu() starts the host with default options if
 * no processor exists yet.
 */
#include "processor.h"

#include <semaphore.h>

#include <algorithm>
#include <chrono>
#include <map>
#include <memory>
#include <thread>
#include <utility>
#include <vector>

#include "console/host.h"
#include "service.h"

struct Thread {
    int priority = OS_PRIORITY_MAIN;
    uint64_t turn = 0;  // threads of the same priority run in this order
    bool resumed = false;
    bool interrupts = true;
    bool endedByClosing = false;
    const void* waitsFor = nullptr;
    OSThreadFunction function = nullptr;
    void* argument = nullptr;
    sem_t baton;

    Thread() { sem_init(&baton, 0, 0); }
    ~Thread() { sem_destroy(&baton); }
    bool Ready() const { return resumed && !waitsFor; }
    void TakeBaton() {
        // sem_wait also returns when a signal interrupts it, so it is asked again until the baton
        // has really come.
        while (sem_wait(&baton) != 0) {
        }
    }
};

namespace {

using std::chrono::nanoseconds;
using std::chrono::steady_clock;

constexpr OSTime kVirtualStart = 1'700 * 86'400 * kTicksPerSecond;  // in August 2004
constexpr OSTime kLongestStep = kTicksPerSecond / 4;

struct Processor {
    Thread main;
    Thread* running = &main;
    std::vector<Thread*> threads{&main};
    uint64_t turns = 0;

    std::multimap<OSTime, std::function<void()>> calls;
    bool inCall = false;

    bool virtualClock = true;
    // Counted in halves so that a microsecond is a whole 81 and no rounding adds up over many
    // service points.
    int64_t halfTicks = kVirtualStart * 2;  // since a microsecond is 40.5 ticks
    OSTime hostOffset = 0;
    OSTime hostLast = 0;
};
Processor* g_processor = nullptr;

Processor& Cpu() {
    if (!g_processor) HostStart({});
    return *g_processor;
}

OSTime HostTicks() {
    const auto now = steady_clock::now().time_since_epoch();
    // Multiplies before it halves: 3 microseconds give 243 / 2 = 121 ticks, where 3 * 40 would
    // give 120.
    return std::chrono::duration_cast<nanoseconds>(now).count() / 1000 * 81 / 2;
}

// The date on the user's wall, since the console has no time zones.
OSTime LocalDate() {
    const time_t now = time(nullptr);
    tm local{};
    localtime_r(&now, &local);
    constexpr int64_t kSecondsTo2000 = 946'684'800;
    return (now + local.tm_gmtoff - kSecondsTo2000) * kTicksPerSecond;
}

OSTime HostTime(Processor& cpu) {
    const OSTime now = HostTicks() + cpu.hostOffset;
    // A process that was stopped goes on where it stood, instead of making up for every retrace it missed.
    if (now - cpu.hostLast > kLongestStep) cpu.hostOffset -= now - cpu.hostLast - kLongestStep;
    // After a gap of 10 seconds the offset has just dropped by 9.75, and this returns the last
    // time plus 0.25. The next reading goes on from there without a jump.
    cpu.hostLast = std::min(now, cpu.hostLast + kLongestStep);
    return cpu.hostLast;
}

OSTime Now(Processor& cpu) { return cpu.virtualClock ? cpu.halfTicks / 2 : HostTime(cpu); }

void RunCallsDue(Processor& cpu) {
    // Read once, so the loop ends even if callbacks take long: what falls due meanwhile is left
    // for the next service point.
    const OSTime now = Now(cpu);
    if (cpu.calls.empty() || cpu.calls.begin()->first > now) return;
    cpu.inCall = true;
    while (!cpu.calls.empty() && cpu.calls.begin()->first <= now) {
        // Taken out of the list before it runs, since the callback may itself call CallAt, as a
        // retrace does for the next one.
        const auto call = cpu.calls.extract(cpu.calls.begin());
        call.mapped()();
    }
    cpu.inCall = false;
}

// Goes to the time of the earliest callback and runs what is due. The maximum keeps the virtual
// clock from going back when that callback is already late. For the host's clock, 81 ticks are
// 2000 nanoseconds.
void PassTime(Processor& cpu) {
    const OSTime next = cpu.calls.begin()->first;  // there is always a retrace to come
    if (cpu.virtualClock)
        cpu.halfTicks = std::max(cpu.halfTicks, next * 2);
    else
        std::this_thread::sleep_for(nanoseconds((next - Now(cpu)) * 2000 / 81));
    RunCallsDue(cpu);
}

// A lower number is more urgent, and the earlier turn decides between equals: (15, 9) goes before
// (16, 5), and that before (16, 7). Null when no thread is ready.
Thread* MostUrgent(Processor& cpu) {
    Thread* best = nullptr;
    for (Thread* thread : cpu.threads) {
        if (!thread->Ready()) continue;
        if (!best || std::pair(thread->priority, thread->turn) < std::pair(best->priority, best->turn))
            best = thread;
    }
    return best;
}

// Returns the thread that got the baton; the caller must not touch the processor until it has it back.
Thread* PassBaton(Processor& cpu) {
    Thread* next;
    while (!(next = MostUrgent(cpu))) PassTime(cpu);
    // Posting to itself would leave a count in the semaphore, and a later TakeBaton would return
    // at once while another thread runs.
    if (next == cpu.running) return next;
    // Must be set before the post, because the other thread may go on at that moment and reads it.
    cpu.running = next;
    sem_post(&next->baton);
    return next;
}

void Reschedule(Processor& cpu) {
    Thread* const me = cpu.running;
    if (PassBaton(cpu) != me) me->TakeBaton();
}

void RunThread(Thread* me) {
    me->TakeBaton();
    me->function(me->argument);
    Processor& cpu = Cpu();
    // Leaves the list before the baton goes, so that MostUrgent cannot choose a thread that has
    // ended. After PassBaton this thread touches nothing but its own record.
    std::erase(cpu.threads, me);
    PassBaton(cpu);
    delete me;
}

}  // namespace

void StartProcessor(bool virtualClock) {
    StopProcessor();
    g_processor = new Processor;
    // The host thread that calls this becomes the main thread. It is already the running one and
    // needs no baton to begin.
    g_processor->main.resumed = true;
    g_processor->virtualClock = virtualClock;
    if (virtualClock) return;
    g_processor->hostLast = LocalDate();
    g_processor->hostOffset = g_processor->hostLast - HostTicks();
}

// Threads that still wait are never woken again. Their records stay, since they stand in them.
void StopProcessor() { delete std::exchange(g_processor, nullptr); }

OSTime ConsoleTime() { return Now(Cpu()); }

// Callbacks with the same time run in the order in which they were added, as a multimap keeps
// equal keys.
void CallAt(OSTime time, std::function<void()> callback) { Cpu().calls.emplace(time, std::move(callback)); }

void ServicePoint() {
    Processor& cpu = Cpu();
    cpu.halfTicks += 81;
    // The clock has moved even so, but callbacks and a change of threads wait until a service
    // point outside a callback with interrupts on.
    if (cpu.inCall || !cpu.running->interrupts) return;
    RunCallsDue(cpu);
    // The running thread is ready itself, so MostUrgent finds at least that one. Threads of equal
    // priority don't interrupt each other; they change places by yielding or waiting.
    if (cpu.threads.size() > 1 && MostUrgent(cpu)->priority < cpu.running->priority) Reschedule(cpu);
}

Thread* RunningThread() { return Cpu().running; }

Thread* AddThread(int priority, OSThreadFunction function, void* argument) {
    Thread* const thread = new Thread;
    thread->priority = priority;
    thread->function = function;
    thread->argument = argument;
    Cpu().threads.push_back(thread);
    // The host thread starts at once but blocks on its baton, which it can get only after
    // ResumeThread has made it ready.
    std::thread(RunThread, thread).detach();
    return thread;
}

void ResumeThread(Thread* thread) {
    Processor& cpu = Cpu();
    // The search compares addresses and must come first: the record of an ended thread is deleted
    // and may not be read.
    if (std::ranges::find(cpu.threads, thread) == cpu.threads.end() || thread->resumed)
        return;  // it may have ended
    thread->resumed = true;
    thread->turn = ++cpu.turns;
}

void YieldThread() {
    Processor& cpu = Cpu();
    if (cpu.inCall) return;
    // The newest turn puts this thread behind the ready ones of its priority. Less urgent threads
    // still don't get to run.
    cpu.running->turn = ++cpu.turns;
    Reschedule(cpu);
}

bool Wait(const void* object) {
    Processor& cpu = Cpu();
    if (cpu.inCall) OSPanic(__FILE__, __LINE__, "A callback at interrupt level must not wait");
    Thread* const me = cpu.running;
    me->waitsFor = object;
    me->endedByClosing = false;
    // The turn is taken when the waiting begins, so threads of one priority that are woken
    // together run in the order in which they began to wait.
    me->turn = ++cpu.turns;
    Reschedule(cpu);
    return !me->endedByClosing;
}

// Makes the waiting threads ready without switching to them; that happens when the running thread
// next gives way. The object serves as an address to compare and is not read.
void Wake(const void* object) {
    for (Thread* thread : Cpu().threads)
        if (thread->waitsFor == object) thread->waitsFor = nullptr;
}

void WakeAllForClosing() {
    for (Thread* thread : Cpu().threads) {
        if (!thread->waitsFor) continue;
        thread->waitsFor = nullptr;
        thread->endedByClosing = true;
    }
}

bool AtInterruptLevel() { return Cpu().inCall; }

bool SetInterrupts(bool enabled) {
    Processor& cpu = Cpu();
    // A callback runs on whichever thread was interrupted, so it must not change that thread's
    // setting.
    if (cpu.inCall) return false;
    return std::exchange(cpu.running->interrupts, enabled);
}
