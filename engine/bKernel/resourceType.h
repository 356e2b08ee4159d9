/*
 * Ties each resource type to its file tag, listed name, loader and deleter.
 */
#pragma once

#include "bKernel/resource.h"

struct ResourceType {
    uint32_t tag;
    const char* name;
    _TBResourceInfo* (*load)(_TBPackageIndex* package, NameCRC name);
    void (*remove)(_TBResourceInfo* resource);
};
extern const ResourceType g_resourceTypes[];  // by EBResourceType
