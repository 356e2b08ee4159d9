/*
 * Checks the heap that hands out blocks of ARAM and the transfers between it and main memory. The
 * heap is tested through the addresses and sizes in the blocks and through its free space.
 * Transfers go up, are swapped and come back down, with the data compared at each stage. An
 * upload's event and its count of pending transfers are settled by bUpdateARAM, so that call has
 * to come before either is checked.
 */
#include "bSound/aram.h"

#include <numeric>
#include <random>

#include "bKernel/event.h"
#include "soundTest.h"

class Aram : public SoundTest {
  protected:
    Aram() { Start(); }
};

TEST_F(Aram, GivesBlocksThatNeverOverlapAndComeTogetherAgain) {
    int largest = 0;
    const int free = bkARAMHeapFreeSpace(&largest);
    // An untouched heap is one piece, which makes this the state to return to at the end.
    EXPECT_EQ(free, largest);
    // The fixed seed repeats the same sequence on each run.
    std::mt19937 random(1);
    std::vector<_TARAMBlock*> blocks;
    for (int i = 0; i < 2000; ++i) {
        // This keeps at most 41 blocks of up to 100000 bytes alive, 4.1 million in all, so that no
        // allocation should fail for lack of room.
        if (blocks.size() > 40 || (!blocks.empty() && random() % 3 == 0)) {
            // Moving a random block to the back lets the blocks be freed out of order, which
            // leaves holes between those in use.
            std::swap(blocks[random() % blocks.size()], blocks.back());
            bARAMHeapFree(blocks.back());
            blocks.pop_back();
            continue;
        }
        _TARAMBlock* block = bARAMHeapAlloc(1 + random() % 100000, 0);
        ASSERT_NE(block, nullptr);
        for (const _TARAMBlock* other : blocks)
            ASSERT_TRUE(block->address + block->size <= other->address ||
                        other->address + other->size <= block->address);
        blocks.push_back(block);
    }
    for (_TARAMBlock* block : blocks) bARAMHeapFree(block);
    EXPECT_EQ(bkARAMHeapFreeSpace(&largest), free);
    // The sum alone would match even if the heap stayed in pieces; the largest piece shows that
    // neighbours were joined.
    EXPECT_EQ(largest, free);
}

TEST_F(Aram, RefusesWhatDoesNotFitAndOutlivesItsHeap) {
    _TARAMBlock* block = bARAMHeapAlloc(100, 0);
    const std::string log = LogOf([] { EXPECT_EQ(bARAMHeapAlloc(16 << 20, 0), nullptr); });
    EXPECT_TRUE(Contains(log, "bARAMHeapAlloc: Out of memory (wanted 16777216 bytes)\n")) << log;
    bARAMHeapReset();
    _TARAMBlock* next = bARAMHeapAlloc(100, 0);
    // The heap starts over at the same address, yet the old block is still read here and freed
    // below, after the reset.
    EXPECT_EQ(next->address, block->address);
    bARAMHeapFree(block);
    bARAMHeapFree(next);
}

static int g_events;

TEST_F(Aram, MovesDataBothWaysAndTellsOnTheMainThread) {
    bkCreateEvent("MOVED");
    bkTrapEventCallback(
        "MOVED", [](const char*, const char*, const _TBEventData*, void*) { ++g_events; }, nullptr);
    std::vector<uint8_t> data(10000), swapped(10000, 7), back(10000);
    // The bytes count up and wrap from 255 to 0, so data that arrives shifted shows, unless by a
    // multiple of 256.
    std::iota(data.begin(), data.end(), uint8_t{0});
    _TARAMBlock* block = bARAMHeapAlloc(10000, 0);
    _TBPackageIndex owner;
    EXPECT_TRUE(bkARAMUpload(data.data(), block, "MOVED", 0, 0, &owner, 0));
    // The upload only announces itself once the main thread asks, however early the data has
    // arrived.
    EXPECT_EQ(g_events, 0);
    EXPECT_EQ(owner.pendingTransfers, 1);
    bUpdateARAM();
    EXPECT_EQ(g_events, 1);
    EXPECT_EQ(owner.pendingTransfers, 0);

    EXPECT_TRUE(bkARAMSwap(swapped.data(), block, nullptr));
    // Main memory now has the uploaded bytes and the block has the sevens, which the download then
    // brings back.
    EXPECT_EQ(swapped, data);
    EXPECT_TRUE(bkARAMDownload(back.data(), block, nullptr, 0, 0));
    EXPECT_EQ(back, std::vector<uint8_t>(10000, 7));
    bARAMHeapFree(block);
}
