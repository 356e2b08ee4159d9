// The second scaffold. The first pipe stops the belt that throws everybody back, and four more around the lift
// start it.
#pragma once

#include <array>

#include "rooms/storyRoom.h"

class QGM_Scaffold2 : public QGM_StoryRoom {
  public:
    using QGM_StoryRoom::QGM_StoryRoom;

    int Init() override;
    void Update() override;
    bool HoldsJumpBack() const override;  // over the belt, while it runs

  private:
    bool IsFirstPlaced() const;
    void KeepFirst();
    void PlaceFirst();
    void RunBelt();

    std::array<QGM_CollisionBlock*, 5> m_pipes = {};
    QGM_CollisionBlock *m_belt = nullptr, *m_lift = nullptr;
    float m_beltSpeed = 0;
};
