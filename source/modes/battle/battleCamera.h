// The battle's views. Most follow a camera node that a robot's animation moves.
#pragma once

struct _TBCameraInstance;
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

class QGM_BattleCameras {};  // current, requested and previous view, and the overview's camera
