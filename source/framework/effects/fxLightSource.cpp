/*
 * Keeps a light at the effect's place and sets its range anew in every update, while the colour is
 * read just once, at the start.
 */
#include "effects/fxLightSource.h"

#include <algorithm>

#include "effects/fxManager.h"
#include "effects/fxValues.h"
#include "states/resourceGameState.h"

QGM_FxLightSource::QGM_FxLightSource(QGM_FxStart& start)
    : QGM_FxInstance(start), m_light(new QGM_LightSource(Number(4) != 0 ? uint32_t(QGM_LIGHT_SPECULAR) : 0)) {
    m_manager->m_state->m_lightManager->AddLightSource(m_light.get());
    Shine();
    const QGM_Colour colour = Colour(0);
    m_light->SetColour(colour.r, colour.g, colour.b);
    m_light->Enable();
}

int QGM_FxLightSource::Update(float seconds) {
    Shine();
    return QGM_FxInstance::Update(seconds);
}

void QGM_FxLightSource::Shine() {
    constexpr float kDark = 1;  // the least range that a light takes
    const float fadeIn = Number(5), fadeOut = Number(6), left = m_lifetime - m_age;
    float range = Number(3) * kFxUnit;
    // With a fade-in of 2 seconds, an age of 0.5 gives a quarter of the range. A fade-in of 0
    // skips this branch and its division. Where both fades overlap, the fade-in wins.
    if (m_age < fadeIn)
        range *= m_age / fadeIn;
    else if (left < fadeOut && !(m_flags & QGM_FX_ENDLESS))
        range *= left / fadeOut;
    // Without a place the light stays enabled, but at the least range.
    if (const QGM_Place* place = Place())
        m_light->SetAsPositional(place->position, std::max(range, kDark));
    else
        m_light->SetAsPositional(bIdentityVector, kDark);
}
