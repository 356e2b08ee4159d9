// The battery tanks. A yellow and a blue block on their buttons open the door to Orlick, who walks out. A third
// button raises the bridge while anything but the player lies on it.
#pragma once

#include <array>

#include "rooms/storyRoom.h"

class QGM_BatteryTanks : public QGM_StoryRoom {
  public:
    using QGM_StoryRoom::QGM_StoryRoom;

    int Init() override;
    void Update() override;

  private:
    static bool IsPressed(const QGM_CollisionBlock* button, const QGM_CollisionBlock* block);
    void MoveBridge();
    void OpenDoor();
    void LetRobotWalk();
    void RobotHasArrived();
    void PlaceRobot(float z);
    void MoveDoor(const char* anim);

    QGM_CollisionBlock *m_yellowButton = nullptr, *m_blueButton = nullptr;
    QGM_CollisionBlock *m_yellowBlock = nullptr, *m_blueBlock = nullptr;
    QGM_CollisionBlock *m_door = nullptr, *m_robot = nullptr;
    QGM_CollisionBlock *m_bridge = nullptr, *m_bridgeButton = nullptr;
    std::array<QGM_CollisionBlock*, 2> m_sliders = {};

    bool m_isDoorOpen = false;
    float m_robotZ = 0;
};
