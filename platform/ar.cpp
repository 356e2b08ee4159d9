/*
 * Keeps the auxiliary RAM in a vector and copies between it and main memory. ARQPostRequest does
 * the whole transfer at once, so its callback runs before it returns. Until ARInit the vector is
 * empty: reads give 0 and requests copy nothing.
 */
#include "console/ar.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "audio.h"

static constexpr uint32_t kSize = 16 << 20;
static constexpr uint32_t kBase = 0x4000;  // below it lies the audio processor's own data

static std::vector<uint8_t> g_memory;

uint32_t ARInit(uint32_t*, uint32_t) {
    g_memory.assign(kSize, 0);
    return kBase;
}

uint32_t ARGetSize() { return kSize; }
uint32_t ARGetBaseAddress() { return kBase; }

uint8_t AuxiliaryByte(uint32_t address) { return address < g_memory.size() ? g_memory[address] : 0; }

void ARQInit() {}

void ARQPostRequest(ARQRequest* request, uint32_t owner, uint32_t type, uint32_t priority, uintptr_t source,
                    uintptr_t destination, uint32_t length, ARQCallback callback) {
    *request = {owner, type, priority, source, destination, length, callback};
    bool upload = type == ARQ_TYPE_MRAM_TO_ARAM;
    uintptr_t auxiliary = upload ? destination : source;
    if (auxiliary < g_memory.size()) {
        // A transfer that runs past the end is cut: 100 bytes posted 40 before it copy 40.
        size_t count = std::min<size_t>(length, g_memory.size() - auxiliary);
        if (upload)
            std::memcpy(&g_memory[auxiliary], reinterpret_cast<const void*>(source), count);
        else
            std::memcpy(reinterpret_cast<void*>(destination), &g_memory[auxiliary], count);
    }
    // Called even when nothing was copied, so a caller that waits for it can go on.
    if (callback) callback(request);
}
