/*
 * Manages one stretch of the console's arena as blocks that are split when taken and merged when
 * freed. Each heap block stands in a circle of physical neighbours that covers the whole heap, and
 * also on either the free or the used list. Allocation searches the free list from one end, cuts
 * off what it needs, and fences the result; freeing checks the fences, then joins free neighbours.
 * While the heap is not running, blocks with the same header come from the C library and stand on
 * a list of their own, so one free function serves both. The lists and counters are shared without
 * a lock.
 */
#include "bKernel/heap.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>

#include "bKernel/heapBlock.h"
#include "bKernel/kernel.h"
#include "bKernel/log.h"
#include "console/os.h"

constinit _THeap bHeap;

namespace {

constexpr uint32_t kSmallestRest = kBlockOverhead + kBlockAlign;  // a shorter rest stays with its block
constexpr uint32_t kArenaReserve = 1024;                          // the least that the console keeps
constexpr uint8_t kUnusedByte = 0xDE;
constexpr uint8_t kFreedByte = 0xCD;

bool g_running;
bool g_dynamic;
uintptr_t g_arenaStart;
OSHeapHandle g_osHeap = -1;

constinit _THeapBlock g_libraryBlocks;  // head of the list of the blocks that came from the C library

int32_t g_allocationCount;
int32_t g_breakOnId;
int g_refusals;
uint32_t g_largeBlockThreshold = 0x100000;

constexpr int kGroupStackSize = 32;
// Slot 0 holds the default group and is never popped, so there is a current group at all times.
std::array<uint32_t, kGroupStackSize> g_groupStack = {kDefaultHeapGroup};
int g_groupTop;

constexpr int kMaxGroups = 256;
char g_groupNames[kMaxGroups][32];

// The low byte of a block's flags is the index here, so the order must match EBHeapFlags:
// BHEAP_KERNEL is 0x2006, and entry 6 is bKernel.
constexpr _THeapModule kModules[] = {
    {"External", 255, 0, 0},     {"User", 0, 255, 0},        {"bActor", 0, 0, 255},    {"bDisplay", 255, 255, 0},
    {"bGUI", 255, 255, 255},     {"bInput", 255, 0, 255},    {"bKernel", 0, 255, 255}, {"bMaths", 255, 255, 255},
    {"bSound", 255, 255, 255},   {"fCamera", 255, 255, 255}, {"fGUI", 255, 255, 255},  {"fScene", 255, 255, 255},
    {"fEffects", 255, 255, 255},
};

// Works in 64 bits so that sizes near the 32-bit limit do not wrap. With 32-byte alignment 40
// becomes 64, 64 stays 64 and 0 stays 0.
constexpr uint64_t RoundUp(uint64_t size) { return (size + kBlockAlign - 1) & ~uint64_t{kBlockAlign - 1}; }

// The lists are circles through a head, so linking and unlinking need no test for the ends.
void InsertAfter(_THeapBlock* block, _THeapBlock* place) {
    block->previous = place;
    block->next = place->next;
    place->next->previous = block;
    place->next = block;
}

void Unlink(_THeapBlock* block) {
    block->previous->next = block->next;
    block->next->previous = block->previous;
}

// Keeps the free list in address order, which lets FindFree reach the lowest or the highest block
// first. The walk costs time in proportion to the number of free blocks.
void InsertFree(_THeapBlock* block) {
    _THeapBlock* above = bHeap.free.next;
    while (above != &bHeap.free && above < block) above = above->next;
    InsertAfter(block, above->previous);
}

// Blocks taken from the bottom follow their lower neighbour, those from the top stand before their upper one.
void InsertUsed(_THeapBlock* block, bool fromTop) {
    // The neighbour used here is in use, since two free blocks never touch, so it gives the place
    // on the used list without a walk. A block at the very top has only the root above it, through
    // the circle, and goes to the front instead.
    _THeapBlock* above = block->physicalNext;
    if (block == bHeap.root || (fromTop && above == bHeap.root)) {
        InsertAfter(block, &bHeap.used);
    } else {
        InsertAfter(block, fromTop ? above->previous : block->physicalPrevious);
    }
}

// No two free blocks are ever neighbours. The root follows the last block only to close the circle.
bool FreeBlockFollows(const _THeapBlock* block) {
    return block->physicalNext != bHeap.root && !block->physicalNext->inUse;
}

// The upper part becomes a free block that is on no list yet.
_THeapBlock* Split(_THeapBlock* block, uint32_t lowerSize, uint32_t group) {
    auto* upper = new (reinterpret_cast<uint8_t*>(block) + lowerSize) _THeapBlock;
    upper->size = block->size - lowerSize;
    upper->group = group;
    // Splitting draws from the same counter as allocation, so ids have gaps: an allocation that
    // splits a block raises the counter by two, one that takes a whole block by one.
    upper->id = ++g_allocationCount;
    upper->physicalPrevious = block;
    upper->physicalNext = block->physicalNext;
    // The old follower must be relinked before block->physicalNext changes, or the upper part
    // would become its own predecessor. This also holds for a lone block, which is its own
    // follower.
    block->physicalNext->physicalPrevious = upper;
    block->physicalNext = upper;
    block->size = lowerSize;
    return upper;
}

// The follower must be on the free list, because it is unlinked from there. The block itself may
// be free or in use and keeps its place on its own list.
void AbsorbFollower(_THeapBlock* block) {
    _THeapBlock* follower = block->physicalNext;
    Unlink(follower);
    block->size += follower->size;
    block->physicalNext = follower->physicalNext;
    block->physicalNext->physicalPrevious = block;
}

// Counts whole blocks with their overhead, not the bytes asked for. The peak only falls back in
// bkHeapReset.
void CountAllocated(int64_t change) {
    bHeap.allocated = static_cast<uint32_t>(bHeap.allocated + change);
    bHeap.peak = std::max(bHeap.peak, bHeap.allocated);
}

// Needs the final size and requested count, since both fix where the filler and the trailer go. A
// request for 40 bytes is rounded to 64, so at least 24 filler bytes lie between the data and the
// trailing guard.
void WriteFences(_THeapBlock* block) {
    std::fill_n(block->guard, kGuardWords, kGuard);
    uint8_t* trailer = Payload(block) + Capacity(block);
    std::fill_n(reinterpret_cast<uint32_t*>(trailer), kGuardWords, kGuard);
    std::fill(Payload(block) + block->requested, trailer, kUnusedByte);
}

bool GuardIsWhole(const uint32_t* guard) {
    return std::all_of(guard, guard + kGuardWords, [](uint32_t word) { return word == kGuard; });
}

void ReportNeighbour(const char* which, const _THeapBlock* block) {
    if (!block->size) return;  // the head of the list
    bkPrintf("%s(%d) : %s block of %d bytes [%d requested bytes] at 0x%08x\n", block->file, block->line, which,
             Capacity(block), block->requested, bHeapAddress(Payload(block)));
}

bool ReportDamage(const _THeapBlock* block, const std::string& where) {
    ReportNeighbour("previous", block->previous);
    bkPrintf("%s(%d) : *** Damage detected %s block of %d bytes [%d requested bytes] at 0x%08x ***\n", block->file,
             block->line, where.c_str(), Capacity(block), block->requested, bHeapAddress(Payload(block)));
    ReportNeighbour("next", block->next);
    return false;
}

bool CheckBlock(const _THeapBlock* block) {
    const uint8_t* payload = Payload(block);
    const uint8_t* trailer = payload + Capacity(block);
    if (!GuardIsWhole(block->guard)) return ReportDamage(block, "before");
    if (!GuardIsWhole(reinterpret_cast<const uint32_t*>(trailer))) return ReportDamage(block, "after");
    // Blocks whose module is 0 are checked by their guards alone; their filler may have changed.
    if ((block->flags & 0xFF) == 0) return true;
    // Finds small overruns that stop short of the guard: a write just past a request of 40 bytes
    // is reported as byte 40.
    const uint8_t* damage =
        std::find_if(payload + block->requested, trailer, [](uint8_t byte) { return byte != kUnusedByte; });
    if (damage == trailer) return true;
    return ReportDamage(block, "at byte " + std::to_string(damage - payload) + " in");
}

// Tests the address alone and reads nothing through it, so that a wild pointer can be turned down.
// The subtraction comes after the lower bound is known to hold and therefore cannot wrap.
bool MayBeHeader(const void* pointer) {
    uintptr_t start = reinterpret_cast<uintptr_t>(bHeap.root);
    uintptr_t address = reinterpret_cast<uintptr_t>(pointer);
    return address >= start && address - start + kBlockOverhead <= bHeap.size && address % kBlockAlign == 0;
}

// The neighbours of a real block point back at it, which saves walking the list of used blocks.
bool IsUsedHeader(const _THeapBlock* block) {
    // The order counts: each address passes MayBeHeader before anything is read through it.
    return MayBeHeader(block) && block->inUse == 1 && MayBeHeader(block->physicalNext) &&
           MayBeHeader(block->physicalPrevious) && block->physicalNext->physicalPrevious == block &&
           block->physicalPrevious->physicalNext == block;
}

_THeapBlock* FindUsedBlock(const void* pointer) {
    auto* header = reinterpret_cast<_THeapBlock*>(reinterpret_cast<uintptr_t>(pointer) - sizeof(_THeapBlock));
    if (IsUsedHeader(header)) return header;
    // Library blocks lie outside the heap and are known only by this list, so pointers are
    // compared without being read first.
    for (_THeapBlock* block = g_libraryBlocks.next; block != &g_libraryBlocks; block = block->next) {
        if (block == header) return block;
    }
    return nullptr;
}

// Heap blocks stand in the physical circle and have a follower; AllocateFromLibrary sets none.
bool IsLibraryBlock(const _THeapBlock* block) { return !block->physicalNext; }

void* Finish(_THeapBlock* block, uint32_t size, const char* file, int line, uint16_t flags, uint32_t group) {
    block->inUse = 1;
    block->requested = size;
    block->file = file ? file : "";
    block->line = line;
    block->flags = flags;
    block->group = group;
    WriteFences(block);
    return Payload(block);
}

void* AllocateFromLibrary(uint32_t size, const char* file, int line, uint16_t flags) {
    // The sum is kept in 64 bits because the header stores 32: a size of 0xFFFFFFF0 rounds up to
    // 0x100000000 and is refused here instead of wrapping to a tiny block.
    uint64_t need = RoundUp(size) + kBlockOverhead;
    void* memory = need <= UINT32_MAX ? std::aligned_alloc(kBlockAlign, need) : nullptr;
    if (!memory) return nullptr;
    auto* block = new (memory) _THeapBlock;
    block->size = static_cast<uint32_t>(need);
    InsertAfter(block, &g_libraryBlocks);
    return Finish(block, size, file, line, flags, kDefaultHeapGroup);
}

// Takes the first block that fits, not the best one. The address order of the list makes that the
// lowest block from the bottom or the highest from the top.
_THeapBlock* FindFree(uint64_t need, bool fromTop) {
    auto step = fromTop ? &_THeapBlock::previous : &_THeapBlock::next;
    for (_THeapBlock* block = bHeap.free.*step; block != &bHeap.free; block = block->*step) {
        if (block->size >= need) return block;
    }
    return nullptr;
}

// Takes the block, or as much of one end of it as is needed, off the list of free blocks.
_THeapBlock* Take(_THeapBlock* block, uint32_t need, bool fromTop, uint32_t group) {
    // FindFree has made sure that the size is at least the need, so this cannot wrap. A rest too
    // short to be a block stays as extra capacity.
    if (block->size - need < kSmallestRest) {
        Unlink(block);
        return block;
    }
    // From a free block of 4096 bytes with a need of 1024, the top 1024 are returned. The lower
    // 3072 keep their address and therefore their place on the free list.
    if (fromTop) {
        block->flags = 0;
        block->group = group;
        return Split(block, block->size - need, group);
    }
    // From the bottom the rest takes over the block's place on the free list, which keeps the
    // address order without a walk. It must be inserted before the block is unlinked, while the
    // block's links still count.
    InsertAfter(Split(block, need, group), block);
    Unlink(block);
    return block;
}

void ReportOutOfMemory(int64_t room, const char* file, int line) {
    ++g_refusals;
    int largest;
    int available = bkHeapFreeSpace(&largest);
    bkPrintf("%s(%d) : bkHeapAllocDebug: Out of memory (wanted %lld bytes)\n", file ? file : "", line,
             static_cast<long long>(room));
    // A negative first figure means that the free space is enough in total but broken up: with
    // 4096 wanted, 10000 available and 3000 in the largest block, it prints -5904 and 1096.
    bkPrintf("bkHeapAllocDebug: (only %d bytes available: %lld more required, max %d bytes (%lld short)) ***\n",
             available, static_cast<long long>(room - available), largest, static_cast<long long>(room - largest));
}

void* Move(_THeapBlock* block, uint32_t size) {
    // The new block inherits the file, line, flags and group, so a leak is still listed under the
    // first caller. When this fails, the old block is left as it was.
    void* moved = bkHeapAllocEx(size, block->file, block->line, block->flags, block->group);
    if (!moved) return nullptr;
    std::memcpy(moved, Payload(block), std::min(Capacity(block), size));
    bkHeapFree(Payload(block));
    return moved;
}

bool ResizeInPlace(_THeapBlock* block, uint64_t need) {
    uint64_t available = block->size + (FreeBlockFollows(block) ? uint64_t{block->physicalNext->size} : 0);
    if (need > available) return false;
    uint32_t oldSize = block->size;
    // A free follower is absorbed even when the block shrinks, so that the rest split off next
    // never touches another free block. For a block of 256, a follower of 512 and a need of 320,
    // the joined 768 leave a rest of 448.
    if (available > oldSize) AbsorbFollower(block);
    if (block->size - need >= kSmallestRest) InsertFree(Split(block, static_cast<uint32_t>(need), 0));
    // Counted once at the end, so the absorbed space does not raise the peak for a moment.
    CountAllocated(int64_t{block->size} - oldSize);
    return true;
}

// Returns where the heap begins, or 0 when the arena has no room for it there.
uintptr_t PlaceHeap(uintptr_t base, uint64_t size) {
    auto low = reinterpret_cast<uintptr_t>(OSGetArenaLo());
    auto high = reinterpret_cast<uintptr_t>(OSGetArenaHi());
    // Logged addresses are distances from the start of the arena, which fit the 32-bit formats.
    auto at = [low](uintptr_t address) { return static_cast<unsigned>(address - low); };
    bkPrintf("Available Memory %d bytes from 0x%X to 0x%X\n", at(high), 0u, at(high));

    uintptr_t start = RoundUp(base ? base : low);
    high = (high - kArenaReserve) & ~uintptr_t{kBlockAlign - 1};
    // start > high is tested before the subtraction, which would wrap otherwise. A heap no larger
    // than the overhead could not hold a byte.
    if (start < low || start > high || size > high - start || size <= kBlockOverhead) {
        if (base) {
            bkPrintf("Unable to allocate memory of %d bytes from specified base 0x%X to 0x%X [0x%X 0x%X]\n",
                     static_cast<int>(size), at(base), at(base + size), 0u, at(high));
        } else {
            bkPrintf("Unable to allocate aligned memory of %d bytes [0x%X 0x%X] %d available\n",
                     static_cast<int>(size), 0u, at(high), at(high));
        }
        return 0;
    }
    return start;
}

// The console keeps the memory above the engine's heap, as a heap of its own.
void CreateConsoleHeap(uintptr_t start) {
    void* high = OSGetArenaHi();
    // OSInitAlloc takes its own tables from the start of this memory and returns what follows, so
    // it must come before OSCreateHeap.
    void* low = OSInitAlloc(reinterpret_cast<void*>(start), high, 1);
    OSSetArenaLo(low);
    g_osHeap = OSCreateHeap(reinterpret_cast<void*>(RoundUp(reinterpret_cast<uintptr_t>(low))), high);
    OSSetCurrentHeap(g_osHeap);
    // The arena is left empty, so that nobody can later take memory from it that belongs to either
    // heap.
    OSSetArenaLo(high);
}

const char* KindName(uint16_t flags) { return flags & BHEAP_RAW ? "Malloc" : flags & BHEAP_OBJECT ? "New" : ""; }

void ReportLeaks() {
    if (bHeap.used.next == &bHeap.used) {
        bkPrintf("Heap is clean (usage peaked at %d Kb).\n", bHeap.peak >> 10);
        return;
    }
    bkPrintf("\nMemory leaks detected!\n");
    int width = 0;
    // The first pass only measures the longest place, so that the second can pad them all to one
    // column.
    ForEachUsedBlock([&](const _THeapBlock* block) { width = std::max(width, bHeapPlace(block, nullptr, 0, 0)); });
    ForEachUsedBlock([&](const _THeapBlock* block) {
        char place[256], content[32];
        bHeapPlace(block, place, sizeof(place), width);
        bkPrintf("%s 0x%08x, %8d bytes [%s %s in %s] {ID %d} '%s'\n", place, bHeapAddress(Payload(block)),
                 Capacity(block), bHeapGroupName(block->group), KindName(block->flags),
                 bHeapModule(block->flags).name, block->id,
                 bkDataToSafeString(Payload(block), static_cast<int>(block->requested), content, sizeof(content)));
    });
    bkPrintf("Heap usage peaked at %d Kb.\n", bHeap.peak >> 10);
}

}  // namespace

