/*
 * Loads files in the background through a queue, a few channels and one worker thread. A request
 * waits in bkgLoadList, is copied into its channel when that is idle, and is then read chunk by
 * chunk, with one read in flight for all channels. The main thread must keep calling
 * bUpdateBkgLoad: it kicks the worker for each further chunk, and it finishes completed requests
 * and raises their events. The channel's state hands the channel over between the threads.
 * bKernelInitBkgLoad has to come before the first update, and bKernelShutdownBkgLoad drops what is
 * left.
 */
#include "bKernel/bkgLoader.h"

#include <algorithm>
#include <vector>

#include "bKernel/event.h"
#include "bKernel/fileHandle.h"
#include "bKernel/heap.h"
#include "bKernel/kernel.h"
#include "bKernel/log.h"
#include "bKernel/timer.h"
#include "console/os.h"

// Counts the requests of all channels together, including the ones being read.
constexpr size_t kLongestQueue = 16;
constexpr int kReadPriority = 2;
// Indexed by channel, so the order must follow EBBkgChannel. The drive is given to another channel
// only between chunks, so a larger chunk makes the others wait longer.
constexpr int kChunkBytes[] = {0x40000, 0x20000, 0x20000};
static_assert(std::size(kChunkBytes) == BKGCHANNEL_COUNT);

// COMPLETE covers failure as well as success; the channel's status tells them apart.
enum class ChannelState { IDLE, BUSY, COMPLETE };

// Carries the first request of its kind in the list. While it is busy it belongs to the worker thread and the
// drive, afterwards to the main thread.
struct _TBkgSchedulerChannel {
    ChannelState state = ChannelState::IDLE;
    EBBkgStatus status = BKGSTATUS_LOADED;
    std::string path;
    _TBFileHandleType ownFile;
    // Points to ownFile if the worker opened the file, or to a handle that came with the request.
    // The comparison of the two decides later who closes it.
    _TBFileHandleType* file = nullptr;
    uint8_t* buffer = nullptr;
    int32_t offset = 0;
    int32_t size = 0;
    // Bytes already in the buffer, and so also where the next chunk goes.
    int32_t done = 0;
    int32_t chunk = 0;  // the read in flight
    uint64_t started = 0;
};

static std::vector<_TBBkgLoadCmd> bkgLoadList;  // in queue order
static _TBkgSchedulerChannel bkgChannel[BKGCHANNEL_COUNT];
// 0 means no limit.
static uint64_t desiredTransferRate = 100 << 20;  // bytes a second

static OSThread threadHandle;
static OSMutex bkgRunningMutex;
static OSCond kickThread;
static bool workerThreadRunning = false;
static bool quitThread = false;
// Remembers a kick that comes while the worker is not waiting, as a signal alone would be lost
// then.
static bool workerThreadKicked = false;
static bool bkgLoadWake = false;  // there is work: the next update kicks the worker
static bool bkgBusy = false;      // one read at a time for all channels
// The scheduler adds 1 before use, so -1 makes the first round begin at channel 0.
static int firstChannel = -1;

// The status is set before the state, because COMPLETE lets the main thread take the channel and
// read the status. The wake is for the other channels, which may be waiting for the drive.
static void EndLoad(_TBkgSchedulerChannel& channel, EBBkgStatus status) {
    channel.status = status;
    channel.state = ChannelState::COMPLETE;
    bkgLoadWake = true;
}

// Called when a read ends, with the bytes transferred or a negative result. A channel with bytes
// left stays BUSY and gets its next chunk after the next update. In chunks of 0x40000, a file of
// 600000 bytes takes reads of 262144, 262144 and 75712.
static void BkgIOCompletion(int32_t transferred, DVDFileInfo* file) {
    auto& channel = *static_cast<_TBkgSchedulerChannel*>(file->userData);
    bkgBusy = false;
    bkgLoadWake = true;
    if (transferred == channel.chunk) {
        channel.done += channel.chunk;
        if (channel.done == channel.size) EndLoad(channel, BKGSTATUS_LOADED);
        return;
    }
    if (transferred == DVD_RESULT_FATAL_ERROR)
        bkPrintf("    BkgIOCompletion: IO FAILURE! reading %d bytes\n", channel.chunk);
    else if (transferred == DVD_RESULT_CANCELED)
        bkPrintf("    BkgIOCompletion: IO CANCEL! reading %d bytes\n", channel.chunk);
    else
        bkPrintf("    BkgIOCompletion: IO FAILURE transfered %d != requested %d\n", transferred, channel.chunk);
    EndLoad(channel, BKGSTATUS_READ_FAILED);
}

