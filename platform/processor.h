// The console's one processor: its clock, its interrupts, and the threads that take turns on it.
//
// The thread that runs holds the baton; what is here may be touched only by it, and needs no locks for that reason.
#pragma once

#include "console/os.h"

struct Thread;

// A virtual clock moves by a microsecond at each service point, and jumps when all threads wait.
void StartProcessor(bool virtualClock);
void StopProcessor();

Thread* RunningThread();
Thread* AddThread(int priority, OSThreadFunction function, void* argument);  // stands still until resumed
void ResumeThread(Thread* thread);
void YieldThread();

// Waits until Wake is called for the same object. False when it returns only because closing is wanted.
bool Wait(const void* object);
void Wake(const void* object);
void WakeAllForClosing();

bool AtInterruptLevel();
bool SetInterrupts(bool enabled);  // returns the setting before