int bInitHeap(uintptr_t base, uint32_t size) {
    bool interrupts = OSDisableInterrupts();
    g_arenaStart = reinterpret_cast<uintptr_t>(OSGetArenaLo());
    uint64_t heapSize = size;
    if (bBkInitFlags & BINIT_WHOLE_ARENA) {
        heapSize = reinterpret_cast<uintptr_t>(OSGetArenaHi()) - g_arenaStart - kArenaReserve;
    }
    heapSize = RoundUp(heapSize);
    uintptr_t start = PlaceHeap(base, heapSize);
    if (start) {
        CreateConsoleHeap(start + heapSize);
        bkPrintf("Allocating from 0x%X [%d]\n", static_cast<unsigned>(start - g_arenaStart),
                 static_cast<int>(start % kBlockAlign));
    }
    OSRestoreInterrupts(interrupts);
    // Tested after interrupts are restored, so that both outcomes leave them as they were. After a
    // failure the C library goes on serving allocations.
    if (!start) return 0;

    g_dynamic = base == 0;
    bkPrintf("bInitHeap: Allocated %d Kb %s heap at 0x%08x\n", static_cast<int>(heapSize >> 10),
             g_dynamic ? "DYNAMIC" : "STATIC", static_cast<unsigned>(start - g_arenaStart));
    bHeap.size = static_cast<uint32_t>(heapSize);
    bHeap.root = reinterpret_cast<_THeapBlock*>(start);
    // The reset builds the first block from bHeap.root and bHeap.size, so both must be set by now.
    // g_running comes last, when the lists can be used.
    bkHeapReset();
    g_running = true;
    return 1;
}

