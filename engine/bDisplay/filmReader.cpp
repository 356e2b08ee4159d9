/*
 * Streams a file from the disc through a ring of three chunks. Each completed read starts the next
 * from its callback, and taking bytes starts one again after the ring was full. Both sides share
 * the running offsets s_loaded and s_taken, whose difference is what can be had at once. HVQM4Init
 * must have succeeded before a file is opened, since the drive writes straight into the ring.
 */
#include "bDisplay/filmReader.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "bKernel/file.h"
#include "bKernel/fileHandle.h"
#include "bKernel/heap.h"

constexpr int kBufferBytes = 3 * kFilmChunkBytes;
constexpr int kReadPriority = 2;

static uint8_t* ReadBuffer;  // the byte at an offset of the file lies at the same offset, counted round
static _TBFileHandleType s_file;
static bool s_open, s_failed;
static int s_inFlight;    // bytes that the drive is reading
static int64_t s_loaded;  // from here on the file is still on the disc
static int64_t s_taken;

static void ReadNextChunk();

static void ChunkCallback(int32_t result, DVDFileInfo* file) {
    if (file->startAddr == 0) return;  // it is being closed
    s_failed = result != s_inFlight;
    if (!s_failed) s_loaded += result;
    s_inFlight = 0;
    ReadNextChunk();
}

static void ReadNextChunk() {
    // A chunk is overwritten only once all of it has been taken: with 0x90000 bytes taken and
    // 0x180000 loaded, the first chunk is free and the next read goes to place 0.
    const int64_t chunkTaken = s_taken / kFilmChunkBytes * kFilmChunkBytes;
    const int64_t left = bFileLength(&s_file) - s_loaded;
    if (s_inFlight || s_failed || left <= 0 || s_loaded - chunkTaken >= kBufferBytes) return;
    // The drive reads multiples of 32 bytes, so the last read may run past the end of the file.
    s_inFlight = int(std::min<int64_t>((left + 31) & ~31, kFilmChunkBytes));
    s_failed = !DVDReadAsyncPrio(&s_file.dvd, ReadBuffer + s_loaded % kBufferBytes, s_inFlight, int32_t(s_loaded),
                                 ChunkCallback, kReadPriority);
}

static void ReadFromStart() {
    s_failed = false;
    s_inFlight = 0;
    s_loaded = s_taken = 0;
    ReadNextChunk();
}

int HVQM4Init() {
    ReadBuffer = static_cast<uint8_t*>(bkHeapAlloc(kBufferBytes, BHEAP_DATA));
    return ReadBuffer != nullptr;
}

void HVQM4Shutdown() { bkHeapFree(std::exchange(ReadBuffer, nullptr), "ReadBuffer"); }

int HVQM4StartRead(const char* path) {
    _TBFileHandleType* file = &s_file;
    s_open = bOpenFileReadOnly(path, &file, 0);
    if (s_open) ReadFromStart();
    return s_open;
}

void HVQM4StopRead() {
    if (!s_open) return;
    const DVDFileInfo file = s_file.dvd;
    DVDClose(&s_file.dvd);  // ends the read in flight
    // With the entry put back, the file can be read again without being opened.
    s_file.dvd = file;
    ReadFromStart();
}

void HVQM4CloseRead() {
    if (std::exchange(s_open, false)) bCloseFile(&s_file, 0);
}

int HVQM4Read2Buf(void* destination, int length) {
    // Tested first, because bytes beyond the end never arrive and the caller would wait for them
    // forever.
    if (!s_open || s_taken + length > bFileLength(&s_file)) return kFilmNoMore;
    if (s_taken + length > s_loaded) return s_failed ? kFilmNoMore : kFilmNotYet;
    const int place = int(s_taken % kBufferBytes);
    // A read across the ring's end is copied in two parts: 2000 bytes at place 1572000 are 864
    // there and 1136 from the start.
    const int first = std::min(length, kBufferBytes - place);
    if (destination) {
        std::memcpy(destination, ReadBuffer + place, first);
        std::memcpy(static_cast<uint8_t*>(destination) + first, ReadBuffer, length - first);
    }
    s_taken += length;
    ReadNextChunk();
    return length;
}

int HVQM4ErrStatus() {
    if (s_failed) return DVD_STATE_FATAL_ERROR;
    return s_open ? DVDGetCommandBlockStatus(&s_file.dvd) : int32_t{DVD_STATE_IGNORED};
}
