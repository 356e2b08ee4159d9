// Start, run and stop of the engine, the services that every flip calls, and the engine's locks.
// The order of life: bInitCommandLine, bRun, and inside the program that it runs bkInit and bkShutdown. After
// bkShutdown, or a bkInit that failed, bkInit works again.
#pragma once

#include <cstdint>

struct OSMutex;

enum EBInitFlags : uint32_t {
    BINIT_WHOLE_ARENA = 4,  // the heap takes the console's arena and ignores the size
    BINIT_SILENT_LOG = 8,
};

enum EBUpdateFlags {
    BUPDATE_FILES = 0x08,  // background loading, disc errors
    BUPDATE_INPUT = 0x10,  // rumble, reset check
    BUPDATE_SOUND = 0x40,  // auxiliary-RAM transfers, audio streams
    BUPDATE_ALL = 0xFFFF,
};

extern uint32_t bBkInitFlags;

void bInitCommandLine(int argc, char** argv);
void bShutdownCommandLine();
void bkGetCommandLine(int* count, char*** arguments);  // without the program's name

void bRun(void (*program)(void*), void* context);

// A base of 0 lets the engine place its heap. 1, or 0 with everything stopped again.
int bkInit(uintptr_t base, uint32_t size, uint32_t flags);
void bkShutdown();

void bkUpdate(int flags);

int bInitKernel();
void bShutdownKernel();

// Recursive for the thread that holds it. With interrupts disabled, waiting and releasing do nothing, so that code
// at interrupt level may log and raise events.
OSMutex* bkCreateMutex(OSMutex* mutex);
int bkDeleteMutex(OSMutex* mutex);
int bkWaitMutex(OSMutex* mutex);
int bkReleaseMutex(OSMutex* mutex);

int bkGetSystemLanguage();  // an EBLanguageID, or 14 for a language without one
void bkSetModulePath(const char* path);

// PREFIX, the flip count, time and date, SUFFIX.
char* bkGenerateUniqueFilename(char* output, int outputSize, const char* prefix, const char* suffix);