static EBBkgStatus bkgOpenFile(_TBkgSchedulerChannel& channel) {
    channel.file = &channel.ownFile;
    if (!bOpenFileReadOnly(channel.path.c_str(), &channel.file, 0)) {
        bkPrintf("File %s not found\n", channel.path.c_str());
        // Keeps BackgroundLoadFreeRequest from closing a file that was never opened.
        channel.file = nullptr;
        return BKGSTATUS_NOT_FOUND;
    }
    // A size or offset in the request means a part of a file whose length is known. With both 0
    // the whole file is meant, and its length has to be found and checked against the buffer's
    // heap block here.
    if (channel.size || channel.offset) return BKGSTATUS_LOADED;
    channel.size = bFileLength(channel.file);
    const int32_t room = channel.buffer ? int32_t(bkHeapGetBlockSize(channel.buffer)) : 0;
    if (room >= channel.size) return BKGSTATUS_LOADED;
    bkPrintf("Load data area too small %d < %d [full size %d]\n", room, channel.size, channel.size);
    return BKGSTATUS_NO_ROOM;
}

// Whether the channel is to wait for a later update to stay below the desired rate.
static bool IsAheadOfRate(const _TBkgSchedulerChannel& channel) {
    if (&channel != &bkgChannel[BKGCHANNEL_DATA] || desiredTransferRate == 0) return false;
    // Whole ticks, rounded down. At 40 ticks per byte, a channel with 1000 bytes done waits until
    // 40000 ticks have passed since its start.
    const uint64_t ticksPerByte = bTimerFrequency / desiredTransferRate;
    return bkTimerDelta(channel.started, bkTimerRead()) < ticksPerByte * channel.done;
}

// False means that no read is in flight and the channel has ended with an error, so the caller can
// give the drive to another channel.
static bool StartRead(_TBkgSchedulerChannel& channel, int chunkBytes) {
    if (!channel.file) {
        const EBBkgStatus status = bkgOpenFile(channel);
        if (status != BKGSTATUS_LOADED) {
            EndLoad(channel, status);
            return false;
        }
    }
    channel.chunk = std::min(chunkBytes, channel.size - channel.done);
    // This is how BkgIOCompletion finds the channel again.
    channel.file->dvd.userData = &channel;
    // Set before the call, since the completion may run before the call returns. Setting it
    // afterwards could overwrite the cleared flag and block all further reads.
    bkgBusy = true;
    if (DVDReadAsyncPrio(&channel.file->dvd, channel.buffer + channel.done, channel.chunk,
                         channel.offset + channel.done, BkgIOCompletion, kReadPriority))
        return true;
    // No completion will come for a read that did not start, so the flag is taken back here.
    bkgBusy = false;
    bkPrintf(
        "    KickScheduler: *** DVDReadAsync failed (was filesize divisible by 2K? is the package granularity 2K?) "
        "***\n");
    EndLoad(channel, BKGSTATUS_NOT_STARTED);
    return false;
}

static void KickScheduler() {
    // The kick is not lost: the completion of the running read asks for a new one.
    if (bkgBusy) return;
    // Each round begins one channel further, so no channel can keep the drive to itself. After a
    // start at 0, the next order is 1, 2, 0.
    firstChannel = (firstChannel + 1) % BKGCHANNEL_COUNT;
    for (int i = 0; i < BKGCHANNEL_COUNT; ++i) {
        const int number = (firstChannel + i) % BKGCHANNEL_COUNT;
        _TBkgSchedulerChannel& channel = bkgChannel[number];
        if (channel.state != ChannelState::BUSY) continue;
        // No read is started for this channel, so no completion would wake the scheduler. The wake
        // makes the next update ask again.
        if (IsAheadOfRate(channel))
            bkgLoadWake = true;
        else if (StartRead(channel, kChunkBytes[number]))
            return;
    }
}

// Holds the mutex except while it waits on the condition, which releases it.
static void* bKernelWorkerThread(void*) {
    bkWaitMutex(&bkgRunningMutex);
    while (!quitThread) {
        if (workerThreadKicked) {
            // Cleared before the work, so a kick that arrives during it leads to another round.
            workerThreadKicked = false;
            KickScheduler();
        } else {
            OSWaitCond(&kickThread, &bkgRunningMutex);
        }
    }
    bkReleaseMutex(&bkgRunningMutex);
    // Comes after the mutex is released, because the shutdown deletes the mutex once it sees this
    // flag down.
    workerThreadRunning = false;
    return nullptr;
}

int bKernelInitBkgLoad() {
    firstChannel = -1;
    quitThread = workerThreadKicked = bkgLoadWake = false;
    bkCreateMutex(&bkgRunningMutex);
    OSInitCond(&kickThread);
    // The thread is created suspended, so the flag is already set when its code first runs.
    workerThreadRunning = OSCreateThread(&threadHandle, bKernelWorkerThread, nullptr, nullptr, 0, OS_PRIORITY_MAIN,
                                         OS_THREAD_ATTR_DETACH);
    if (workerThreadRunning) OSResumeThread(&threadHandle);
    return workerThreadRunning;
}

