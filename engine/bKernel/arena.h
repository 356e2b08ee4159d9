// Room for the many parts of one record, which all go with it.
// An arena that ran out of memory hands out empty arrays from then on: build everything, then ask Failed() once.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <type_traits>

class HeapArena {
  public:
    explicit HeapArena(uint16_t heapFlags) : m_heapFlags(heapFlags) {}
    ~HeapArena();
    HeapArena(const HeapArena&) = delete;
    HeapArena& operator=(const HeapArena&) = delete;

    // Elements have their members' start values.
    template <typename T>
    std::span<T> Make(size_t count) {
        static_assert(std::is_trivially_destructible_v<T>);
        T* const first = static_cast<T*>(Allocate(count * sizeof(T), alignof(T)));
        if (!first) return {};
        std::uninitialized_value_construct_n(first, count);
        return {first, count};
    }

    bool Failed() const { return m_failed; }

  private:
    struct Block;
    void* Allocate(size_t size, size_t alignment);

    Block* m_blocks = nullptr;  // the first one is filled, the others are full
    size_t m_used = 0, m_size = 0;
    uint16_t m_heapFlags;
    bool m_failed = false;
};
