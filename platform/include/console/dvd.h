// The disc: a folder of read-only files.
//
// Paths run from the disc's top folder with '/' between names, and none leads out of it.
// A read fills its buffer when it completes, so buffer and record must live until the callback, which runs at
// interrupt level. A record takes one read or seek at a time.
// While the drive reports an error reads wait for its end; only a fatal error fails them.
#pragma once

#include <cstdint>

enum DVDState : int32_t {
    DVD_STATE_FATAL_ERROR = -1,
    DVD_STATE_IDLE = 0,
    DVD_STATE_BUSY = 1,
    DVD_STATE_WAITING = 2,
    DVD_STATE_COVER_CLOSED = 3,
    DVD_STATE_NO_DISK = 4,
    DVD_STATE_COVER_OPEN = 5,
    DVD_STATE_WRONG_DISK = 6,
    DVD_STATE_MOTOR_STOPPED = 7,
    DVD_STATE_PAUSING = 8,
    DVD_STATE_IGNORED = 9,
    DVD_STATE_CANCELED = 10,
    DVD_STATE_RETRY = 11,
};

// Results of a read or seek that moved no bytes.
constexpr int32_t DVD_RESULT_FATAL_ERROR = -1;
constexpr int32_t DVD_RESULT_CANCELED = -3;

struct DVDFileInfo;
using DVDCallback = void (*)(int32_t result, DVDFileInfo* file);

// An open file. It holds nothing of the host's: a copy works, and one that is never closed costs nothing.
struct DVDFileInfo {
    void* userData = nullptr;  // the caller's own; never touched here
    int32_t startAddr = 0;     // which file of the disc; 0 when closed
    int32_t length = 0;        // bytes
    DVDCallback callback = nullptr;
    int32_t state = DVD_STATE_IDLE;  // of the last read or seek
};

void DVDInit();

// 1, or 0 when the disc has no such file.
int DVDOpen(const char* path, DVDFileInfo* file);
// Cancels a read in flight: its callback has run when this returns.
int DVDClose(DVDFileInfo* file);

// Return 1 when accepted. The callback gets the bytes transferred (0 for a seek) or a result above. Reads wait for
// each other, those with a smaller priority going first. One that ends less than 32 bytes past the end of the file
// is filled up with zeros and counts in full.
int DVDReadAsyncPrio(DVDFileInfo* file, void* buffer, int32_t length, int32_t offset, DVDCallback callback,
                     int32_t priority);
int DVDSeekAsyncPrio(DVDFileInfo* file, int32_t offset, DVDCallback callback, int32_t priority);

// A DVDState: of one record's read or seek, and of the drive.
int32_t DVDGetCommandBlockStatus(const DVDFileInfo* file);
int32_t DVDGetDriveStatus();
// 1 while the disc that the program was started from is in the drive.
int DVDCheckDisk();

struct DVDDir {
    struct DVDDirList* list = nullptr;
    int32_t next = 0;
};
struct DVDDirEntry {
    const char* name = nullptr;  // valid until the directory is closed
    int isDir = 0;
};

// Entries come in order of their names. Each returns 1, or 0 when there is no such folder or no further entry.
int DVDOpenDir(const char* path, DVDDir* dir);
int DVDReadDir(DVDDir* dir, DVDDirEntry* entry);
int DVDCloseDir(DVDDir* dir);

// For tests: an error state holds until it is set back to idle; the next reads fail as many times as asked.
void DVDForceState(DVDState state);
void DVDFailReads(int count);
