/*
 * Keeps a registry of loaded resources and loads and deletes them by type. A resource hangs in two
 * circular lists at once, one for everything and one for its type, and searches walk either from
 * the oldest entry on. Loading and deleting go through the row of g_resourceTypes that the type
 * selects. bInitResources must run before anything else, because the lists work only once their
 * sentinels point to themselves.
 */
#include "bKernel/resource.h"

#include <algorithm>
#include <iterator>
#include <vector>

#include "bActor/actor.h"
#include "bActor/set.h"
#include "bDisplay/font.h"
#include "bDisplay/splash.h"
#include "bDisplay/texture.h"
#include "bKernel/log.h"
#include "bKernel/resourceType.h"
#include "bKernel/text.h"
#include "bMaths/animCollisionMesh.h"
#include "bMaths/collisionMesh.h"
#include "bSound/lipSync.h"
#include "bSound/sample.h"
#include "bSound/stream.h"

// The registry knows resources by their head only.
template <auto load>
static _TBResourceInfo* Load(_TBPackageIndex* package, NameCRC name) {
    return load(package, name);
}

// Casts the head back to the full record that the deleter expects. The cast holds only because
// resource->type picks the same row that loaded the resource.
template <class Record, void (*remove)(Record*)>
static void Delete(_TBResourceInfo* resource) {
    remove(static_cast<Record*>(resource));
}

// Indexed by EBResourceType, so the rows must keep the order of that enum. The tag is what marks a
// package's files as being of the type. A row without functions loads nothing, and deleting such a
// resource merely unlinks it.
const ResourceType g_resourceTypes[] = {
    {bkTag("TEXR"), "Texture", Load<bLoadTextureByCRC>, Delete<_TBTexture, bDeleteTexture>},
    {bkTag("ACTR"), "Actor", Load<bLoadActorByCRC>, Delete<_TBActor, bDeleteActor>},
    {bkTag("SAMP"), "Sample", Load<bLoadSampleByCRC>, Delete<_TBSample, bDeleteSample>},
    {bkTag("FONT"), "Font", Load<bLoadFontByCRC>, Delete<_TBFont, bDeleteFont>},
    {bkTag("STAB"), "StringTable", Load<bLoadStringTableByCRC>, Delete<_TBStringTable, bDeleteStringTable>},
    {bkTag("SPLA"), "Splash", Load<bLoadSplashByCRC>, Delete<_TBSplash, bDeleteSplash>},
    {bkTag("SET "), "Set", Load<bLoadSetByCRC>, Delete<_TBSet, bDeleteSet>},
    {bkTag("CMES"), "CollisionMesh", Load<bLoadCollisionMeshByCRC>, Delete<_TBCollisionMesh, bDeleteCollisionMesh>},
    {bkTag("ACOL"), "AnimCollisionMesh", Load<bLoadAnimatingCollisionMeshByCRC>,
     Delete<_TBACMesh, bDeleteAnimatingCollisionMesh>},
    {bkTag("ASTR"), "AudioStream", Load<bLoadAudioStreamByCRC>, Delete<_TBAudioStream, bDeleteAudioStream>},
    {bkTag("LIPS"), "Lipsync", Load<bLoadLipSyncByCRC>, Delete<_TBLipSync, bDeleteLipSync>},
    {bkTag("FMSH"), "FlareMesh", nullptr, nullptr},
    {bkTag("FWRL"), "FlareWorld", nullptr, nullptr},
};
// Catches a missing or surplus row, but not two rows in the wrong order.
static_assert(std::size(g_resourceTypes) == BRES_COUNT);

// Circular lists, each through its own pair of links. The sentinels are never resources.
struct Links {
    _TBResourceInfo* _TBResourceInfo::*next;
    _TBResourceInfo* _TBResourceInfo::*prev;
};
constexpr Links kGlobal = {&_TBResourceInfo::next, &_TBResourceInfo::prev};
constexpr Links kLocal = {&_TBResourceInfo::nextOfType, &_TBResourceInfo::prevOfType};

static _TBResourceInfo bGlobalResourceList;
static _TBResourceInfo bLocalResourceList[BRES_COUNT];

