/*
 * Manages auxiliary RAM as a list of blocks in address order and moves data between it and main
 * memory. bARAMInitHeap makes one free block behind the 256 bytes of silence; bARAMHeapAlloc cuts
 * pieces off free blocks and bARAMHeapFree joins free neighbours again. An upload moves its data
 * at once but also leaves an entry in a queue, and bUpdateARAM later settles its owner's count,
 * its memory and its event. Initialise first and keep calling bUpdateARAM, or owners stay pending
 * and upload buffers pile up.
 */
#include "bSound/aram.h"

#include <algorithm>
#include <array>
#include <deque>

#include "bKernel/event.h"
#include "bKernel/heap.h"
#include "bKernel/log.h"
#include "console/ar.h"

constexpr uint32_t kSilenceBytes = 256;
// Just the figures of bkARAMHeapFreeSpace leave these bytes out; FirstFit takes no notice of them.
constexpr int kHeapReserve = 32;  // never offered to callers
constexpr uint32_t kSwapBytes = 4096;

uint32_t aramAddrSilence;

// Being marked used, it is never merged, and as the first block's previous it spares InsertBehind
// and MergeWithNext a special case for the head.
static _TARAMBlock aramRootBlock{.used = true};  // stands in front of the real ones
static uint32_t aramHeapBytes;
static uint32_t aramTotalAllocated, aramPeakTotalAllocated;

// An upload whose data has arrived and whose other end is still to be told.
struct Upload {
    // Kept as a pointer, so the string must last until bUpdateARAM has dealt with the entry.
    const char* event;
    _TBPackageIndex* owner;
    void* memory;
};
static std::deque<Upload> bARAMRequestList;

static void Transfer(ARQType type, const void* memory, uint32_t address, uint32_t size, int priority) {
    ARQRequest request;
    uintptr_t source = reinterpret_cast<uintptr_t>(memory), destination = address;
    if (type == ARQ_TYPE_ARAM_TO_MRAM) std::swap(source, destination);
    ARQPostRequest(&request, 0, type, priority ? ARQ_PRIORITY_HIGH : ARQ_PRIORITY_LOW, source, destination, size,
                   nullptr);
}

static void ClearSilence() {
    static const std::array<uint8_t, kSilenceBytes> zeros{};
    bkPrintf("Clearing first 256 bytes of ARAM to zero\n");
    Transfer(ARQ_TYPE_MRAM_TO_ARAM, zeros.data(), aramAddrSilence, kSilenceBytes, 0);
    bkPrintf("Cleared first 256 bytes of ARAM to zero\n");
}

// Blocks that are still in use now belong to their owners alone.
static void ForgetBlocks() {
    // A used block keeps its record because its owner still holds the pointer. The cleared flag
    // tells bARAMHeapFree to delete the record and leave the list and the totals alone.
    for (_TARAMBlock *block = aramRootBlock.next, *next; block; block = next) {
        next = block->next;
        if (block->used)
            block->used = false;
        else
            bkHeapDelete(block);
    }
    aramRootBlock.next = nullptr;
    aramTotalAllocated = aramPeakTotalAllocated = 0;
}

static _TARAMBlock* InsertBehind(_TARAMBlock* previous, uint32_t address, uint32_t size) {
    auto* block = bkHeapNew<_TARAMBlock>(BHEAP_SOUND);
    if (!block) return nullptr;
    *block = {.address = address, .size = size, .next = previous->next, .previous = previous};
    if (block->next) block->next->previous = block;
    return previous->next = block;
}

void bARAMHeapReset() {
    ForgetBlocks();
    InsertBehind(&aramRootBlock, aramAddrSilence + kSilenceBytes, aramHeapBytes);
}

int bARAMInitHeap() {
    uint32_t stack[2];
    aramAddrSilence = ARInit(stack, std::size(stack));
    aramHeapBytes = ARGetSize() - aramAddrSilence - kSilenceBytes;
    bkPrintf("ARAM Initialised for %d bytes [%d MB]\n", ARGetSize(), ARGetSize() >> 20);
    ARQInit();
    // Needs the address and size worked out above, while ClearSilence needs ARQInit because it
    // posts a request.
    bARAMHeapReset();
    ClearSilence();
    return 1;
}

static void ReportLeaks() {
    const int peak = int(aramPeakTotalAllocated >> 10);
    if (!aramTotalAllocated) {
        bkPrintf("nARAM Heap is clean (usage peaked at %d Kb).\n", peak);
        return;
    }
    bkPrintf("\nARAM Memory leaks detected!\n");
    for (const _TARAMBlock* block = aramRootBlock.next; block; block = block->next)
        if (block->used) bkPrintf("0x%08x, %8d bytes\n", block->address, block->size);
    bkPrintf("nARAM Heap usage peaked at %d Kb.\n", peak);
}

int bARAMShutdownHeap() {
    // Waiting uploads are settled first. The leak report must come before ForgetBlocks, which
    // empties the list and the totals it reads.
    bUpdateARAM();
    ReportLeaks();
    bkPrintf("Shutting down ARAM\n");
    ForgetBlocks();
    return 1;
}

