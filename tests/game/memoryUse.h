// How much memory is in use, exactly, and a way to make it short.
#pragma once

#include "bKernel/heapBlock.h"
#include "bSound/aram.h"

struct MemoryUse {
    int heap, sound;
};

// Gaps between sounds have records in the heap, which come and go.
inline MemoryUse MeasureMemory() {
    MemoryUse used = {0, -bkARAMHeapFreeSpace()};
    ForEachUsedBlock([&](const _THeapBlock* block) {
        if (!std::string_view(block->file).ends_with("aram.cpp")) used.heap += int(block->requested);
    });
    return used;
}

class HeldMemory {
  public:
    ~HeldMemory() { bkHeapFree(m_block); }

    void Leave(int bytes) { m_block = bkHeapAlloc(uint32_t(bkHeapFreeSpace() - bytes), BHEAP_DATA); }
    bool IsHeld() const { return m_block; }

  private:
    void* m_block = nullptr;
};
