// The battle's views. Most follow a camera node that a robot's animation moves. A view that was asked for comes
// with the next update.
#pragma once

#include "core/camera.h"

class QGM_ActorResource;
class QGM_Battle;

enum QGM_EBattleCamera {
    QGM_CAM_OVERVIEW,
    QGM_CAM_ATTACKER,  // the robot's own camera, here and in the next three
    QGM_CAM_DEFENDER,
    QGM_CAM_TEAMA,
    QGM_CAM_TEAMB,
    QGM_CAM_OVERATTACKER,  // over the attacker's shoulder
    QGM_CAM_OVERDEFENDER,
    QGM_CAM_OVERTEAMA,
    QGM_CAM_OVERTEAMB,
    QGM_CAM_ATTACKERSCOMMENTATOR,
    QGM_CAM_DEFENDERSCOMMENTATOR,
    QGM_CAM_TEAMDISPLAY,
    QGM_CAM_NONE
};

class QGM_BattleCameras {
  public:
    explicit QGM_BattleCameras(QGM_Battle* battle);

    void SetCamType(QGM_EBattleCamera camera);
    void Reapply() { m_current = QGM_CAM_NONE; }  // another state had the view
    void Update();

  private:
    void Enter();
    void Leave();
    void LookOver(int team);
    void LookAtCommentator(int team);
    void Look(const float* from, const float* to);
    int GetFollowedTeam() const;  // -1: the view stands still
    void Follow(int team);
    void AimLights();

    QGM_Battle* m_battle;
    QGM_Camera m_still{QGM_AIM_POINT};
    QGM_Camera m_node{QGM_AIM_ORIENTATION};
    QGM_Camera* m_active = nullptr;
    QGM_EBattleCamera m_current = QGM_CAM_NONE;
    QGM_EBattleCamera m_requested = QGM_CAM_NONE;
    int m_hiddenSide = 0;  // whose robot would stand before the camera
};