// Stops the worker first, then waits for it and for the drive, and only then frees buffers.
// Requests still in the list end without an event, and memory that came from the caller stays with
// the caller.
void bKernelShutdownBkgLoad() {
    quitThread = true;
    OSSignalCond(&kickThread);
    while (workerThreadRunning || bkgBusy) bkSleep(0, 1);  // the drive still writes into a buffer
    for (const _TBBkgLoadCmd& command : bkgLoadList)
        if (!(command.flags & kCallersMemory)) bkHeapFree(command.buffer, "background load");
    bkgLoadList.clear();
    for (_TBkgSchedulerChannel& channel : bkgChannel) channel = {};
    bkDeleteMutex(&bkgRunningMutex);
}

static auto FirstOn(EBBkgChannel channel) {
    return std::find_if(bkgLoadList.begin(), bkgLoadList.end(),
                        [=](const _TBBkgLoadCmd& command) { return command.channel == channel; });
}

int bIsBkgChannelBusy(EBBkgChannel channel) { return bkgChannel[channel].state == ChannelState::BUSY; }
// A request stays in the list while it is read and until its completion is handled, so a channel
// can be neither busy nor empty.
int bIsBkgChannelQueueEmpty(EBBkgChannel channel) { return FirstOn(channel) == bkgLoadList.end(); }

void bkSetBkgLoadSpeed(int kilobytesPerSecond) {
    desiredTransferRate = uint64_t(std::max(kilobytesPerSecond, 0)) * 1024;
}

// Does nothing if the channel is in use or has no request, so it can be called after every change.
// The fields are copied because the list may move its elements while the worker reads.
static void bScheduleLoad(EBBkgChannel number) {
    _TBkgSchedulerChannel& channel = bkgChannel[number];
    const auto command = FirstOn(number);
    if (channel.state != ChannelState::IDLE || command == bkgLoadList.end()) return;
    channel.status = BKGSTATUS_LOADED;
    channel.path = command->path;
    channel.file = command->handle;
    channel.buffer = command->buffer;
    channel.offset = command->offset;
    channel.size = command->size;
    channel.done = 0;
    channel.started = bkTimerRead();
    // Set last, as it hands the filled channel to the worker.
    channel.state = ChannelState::BUSY;
    bkgLoadWake = true;
}

int bQueueBackgroundLoad(_TBBkgLoadCmd command) {
    if (bkgLoadList.size() == kLongestQueue) {
        bkPrintf("bQueueBackgroundLoad: background load request queue is FULL\n");
        return 0;
    }
    // Kept aside because the request is moved into the list before the channel is needed.
    const EBBkgChannel channel = command.channel;
    bkgLoadList.push_back(std::move(command));
    bScheduleLoad(channel);
    return 1;
}

static void RaiseCompletion(const std::string& event, const std::string& fileName, EBBkgStatus status,
                            NameCRC name) {
    const _TBEventData data = {{status, int32_t(name)}};
    bkGenerateEvent(event.c_str(), fileName.c_str(), &data, 1);
}

// The request has left the list and the channel before the event, whose callback may run further updates.
static void BackgroundLoadFreeRequest(EBBkgChannel number) {
    _TBkgSchedulerChannel& channel = bkgChannel[number];
    const auto first = FirstOn(number);
    _TBBkgLoadCmd command = std::move(*first);
    bkgLoadList.erase(first);
    // A handle that came with the request stays open for its owner.
    if (channel.file == &channel.ownFile) bCloseFile(channel.file, 0);
    // From here a callback may queue a request that starts on this channel at once. The
    // bScheduleLoad at the end then finds the channel taken and does nothing.
    channel.state = ChannelState::IDLE;

    EBBkgStatus status = channel.status;
    // After a failed load the buffer is freed unless the caller supplied it, so the pointer
    // returned when the load was queued is dead by the time the event arrives.
    if (status != BKGSTATUS_LOADED) {
        if (!(command.flags & kCallersMemory)) bkHeapFree(command.buffer, "background load");
    } else if (command.flags & BKGLOAD_PACKAGE) {
        // Runs on the main thread, and only once the whole package is in memory.
        if (!bFixupPackage(command.fileName.c_str(), command.flags, command.buffer, channel.size))
            status = BKGSTATUS_BAD_PACKAGE;
    }
    if (command.flags & BKGLOAD_PACKAGE) command.fileName = bWithoutExtension(command.fileName);
    RaiseCompletion(command.event, command.fileName, status, command.name);
    bScheduleLoad(number);
}

