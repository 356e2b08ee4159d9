// The lights of a state, which its light manager owns. Only the active state's lights shine, six at most.
#pragma once

#include <cstdint>

#include "core/gameObject.h"
#include "core/objectList.h"

struct _TBLightsource;
class QGM_LightManager;

enum QGM_ELightFlag : uint32_t {
    QGM_LIGHT_SPECULAR = 1,
    QGM_LIGHT_KEEP = 2,  // the manager switches it only by force
};

class QGM_LightSource : public QGM_Object {
  public:
    explicit QGM_LightSource(uint32_t flags);
    QGM_LightSource(const QGM_LightSource&) = delete;
    virtual ~QGM_LightSource();  // leaves its manager

    void SetAsDirectional(const float* direction);             // towards the light
    void SetAsPositional(const float* position, float range);  // a range of 0 changes nothing
    void SetColour(int red, int green, int blue);              // 0 to 127
    void Enable();
    void Disable();

    _TBLightsource* m_light;  // NULL when memory was short: the rest then does nothing
    uint32_t m_flags;

  private:
    friend class QGM_LightManager;
    QGM_LightManager* m_manager = nullptr;
};

class QGM_LightManager : public QGM_Object {
  public:
    QGM_LightManager() = default;
    QGM_LightManager(const QGM_LightManager&) = delete;
    virtual ~QGM_LightManager();

    QGM_LightSource* AddLightSource(QGM_LightSource* light);
    void AddSun(const float* towardsIt, int red, int green, int blue);  // that shines as long as the state lives
    void EnableAllLightSources(int force);
    void DisableAllLightSources(int force);

    QGM_ObjectList<QGM_LightSource> m_lights;
};
