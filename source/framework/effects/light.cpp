/*
 * Wraps the lights of bActor in objects that a manager owns and switches together. A light joins
 * through AddLightSource, which sets the link that its destructor later uses to leave the list.
 * Switching goes straight to the library, and no on or off state is kept here.
 */
#include "effects/light.h"

#include "bActor/light.h"

namespace {

constexpr float kSpecularIntensity = 0.7f;

}  // namespace

QGM_LightSource::QGM_LightSource(uint32_t flags)
    : m_light(baCreateLight(nullptr, flags & QGM_LIGHT_SPECULAR ? uint32_t(BLIGHT_SPECULAR) : 0)), m_flags(flags) {
    if (m_light && flags & QGM_LIGHT_SPECULAR) baSetSpecularIntensity(m_light, kSpecularIntensity);
}

QGM_LightSource::~QGM_LightSource() {
    // Leaves the list first, so that the manager can't reach a light that is half gone.
    if (m_manager) m_manager->m_lights.Remove(this);
    Disable();
    if (m_light) baDeleteLight(m_light);
}

void QGM_LightSource::SetAsDirectional(const float* direction) {
    if (m_light) baSetDirectionalLight(m_light, direction);
}

void QGM_LightSource::SetAsPositional(const float* position, float range) {
    // The library gets the reciprocal: a range of 500 becomes 0.002.
    if (m_light && range > 0) baSetPointLight(m_light, position, 1 / range);
}

void QGM_LightSource::SetColour(int red, int green, int blue) {
    if (m_light) baSetLightColour(m_light, red, green, blue);
}

void QGM_LightSource::Enable() {
    if (m_light) baEnableLight(m_light, 1);
}

void QGM_LightSource::Disable() {
    if (m_light) baEnableLight(m_light, 0);
}

QGM_LightManager::~QGM_LightManager() {
    // Each light removes itself from m_lights as it goes. The list is still there, as members are
    // destroyed after this body.
    for (QGM_LightSource* light : m_lights) delete light;
}

// The manager deletes the light in the end, so it must come from new.
QGM_LightSource* QGM_LightManager::AddLightSource(QGM_LightSource* light) {
    light->m_manager = this;
    m_lights.Add(light);
    return light;
}

void QGM_LightManager::AddSun(const float* towardsIt, int red, int green, int blue) {
    // Without flags the sun has no highlights, and it is switched along with the others even
    // without force.
    QGM_LightSource* sun = AddLightSource(new QGM_LightSource(0));
    sun->SetAsDirectional(towardsIt);
    sun->SetColour(red, green, blue);
    sun->Enable();
}

void QGM_LightManager::EnableAllLightSources(int force) {
    for (QGM_LightSource* light : m_lights) {
        if (force || !(light->m_flags & QGM_LIGHT_KEEP)) light->Enable();
    }
}

void QGM_LightManager::DisableAllLightSources(int force) {
    for (QGM_LightSource* light : m_lights) {
        if (force || !(light->m_flags & QGM_LIGHT_KEEP)) light->Disable();
    }
}
