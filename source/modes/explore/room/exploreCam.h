// The room's camera follows the player, from the side or from above, inside the room's limits. Camera cases are
// moves of a room's script that take over for a while.
#pragma once

#include <array>
#include <string>

#include "bMaths/vector3.h"
#include "core/gameObject.h"
#include "scene/roomCamera.h"

class QGM_ActorResource;
class QGM_Explore;

enum QGM_ECameraMode { QGM_CAMERA_ISOMETRIC, QGM_CAMERA_OVERHEAD, QGM_CAMERA_CASE = 3 };

constexpr int kMaxCameraCases = 10;

struct QGM_ExploreCameraCase {
    std::string name = "NO_CAMERA";
    _TBVector3 startPosition, startLookAt;
    _TBVector3 finalPosition, finalLookAt;
    float transition = 0, delay = 0;  // seconds
    int canBeSkipped = 1;
};

class QGM_ExploreCam : public QGM_Object {
  public:
    explicit QGM_ExploreCam(QGM_Explore* explore);

    int Update(int snap, int frozen);  // returns the mode
    void NextCamera();
    void NextZoom();
    void ResetOrientation(int snap);

    int StartCameraCase(const char* name, float seconds);  // 1 when there is one
    void EndCurrentCameraCase();
    QGM_ExploreCameraCase* CameraCaseFinder(const char* name);

    QGM_CameraSettings m_settings;
    std::array<QGM_ExploreCameraCase, kMaxCameraCases> m_cases;
    QGM_ActorResource* m_actor = nullptr;  // whom it follows
    int m_mode = QGM_CAMERA_ISOMETRIC;
    float m_yaw = 0.39269909f;
    float m_shake = 0;  // a stomp sets it to 23

  private:
    QGM_Explore* m_explore;
};
