/*
 * Serves the kernel's file calls from the disc drive. A blocking read or seek copies the handle's
 * drive record, starts an asynchronous drive call on the copy and sleeps in a loop until the
 * callback marks it done, polling drive errors and resets meanwhile. Buffers the drive cannot fill
 * directly are filled through an aligned block. The file position is kept in the handle and moved
 * here, not by the drive. Drive errors go out as the _DiskError event, so bPrepareDiskEvents has
 * to follow bInitEvents, which empties the event list.
 */
#include <algorithm>
#include <cstdio>
#include <cstring>

#include "bKernel/event.h"
#include "bKernel/file.h"
#include "bKernel/fileHandle.h"
#include "bKernel/heap.h"
#include "bKernel/log.h"
#include "bKernel/reset.h"
#include "bKernel/timer.h"
#include "bSound/stream.h"
#include "console/vi.h"

constexpr int kReadPriority = 2;
// A multiple of 32, so that rounding a piece up never runs past the block.
constexpr int kBounceBytes = 0x10000;

void bInitFile() { DVDInit(); }
void bShutdownFile() {}
void bPrepareDiskEvents() { bkCreateEvent("_DiskError"); }

int bkOpenFileReadOnly(const char* path, _TBFileHandleType** handle) { return bOpenFileReadOnly(path, handle, 1); }

// The drive's form of a path. False when it is too long.
static bool ToDiscPath(char (&discPath)[256], const char* path) {
    // snprintf returns the length it wanted, so 256 or more means that the path was cut.
    const int length = std::snprintf(discPath, sizeof discPath, "%s", path);
    std::replace(discPath, discPath + std::strlen(discPath), '\\', '/');
    return length < int(sizeof discPath);
}

// With allocate 0, *handle must already point at the caller's record. After a failure *handle is
// unchanged, and a record allocated here is freed again.
int bOpenFileReadOnly(const char* path, _TBFileHandleType** handle, int allocate) {
    char discPath[256];
    if (!ToDiscPath(discPath, path)) return 0;

    _TBFileHandleType* file = allocate ? bkHeapNew<_TBFileHandleType>(BHEAP_KERNEL) : *handle;
    if (!file) return 0;
    file->position = 0;
    if (!DVDOpen(discPath, &file->dvd)) {
        if (allocate) bkHeapFree(file);
        return 0;
    }
    *handle = file;
    return 1;
}

void bkCloseFile(_TBFileHandleType* handle) { bCloseFile(handle, 1); }

// Pass free 0 for a record that was opened with allocate 0, since it did not come from the heap
// here.
void bCloseFile(_TBFileHandleType* handle, int free) {
    DVDClose(&handle->dvd);
    if (free) bkHeapFree(handle);
}

int bkTellFile(const _TBFileHandleType* handle) { return handle->position; }
int bFileLength(const _TBFileHandleType* handle) { return handle->dvd.length; }

// A read or seek that its caller waits for. The drive gets a record of its own, since an event callback raised by
// the wait may read the same file.
struct BlockingCall {
    // The callback finds the call through userData, so the object must stay at its address until
    // done is set.
    explicit BlockingCall(const _TBFileHandleType* handle) : file(handle->dvd) { file.userData = this; }

    DVDFileInfo file;
    bool done = false;
    int32_t result = 0;
};

static void bForegroundLoadReadCallback(int32_t result, DVDFileInfo* file) {
    auto* call = static_cast<BlockingCall*>(file->userData);
    call->result = result;
    call->done = true;
}

static int32_t Wait(const BlockingCall& call) {
    while (!call.done) {
        bHandleDVDErrors();
        bResetCheck(BRESET_CHECK);
        bkSleep(0, 1);
    }
    return call.result;
}

// Returns the bytes of the file that were transferred, 0 after a failure. The drive also counts its padding behind
// the file's end.
static int Transfer(const _TBFileHandleType* handle, void* buffer, int size, int offset) {
    BlockingCall call(handle);
    if (!DVDReadAsyncPrio(&call.file, buffer, size, offset, bForegroundLoadReadCallback, kReadPriority)) {
        if (bIsVerbose(BVERBOSE_FILE)) bkPrintf("bkReadFromFile: DVDReadAsync error\n");
        return 0;
    }
    // A failure is negative and becomes 0. In a 100-byte file, a read of 64 bytes at offset 64
    // reports 64 and is cut to the 36 that exist.
    return std::clamp(Wait(call), 0, std::max(call.file.length - offset, 0));
}