// Forgets all heap blocks without freeing or checking them; pointers to them must not be used
// afterwards. One free block that is its own neighbour then covers the heap. Ids go on counting,
// and library blocks are not touched.
void bkHeapReset() {
    _THeapBlock* root = new (bHeap.root) _THeapBlock;
    root->size = bHeap.size;
    root->physicalNext = root->physicalPrevious = root;
    bHeap.used.next = bHeap.used.previous = &bHeap.used;
    bHeap.free.next = bHeap.free.previous = &bHeap.free;
    InsertAfter(root, &bHeap.free);
    bHeap.allocated = bHeap.peak = 0;
    g_groupTop = 0;
}

// The memory stays as it is: modules that stop later still free their blocks.
void bShutdownHeap() {
    if (!g_running) return;
    ReportLeaks();
    if (g_dynamic) OSDestroyHeap(g_osHeap);
    g_running = false;
}

void* bkHeapAllocEx(uint32_t size, const char* file, int line, uint16_t flags, uint32_t group, int) {
    if (!g_running) return AllocateFromLibrary(size, file, line, flags);
    uint64_t room = RoundUp(size);
    uint64_t need = room + kBlockOverhead;
    // The rounded size decides: with the default threshold of 0x100000, a request one byte shorter
    // is rounded up to it and also comes from the top.
    bool fromTop = room >= g_largeBlockThreshold;
    _THeapBlock* block = FindFree(need, fromTop);
    if (!block) {
        ReportOutOfMemory(static_cast<int64_t>(room), file, line);
        return nullptr;
    }
    // The cast loses nothing, because a block with a 32-bit size was found to be large enough. A
    // request for 0 bytes also gets a block of its own, which has to be freed.
    block = Take(block, static_cast<uint32_t>(need), fromTop, group);
    CountAllocated(block->size);
    block->id = ++g_allocationCount;
    if (block->id == g_breakOnId) bkPrintf("bkHeapAlloc: bkHeapSetBreakAlloc on block %d\n", block->id);
    InsertUsed(block, fromTop);
    return Finish(block, size, file, line, flags, group);
}

