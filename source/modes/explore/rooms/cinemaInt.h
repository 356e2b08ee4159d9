// The cinema. Three blocks belong on three buttons: one gives light to the projectors, two move them together. Once
// all three projectors stand side by side there is a film, and Tembry hops down to see it.
#pragma once

#include <array>

#include "rooms/storyRoom.h"

class QGM_CinemaInt : public QGM_StoryRoom {
  public:
    using QGM_StoryRoom::QGM_StoryRoom;

    int Init() override;
    void Update() override;

  private:
    enum Colour { RED, YELLOW, BLUE, COLOURS };

    bool IsNewOnButton(Colour colour);
    void StopProjectors();
    bool HaveProjectorsMet();
    void ActivateLights();
    void ActivateTembry();

    std::array<QGM_CollisionBlock*, COLOURS> m_blocks = {}, m_buttons = {};
    std::array<bool, COLOURS> m_done = {};
    QGM_CollisionBlock *m_redProjector = nullptr, *m_greenProjector = nullptr, *m_blueProjector = nullptr;
    QGM_CollisionBlock* m_tembry = nullptr;

    enum Lights { OFF, COMING, ON };
    Lights m_lights = OFF;
    float m_lightsTime = 0;  // seconds that they have been coming
};
