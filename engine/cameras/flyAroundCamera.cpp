/*
 * Flies a camera by its input channels. Update first turns it, then moves the position along the
 * new direction, and last passes the angles on as the instance's target. The source is bound to
 * the position array at construction, so Update doesn't set it again.
 */
#include "cameras/flyAroundCamera.h"

#include "bMaths/vector.h"

constexpr BCameraBinding kBindings[] = {
    {&BCameraChannels::leftRight, "LeftRight", BCHANNEL_AXIS, BPAD_STICK_X | BINPUT_SCALE(10)},
    {&BCameraChannels::upDown, "UpDown", BCHANNEL_AXIS, BPAD_STICK_Y | BINPUT_SCALE(10)},
    {&BCameraChannels::forwardBack, "ForwardBack", BCHANNEL_AXIS, BPAD_C_STICK_Y | BINPUT_NEGATE},
    {&BCameraChannels::strafe, "Strafe", BCHANNEL_AXIS, BPAD_C_STICK_X},
    {&BCameraChannels::turbo, "Turbo", BCHANNEL_DIGITAL, BPAD_RIGHT_TRIGGER},
    {&BCameraChannels::slow, "Slow", BCHANNEL_DIGITAL, BPAD_LEFT_TRIGGER},
};

CBFlyAroundCamera::CBFlyAroundCamera() : CBCameraBase(kBindings, BCameraBoundPoint{position}, BCameraAngles{}) {}

void CBFlyAroundCamera::SetInfo(float x, float y, float z, float pitch, float yaw, float extra, float speed,
                                uint32_t options) {
    SetPosition(x, y, z);
    SetOrientation(pitch, yaw, 0);
    this->extra = extra;
    // Dividing here lets Update multiply by raw channel values: at kPadFull the camera covers
    // speed * timeStep, or five times that with Turbo.
    m_speed = speed / kPadFull;
    this->options = options;
}

void CBFlyAroundCamera::SetPosition(float x, float y, float z) {
    position[0] = x;
    position[1] = y;
    position[2] = z;
}

void CBFlyAroundCamera::SetChannels(_TBIInputChannel* leftRight, _TBIInputChannel* upDown,
                                    _TBIInputChannel* forwardBack, _TBIInputChannel* strafe,
                                    _TBIInputChannel* turbo, _TBIInputChannel* slow) {
    // Replaces all six channels, including those from SetupAutoBindings; of the two calls the
    // later one counts.
    m_channels = {leftRight, upDown, forwardBack, strafe, turbo, slow};
}

void CBFlyAroundCamera::Update(float timeStep) {
    Turn(options & BFLYAROUND_INVERTPITCH, false);
    const float step = m_speed * HurriedStep(timeStep);
    // Still in the camera's own axes, x to the side and z ahead; the rotation below takes it into
    // the world.
    float move[] = {step * Value(m_channels.strafe), 0, step * Value(m_channels.forwardBack)};
    bmVectorRotateXY(move, move, pitch, yaw);
    bmVectorCombine(position, position, 1, move, 1);
    baSetCameraInstanceTarget(this, BCameraAngles{pitch, yaw, tilt, BROTATION_YXZ});
}
