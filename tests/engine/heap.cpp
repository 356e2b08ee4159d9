/*
 * Exercises the heap through its public calls and then inspects the block list directly. Each
 * fixture test starts a fresh heap of 256 KB, and ExpectWhole walks its blocks to prove that the
 * bookkeeping still adds up after random use, refused requests, damage and bad pointers. Messages
 * are captured with LogOf and compared as text, so wording and numbers in the log are part of what
 * is tested. The last test runs without the fixture because it needs blocks from before the heap
 * starts.
 */
#include "bKernel/heap.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <random>
#include <vector>

#include "bKernel/heapBlock.h"
#include "console/os.h"
#include "logOf.h"

namespace {

constexpr uint32_t kHeapBytes = 256 * 1024;

class Heap : public testing::Test {
  protected:
    Heap() {
        OSInit();
        // ASSERT_TRUE returns from its function on failure, which a constructor does not allow, so
        // it sits in a lambda.
        LogOf([] { ASSERT_TRUE(bInitHeap(0, kHeapBytes)); });
    }

    // Passes a fixed file and line, which the tests look for in the log as "file.cpp(7)".
    uint8_t* Allocate(uint32_t size, uint16_t flags = BHEAP_DATA) {
        return static_cast<uint8_t*>(bkHeapAlloc(size, "file.cpp", 7, flags));
    }
};

// Every byte belongs to one block, and free neighbours have been joined.
void ExpectWhole() {
    // The walk adds up block sizes, so each block must begin exactly where the one before it
    // ended, and the totals must match the heap's own counters.
    uint32_t size = 0, allocated = 0;
    ForEachBlock([&](const _THeapBlock* block) {
        EXPECT_EQ(block, reinterpret_cast<const _THeapBlock*>(reinterpret_cast<uint8_t*>(bHeap.root) + size));
        size += block->size;
        if (block->inUse) allocated += block->size;
        // The physical list is a ring. The last block points back to the root, which is not its
        // neighbour in memory, so two free blocks may meet there.
        bool isLast = block->physicalNext == bHeap.root;
        EXPECT_TRUE(isLast || block->inUse || block->physicalNext->inUse);
    });
    EXPECT_EQ(size, bHeap.size);
    EXPECT_EQ(allocated, bHeap.allocated);
    EXPECT_TRUE(bkHeapCheck());
}

// Each block is filled with one value that is checked before the block is freed or resized, so an
// overlap with another block or with a header shows up as a changed byte.
TEST_F(Heap, KeepsContentsThroughRandomUse) {
    struct Block {
        uint8_t* bytes;
        uint32_t size;
        uint8_t value;
        void Fill() { std::memset(bytes, value, size); }
        bool Intact(uint32_t length) const { return std::count(bytes, bytes + length, value) == length; }
    };
    std::vector<Block> blocks;
    // The fixed seed gives the same sequence on each run, so a failure can be repeated.
    std::mt19937 random(1);
    std::string log = LogOf([&] {
        for (int step = 0; step < 20000; step++) {
            // About seven in eight requests are for 1 to 700 bytes, the rest for up to 20000,
            // which leaves holes of very different sizes.
            uint32_t size = 1 + random() % (random() % 8 ? 700 : 20000);
            // A threshold of 0 makes each block count as large and 0x4000000 makes each one small,
            // so blocks come from both ends of the heap.
            bkHeapSetLargeBlockThreshold(random() % 2 ? 0 : 0x4000000);
            // A full heap is no failure here; the step simply adds no block.
            if (uint8_t* bytes = Allocate(size)) {
                blocks.push_back({bytes, size, static_cast<uint8_t>(step)});
                blocks.back().Fill();
            }
            // Two changes, each freeing with a chance of one half, remove about one block for the
            // one added, so the number of blocks goes up and down.
            for (int change = 0; change < 2 && !blocks.empty(); change++) {
                // Moves a random block to the end, where it can be removed without shifting the
                // others.
                std::swap(blocks[random() % blocks.size()], blocks.back());
                Block& block = blocks.back();
                ASSERT_TRUE(block.Intact(block.size));
                if (random() % 2) {
                    bkHeapFree(block.bytes);
                    blocks.pop_back();
                } else if (auto* moved = static_cast<uint8_t*>(bkHeapRealloc(block.bytes, size))) {
                    // Only the shorter of the old and new lengths is preserved. When the call
                    // returns null the old block remains valid and stays in the list with its old
                    // size.
                    block.bytes = moved;
                    ASSERT_TRUE(block.Intact(std::min(size, block.size)));
                    block.size = size;
                    block.Fill();
                }
            }
            if (step % 100 == 0) ExpectWhole();
        }
        for (Block& block : blocks) bkHeapFree(block.bytes);
    });
    EXPECT_FALSE(Contains(log, "Damage"));
    EXPECT_FALSE(Contains(log, "invalid"));
    ExpectWhole();
    int largest;
    EXPECT_EQ(bkHeapFreeSpace(&largest), largest);
    // With nothing allocated, the free blocks must have joined into one that spans the heap except
    // for its header.
    EXPECT_EQ(largest, static_cast<int>(kHeapBytes - sizeof(_THeapBlock)));
}

TEST_F(Heap, PutsSmallBlocksBelowAndLargeOnesAbove) {
    bkHeapSetLargeBlockThreshold(1000);
    // One byte lies below the threshold of 1000 and goes to the first block; a request of exactly
    // 1000 already counts as large and ends at the top of the heap.
    uint8_t* low = Allocate(1);
    uint8_t* high = Allocate(1000);
    EXPECT_EQ(low, Payload(bHeap.root));
    EXPECT_EQ(bkHeapGetBlockSize(low), 32u);
    // The request is rounded up to 32 bytes, and the 31 spare ones are filled with 0xDE, so that a
    // write past the request can be noticed.
    EXPECT_EQ(std::count(low + 1, low + 32, 0xDE), 31);
    EXPECT_EQ(high + bkHeapGetBlockSize(high) + kTrailerBytes, reinterpret_cast<uint8_t*>(bHeap.root) + kHeapBytes);
}

TEST_F(Heap, LeavesAShortRestWithItsBlock) {
    for (uint32_t rest : {128u, 160u}) {
        uint8_t* hole = Allocate(1024 + rest);
        // The wall keeps the freed hole from joining the free space behind it, which would hide
        // what becomes of the rest.
        uint8_t* wall = Allocate(1);
        bkHeapFree(hole);
        EXPECT_EQ(Allocate(1024), hole);
        // A rest of 128 bytes is not split off, so the block keeps 1152 bytes. A rest of 160
        // becomes a block of its own and leaves 1024.
        EXPECT_EQ(bkHeapGetBlockSize(hole), rest == 128 ? 1024 + rest : 1024);
        bkHeapFree(hole);
        bkHeapFree(wall);
    }
}

TEST_F(Heap, RefusesWhatItCannotHold) {
    uint8_t* block = Allocate(100);
    block[99] = 5;
    // The whole heap size fails because headers need room as well. 0xFFFFFFFF would wrap to 0 if
    // it were rounded up to 32 in 32 bits, and must not pass as a small request.
    for (uint32_t size : {kHeapBytes, 0xFFFFFF80u, 0xFFFFFFFFu}) {
        std::string log = LogOf([&] {
            EXPECT_EQ(Allocate(size), nullptr);
            EXPECT_EQ(bkHeapRealloc(block, size), nullptr);
        });
        EXPECT_TRUE(Contains(log, "file.cpp(7) : bkHeapAllocDebug: Out of memory (wanted ")) << log;
    }
    // A failed realloc must leave the old block and its contents alone.
    EXPECT_EQ(block[99], 5);
    ExpectWhole();
}

TEST_F(Heap, ReportsDamage) {
    struct {
        int offset;
        uint16_t flags;
        const char* report;
    } cases[] = {
        {10, BHEAP_DATA, "Damage detected at byte 10 in block of 32 bytes [10 requested bytes]"},
        {10, BHEAP_RAW, nullptr},  // module 0 may use the whole block
        {-1, BHEAP_DATA, "Damage detected before block"},
        {32, BHEAP_DATA, "Damage detected after block"},
    };
    for (const auto& c : cases) {
        // Gives the damaged block a neighbour, which the report names as the previous block.
        uint8_t* before = Allocate(1);
        uint8_t* block = Allocate(10, c.flags);
        block[c.offset] = 0;
        std::string log = LogOf([&] {
            EXPECT_EQ(bkHeapCheck(), c.report == nullptr);
            bkHeapFree(block);
        });
        EXPECT_EQ(Contains(log, "previous block of 32 bytes [1 requested bytes]"), c.report != nullptr) << log;
        EXPECT_TRUE(Contains(log, c.report ? c.report : "")) << log;
        bkHeapFree(before);
        // Reporting damage does not stop the block from being freed, and the heap must be whole
        // afterwards.
        ExpectWhole();
    }
}

TEST_F(Heap, FreesOnlyItsOwnBlocks) {
    uint8_t* block = Allocate(500);
    uint8_t* freed = Allocate(500);
    bkHeapFree(freed);
    alignas(32) uint8_t foreign[256] = {};
    auto* small = reinterpret_cast<uint8_t*>(32);  // its header would lie below address 0
    // In turn: an aligned address inside a live block, an unaligned one, a block already freed,
    // memory outside the heap, and an address too low to have a header. None may alter the heap.
    for (void* pointer : {block + 96, block + 1, freed, foreign + 128, small}) {
        std::string log = LogOf([&] {
            bkHeapFree(pointer, "thing");
            EXPECT_EQ(bkHeapRealloc(pointer, 10), nullptr);
            EXPECT_EQ(bkHeapGetBlockSize(pointer), 0u);
        });
        EXPECT_TRUE(Contains(log, "Attempt to free invalid block")) << log;
        EXPECT_TRUE(Contains(log, "[thing]"));
        EXPECT_TRUE(Contains(log, "Attempt to realloc invalid block"));
        ExpectWhole();
    }
}

TEST_F(Heap, ListsGroupsAndLeaks) {
    uint32_t group = bHeapGroup("Scenery");
    // The default group already takes one place on the stack, so 31 pushes fit and the next is
    // refused.
    for (int i = 0; i < 31; i++) EXPECT_TRUE(bkHeapGroupPush("Scenery"));
    EXPECT_FALSE(bkHeapGroupPush("Scenery"));
    std::memcpy(Allocate(8), "a\tleak\0", 8);
    Allocate(8, BHEAP_OBJECT | 2);
    // Popping succeeds until only the default group is left.
    while (bkHeapGroupPop()) {
    }
    EXPECT_EQ(bGetCurrentGroup(), kDefaultHeapGroup);

    _TBHeapSnapshot* snapshot = bkTakeHeapSnapshot(kAllHeapGroups);
    EXPECT_EQ(LogOf([&] { EXPECT_FALSE(bkCompareHeapSnapshot(snapshot)); }),
              "bkCompareHeapSnapshot: no blocks have been added or deleted\n");
    uint8_t* kept = Allocate(64);
    std::string listing = LogOf([&] { bkHeapShow(group, 0); });
    EXPECT_TRUE(Contains(listing, "[malloc() in User (Scenery)]")) << listing;
    // The four used blocks are the two of this group, the snapshot itself and kept, so the totals
    // cover the whole heap although one group is listed.
    EXPECT_TRUE(Contains(listing, "#Blocks used/free  : 4 / 1\n")) << listing;

    // Frees the two Scenery blocks together. Against the snapshot that makes two deleted, and kept
    // is the one added.
    bkHeapFreeGroup(group);
    std::string changes = LogOf([&] { EXPECT_TRUE(bkCompareHeapSnapshot(snapshot)); });
    EXPECT_TRUE(Contains(changes, "1 block(s) have been added since")) << changes;
    EXPECT_TRUE(Contains(changes, "2 block(s) have been deleted since")) << changes;

    bkDeleteHeapSnapshot(snapshot);
    // With the snapshot gone, kept is the only leak. Its tab is printed as a dot in the listing.
    std::memcpy(kept, "a\tleak\0", 8);
    std::string leaks = LogOf(bShutdownHeap);
    EXPECT_TRUE(Contains(leaks, "Memory leaks detected!\nfile.cpp(7) :  0x")) << leaks;
    EXPECT_TRUE(Contains(leaks, "64 bytes [Default Malloc in User]")) << leaks;
    EXPECT_TRUE(Contains(leaks, "'a.leak")) << leaks;
}

// Modules that stop after the heap, or start before it, use it all the same.
TEST(HeapLife, BlocksOutliveStartAndStop) {
    auto* early = static_cast<uint8_t*>(bkHeapAlloc(10, BHEAP_DATA));
    std::memset(early, 1, 10);
    OSInit();
    void* inside = nullptr;
    std::string log = LogOf([&] {
        ASSERT_TRUE(bInitHeap(0, kHeapBytes));
        // The block from before the start moves into the heap and keeps its contents; 1000 bytes
        // are rounded up to 1024.
        early = static_cast<uint8_t*>(bkHeapRealloc(early, 1000));
        EXPECT_EQ(early[9], 1);
        EXPECT_EQ(bkHeapGetBlockSize(early), 1024u);
        inside = bkHeapAlloc(10, BHEAP_DATA);
        bShutdownHeap();
        // Both blocks are still held when the heap stops, and freeing them afterwards must not be
        // reported as invalid.
        bkHeapFree(early);
        bkHeapFree(inside);
        void* late = bkHeapAlloc(10, BHEAP_DATA);
        OSInit();
        ASSERT_TRUE(bInitHeap(0, kHeapBytes));
        // This one was allocated between two lives of the heap. It is not part of the second,
        // whose peak therefore remains 0 Kb.
        bkHeapFree(late);
        bShutdownHeap();
    });
    EXPECT_FALSE(Contains(log, "invalid")) << log;
    EXPECT_TRUE(Contains(log, "Heap is clean (usage peaked at 0 Kb).\n")) << log;
}

}  // namespace