void* bkHeapAlloc(uint32_t size, const char* file, int line, uint16_t flags) {
    return bkHeapAllocEx(size, file, line, flags, bGetCurrentGroup());
}

void* bkHeapAlloc(uint32_t size, uint16_t flags, std::source_location place) {
    return bkHeapAlloc(size, place.file_name(), static_cast<int>(place.line()), flags);
}

void* bkHeapCallocEx(uint32_t size, int fill, const char* file, int line, uint16_t flags, uint32_t group) {
    void* pointer = bkHeapAllocEx(size, file, line, flags, group);
    return pointer ? std::memset(pointer, fill, size) : nullptr;
}

void* bkHeapCalloc(uint32_t size, int fill, const char* file, int line, uint16_t flags) {
    return bkHeapCallocEx(size, fill, file, line, flags, bGetCurrentGroup());
}

void* bkHeapCalloc(uint32_t size, int fill, uint16_t flags, std::source_location place) {
    return bkHeapCalloc(size, fill, place.file_name(), static_cast<int>(place.line()), flags);
}

void bkHeapFree(void* pointer, const char* label) {
    if (!pointer) return;
    _THeapBlock* block = FindUsedBlock(pointer);
    // A block freed twice ends here as long as its old header is intact, because inUse is 0 by
    // then.
    if (!block) {
        bkPrintf("bkHeapFree: *** Attempt to free invalid block 0x%08x *** [%s]\n", bHeapAddress(pointer),
                 label ? label : "unknown");
        return;
    }
    // Damage is only reported; the block is freed all the same.
    CheckBlock(block);
    Unlink(block);
    if (IsLibraryBlock(block)) {
        std::free(block);
        return;
    }
    CountAllocated(-int64_t{block->size});
    std::memset(pointer, kFreedByte, block->requested);
    block->inUse = 0;
    block->requested = 0;
    // The block must be on the free list before the merges, since the second one may absorb it
    // into its lower neighbour and unlink it from there.
    InsertFree(block);
    if (FreeBlockFollows(block)) AbsorbFollower(block);
    // The root's physicalPrevious is the last block of the heap, so without the first test the two
    // ends would be joined across the circle.
    if (block != bHeap.root && !block->physicalPrevious->inUse) AbsorbFollower(block->physicalPrevious);
}

