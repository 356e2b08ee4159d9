// The heap from inside, for its listings and its view.
#pragma once

#include <cstdint>

#include "bKernel/heap.h"

constexpr uint32_t kBlockAlign = 32;
constexpr uint32_t kGuardWords = 8;
constexpr uint32_t kGuard = 0xDEADBEEF;

// Stands before its payload; the payload is followed by a trailer of guard words.
struct alignas(kBlockAlign) _THeapBlock {
    uint32_t size = 0;  // header and trailer included
    int16_t inUse = 0;
    uint16_t flags = 0;
    uint32_t group = 0;
    int32_t line = 0;
    int32_t id = 0;
    uint32_t requested = 0;
    const char* file = nullptr;
    _THeapBlock* next = this;  // in the list of used or of free blocks
    _THeapBlock* previous = this;
    _THeapBlock* physicalNext = nullptr;  // in address order; NULL: a block from the C library
    _THeapBlock* physicalPrevious = nullptr;
    uint32_t guard[kGuardWords] = {};
};
static_assert(sizeof(_THeapBlock) == 96);

constexpr uint32_t kTrailerBytes = kGuardWords * sizeof(uint32_t);
constexpr uint32_t kBlockOverhead = sizeof(_THeapBlock) + kTrailerBytes;

struct _THeapModule {
    const char* name;
    uint8_t red, green, blue;  // in the heap's view
};

struct _THeap {
    uint32_t size = 0;
    uint32_t allocated = 0;
    uint32_t peak = 0;
    _THeapBlock* root = nullptr;  // the block at the heap's start; the circle of all blocks begins there
    _THeapBlock used;             // heads of the two lists
    _THeapBlock free;             // in ascending address order
};
extern _THeap bHeap;

inline uint8_t* Payload(const _THeapBlock* block) {
    return reinterpret_cast<uint8_t*>(const_cast<_THeapBlock*>(block) + 1);
}
inline uint32_t Capacity(const _THeapBlock* block) { return block->size - kBlockOverhead; }

inline bool IsInGroup(const _THeapBlock* block, uint32_t group) {
    return group == kAllHeapGroups || block->group == group;
}

const _THeapModule& bHeapModule(uint16_t flags);

// "file(line) : " padded to the width; returns its length, whatever the room.
int bHeapPlace(const _THeapBlock* block, char* output, int outputSize, int width);

// Calls visit for every block in address order.
template <typename Visit>
void ForEachBlock(Visit visit) {
    const _THeapBlock* block = bHeap.root;
    if (!block) return;
    do {
        visit(block);
        block = block->physicalNext;
    } while (block != bHeap.root);
}

template <typename Visit>
void ForEachUsedBlock(Visit visit) {
    for (const _THeapBlock* block = bHeap.used.next; block != &bHeap.used; block = block->next) visit(block);
}
