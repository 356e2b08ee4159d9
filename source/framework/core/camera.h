// A camera that stands still, glides from place to place, or goes wherever its owner writes m_position and m_aim.
// One that glides needs an Update in each frame.
#pragma once

#include "bActor/camera.h"
#include "core/gameObject.h"
#include "core/timeSpan.h"

enum QGM_ECameraAim { QGM_AIM_POINT, QGM_AIM_ORIENTATION };  // what m_aim is: a point to look at or a quaternion

class QGM_Camera : public QGM_Object {
  public:
    explicit QGM_Camera(QGM_ECameraAim kind);
    QGM_Camera(const QGM_Camera&) = delete;
    ~QGM_Camera() { baDeleteCameraInstance(&m_instance); }

    void Activate() { baSetCameraInstance(&m_instance); }

    void Place(const float* position, const float* aim);  // at once
    void GlideTo(const float* position, const float* aim, float seconds, float delay = 0,
                 float (*ease)(float way) = EaseInOut);
    int Update(float seconds);  // 1 while it glides

    _TBCameraInstance m_instance;
    float m_position[4] = {0, 0, 0, 1};
    float m_aim[4] = {0, 0, 0, 1};

  private:
    struct View {
        float position[4], aim[4];
    };

    QGM_ECameraAim m_kind;
    View m_from = {}, m_to = {};
    QGM_TimeSpan m_glide;
    float (*m_ease)(float way) = EaseInOut;
};
