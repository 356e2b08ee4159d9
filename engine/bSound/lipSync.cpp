/*
 * Loads lip-sync tracks from a package file and looks up their values by time. bLoadLipSyncByCRC
 * checks the file through ReadLipSync and keeps its image with the result until bDeleteLipSync;
 * bsGetLipSyncData turns a time into a frame index.
 */
#include "bSound/lipSync.h"

#include <algorithm>

#include "bKernel/heap.h"
#include "bKernel/log.h"
#include "bKernel/reader.h"

constexpr int kSecondValueScale = 43;

enum StoredFlags : uint32_t { SECOND_TRACK = 0x4, EXTRA_VALUES = 0x8 };

static bool ReadLipSync(Reader in, _TBLipSync* lipSync) {
    in.Seek(0x20);
    const uint32_t frames = in.U32();
    const uint32_t flags = in.U32();
    in.Seek(0x30);
    lipSync->first = in.Bytes(frames);
    if (flags & SECOND_TRACK) {
        // Grows the stride from 1 to 9: the second value, then its 8 extras.
        if (flags & EXTRA_VALUES) lipSync->secondStride += kLipSyncExtraValues;
        lipSync->second = in.Bytes(size_t(frames) * lipSync->secondStride);
    }
    return !in.Failed();
}

_TBLipSync* bLoadLipSyncByCRC(_TBPackageIndex* package, NameCRC name) {
    int length = 0;
    const uint8_t* image = bkLoadFileByCRC(package, name, nullptr, &length);
    if (!image) return nullptr;
    auto* lipSync = bkHeapNew<_TBLipSync>(BHEAP_SOUND);
    if (lipSync && ReadLipSync(Reader(image, length), lipSync)) {
        lipSync->image = image;
        return lipSync;
    }
    if (lipSync) bkPrintf("bLoadLipSyncByCRC: *** Lip-sync data 0x%08x is damaged ***\n", uint32_t(name));
    bkHeapDelete(lipSync);
    bkFreeFile(package->packageId, image);
    return nullptr;
}

void bDeleteLipSync(_TBLipSync* lipSync) {
    bkFreeFile(lipSync->packageId, lipSync->image);
    bkHeapDelete(lipSync);
}

int bsGetLipSyncData(const _TBLipSync* lipSync, uint32_t time, int* value, int* value2, int* extra) {
    // Rounds down: a time of 512, half a second, is frame 30. The 64-bit product cannot overflow.
    const uint64_t frame = uint64_t(time) * kLipSyncRate / 1024;
    const bool inside = frame < lipSync->first.size();
    const uint8_t* second =
        inside && !lipSync->second.empty() ? &lipSync->second[frame * lipSync->secondStride] : nullptr;
    if (value) *value = inside ? lipSync->first[frame] : 0;
    // -1 says that there is no second track, 0 that the time is past the end.
    if (value2) *value2 = lipSync->second.empty() ? -1 : second ? *second * kSecondValueScale : 0;
    if (extra) {
        std::fill_n(extra, kLipSyncExtraValues, 0);
        if (second) std::copy_n(second + 1, lipSync->secondStride - 1, extra);
    }
    return inside;
}