void bUpdateBkgLoad() {
    if (bkgLoadWake) {
        // Cleared before the signal, so a wake that arrives from now on is kept for the next
        // update.
        bkgLoadWake = false;
        workerThreadKicked = true;
        OSSignalCond(&kickThread);
    }
    for (int channel = 0; channel < BKGCHANNEL_COUNT; ++channel)
        if (bkgChannel[channel].state == ChannelState::COMPLETE) BackgroundLoadFreeRequest(EBBkgChannel(channel));
}

// Takes care of the buffer: the caller's, or a new one of the size.
static uint8_t* QueueWithBuffer(_TBBkgLoadCmd command, int size) {
    uint8_t* const given = command.buffer;
    // The flag keeps the failure and shutdown paths from freeing memory that belongs to the
    // caller.
    if (given) command.flags |= kCallersMemory;
    // A caller's buffer with size 0 is used as it is; its room is checked when the file is opened.
    if (!given || size) command.buffer = bEnsureAlloc("EnsureAllocBkg", given, size);
    uint8_t* const buffer = command.buffer;
    // Returns the buffer as soon as the request is queued, before any data is in it. If the queue
    // is full, only a buffer allocated here is freed.
    if (!buffer || bQueueBackgroundLoad(std::move(command))) return buffer;
    if (!given) bkHeapFree(buffer);
    return nullptr;
}

static uint8_t* LoadSingleFileBkg(const char* path, _TBBkgLoadCmd command, int* length) {
    char found[256];
    int size = 0;
    // The file is opened here only to learn its length and the path where the search found it. A
    // caller with a buffer who does not ask for the length skips this, and the path is used as
    // given.
    if (length || !command.buffer) {
        _TBFileHandleType* handle = nullptr;
        if (!bkOpenFileReadOnlyWithSearch(path, &handle, found, sizeof found, 0)) {
            bkPrintf("LoadSingleFileBkg: *** Could not load file '%s' ***\n", path);
            return nullptr;
        }
        size = bFileLength(handle);
        bkCloseFile(handle);
        if (length) *length = size;
        path = found;
    }
    command.path = command.fileName = path;
    return QueueWithBuffer(std::move(command), size);
}

static uint8_t* LoadPackagedFileBkg(_TBPackageIndex* package, const _TBPackageEntry& entry, const char* fileName,
                                    _TBBkgLoadCmd command) {
    command.path = bHomeDirectory + bPackageFileName(package->path);
    command.fileName = fileName;
    // Entry offsets count in units of the granularity: 3 with a granularity of 2048 is byte 6144.
    command.offset = int32_t(entry.offset * package->granularity);
    command.size = entry.length;
    return QueueWithBuffer(std::move(command), entry.length);
}

// Without a package the name is a file of its own. In a package without a base, the file is read
// as a part of the package's file. In both cases the data is there only once the event reports
// success.
uint8_t* bkLoadFileBkg(_TBPackageIndex* package, const char* name, uint8_t* buffer, int* length,
                       _TBFileTagInfo* tags, const char* event) {
    _TBBkgLoadCmd command{.buffer = buffer, .event = event, .name = bkStringCRC(name), .flags = 0};
    if (!package) return LoadSingleFileBkg(name, std::move(command), length);
    const _TBPackageEntry* entry = bFindIndexFile(package, name);
    if (!entry) return nullptr;
    if (length) *length = entry->length;
    if (tags) *tags = entry->tags;
    if (!package->base) return LoadPackagedFileBkg(package, *entry, name, std::move(command));

    // This route skips the queue, and its event is raised before the function returns, so the
    // caller must be ready for it before the call.
    uint8_t* file = bkLoadFileByCRC(package, entry->name, buffer);
    if (file) RaiseCompletion(event, name, BKGSTATUS_LOADED, entry->name);
    return file;
}

_TBPackageIndex* bkLoadPackageBkg(_TBPackageIndex* outer, const char* name, const char* event, int* length,
                                  uint8_t* buffer) {
    const std::string fileName = bPackageFileName(name);
    // The CRC is that of the name as given, while the files are looked up by the name from
    // bPackageFileName.
    _TBBkgLoadCmd command{.buffer = buffer, .event = event, .name = bkStringCRC(name), .flags = BKGLOAD_PACKAGE};
    uint8_t* image = nullptr;
    if (!outer) {
        // An outer package that cannot hold packages leads to null, without an event.
        image = LoadSingleFileBkg(fileName.c_str(), std::move(command), length);
    } else if (bCanHoldPackages(outer, fileName.c_str())) {
        const _TBPackageEntry* entry = bFindIndexFile(outer, fileName.c_str());
        if (!entry) return nullptr;
        if (length) *length = entry->length;
        image = LoadPackagedFileBkg(outer, *entry, fileName.c_str(), std::move(command));
    }
    // The pointer is good only as an identity until the event: bFixupPackage has to run on the
    // loaded image before it can be used as an index.
    return reinterpret_cast<_TBPackageIndex*>(image);
}
