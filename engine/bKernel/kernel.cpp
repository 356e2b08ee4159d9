/*
 * Brings the engine's parts up one after another and takes them down again, and serves them in
 * between through bkUpdate. bkInit stops at the first part that fails and leaves the clearing up
 * to Unwind. The log and the other kernel services start before the heap. The locks look at the
 * interrupt state first, so the same calls can be made at interrupt level.
 */
#include "bKernel/kernel.h"

#include <cstdio>

#include "bActor/instance.h"
#include "bDisplay/display.h"
#include "bInput/input.h"
#include "bInput/rumble.h"
#include "bKernel/bkgLoader.h"
#include "bKernel/event.h"
#include "bKernel/heap.h"
#include "bKernel/log.h"
#include "bKernel/perfMonitor.h"
#include "bKernel/reset.h"
#include "bKernel/timer.h"
#include "bMaths/vector.h"
#include "bSound/aram.h"
#include "bSound/sound.h"
#include "bSound/stream.h"
#include "console/os.h"

uint32_t bBkInitFlags;

namespace {

// Until bInitCommandLine is called, bkGetCommandLine yields a count of 0 and a list that holds
// just its closing NULL.
char* g_noArguments[2];
int g_argc = 1;
char** g_argv = g_noArguments;

constexpr int kNoLanguage = 14;

// The state is learnt by disabling interrupts, which returns what it was before, and is put back
// at once.
bool InterruptsAreEnabled() {
    bool enabled = OSDisableInterrupts();
    OSRestoreInterrupts(enabled);
    return enabled;
}

// In the order in which bkInit starts them. Unwind compares with >=, so a new value has to stand
// at its right place.
enum class Started { KERNEL, HEAP, DISPLAY, ACTORS };

int Unwind(Started last) {
    bKernelShutdownBkgLoad();
    if (last >= Started::ACTORS) bShutdownActor();
    if (last >= Started::HEAP) bShutdownHeap();
    if (last >= Started::DISPLAY) {
        bShutdownInput();
        bShutdownDisplay();
    }
    bShutdownKernel();
    return 0;
}

void ReportResourceLeaks() {
    // Walking from NULL asks for the first resource, so NULL back means an empty list.
    if (!bkWalkGlobalResourceList(nullptr)) {
        bkPrintf("Resource list is clean\n");
        return;
    }
    bkPrintf("\n*** RESOURCE LEAKS DETECTED :\n");
    bkListResources(kAllResourceTypes);
    bkPrintf("\n");
}

}  // namespace

void bInitCommandLine(int argc, char** argv) {
    g_argc = argc;
    g_argv = argv;
}

void bShutdownCommandLine() {}

void bkGetCommandLine(int* count, char*** arguments) {
    *count = g_argc - 1;
    *arguments = g_argv + 1;
}

void bRun(void (*program)(void*), void* context) {
    program(context);
    OSReport("End of program\n");
}

int bkInit(uintptr_t base, uint32_t size, uint32_t flags) {
    // Has to come before bInitKernel, whose bInitDebug reads the flags to decide whether the log
    // is silent.
    bBkInitFlags = flags;
    bInitMaths();
    if (!bInitKernel()) return 0;
    if (!bInitHeap(base, size)) return Unwind(Started::KERNEL);
    bPrepareDiskEvents();
    if (!bInitDisplay()) return Unwind(Started::HEAP);
    bInitInput(flags);
    if (!bInitActor()) return Unwind(Started::DISPLAY);
    // Sound itself didn't start, so the actors are the last part to take down.
    if (!bInitSound()) return Unwind(Started::ACTORS);
    return 1;
}

void bkShutdown() {
    bKernelShutdownBkgLoad();
    bShutdownSound();
    bShutdownActor();
    bShutdownInput();
    bShutdownDisplay();
    bShutdownKernel();
    bShutdownCommandLine();
    bShutdownHeap();
    bShutdownMaths();
}

void bkUpdate(int flags) {
    // Each bit is tested by itself, so one call can serve several groups.
    if (flags & BUPDATE_FILES) {
        bUpdateBkgLoad();
        bHandleDVDErrors();
    }
    if (flags & BUPDATE_INPUT) {
        bProcessRumble();
        bUpdateRumble(bLastFrameDuration);
        bResetCheck(BRESET_CHECK);
    }
    if (flags & BUPDATE_SOUND) {
        bUpdateARAM();
        bUpdateMusic();
    }
}

int bInitKernel() {
    OSInit();
    bInitFile();
    bInitDebug();
    bInitTimer();
    bInitEvents();
    bInitResources();
    bKernelInitBkgLoad();
    return 1;
}

void bShutdownKernel() {
    // Has to come before the deletion, after which there would be no leaks left to list.
    ReportResourceLeaks();
    bDeleteAllResources();
    bkDeleteFilenameTable({});
    bShutdownEvents();
    bShutdownTimer();
    bShutdownDebug();
    bShutdownFile();
    bkPerfMonShutdown();
}

OSMutex* bkCreateMutex(OSMutex* mutex) {
    OSInitMutex(mutex);
    return mutex;
}

// Frees nothing, as the memory belongs to the caller; it only finds out whether the lock can be
// had. The mutex is recursive, so only another thread's hold makes this fail.
int bkDeleteMutex(OSMutex* mutex) {
    if (!OSTryLockMutex(mutex)) {
        bkPrintf("bkDeleteMutex: Mutex not deleted since it is still in used\n");
        return 0;
    }
    OSUnlockMutex(mutex);
    return 1;
}

int bkWaitMutex(OSMutex* mutex) {
    // Wait and release have to run with the same interrupt state. A mutex locked with interrupts
    // enabled and released with them disabled would stay locked.
    if (InterruptsAreEnabled()) OSLockMutex(mutex);
    return 1;
}

int bkReleaseMutex(OSMutex* mutex) {
    if (InterruptsAreEnabled()) OSUnlockMutex(mutex);
    return 1;
}

int bkGetSystemLanguage() {
    switch (OSGetLanguage()) {
        case OS_LANG_ENGLISH: return BLANG_US;
        case OS_LANG_GERMAN: return BLANG_D;
        case OS_LANG_FRENCH: return BLANG_F;
        case OS_LANG_SPANISH: return BLANG_E;
        case OS_LANG_ITALIAN: return BLANG_IT;
        case OS_LANG_DUTCH: return BLANG_NL;
    }
    return kNoLanguage;
}

void bkSetModulePath(const char*) {}

char* bkGenerateUniqueFilename(char* output, int outputSize, const char* prefix, const char* suffix) {
    _TBClock clock;
    bkReadClock(&clock);
    // Prefix "shot", flip 123, 14:05 on 7 March of year 24 and suffix ".tga" give
    // "shot00123_1405_070324.tga". A name too long for the output is cut.
    std::snprintf(output, outputSize, "%s%05u_%02d%02d_%02d%02d%02d%s", prefix, bFlipCount, clock.hour,
                  clock.minute, clock.day, clock.month, clock.year, suffix);
    return output;
}
