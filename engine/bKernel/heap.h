// The one heap of engine and game. Blocks are 32-byte aligned and fenced; leaks are listed at shutdown.
// Blocks of at least the threshold are cut from the top of the heap, smaller ones from the bottom.
// Main thread only, except bkHeapGetBlockSize.
// Before bInitHeap and after bShutdownHeap new blocks come from the C library; blocks made earlier stay valid and
// may still be freed.
#pragma once

#include <cstddef>
#include <cstdint>
#include <new>
#include <source_location>
#include <utility>

struct _TBFont;

// The low byte is the module; 0x1000 marks an object, 0x2000 raw memory.
enum EBHeapFlags : uint16_t {
    BHEAP_OBJECT = 0x1000,
    BHEAP_RAW = 0x2000,
    BHEAP_GAME_OBJECT = 0x1001,
    BHEAP_DATA = 0x2001,
    BHEAP_ACTOR = 0x2002,
    BHEAP_DISPLAY = 0x2003,
    BHEAP_INPUT = 0x2005,
    BHEAP_KERNEL = 0x2006,
    BHEAP_MATHS = 0x2007,
    BHEAP_SOUND = 0x2008,
};

constexpr uint32_t kDefaultHeapGroup = 0xDEFA;
constexpr uint32_t kAllHeapGroups = 0xFFFF;

int bInitHeap(uintptr_t base, uint32_t size);
void bShutdownHeap();
void bkHeapReset();

// The short forms note the caller's place by themselves.
void* bkHeapAlloc(uint32_t size, const char* file, int line, uint16_t flags);
void* bkHeapAlloc(uint32_t size, uint16_t flags, std::source_location place = std::source_location::current());
void* bkHeapAllocEx(uint32_t size, const char* file, int line, uint16_t flags, uint32_t group, int unused = 0);
void* bkHeapCalloc(uint32_t size, int fill, const char* file, int line, uint16_t flags);
void* bkHeapCalloc(uint32_t size, int fill, uint16_t flags,
                   std::source_location place = std::source_location::current());
void* bkHeapCallocEx(uint32_t size, int fill, const char* file, int line, uint16_t flags, uint32_t group);

void bkHeapFree(void* pointer, const char* label = nullptr);  // the label names the block when it turns out invalid
void* bkHeapRealloc(void* pointer, uint32_t size);

// A record with its members' start values. Call bkHeapDelete for a record whose members own something.
template <typename T>
T* bkHeapNew(uint16_t flags, std::source_location place = std::source_location::current()) {
    void* memory = bkHeapAlloc(sizeof(T), flags, place);
    return memory ? new (memory) T() : nullptr;
}

template <typename T>
void bkHeapDelete(T* record, const char* label = nullptr) {
    if (record) record->~T();
    bkHeapFree(record, label);
}

// What a class derived from this creates with new lives here; new gives NULL when memory is short.
struct BHeapObject {
    static void* operator new(std::size_t size,
                              std::source_location place = std::source_location::current()) noexcept {
        return bkHeapAlloc(uint32_t(size), BHEAP_GAME_OBJECT, place);
    }
    static void operator delete(void* object) { bkHeapFree(object); }
};

uint32_t bkHeapGetBlockSize(const void* pointer);  // the room in the block, at least what was asked for
int bkHeapFreeSpace(int* largest = nullptr);
int bkHeapRefusals();         // how often memory was short
int bkGetSystemFreeMemory();  // what the heap leaves to the console; -1 when that memory is damaged
int bkHeapCheck();

// A group is known by its name: the same text gives the same group.
uint32_t bHeapGroup(const char* name);
const char* bHeapGroupName(uint32_t group);
int bkHeapGroupPush(const char* name);
int bkHeapGroupPop();
uint32_t bGetCurrentGroup();
void bkHeapFreeGroup(uint32_t group);

void bkHeapSetBreakAlloc(int id);
void bkHeapSetLargeBlockThreshold(uint32_t bytes);
uint32_t bkHeapGetLargeBlockThreshold();

// An address as logs and event texts carry it, in 32 bits: its distance from the start of the console's arena.
uint32_t bHeapAddress(const void* pointer);
void* bHeapPointer(uint32_t address);

// Listings on the log. kAllHeapGroups stands for every group.
void bkHeapShow(uint32_t group, int pauseMilliseconds);
void bkHeapStats();
void bkShowHeapStructure();

// Draws the whole heap on the left of the screen and, on the right, the megabyte that begins at a percentage of it.
// A font, or NULL for none, adds figures. Blocks too small to see draw a line beside the bar, longer the more there
// are on a row.
void bkHeapShowGraphical(uint32_t group, float startPercent, _TBFont* font);
void bHeapShowGraphical(uint32_t group, float left, float bottom, float right, float top, uint32_t firstByte,
                        uint32_t endByte, _TBFont* font);

struct _TBHeapSnapshot;
_TBHeapSnapshot* bkTakeHeapSnapshot(uint32_t group);
int bkCompareHeapSnapshot(const _TBHeapSnapshot* snapshot);  // 1 when blocks were added or deleted since
void bkDeleteHeapSnapshot(_TBHeapSnapshot* snapshot);
