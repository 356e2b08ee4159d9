// A resource is the game's handle on a file of a package. It outlives the data: it binds itself whenever its
// package arrives and lets go when that is unloaded. Operations of a resource that isn't loaded do nothing and
// answer 0, NULL, -1 or a fallback. Create one with new and hand it to g_resourceManager->AddResource at once.
#pragma once

#include <string>

#include "bKernel/resource.h"
#include "core/gameObject.h"

class QGM_Package;
class QGM_ResourceGameState;

enum QGM_EResourceType {
    QGM_RESOURCE_NULL,
    QGM_RESOURCE_ACTOR,
    QGM_RESOURCE_SET,
    QGM_RESOURCE_TEXTURE,
    QGM_RESOURCE_SPLASH,
    QGM_RESOURCE_FONT,
    QGM_RESOURCE_SCRIPT,
    QGM_RESOURCE_DATA,
    QGM_RESOURCE_STRINGTABLE,
    QGM_RESOURCE_SAMPLE,
    QGM_RESOURCE_SPIDER,
    QGM_RESOURCE_COUNT
};

class QGM_Resource : public QGM_Object {
  public:
    QGM_Resource(NameCRC package, const char* name, QGM_EResourceType kind);
    QGM_Resource(NameCRC package, NameCRC name, QGM_EResourceType kind);
    QGM_Resource(const QGM_Resource&) = delete;
    virtual ~QGM_Resource();

    virtual int Load(_TBPackageIndex* package) = 0;  // non-zero when it found its data
    virtual void Unload() { m_loaded = false; }      // every override ends with this one
    virtual void AfterLoaded() {}
    // Whether it is an actor in its own update, whose events call the game; with a package: one that needs it.
    virtual bool IsPlaying(const _TBPackageIndex*) const { return false; }

    void LoadCheck();                       // binds it if its package is there
    QGM_Package* GetPackageHandle() const;  // NULL when the package manager doesn't know it

    std::string m_name;
    NameCRC m_nameCRC;
    NameCRC m_packageCRC;
    QGM_EResourceType m_kind;
    bool m_loaded = false;
    bool m_removed = false;                    // deleted once its update is over
    QGM_ResourceGameState* m_owner = nullptr;  // the state that removes it; NULL for resources of the whole run

  protected:
    // Only in its own package: others may go earlier.
    template <class Record>
    Record* Find(EBResourceType type, NameCRC name, const _TBPackageIndex* package) const {
        return static_cast<Record*>(
            bkFindResourceByCRC(type, name, package->packageId, kDefaultResourceGroup, kThisPackageOnly));
    }

  private:
    static constexpr uint32_t kThisPackageOnly = 1;
};