// NULL allocates and a size of 0 frees. When no room is found the result is NULL but the old block
// stays valid, so the caller must not overwrite its only pointer with the result. Bytes gained by
// growing are not cleared.
void* bkHeapRealloc(void* pointer, uint32_t size) {
    if (!pointer) return bkHeapAllocEx(size, "bKernel/heap", 1066, BHEAP_KERNEL, bGetCurrentGroup());
    if (!size) {
        bkHeapFree(pointer);
        return nullptr;
    }
    _THeapBlock* block = FindUsedBlock(pointer);
    if (!block) {
        bkPrintf("bkHeapRealloc: *** Attempt to realloc invalid block 0x%08x ***\n", bHeapAddress(pointer));
        return nullptr;
    }
    CheckBlock(block);
    if (IsLibraryBlock(block) || !ResizeInPlace(block, RoundUp(size) + kBlockOverhead)) return Move(block, size);
    block->requested = size;
    WriteFences(block);
    return pointer;
}

uint32_t bkHeapGetBlockSize(const void* pointer) {
    const _THeapBlock* block = pointer ? FindUsedBlock(pointer) : nullptr;
    if (block && GuardIsWhole(block->guard)) return Capacity(block);
    bkPrintf("Ptr was not MALLOCed with Ambit [0x%08x]\n", bHeapAddress(pointer));
    return 0;
}

