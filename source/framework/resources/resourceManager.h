// All resources of the game. Each belongs to the state that was the head when it was added, or that was being
// constructed, and goes with it.
#pragma once

#include "core/objectList.h"
#include "resources/packageNames.h"
#include "resources/resource.h"

extern const char* const g_resourceTypeNames[QGM_RESOURCE_COUNT];

class QGM_ResourceManager : public QGM_Object {
  public:
    QGM_ResourceManager() = default;
    QGM_ResourceManager(const QGM_ResourceManager&) = delete;
    ~QGM_ResourceManager();

    // What new gave. When that is NULL, since memory is short, the answer is NULL too, with a line on the log.
    template <class Resource>
    Resource* AddResource(Resource* resource) {
        Register(resource, CurrentOwner());
        return resource;
    }
    // It lasts until its creator removes it, whatever happens to the states.
    template <class Resource>
    Resource* AddLastingResource(Resource* resource) {
        Register(resource, nullptr);
        return resource;
    }
    template <class Resource, class... Files>
    Resource* AddMiscResource(QGM_EMiscPackage package, Files... files) {
        return AddResource(new Resource(PackageCRC(MiscPackageName(package)), files...));
    }
    void RemoveResource(QGM_Resource* resource);  // deletes it; an actor in an event of its own: after its update

    // After a package arrived and before it goes.
    void LoadPackageResources(const QGM_Package* package);
    void UnloadPackageResources(const QGM_Package* package);

    int GetCount(QGM_EResourceType kind);
    int GetLoadedCount(QGM_EResourceType kind);
    int GetPeak(QGM_EResourceType kind) const { return m_peak[kind]; }

    QGM_ObjectList<QGM_Resource> m_resources;

  private:
    static QGM_ResourceGameState* CurrentOwner();
    void Register(QGM_Resource* resource, QGM_ResourceGameState* owner);

    int m_peak[QGM_RESOURCE_COUNT] = {};
};

inline QGM_ResourceManager* g_resourceManager = nullptr;