// Inserts before the sentinel, which is the end of the list. The sentinel's prev must change last,
// since the two steps before it still need the old tail. In an empty list that tail is the
// sentinel itself, so its next comes to point at the new resource without a special case.
static void Append(_TBResourceInfo& list, Links links, _TBResourceInfo* resource) {
    resource->*links.next = &list;
    resource->*links.prev = list.*links.prev;
    list.*links.prev->*links.next = resource;
    list.*links.prev = resource;
}

// The resource must be in the list. Its own links stay as they were, so a walk has to fetch the
// follower before the resource is deleted.
static void Unlink(Links links, _TBResourceInfo* resource) {
    resource->*links.prev->*links.next = resource->*links.next;
    resource->*links.next->*links.prev = resource->*links.prev;
}

// Without a previous resource the walk starts at the sentinel, whose follower is the oldest entry.
// Coming round to the sentinel again means the end and gives NULL.
static _TBResourceInfo* Follower(_TBResourceInfo& list, Links links, _TBResourceInfo* previous) {
    _TBResourceInfo* next = (previous ? previous : &list)->*links.next;
    return next == &list ? nullptr : next;
}

void bInitResources() {
    bGlobalResourceList.next = bGlobalResourceList.prev = &bGlobalResourceList;
    for (_TBResourceInfo& list : bLocalResourceList) list.nextOfType = list.prevOfType = &list;
}

_TBResourceInfo* bkWalkGlobalResourceList(_TBResourceInfo* previous) {
    return Follower(bGlobalResourceList, kGlobal, previous);
}

_TBResourceInfo* bkWalkResourceList(EBResourceType type, _TBResourceInfo* previous) {
    // The links of another type's resource run through that type's list and would never meet the
    // sentinel of this one.
    if (previous && previous->type != type) return nullptr;
    return Follower(bLocalResourceList[type], kLocal, previous);
}

static _TBResourceInfo* Walk(EBResourceType type, _TBResourceInfo* previous) {
    return type == BRES_ANY ? bkWalkGlobalResourceList(previous) : bkWalkResourceList(type, previous);
}

template <class Matches>
static _TBResourceInfo* FindFirst(EBResourceType type, Matches matches) {
    _TBResourceInfo* resource = Walk(type, nullptr);
    while (resource && !matches(*resource)) resource = Walk(type, resource);
    return resource;
}

// Compares addresses only and never reads through the pointer, so it may be asked about a resource
// that is already gone.
int bkIsResource(EBResourceType type, const void* resource) {
    return FindFirst(type, [&](const _TBResourceInfo& info) { return &info == resource; }) != nullptr;
}

// Searches up to three times, each less strict: in the package, then in the group, then anywhere.
// If the name exists only in another package, it is still found unless bit 0 of flags limits the
// search to the first step. Among equals, the one added first wins.
_TBResourceInfo* bkFindResourceByCRC(EBResourceType type, NameCRC name, _TBPackageID package, uint32_t group,
                                     uint32_t flags) {
    const auto find = [&](auto matches) {
        return FindFirst(type, [&](const _TBResourceInfo& info) { return info.name == name && matches(info); });
    };
    _TBResourceInfo* found =
        find([&](const _TBResourceInfo& info) { return bIsSamePackage(info.packageId, package); });
    if (found || flags & 1) return found;
    if (group != kAnyResourceGroup) found = find([&](const _TBResourceInfo& info) { return info.group == group; });
    return found ? found : find([](const _TBResourceInfo&) { return true; });
}

void bAddGlobalResource(_TBResourceInfo* resource, _TBPackageIndex* package, EBResourceType type, int group) {
    resource->packageId = package ? package->packageId : bNULLPackageId;
    resource->type = uint8_t(type);
    resource->context = 0;
    // With the default group, the resource keeps the group it already has.
    if (group != int(kDefaultResourceGroup)) resource->group = uint16_t(group);
    Append(bGlobalResourceList, kGlobal, resource);
    Append(bLocalResourceList[type], kLocal, resource);
}

