/*
 * Hands out aligned pieces of a chain of heap blocks, starts a new block of at least 8 KB when a
 * piece does not fit, and frees the whole chain in the destructor.
 */
#include "bKernel/arena.h"

#include <algorithm>

#include "bKernel/heap.h"

// The alignment pads the header, so the first piece after it is aligned for ordinary types.
struct alignas(std::max_align_t) HeapArena::Block {
    Block* next;
};

constexpr size_t kBlockBytes = 8 * 1024;

HeapArena::~HeapArena() {
    while (Block* const block = m_blocks) {
        m_blocks = block->next;
        bkHeapFree(block, "arena");
    }
}

void* HeapArena::Allocate(size_t size, size_t alignment) {
    if (size == 0) return nullptr;
    // Rounds up to the alignment: 13 bytes used and an alignment of 8 give 16.
    size_t start = (m_used + alignment - 1) / alignment * alignment;
    if (start + size > m_size) {
        const size_t blockSize = std::max(kBlockBytes, sizeof(Block) + size);
        void* const memory =
            m_failed || blockSize > UINT32_MAX ? nullptr : bkHeapAlloc(uint32_t(blockSize), m_heapFlags);
        if (!memory) {
            m_failed = true;
            return nullptr;
        }
        m_blocks = new (memory) Block{m_blocks};
        m_size = blockSize;
        start = sizeof(Block);
    }
    m_used = start + size;
    return reinterpret_cast<uint8_t*>(m_blocks) + start;
}
