// The charge station. Each of its four cubes belongs into a socket of its own, with the right colour on top, and
// stays there. Once all of them do, a door opens and Zindle comes out.
#pragma once

#include <array>

#include "rooms/storyRoom.h"

class QGM_ChargeStation : public QGM_StoryRoom {
  public:
    using QGM_StoryRoom::QGM_StoryRoom;

    int Init() override;
    void Update() override;
    int Activate() override;

  private:
    enum Stage { BEGINS, CUBES_ARE_MISSING, DOOR_OPENS, ROBOT_COMES, IS_DONE };

    void Begin();
    void WatchSockets();
    void OpenDoor();
    void AwaitRobot();
    void MoveDoor(const char* anim);
    void PlayRobot(const char* anim, float speed);

    std::array<QGM_CollisionBlock*, 4> m_sockets = {}, m_cubes = {};
    QGM_CollisionBlock *m_door = nullptr, *m_robot = nullptr;

    Stage m_stage = BEGINS;
    float m_waited = 0;  // seconds
};
