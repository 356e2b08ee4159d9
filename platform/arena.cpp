/*
 * Provides the console's memory arena and the bookkeeping of heaps in it. OSInit maps the arena
 * once and empties it on later calls; the program then moves the low end up as it takes memory,
 * places the heap table with OSInitAlloc and creates heaps after that. The table and the heap
 * heads lie in the caller's memory, so overwriting them breaks the handles.
 */
#include <sys/mman.h>

#include <cstddef>
#include <new>

#include "console/os.h"
#include "service.h"

namespace {

constexpr size_t kArenaBytes = 64 << 20;

// Always the same place where it is free, so that a run repeats exactly and addresses fit 32 bits on the log.
void* const kArenaPlace = reinterpret_cast<void*>(0x40000000);

// At the start of each heap. Nothing is taken from these heaps, so its size is all there is to know.
struct HeapHead {
    uint64_t bytes;
    uint64_t check;  // ~bytes
};

struct HeapTable {
    int count = 0;
    HeapHead** heaps = nullptr;
    OSHeapHandle current = -1;
};

std::byte* g_arena = nullptr;
std::byte* g_arenaLo = nullptr;
HeapTable g_table;

HeapHead* FindHeap(OSHeapHandle heap) { return heap >= 0 && heap < g_table.count ? g_table.heaps[heap] : nullptr; }

std::byte* MapArena() {
    // Without MAP_FIXED the place is only a wish, and the system may choose another.
    void* const memory =
        mmap(kArenaPlace, kArenaBytes, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (memory == MAP_FAILED) OSPanic("arena", __LINE__, "There is no memory for the console");
    return static_cast<std::byte*>(memory);
}

}  // namespace

void OSInit() {
    if (!g_arena) g_arena = MapArena();
    madvise(g_arena, kArenaBytes, MADV_DONTNEED);  // zeros again
    g_arenaLo = g_arena;
    // The old table lay in the memory just emptied, so its pointer must not survive.
    g_table = {};
    ServicePoint();
}

void* OSGetArenaLo() {
    ServicePoint();
    return g_arenaLo;
}

void* OSGetArenaHi() {
    ServicePoint();
    return g_arena ? g_arena + kArenaBytes : nullptr;
}

void OSSetArenaLo(void* lo) {
    g_arenaLo = static_cast<std::byte*>(lo);
    ServicePoint();
}

void* OSInitAlloc(void* lo, void*, int maxHeaps) {
    // No heap is current after this, as that field falls back to -1.
    g_table = {.count = maxHeaps, .heaps = static_cast<HeapHead**>(lo)};
    for (int i = 0; i < maxHeaps; i++) g_table.heaps[i] = nullptr;
    ServicePoint();
    // The first byte after the table: for 4 heaps, 32 bytes above lo with 8-byte pointers.
    return g_table.heaps + maxHeaps;
}

OSHeapHandle OSCreateHeap(void* lo, void* hi) {
    // Signed, so that an end below the start counts as too small.
    const auto bytes = static_cast<std::byte*>(hi) - static_cast<std::byte*>(lo);
    OSHeapHandle heap = 0;
    while (heap < g_table.count && g_table.heaps[heap]) heap++;
    const bool fits = heap < g_table.count && bytes >= std::ptrdiff_t(sizeof(HeapHead));
    // The head takes the heap's first bytes, and lo must be aligned for it.
    if (fits) g_table.heaps[heap] = new (lo) HeapHead{uint64_t(bytes), ~uint64_t(bytes)};
    ServicePoint();
    return fits ? heap : -1;
}

OSHeapHandle OSSetCurrentHeap(OSHeapHandle heap) {
    const OSHeapHandle before = g_table.current;
    g_table.current = heap;
    ServicePoint();
    return before;
}

void OSDestroyHeap(OSHeapHandle heap) {
    // Only the slot is emptied; the next OSCreateHeap may hand out the same handle.
    if (FindHeap(heap)) g_table.heaps[heap] = nullptr;
    ServicePoint();
}

int32_t OSCheckHeap(OSHeapHandle heap) {
    const HeapHead* const head = FindHeap(heap);
    // A write over either field almost surely breaks the match between size and complement.
    const bool sound = head && head->check == ~head->bytes;
    ServicePoint();
    // 1024 bytes with an intact head of 16 give 1008.
    return sound ? int32_t(head->bytes - sizeof(HeapHead)) : -1;
}
