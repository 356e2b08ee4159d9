/*
 * Links a resource to its package by CRC instead of by pointer, so it can be created before the
 * package is known, and takes it off the lists of the manager and its owner when it is deleted.
 */
#include "resources/resource.h"

#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "states/resourceGameState.h"

QGM_Resource::QGM_Resource(NameCRC package, const char* name, QGM_EResourceType kind)
    : m_name(name), m_nameCRC(bkStringCRC(name)), m_packageCRC(package), m_kind(kind) {}

QGM_Resource::QGM_Resource(NameCRC package, NameCRC name, QGM_EResourceType kind)
    : m_name("Unnamed Resource"), m_nameCRC(name), m_packageCRC(package), m_kind(kind) {}

QGM_Resource::~QGM_Resource() {
    if (g_resourceManager) g_resourceManager->m_resources.Remove(this);
    if (m_owner) m_owner->RemoveResource(this);
}

QGM_Package* QGM_Resource::GetPackageHandle() const {
    return g_packageManager ? g_packageManager->GetPackageHandleByCRC(m_packageCRC) : nullptr;
}

void QGM_Resource::LoadCheck() {
    const QGM_Package* package = GetPackageHandle();
    // A package has its index while it is still loading, so m_loaded must be tested. If Load
    // fails, a later call tries again.
    if (m_loaded || !package || !package->m_loaded) return;
    m_loaded = Load(package->m_index);
    if (m_loaded) AfterLoaded();
}
