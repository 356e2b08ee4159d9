// The hall of the claw. The player lets a crate fall from it: onto the belt that brings it to the lift, or to
// pieces. Then the claw fetches a new one.
#pragma once

#include "rooms/storyRoom.h"

class QGM_PlantInt1 : public QGM_StoryRoom {
  public:
    using QGM_StoryRoom::QGM_StoryRoom;

    int Init() override;
    void Update() override;

  private:
    enum Stage { CRATE_HANGS, CRATE_COMES_BACK, CRATE_GOES_TO_LIFT, CRATE_IS_UP };

    void RunLastBelt();
    void WatchFall();
    void Smash();
    void SendNewCrate();
    void BringBack();
    void SendToLift();
    void RideUp();
    void AllowSwitches(bool allowed);

    QGM_CollisionBlock *m_crate = nullptr, *m_claw = nullptr, *m_lift = nullptr;
    QGM_CollisionBlock *m_moveSwitch = nullptr, *m_dropSwitch = nullptr;
    QGM_CollisionBlock *m_wrongBelt = nullptr, *m_rightBelt = nullptr, *m_lastBelt = nullptr;
    float m_lastBeltSpeed = 0, m_wrongBeltSpeed = 0;

    Stage m_stage = CRATE_HANGS;
    float m_smashTime = 0;  // seconds until the next crate comes; 0: this one is whole
    bool m_wasGrabbed = false;
};