static int ReadThroughBounceBlock(const _TBFileHandleType* handle, uint8_t* buffer, int size, int offset) {
    auto* bounce = static_cast<uint8_t*>(bkHeapAlloc(kBounceBytes, BHEAP_KERNEL));
    if (!bounce) {
        bkPrintf("bkReadFromFile: *** No memory to read through ***\n");
        return 0;
    }
    int total = 0;
    while (total < size) {
        const int wanted = std::min(size - total, kBounceBytes);
        // 70000 bytes take two turns: 65536, then 4464, which are read as 4480 and copied as 4464.
        const int copied = std::min(Transfer(handle, bounce, (wanted + 31) & ~31, offset + total), wanted);
        // The file's end and a failed read both stop the loop; the bytes copied before still
        // count.
        if (copied == 0) break;
        std::memcpy(buffer + total, bounce, copied);
        total += copied;
    }
    bkHeapFree(bounce);
    return total;
}

int bkReadFromFile(_TBFileHandleType* handle, void* buffer, int size) {
    if (size <= 0) return 0;
    // Taken before the wait, since a callback raised there may read through the same handle and
    // move its position.
    const int start = handle->position;
    const bool aligned = reinterpret_cast<uintptr_t>(buffer) % 32 == 0 && size % 32 == 0;
    const int read = aligned ? Transfer(handle, buffer, size, start)
                             : ReadThroughBounceBlock(handle, static_cast<uint8_t*>(buffer), size, start);
    handle->position = start + read;
    return read;
}

void bkSeekFile(_TBFileHandleType* handle, int offset, EBHostSeekMode mode) {
    // BSEEK_END adds the offset to the length, so -16 lands 16 bytes before the end.
    const int start = mode == BSEEK_CURRENT ? handle->position : mode == BSEEK_END ? handle->dvd.length : 0;
    BlockingCall call(handle);
    if (!DVDSeekAsyncPrio(&call.file, start + offset, bForegroundLoadReadCallback, kReadPriority)) {
        if (bIsVerbose(BVERBOSE_FILE)) bkPrintf("bkSeekFile: DVDSeekAsync error\n");
        return;
    }
    Wait(call);
    handle->position = start + offset;
}

char bDriveError() {
    switch (DVDGetDriveStatus()) {
        case DVD_STATE_COVER_OPEN: return 1;
        case DVD_STATE_NO_DISK: return 2;
        case DVD_STATE_WRONG_DISK: return 3;
        case DVD_STATE_RETRY: return 4;
        case DVD_STATE_FATAL_ERROR: return 5;
        default: return 0;
    }
}

void bHandleDVDErrors() {
    // A callback that reads a file gets here through Wait; raising the error again would nest
    // without end.
    if (bInsideEventCallback()) return;
    while (const char code = bDriveError()) {
        // The code itself is the character: value 1 for an open cover, not the digit '1'.
        const char text[2] = {code, 0};
        bStopAllAudioStreams();
        bkGenerateEvent("_DiskError", text, nullptr, 1);
        // With no client to pass the time, wait a frame before asking the drive again.
        if (!bEventHasClients(bFindEvent(bkStringCRC("_DiskError")))) VIWaitForRetrace();
    }
}

// After 1 the directory stays open until bkFileFindClose; after 0 there is nothing to close.
int bkFileFindFirst(_TBFindFileInfo* find, const char* directory, char* name, int nameSize) {
    char discPath[256];
    if (!ToDiscPath(discPath, directory) || !DVDOpenDir(discPath, &find->directory)) return 0;
    if (bkFileFindNext(find, name, nameSize)) return 1;
    bkFileFindClose(find);
    return 0;
}

int bkFileFindNext(_TBFindFileInfo* find, char* name, int nameSize) {
    DVDDirEntry entry;
    while (DVDReadDir(&find->directory, &entry)) {
        if (entry.isDir) continue;
        std::snprintf(name, nameSize, "%s", entry.name);
        return 1;
    }
    return 0;
}

void bkFileFindClose(_TBFindFileInfo* find) { DVDCloseDir(&find->directory); }
