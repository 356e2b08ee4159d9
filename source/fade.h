// Fades of the whole screen from and to black. Nothing is drawn yet.
#pragma once

#include "gameObject.h"

enum QGM_EFadeKind { QGM_FADE_OPACITY = 6 };
enum QGM_EFadeDirection { QGM_FADE_IN = 4, QGM_FADE_OUT = 5 };

class QGM_FadeManager : public QGM_Object {
  public:
    void SetFade(QGM_EFadeKind, float /*seconds*/, QGM_EFadeDirection, float /*delay*/) {}
    void StartFade() {}
    void StopFade() {}
    int Update() { return 0; }
    int Draw() { return 0; }
};
