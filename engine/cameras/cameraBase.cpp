/*
 * Holds what the steered cameras share: registration as a camera instance for as long as the
 * object lives, input channels made from a derived class's table, and the turning of pitch and
 * yaw. A derived Update calls Turn and HurriedStep, which read whatever channels were set last.
 */
#include "cameras/cameraBase.h"

#include <numbers>

// Only a span is kept, so the table must outlive the camera.
CBCameraBase::CBCameraBase(std::span<const BCameraBinding> bindings, const _TBCameraInstanceControl& source,
                           const _TBCameraInstanceControl& target)
    : m_bindings(bindings) {
    baCreateCameraInstance(this, 0, source, target);
}

CBCameraBase::~CBCameraBase() {
    baDeleteCameraInstance(this);
    biDeleteMap(m_map);
}

void CBCameraBase::SetupAutoBindings(int port) {
    if (!m_map) m_map = biCreateMap(int(m_bindings.size()));
    if (!m_map) return;
    biResetMap(m_map);
    for (const auto& [channel, name, type, input] : m_bindings) {
        m_channels.*channel = biCreateChannel(m_map, name, type, BCHANNEL_RECORD, 0, 0, 0);
        // Without a pad the channels still exist, but nothing is bound to them here.
        if (port != -1) biBindInput(m_channels.*channel, input | BINPUT_PORT(port), 0);
    }
}

void CBCameraBase::SetOrientation(float pitch, float yaw, float tilt) {
    this->pitch = pitch;
    this->yaw = yaw;
    this->tilt = tilt;
}

static void TurnAngle(float* angle, int value, bool invert) {
    constexpr float kRadiansPerUpdate = 0.5f, kCircle = 2 * std::numbers::pi_v<float>;
    *angle += float(value) / kPadFull * (invert ? -kRadiansPerUpdate : kRadiansPerUpdate);
    // One correction is enough while a turn stays within a circle: 0.1 less 0.5 becomes about
    // 5.88.
    if (*angle < 0) *angle += kCircle;
    if (*angle > kCircle) *angle -= kCircle;
}

void CBCameraBase::Turn(bool invertPitch, bool invertYaw) {
    TurnAngle(&pitch, Value(m_channels.upDown), invertPitch);
    TurnAngle(&yaw, Value(m_channels.leftRight), invertYaw);
}

float CBCameraBase::HurriedStep(float timeStep) const {
    // Turbo wins when both are held.
    if (Value(m_channels.turbo)) return timeStep * 5;
    return Value(m_channels.slow) ? timeStep * 0.2f : timeStep;
}
