// The room's camera follows the player, from the side or from above, inside the room's limits. Camera cases are
// moves of a room's script that take over for a while.
#pragma once

#include <array>
#include <string>

#include "core/gameObject.h"
#include "scene/roomCamera.h"

class QGM_ActorResource;
class QGM_Explore;

enum QGM_ECameraMode { QGM_CAMERA_ISOMETRIC, QGM_CAMERA_OVERHEAD, QGM_CAMERA_CASE = 3 };

constexpr int kMaxCameraCases = 10;

// Seconds of a case that goes on until its dialog ends. There A turns the pages, so that it can't skip the case.
constexpr float kWhileTalking = 999999;

struct QGM_ExploreCameraCase {
    std::string name;  // without one it was never written
    _TBVector3 startPosition, startLookAt;
    _TBVector3 finalPosition, finalLookAt;  // a coordinate of exactly 0: it stays at its start
    float transition = 0;                   // seconds; 0: all that are left after the delay, or a few in a dialog
    float delay = 0;
    int canBeSkipped = 1;
};

class QGM_ExploreCam : public QGM_Object {
  public:
    explicit QGM_ExploreCam(QGM_Explore* explore);  // NULL: nothing stands around the picture

    int Update(int snap, int frozen);  // once a picture; returns the mode
    void NextCamera();
    void NextZoom();
    void ResetOrientation(int snap);  // snap: it is there at once

    int StartCameraCase(const char* name, float seconds);  // 1 when there is one
    bool IsCaseRunning(const char* name) const {
        return m_mode == QGM_CAMERA_CASE && m_case && m_case->name == name;
    }
    void EndCurrentCameraCase() { m_caseTime = m_caseSeconds + 1; }
    QGM_ExploreCameraCase* CameraCaseFinder(const char* name);

    QGM_CameraSettings m_settings;
    std::array<QGM_ExploreCameraCase, kMaxCameraCases> m_cases;
    QGM_ActorResource* m_actor = nullptr;  // whom it follows
    int m_mode;
    float m_yaw = QGM_CameraSettings().yaw;
    float m_shake = 0;  // a stomp sets it to 23
    _TBVector3 m_position, m_target;

  private:
    bool CanLookAround() const;
    void BlendByStick(float frames);
    _TBVector3 LookedAside() const;
    QGM_CameraPlace FindPlace() const;
    void Follow(float frames, int snap);
    void SetView() const;

    int PanCameraCase(int hold);
    void PlaceCase();
    bool CanSkipCase() const { return m_case->canBeSkipped && m_caseSeconds < kWhileTalking; }
    void ShowSkipText(int on);

    QGM_Explore* m_explore;
    int m_zoom;
    float m_blend = 0;  // from the side towards above
    _TBVector3 m_follows, m_offset;

    const QGM_ExploreCameraCase* m_case = nullptr;  // the last one
    float m_caseTime = 0, m_caseSeconds = 0;
    int m_savedMode = 0;
};
