// Everything that the game creates with new lives on the engine heap, whose leak report names the place.
#pragma once

#include <cstddef>
#include <source_location>

#include "bKernel/heap.h"

struct QGM_Object {
    static void* operator new(std::size_t size,
                              std::source_location place = std::source_location::current()) noexcept {
        return bkHeapAlloc(uint32_t(size), BHEAP_GAME_OBJECT, place);
    }
    static void operator delete(void* object) { bkHeapFree(object); }
};
