// Fades of the whole screen from and to black. Each frame call Update and, after the scene was drawn, Draw.
#pragma once

#include "core/gameObject.h"
#include "core/timeSpan.h"

enum QGM_EFadeKind {
    QGM_FADE_OPACITY = 6,
    QGM_FADE_WIPESIDEWAYS = 7,  // black grows from the centre
    QGM_FADE_WIPEUPDOWN = 8,
    QGM_FADE_SQUARES = 9
};
enum QGM_EFadeDirection { QGM_FADE_IN = 4, QGM_FADE_OUT = 5 };

enum QGM_EFadeState {
    QGM_FADESTATE_DELAYED = 0,
    QGM_FADESTATE_LASTFRAME = 1,
    QGM_FADESTATE_FINISHED = 2,  // for one frame; black stays until the owner has reacted
    QGM_FADESTATE_IDLE = 3,
    QGM_FADESTATE_IN = QGM_FADE_IN,
    QGM_FADESTATE_OUT = QGM_FADE_OUT
};

class QGM_FadeManager : public QGM_Object {
  public:
    void SetFade(QGM_EFadeKind kind, float seconds, QGM_EFadeDirection direction, float delay);  // doesn't start it
    void StartFade();
    void FadeIn(float seconds, float delay = 0);  // both start an ordinary one
    void FadeOut(float seconds);
    void StopFade() { m_state = QGM_FADESTATE_IDLE; }
    QGM_EFadeState Update();
    int Draw();  // the direction; 3 when there was nothing to draw and 2 for an unknown kind

    // Amounts of black from 0 to 1.
    static void OpacityFade(float amount);
    static void WipeFade(QGM_EFadeKind kind, float amount);
    static void SquareFade(float amount);

  private:
    QGM_EFadeKind m_kind = QGM_FADE_OPACITY;
    QGM_EFadeDirection m_direction = QGM_FADE_IN;
    QGM_EFadeState m_state = QGM_FADESTATE_IDLE;
    QGM_TimeSpan m_time;
};
