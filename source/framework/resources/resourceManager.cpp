/*
 * Registers resources, loads and unloads them with their packages, and counts them by kind.
 * Register puts a resource on the list before anything else, and calls LoadCheck last, once the
 * owner is set. The package calls and the counts walk that same list, and a package's resources
 * are found by the CRC of its name.
 */
#include "resources/resourceManager.h"

#include <algorithm>

#include "bKernel/log.h"
#include "resources/packageManager.h"
#include "states/gameStateStack.h"
#include "states/resourceGameState.h"

const char* const g_resourceTypeNames[] = {"NULL",   "Actor", "Set",  "Texture", "Splash", "Font",
                                           "Script", "Data",  "Text", "Sample",  "Spider"};

QGM_ResourceManager::~QGM_ResourceManager() {
    for (QGM_Resource* resource : m_resources) RemoveResource(resource);
}

// NULL without a stack, or when its owner is no resource state; Register then ties the resource to
// no state.
QGM_ResourceGameState* QGM_ResourceManager::CurrentOwner() {
    return g_gameStateStack ? dynamic_cast<QGM_ResourceGameState*>(g_gameStateStack->GetOwner()) : nullptr;
}

void QGM_ResourceManager::Register(QGM_Resource* resource, QGM_ResourceGameState* owner) {
    if (!resource) {
        bkPrintf("QGM_ResourceManager: *** There is no memory for a resource, which is left out ***\n");
        return;
    }
    m_resources.Add(resource);
    int& peak = m_peak[resource->m_kind];
    // The resource must be on the list by now, since GetCount walks it: a fourth of its kind
    // counts as 4 and lifts a peak of 3.
    peak = std::max(peak, GetCount(resource->m_kind));
    resource->m_owner = owner;
    if (owner) owner->AddResource(resource);
    resource->LoadCheck();
}

void QGM_ResourceManager::RemoveResource(QGM_Resource* resource) {
    resource->m_removed = resource->IsPlaying(nullptr);
    // The resource is then only marked, and still alive and loaded when the call returns.
    if (resource->m_removed) return;
    if (resource->m_loaded) resource->Unload();
    delete resource;
}

void QGM_ResourceManager::LoadPackageResources(const QGM_Package* package) {
    for (QGM_Resource* resource : m_resources)
        if (resource->m_packageCRC == package->m_nameCRC) resource->LoadCheck();
}

void QGM_ResourceManager::UnloadPackageResources(const QGM_Package* package) {
    for (QGM_Resource* resource : m_resources)
        if (resource->m_packageCRC == package->m_nameCRC && resource->m_loaded) resource->Unload();
}

template <class Matches>
static int Count(QGM_ObjectList<QGM_Resource>& resources, Matches matches) {
    int count = 0;
    for (QGM_Resource* resource : resources) count += matches(*resource);
    return count;
}

int QGM_ResourceManager::GetCount(QGM_EResourceType kind) {
    return Count(m_resources, [=](const QGM_Resource& resource) { return resource.m_kind == kind; });
}

int QGM_ResourceManager::GetLoadedCount(QGM_EResourceType kind) {
    return Count(m_resources,
                 [=](const QGM_Resource& resource) { return resource.m_kind == kind && resource.m_loaded; });
}
