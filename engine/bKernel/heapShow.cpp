// Listings of the heap on the log, and snapshots that tell what was added or freed since.

#include <algorithm>
#include <new>

#include "bKernel/heap.h"
#include "bKernel/heapBlock.h"
#include "bKernel/log.h"

// A copy of a used block's figures. It must hold values and not a pointer to the header, because
// ListDeleted prints entries whose blocks are long gone.
struct SnapshotEntry {
    const void* payload;
    const char* file;
    int32_t line;
    uint32_t capacity;
    uint32_t group;
    int32_t id;
};

// The entries follow it.
struct _TBHeapSnapshot {
    // Kept so that a later comparison filters the used blocks just as the taking did.
    uint32_t group = 0;
    // Also the index of the next free entry while the snapshot is being filled.
    int32_t count = 0;

    SnapshotEntry* Entries() { return reinterpret_cast<SnapshotEntry*>(this + 1); }
    const SnapshotEntry* begin() const { return reinterpret_cast<const SnapshotEntry*>(this + 1); }
    const SnapshotEntry* end() const { return begin() + count; }
};

namespace {

// The capacity leaves out header and trailer: a block of 256 bytes has 256 - 128 = 128.
SnapshotEntry EntryOf(const _THeapBlock* block) {
    return {Payload(block), block->file, block->line, Capacity(block), block->group, block->id};
}

void List(const SnapshotEntry& entry) {
    bkPrintf("%s(%d) : 0x%08x, %d bytes, group '%s', {%d}\n", entry.file, entry.line, bHeapAddress(entry.payload),
             entry.capacity, bHeapGroupName(entry.group), entry.id);
}

// The used blocks of the snapshot's group, without its own.
template <typename Visit>
void ForEachSnapshotBlock(const _TBHeapSnapshot* snapshot, Visit visit) {
    ForEachUsedBlock([&](const _THeapBlock* block) {
        // The snapshot lives in the heap that it describes. Without the address test its own block
        // would be recorded, and reported as added by each comparison.
        if (IsInGroup(block, snapshot->group) && Payload(block) != reinterpret_cast<const uint8_t*>(snapshot)) {
            visit(EntryOf(block));
        }
    });
}

// Blocks are matched by id and not by address, so a new block with another id in a freed place
// still counts as added. Each used block searches the whole snapshot, which makes the cost the
// product of both counts.
int ListAdded(const _TBHeapSnapshot* snapshot) {
    int added = 0;
    ForEachSnapshotBlock(snapshot, [&](const SnapshotEntry& block) {
        if (std::ranges::find(*snapshot, block.id, &SnapshotEntry::id) != snapshot->end()) return;
        // The heading waits for the first hit, so nothing is printed when there is none.
        if (added++ == 0) bkPrintf("bkCompareHeapSnapshot: Blocks ADDED since snapshot...\n");
        List(block);
    });
    if (added) bkPrintf("bkCompareHeapSnapshot: %d block(s) have been added since the snapshot\n", added);
    return added;
}

// The count of added blocks is needed only for the wording: if nothing was added but something was
// deleted, that is said here, before the deleted ones. If neither happened, bkCompareHeapSnapshot
// says both in one line.
int ListDeleted(const _TBHeapSnapshot* snapshot, int added) {
    int deleted = 0;
    for (const SnapshotEntry& entry : *snapshot) {
        bool isThere = false;
        // The walk can't be left early, so the result is gathered with |= and a later block
        // doesn't erase a hit.
        ForEachUsedBlock([&](const _THeapBlock* block) { isThere |= block->id == entry.id; });
        if (isThere) continue;
        if (deleted++ == 0) {
            if (!added) bkPrintf("bkCompareHeapSnapshot: no blocks have been added\n");
            bkPrintf("bkCompareHeapSnapshot: Blocks DELETED since snapshot...\n");
        }
        List(entry);
    }
    if (deleted) bkPrintf("bkCompareHeapSnapshot: %d block(s) have been deleted since the snapshot\n", deleted);
    return deleted;
}

}  // namespace

void bkHeapShow(uint32_t group, int pauseMilliseconds) {
    int width = 0;
    // A first pass finds the longest place text, so that the second can align its columns. With no
    // room given, bHeapPlace only measures.
    ForEachUsedBlock([&](const _THeapBlock* block) {
        if (IsInGroup(block, group)) width = std::max(width, bHeapPlace(block, nullptr, 0, 0));
    });
    if (group == kAllHeapGroups) {
        bkPrintf("Dumping heap blocks for ALL groups :\n");
    } else {
        bkPrintf("Dumping heap blocks for group %d :\n", group);
    }
    // The pause holds for every message of the log, so it has to be set back to 0 before leaving.
    bSetPrintPause(pauseMilliseconds);
    ForEachBlock([&](const _THeapBlock* block) {
        if (!IsInGroup(block, group)) return;
        uint32_t address = bHeapAddress(Payload(block));
        if (!block->inUse) {
            // A free block shows its whole size, a used one below only its capacity, which is 128
            // bytes less.
            bkPrintf("%*s FREE @ 0x%08x, %8d\n", width, "", address, block->size);
            return;
        }
        char place[256];
        bHeapPlace(block, place, sizeof(place), width);
        // The raw flag wins if both are set.
        const char* kind = block->flags & BHEAP_RAW ? "malloc()" : block->flags & BHEAP_OBJECT ? "new" : "";
        bkPrintf("%s ---- @ 0x%08x, %8d [%s in %s (%s)] {ID %d}\n", place, address, Capacity(block), kind,
                 bHeapModule(block->flags).name, bHeapGroupName(block->group), block->id);
    });
    bSetPrintPause(0);
    bkHeapStats();
}