int bkHeapFreeSpace(int* largest) {
    if (largest) {
        // Starting at the header's size makes the result 0, not negative, when nothing is free.
        uint32_t size = sizeof(_THeapBlock);
        for (const _THeapBlock* block = bHeap.free.next; block != &bHeap.free; block = block->next) {
            size = std::max(size, block->size);
        }
        *largest = static_cast<int>(size - sizeof(_THeapBlock));
    }
    return static_cast<int>(bHeap.size - bHeap.allocated - sizeof(_THeapBlock));
}

int bkHeapRefusals() { return g_refusals; }

int bkGetSystemFreeMemory() { return OSCheckHeap(g_osHeap); }

int bkHeapCheck() {
    int sound = 1;
    // No early exit, so one call reports every damaged block that the walk meets.
    ForEachUsedBlock([&](const _THeapBlock* block) { sound &= CheckBlock(block); });
    return sound;
}

uint32_t bHeapGroup(const char* name) {
    for (uint32_t i = 0; i < kMaxGroups; i++) {
        char* known = g_groupNames[i];
        // The first empty slot is claimed for a new name and is not given up again, which keeps
        // group numbers stable. Only 31 characters are kept and compared, so longer names with the
        // same start share a group. With all slots taken, new names fall into the default group.
        if (!known[0]) std::snprintf(known, sizeof(g_groupNames[i]), "%s", name);
        if (!std::strncmp(known, name, sizeof(g_groupNames[i]) - 1)) return i + 1;
    }
    return kDefaultHeapGroup;
}