int bkARAMHeapFreeSpace(int* largest) {
    if (largest) {
        uint32_t size = 0;
        for (const _TARAMBlock* block = aramRootBlock.next; block; block = block->next)
            if (!block->used) size = std::max(size, block->size);
        *largest = std::max(int(size) - kHeapReserve, 0);
    }
    // Can go below zero: with 8 bytes free it returns -24, whereas the largest block is held at 0.
    return int(aramHeapBytes - aramTotalAllocated) - kHeapReserve;
}

static _TARAMBlock* FirstFit(uint32_t size) {
    _TARAMBlock* block = aramRootBlock.next;
    while (block && (block->used || block->size < size)) block = block->next;
    return block;
}

_TARAMBlock* bARAMHeapAlloc(uint32_t wanted, uint16_t tag) {
    // Rounds up to a multiple of 8: 13 becomes 16, and 16 stays 16.
    const uint32_t size = (wanted + 7) & ~7u;
    _TARAMBlock* block = FirstFit(size);
    if (!block) {
        const int available = bkARAMHeapFreeSpace();
        bkPrintf("bARAMHeapAlloc: Out of memory (wanted %d bytes)\n", size);
        bkPrintf("bARAMHeapAlloc: (only %d bytes available: %d more required) ***\n", available,
                 int(size) - available);
        return nullptr;
    }
    // If there is no record for the rest, the caller gets the whole block uncut. The total
    // therefore counts block->size and not size.
    if (block->size > size && InsertBehind(block, block->address + size, block->size - size)) block->size = size;
    block->used = true;
    block->tag = tag;
    aramTotalAllocated += block->size;
    aramPeakTotalAllocated = std::max(aramPeakTotalAllocated, aramTotalAllocated);
    return block;
}

static void MergeWithNext(_TARAMBlock* block) {
    _TARAMBlock* next = block->next;
    if (block->used || !next || next->used) return;
    block->size += next->size;
    block->next = next->next;
    if (block->next) block->next->previous = block;
    bkHeapDelete(next);
}

void bARAMHeapFree(_TARAMBlock* block) {
    if (!block) return;
    if (!block->used) {  // its heap is gone
        bkHeapDelete(block);
        return;
    }
    aramTotalAllocated -= block->size;
    block->used = false;
    // The following block goes first, because the second merge may delete this block's own record.
    // Freeing 32 bytes between free blocks of 64 and 128 gives 160, then 224 in the record of the
    // first.
    MergeWithNext(block);
    MergeWithNext(block->previous);
}

int bkARAMUpload(const void* source, const _TARAMBlock* block, const char* event, uint32_t offset, uint32_t size,
                 _TBPackageIndex* owner, int priority, void* memory) {
    // Nothing is queued in this case, so the memory stays the caller's to free.
    if (!block) return 0;
    Transfer(ARQ_TYPE_MRAM_TO_ARAM, source, block->address + offset, size ? size : block->size, priority);
    if (owner) ++owner->pendingTransfers;
    bARAMRequestList.push_back({event, owner, memory});
    return 1;
}

// One at a time: an event's client may call this again.
void bUpdateARAM() {
    while (!bARAMRequestList.empty()) {
        const Upload upload = bARAMRequestList.front();
        bARAMRequestList.pop_front();
        // The count and the memory are settled before the event goes out, so its client finds the
        // upload fully retired.
        if (upload.owner) --upload.owner->pendingTransfers;
        bkHeapFree(upload.memory, "upload");
        if (upload.event) bkGenerateEvent(upload.event, nullptr, nullptr, 1);
    }
}

int bkARAMDownload(void* destination, const _TARAMBlock* block, const char* event, uint32_t offset, uint32_t size) {
    if (!block) return 0;
    Transfer(ARQ_TYPE_ARAM_TO_MRAM, destination, block->address + offset, size ? size : block->size, 0);
    // Nothing is queued for a download: the event goes out before the call returns.
    if (event) bkGenerateEvent(event, nullptr, nullptr, 0);
    return 1;
}

int bkARAMSwap(void* memory, const _TARAMBlock* block, const char* event) {
    if (!block) return 0;
    std::array<uint8_t, kSwapBytes> chunk;
    // A block of 10000 bytes goes in pieces of 4096, 4096 and 1808. Each piece of the block is
    // saved in the chunk before main memory overwrites it, and reaches main memory after that
    // memory has been sent.
    for (uint32_t done = 0; done < block->size; done += kSwapBytes) {
        const uint32_t size = std::min(kSwapBytes, block->size - done);
        uint8_t* place = static_cast<uint8_t*>(memory) + done;
        Transfer(ARQ_TYPE_ARAM_TO_MRAM, chunk.data(), block->address + done, size, 0);
        Transfer(ARQ_TYPE_MRAM_TO_ARAM, place, block->address + done, size, 0);
        std::copy_n(chunk.begin(), size, place);
    }
    if (event) bkGenerateEvent(event, nullptr, nullptr, 0);
    return 1;
}
