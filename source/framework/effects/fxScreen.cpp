#include "effects/fxScreen.h"

#include "bDisplay/texture.h"
#include "effects/fxDrawing.h"
#include "effects/fxValues.h"

QGM_FxScreenFlash::QGM_FxScreenFlash(QGM_FxStart& start) : QGM_FxInstance(start, QGM_FX_SHUTSDOWN) {
    m_lifetime = 0;
}

int QGM_FxScreenFlash::Update(float seconds) {
    const float duration = Number(4) + Number(9);
    m_elapsed = std::min(m_elapsed + seconds, duration);
    if (m_elapsed >= duration) m_state = QGM_FXSTATE_DEATH;
    return QGM_FxInstance::Update(seconds);
}

void QGM_FxScreenFlash::Draw() {
    const float fadeIn = Number(4), fadeOut = Number(9);
    const bool isLate = m_elapsed >= fadeIn;
    const int from = isLate ? 5 : 0, to = isLate ? 10 : 5;
    const float t = !isLate ? m_elapsed / fadeIn : fadeOut > 0 ? (m_elapsed - fadeIn) / fadeOut : 1;
    float colour[4];
    for (int i = 0; i < 4; ++i) colour[i] = std::lerp(Number(from + i), Number(to + i), t);

    const QGM_FxScreenStates states(1);
    const QGM_ScreenSpace space;
    bdSetTexture(0, nullptr);
    DrawWholeScreen(0, MakeColour(colour[0], colour[1], colour[2], colour[3]));
}
