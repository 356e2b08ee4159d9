/*
 * Prints the loaded resources and finds what was loaded or deleted between two moments.
 * bkTakeResourceSnapshot copies the heads of the chosen types into one heap block, and
 * bkCompareResourceSnapshot later pairs those copies with the live lists and logs what is left on
 * either side. The caller owns the snapshot until bkDeleteResourceSnapshot.
 */
#include <cstdio>
#include <new>

#include "bKernel/heap.h"
#include "bKernel/log.h"
#include "bKernel/resourceType.h"

static const char* OrUnknown(const char* name) { return name ? name : "<UNKNOWN>"; }

// Works from the head's values alone, so it can also print the copy of a resource that is gone.
// The type must be below BRES_COUNT, as it indexes g_resourceTypes.
static void LogResource(const char* lead, const _TBResourceInfo& info) {
    bkPrintf("%s%13s, %s, PAK \"%s\" (0x%08x), group %d, File \"%s\" (0x%08x), context 0x%08x\n", lead,
             g_resourceTypes[info.type].name, bIsHeldWhole(info.packageId) ? "Loaded" : "Opened",
             OrUnknown(bkFindFilenameByCRC(info.packageId, NameCRC{})), info.packageId >> 1, info.group,
             OrUnknown(bkFindFilenameByCRC(info.packageId, info.name)), uint32_t(info.name), info.context);
}

void bkListResources(uint32_t typeMask) {
    int number = 0;
    for (_TBResourceInfo* info = bkWalkGlobalResourceList(nullptr); info; info = bkWalkGlobalResourceList(info)) {
        char lead[32];
        // Counts the resources that the mask hides too, so a number is a place in the whole list.
        std::snprintf(lead, sizeof lead, "Resource #%03d, ", number++);
        if (typeMask & (1u << info->type)) LogResource(lead, *info);
    }
}

struct RecordedResource {
    // Only compared, never followed: the resource may have been deleted since.
    const _TBResourceInfo* address;
    _TBResourceInfo info;
    bool matched;
};

struct _TBResourceSnapshot {
    uint32_t typeMask = 0;
    int32_t count = 0;

    // The records follow the head in the same block; the assertion below keeps them aligned.
    RecordedResource* Records() { return reinterpret_cast<RecordedResource*>(this + 1); }
};
static_assert(sizeof(_TBResourceSnapshot) % alignof(RecordedResource) == 0);

template <class Visit>
static void ForEachOfTypes(uint32_t typeMask, Visit visit) {
    for (int type = 0; type < BRES_COUNT; ++type) {
        if (!(typeMask & (1u << type))) continue;
        for (_TBResourceInfo* info = nullptr; (info = bkWalkResourceList(EBResourceType(type), info));)
            visit(*info);
    }
}

_TBResourceSnapshot* bkTakeResourceSnapshot(uint32_t typeMask) {
    int count = 0;
    // This walk sizes the block that the second one fills, so no resource may be added in between.
    ForEachOfTypes(typeMask, [&](const _TBResourceInfo&) { ++count; });
    void* memory =
        bkHeapAlloc(uint32_t(sizeof(_TBResourceSnapshot) + count * sizeof(RecordedResource)), BHEAP_KERNEL);
    if (!memory) return nullptr;

    auto* snapshot = new (memory) _TBResourceSnapshot{typeMask};
    ForEachOfTypes(typeMask, [&](const _TBResourceInfo& info) {
        new (snapshot->Records() + snapshot->count++) RecordedResource{&info, info, false};
    });
    return snapshot;
}

static bool IsSame(const RecordedResource& record, const _TBResourceInfo& info) {
    // The heap can give a freed address to another resource, so the identity must match too. A
    // changed context does not count.
    return record.address == &info && record.info.packageId == info.packageId && record.info.group == info.group &&
           record.info.type == info.type && record.info.name == info.name;
}

int bkCompareResourceSnapshot(_TBResourceSnapshot* snapshot) {
    RecordedResource* const begin = snapshot->Records();
    RecordedResource* const end = begin + snapshot->count;
    // Clears the marks of an earlier comparison, so one snapshot can be compared more than once.
    for (RecordedResource* record = begin; record != end; ++record) record->matched = false;

    char lead[64];
    int added = 0, removed = 0;
    ForEachOfTypes(snapshot->typeMask, [&](const _TBResourceInfo& info) {
        RecordedResource* record = begin;
        while (record != end && (record->matched || !IsSame(*record, info))) ++record;
        if (record != end) {
            record->matched = true;
            return;
        }
        std::snprintf(lead, sizeof lead, "Resource ADDED since snapshot: #%d ", added++);
        LogResource(lead, info);
    });
    for (RecordedResource* record = begin; record != end; ++record) {
        if (record->matched) continue;
        std::snprintf(lead, sizeof lead, "Resource REMOVED since snapshot: #%d ", removed++);
        LogResource(lead, record->info);
    }
    if (added + removed == 0) return 0;
    bkPrintf("bkCompareResourceSnapshot: %d resources have been added and %d removed since snapshot\n", added,
             removed);
    return 1;
}

void bkDeleteResourceSnapshot(_TBResourceSnapshot* snapshot) { bkHeapFree(snapshot); }
