// A cube that turns one of its colours to the front. It wobbles, and tells by a flourish that it has arrived.
#pragma once

#include <array>

#include "garnoCubeRules.h"

class QGM_ActorResource;

class QGM_GarnoCube {
  public:
    // At a pixel of the screen, from its middle.
    QGM_GarnoCube(float x, float y, float size);

    void Step();  // a 60th of a second

    void TurnToFace(EGarnoCubeColour colour, bool gently = false);
    void ShowFace(EGarnoCubeColour colour);  // at once
    bool IsAtRest() const { return m_atRest; }

    void TumbleAway(int delay = 0);  // in steps
    void ComeBack();
    void Grow(float size) { m_wantedGrowth = size; }  // beside its own size: -1 makes it vanish
    void FadeTo(float alpha) { m_wantedAlpha = alpha; }

  private:
    enum Tumble { STAYS, TUMBLES, RETURNS };
    using Angles = std::array<float, 3>;

    void Roll();
    void Shrink(Angles& wobble);
    void Place(const Angles& wobble);

    const float m_size;
    QGM_ActorResource* m_actor;
    float m_facing[4];  // so that no side of it is seen as well as its front
    EGarnoCubeColour m_colour = QGM_CUBE_GREEN;
    Angles m_angles = {}, m_target = {};
    int m_turns = 0;
    bool m_turning = false, m_gently = false, m_atRest = true;
    float m_wobblePhase;
    float m_flourish = 0;  // runs down from half a turn

    Tumble m_tumble = STAYS;
    int m_tumbleDelay = 0;
    int m_shrunk = 0;  // steps
    float m_growth = 0, m_wantedGrowth = 0;
    float m_alpha = 1, m_wantedAlpha = 1;
};

void PlayGarnoCubeNote(EGarnoCubeColour colour);