// Only takes the resource out of both lists; its memory is left to bDeleteResource or the caller.
void bDeleteGlobalResource(_TBResourceInfo* resource) {
    Unlink(kGlobal, resource);
    Unlink(kLocal, resource);
}

// Without a package this only searches what is already in memory, and the group plays no part.
// With one it calls the loader straight away, without looking for an earlier copy in the lists.
// The name is set before the resource is registered, since searches go by it.
_TBResourceInfo* bLoadResourceByCRC(_TBPackageIndex* package, NameCRC name, EBResourceType type, int group) {
    if (!package) return FindFirst(type, [&](const _TBResourceInfo& info) { return info.name == name; });
    const ResourceType& row = g_resourceTypes[type];
    _TBResourceInfo* resource = row.load ? row.load(package, name) : nullptr;
    if (!resource) return nullptr;
    resource->name = name;
    bAddGlobalResource(resource, package, type, group);
    return resource;
}

_TBResourceInfo* bLoadResource(_TBPackageIndex* package, const char* fileName, EBResourceType type, int group) {
    NameCRC name = bkStringCRC(fileName);
    // These two types are looked up under a CRC that their own modules derive from that of the
    // file name.
    if (type == BRES_STRINGTABLE) name = bkFixStringTableCRC(name);
    if (type == BRES_SPLASH) name = bdFixSplashCRC(name);
    _TBResourceInfo* resource = bLoadResourceByCRC(package, name, type, group);
    if (!resource && package)
        bkPrintf("bLoadResource: Could not load '%s' from '%s'\n", fileName, package->path);
    else if (!resource)
        bkPrintf("bLoadResource: Could not find '%s' in memory\n", fileName);
    return resource;
}

int bLoadPackageResources(_TBPackageIndex* package, uint32_t typeMask, int group, uint32_t extraTag) {
    std::vector<const _TBPackageEntry*> files(package->files);
    for (int i = 0; i < package->files; ++i) files[i] = package->index + i;
    // The drive reads forwards.
    if (!package->base)
        std::stable_sort(files.begin(), files.end(), [](auto* a, auto* b) { return a->offset < b->offset; });

    int loaded = 0;
    // Types are loaded in the order of the enum, whatever the order of the files: a mask of 3
    // loads the textures, then the actors. A file with the tags of two wanted types is loaded once
    // for each. Failures are skipped, and the result counts only what was loaded.
    for (int type = 0; type < BRES_COUNT; ++type) {
        if (!(typeMask & (1u << type))) continue;
        for (const _TBPackageEntry* file : files) {
            if (!bHasTag(file->tags, g_resourceTypes[type].tag)) continue;
            if (extraTag && !bHasTag(file->tags, extraTag)) continue;
            if (bLoadResourceByCRC(package, file->name, EBResourceType(type), group)) ++loaded;
        }
    }
    return loaded;
}

void bDeleteResource(_TBResourceInfo* resource) {
    // Unlinking comes first because the deleter may free the record that holds the links.
    bDeleteGlobalResource(resource);
    if (const auto remove = g_resourceTypes[resource->type].remove) remove(resource);
}

// A deleter may delete other resources too, so each search starts afresh.
template <class Matches>
static void DeleteEvery(Matches matches) {
    while (_TBResourceInfo* resource = FindFirst(BRES_ANY, matches)) bDeleteResource(resource);
}

// Each round unlinks the resource it found, so the search comes to an end. Ids are compared
// without bit 0, and the mask has one bit for each type: 1 << 2 takes only the samples.
void bDeletePackageResources(_TBPackageID package, uint32_t typeMask) {
    DeleteEvery([&](const _TBResourceInfo& info) {
        return bIsSamePackage(info.packageId, package) && typeMask & (1u << info.type);
    });
}

void bDeleteResourceGroup(uint32_t typeMask, uint32_t group) {
    DeleteEvery([&](const _TBResourceInfo& info) {
        // kAnyResourceGroup leaves the choice to the type mask alone.
        return typeMask & (1u << info.type) && (group == kAnyResourceGroup || info.group == group);
    });
}

void bDeleteAllResources() {
    DeleteEvery([](const _TBResourceInfo&) { return true; });
}
