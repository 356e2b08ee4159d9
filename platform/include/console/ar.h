// Auxiliary RAM: 16 MB that only the voices read. Main memory reaches it through the transfer queue.
// A transfer is finished, and its callback has run, when ARQPostRequest returns.
#pragma once
#include <cstdint>

enum ARQType { ARQ_TYPE_MRAM_TO_ARAM = 0, ARQ_TYPE_ARAM_TO_MRAM = 1 };
enum ARQPriority { ARQ_PRIORITY_LOW = 0, ARQ_PRIORITY_HIGH = 1 };

struct ARQRequest;
using ARQCallback = void (*)(ARQRequest* request);

struct ARQRequest {
    uint32_t owner = 0, type = 0, priority = 0;
    uintptr_t source = 0, destination = 0;
    uint32_t length = 0;
    ARQCallback callback = nullptr;
};

// Returns the first byte that may be used. The stack belongs to an allocator that nobody here needs.
uint32_t ARInit(uint32_t* stack, uint32_t stackEntries);
uint32_t ARGetSize();
uint32_t ARGetBaseAddress();

void ARQInit();
// Main-memory addresses are pointers, auxiliary ones are byte offsets. What lies outside auxiliary RAM is left out.
void ARQPostRequest(ARQRequest* request, uint32_t owner, uint32_t type, uint32_t priority, uintptr_t source,
                    uintptr_t destination, uint32_t length, ARQCallback callback);