const char* bHeapGroupName(uint32_t group) {
    return group >= 1 && group <= kMaxGroups ? g_groupNames[group - 1] : "Default";
}

int bkHeapGroupPush(const char* name) {
    // Slot 0 is taken, so 31 pushes fit. A caller that gets 0 must not pop, or it would remove
    // someone else's group.
    if (g_groupTop == kGroupStackSize - 1) return 0;
    g_groupStack[++g_groupTop] = bHeapGroup(name);
    return 1;
}

int bkHeapGroupPop() {
    if (g_groupTop == 0) return 0;
    g_groupTop--;
    return 1;
}

uint32_t bGetCurrentGroup() { return g_groupStack[g_groupTop]; }

void bkHeapFreeGroup(uint32_t group) {
    for (_THeapBlock* block = bHeap.used.next; block != &bHeap.used;) {
        // Read before the block is freed, because freeing moves it to the free list and changes
        // its links.
        _THeapBlock* next = block->next;
        if (block->group == group) bkHeapFree(Payload(block));
        block = next;
    }
}

void bkHeapSetBreakAlloc(int id) { g_breakOnId = id; }
void bkHeapSetLargeBlockThreshold(uint32_t bytes) { g_largeBlockThreshold = bytes; }
uint32_t bkHeapGetLargeBlockThreshold() { return g_largeBlockThreshold; }

uint32_t bHeapAddress(const void* pointer) {
    return pointer ? static_cast<uint32_t>(reinterpret_cast<uintptr_t>(pointer) - g_arenaStart) : 0;
}

void* bHeapPointer(uint32_t address) { return address ? reinterpret_cast<void*>(g_arenaStart + address) : nullptr; }

const _THeapModule& bHeapModule(uint16_t flags) {
    size_t module = flags & 0xFF;
    return kModules[module < std::size(kModules) ? module : 0];
}

int bHeapPlace(const _THeapBlock* block, char* output, int outputSize, int width) {
    int length = std::snprintf(output, outputSize, "%s(%d) : ", block->file, block->line);
    // Pads with spaces up to the width but leaves room for the terminator. The returned length is
    // without padding, which is what the measuring pass needs.
    for (int i = length; i < width && i < outputSize - 1; i++) {
        output[i] = ' ';
        output[i + 1] = 0;
    }
    return length;
}