void bkHeapStats() {
    struct {
        int blocks = 0;
        uint32_t bytes = 0;
    } used, free;
    uint32_t largest = 0;
    // The sizes include headers and trailers. Without a root no block is visited and all figures
    // stay 0.
    ForEachBlock([&](const _THeapBlock* block) {
        auto& total = block->inUse ? used : free;
        total.blocks++;
        total.bytes += block->size;
        if (!block->inUse) largest = std::max(largest, block->size);
    });
    // At least 1, as the percentage below divides by it and a heap under 1 Kb would give 0.
    int heapKb = std::max(1, static_cast<int>(bHeap.size >> 10));
    int usedKb = static_cast<int>(used.bytes >> 10);
    bkPrintf("bkHeapStats:\n");
    bkPrintf("Heap Size          : %d Kb\n", bHeap.size >> 10);
    bkPrintf("#Blocks used/free  : %d / %d\n", used.blocks, free.blocks);
    bkPrintf("#Memory used/free  : %d Kb / %d Kb (%d%% used)\n", usedKb, free.bytes >> 10, usedKb * 100 / heapKb);
    bkPrintf("Largest free block : %d Kb (%d bytes)\n", largest >> 10, largest);
    // Free blocks beyond the first, in percent of the used ones: 5 free and 40 used give 4 * 100 /
    // 40 = 10%. A single free block counts as no fragmentation, and without used blocks the
    // division is avoided.
    bkPrintf("Fragmentation      : %d%%\n", used.blocks ? std::max(free.blocks - 1, 0) * 100 / used.blocks : 0);
    bkPrintf("Peak memory used   : %d Kb\n", bHeap.peak >> 10);
}

// Used neighbours are joined into one line, while each free block gets its own. Used blocks of 256
// and 512 bytes before a free one of 1024 print 768 USED, then 1024 FREE.
void bkShowHeapStructure() {
    const _THeapBlock* first = nullptr;
    uint32_t size = 0;
    auto endRun = [&] {
        // Without an open run nothing is printed, as between two free blocks in a row.
        if (first) {
            bkPrintf("0x%08x, %6d Kb (%10d bytes) USED\n", bHeapAddress(Payload(first)), size >> 10, size);
        }
        first = nullptr;
        size = 0;
    };
    ForEachBlock([&](const _THeapBlock* block) {
        if (block->inUse) {
            if (!first) first = block;
            size += block->size;
            return;
        }
        endRun();
        bkPrintf("0x%08x, %6d Kb (%10d bytes)      FREE\n", bHeapAddress(Payload(block)), block->size >> 10,
                 block->size);
    });
    // A run that reaches the end of the heap has no free block after it to close it.
    endRun();
}

_TBHeapSnapshot* bkTakeHeapSnapshot(uint32_t group) {
    uint32_t count = 0;
    ForEachUsedBlock([&](const _THeapBlock* block) { count += IsInGroup(block, group); });
    // The count is taken before this allocation and so leaves out the new block. The filling walk
    // has to skip it too, or it could write one entry past the end.
    void* memory = bkHeapAlloc(sizeof(_TBHeapSnapshot) + count * sizeof(SnapshotEntry), BHEAP_KERNEL);
    if (!memory) return nullptr;
    auto* snapshot = new (memory) _TBHeapSnapshot{.group = group};
    ForEachSnapshotBlock(snapshot,
                         [&](const SnapshotEntry& block) { snapshot->Entries()[snapshot->count++] = block; });
    return snapshot;
}

int bkCompareHeapSnapshot(const _TBHeapSnapshot* snapshot) {
    int added = ListAdded(snapshot);
    int deleted = ListDeleted(snapshot, added);
    if (!deleted) {
        bkPrintf("bkCompareHeapSnapshot: no blocks have been %s\n", added ? "deleted" : "added or deleted");
    }
    return added || deleted;
}

// Header and entries are one allocation and hold nothing that needs a destructor, so one free is
// enough.
void bkDeleteHeapSnapshot(_TBHeapSnapshot* snapshot) { bkHeapFree(snapshot, "snapshot"); }
