// Every loaded resource, found by type and name CRC.
//
// A resource type is a native record that begins with _TBResourceInfo:
//     struct _TBTexture : _TBResourceInfo { ... };
// Its loader reads the stored image into such a record on the engine heap and leaves the head zeroed; the registry
// fills it. Its deleter frees the record, and with bkFreeFile(packageId, image) an image that the record keeps.
// Never write into an image: it may lie in a package held whole and be loaded again.
#pragma once

#include <cstdint>

#include "bKernel/package.h"

enum EBResourceType {
    BRES_TEXTURE,
    BRES_ACTOR,
    BRES_SAMPLE,
    BRES_FONT,
    BRES_STRINGTABLE,
    BRES_SPLASH,
    BRES_SET,
    BRES_COLLISIONMESH,
    BRES_ANIMCOLLISIONMESH,
    BRES_AUDIOSTREAM,
    BRES_LIPSYNC,
    BRES_FLAREMESH,
    BRES_FLAREWORLD,
    BRES_COUNT,
    BRES_ANY = 14
};

constexpr uint32_t kAllResourceTypes = (1u << BRES_COUNT) - 1;
constexpr uint32_t kDefaultResourceGroup = 0xDEFA;
constexpr uint32_t kAnyResourceGroup = 0xFFFF;

struct _TBResourceInfo {
    _TBPackageID packageId = 0;
    uint16_t group = 0;
    uint8_t type = 0;
    uint32_t context = 0;  // for the owner's use, shown in listings
    NameCRC name{};
    _TBResourceInfo* next = nullptr;
    _TBResourceInfo* prev = nullptr;
    _TBResourceInfo* nextOfType = nullptr;
    _TBResourceInfo* prevOfType = nullptr;
};

void bInitResources();

// With a package the file is loaded, again if it was loaded before. Without one only loaded resources are searched.
_TBResourceInfo* bLoadResource(_TBPackageIndex* package, const char* fileName, EBResourceType type, int group);
_TBResourceInfo* bLoadResourceByCRC(_TBPackageIndex* package, NameCRC name, EBResourceType type, int group);
// Loads every file with the tag of a type in the mask, and the extra tag unless it is 0; returns how many.
int bLoadPackageResources(_TBPackageIndex* package, uint32_t typeMask, int group, uint32_t extraTag);
void bDeleteResource(_TBResourceInfo* resource);
void bDeletePackageResources(_TBPackageID package, uint32_t typeMask);
void bDeleteResourceGroup(uint32_t typeMask, uint32_t group);
void bDeleteAllResources();

// Prefers the package, then the group, then takes any of that name; flags bit 0 accepts the package only.
_TBResourceInfo* bkFindResourceByCRC(EBResourceType type, NameCRC name, _TBPackageID package, uint32_t group,
                                     uint32_t flags);
// Pass NULL for the first resource.
_TBResourceInfo* bkWalkResourceList(EBResourceType type, _TBResourceInfo* previous);
_TBResourceInfo* bkWalkGlobalResourceList(_TBResourceInfo* previous);
int bkIsResource(EBResourceType type, const void* resource);

// For resources made in memory, with their name CRC set. bDeleteGlobalResource unlinks and frees nothing.
void bAddGlobalResource(_TBResourceInfo* resource, _TBPackageIndex* package, EBResourceType type, int group);
void bDeleteGlobalResource(_TBResourceInfo* resource);

void bkListResources(uint32_t typeMask);
struct _TBResourceSnapshot;
_TBResourceSnapshot* bkTakeResourceSnapshot(uint32_t typeMask);
int bkCompareResourceSnapshot(_TBResourceSnapshot* snapshot);
void bkDeleteResourceSnapshot(_TBResourceSnapshot* snapshot);
