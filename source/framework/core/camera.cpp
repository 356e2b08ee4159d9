/*
 * Moves a camera by writing m_position and m_aim, to which the constructor binds the engine's
 * instance. GlideTo only stores both ends; the movement happens in Update, as far as m_glide has
 * come, and Place ends a glide at once.
 */
#include "core/camera.h"

#include <algorithm>

#include "bMaths/quaternion.h"
#include "bMaths/vector.h"

QGM_Camera::QGM_Camera(QGM_ECameraAim kind) : m_kind(kind) {
    const _TBCameraInstanceControl target = kind == QGM_AIM_POINT
                                                ? _TBCameraInstanceControl(BCameraBoundPoint{m_aim})
                                                : _TBCameraInstanceControl(BCameraBoundQuaternion{m_aim});
    baCreateCameraInstance(&m_instance, 0, BCameraBoundPoint{m_position}, target);
}

void QGM_Camera::Place(const float* position, const float* aim) {
    std::copy_n(position, 4, m_position);
    std::copy_n(aim, 4, m_aim);
    m_glide.End();
}

void QGM_Camera::GlideTo(const float* position, const float* aim, float seconds, float delay,
                         float (*ease)(float way)) {
    // Starting from the present place lets a new glide take over from one under way without a
    // jump.
    std::copy_n(m_position, 4, m_from.position);
    std::copy_n(m_aim, 4, m_from.aim);
    std::copy_n(position, 4, m_to.position);
    std::copy_n(aim, 4, m_to.aim);
    m_glide.Begin(seconds, delay);
    m_ease = ease;
}

int QGM_Camera::Update(float seconds) {
    if (m_glide.IsOver()) return 0;
    // Stepping comes first, so the call that ends the glide still writes its last place before it
    // returns 0.
    m_glide.Step(seconds);
    const float way = m_ease(m_glide.Way());
    bmVectorLerp4(m_position, m_from.position, m_to.position, way);
    if (m_kind == QGM_AIM_POINT)
        bmVectorLerp4(m_aim, m_from.aim, m_to.aim, way);
    else
        bmQuatSlerp(m_aim, m_from.aim, m_to.aim, way);
    return !m_glide.IsOver();
}
