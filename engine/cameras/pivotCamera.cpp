/*
 * Circles an eye around a focus at a distance that the stick changes. Update turns, zooms, limits
 * the distance, lifts the pitch off the floor and only then derives the eye, since each step needs
 * the results before it. The target is set by SetFocus alone.
 */
#include "cameras/pivotCamera.h"

#include <algorithm>
#include <cmath>

#include "bMaths/pi.h"
#include "bMaths/vector.h"

constexpr BCameraBinding kBindings[] = {
    {&BCameraChannels::leftRight, "LeftRight", BCHANNEL_AXIS, BPAD_STICK_X | BINPUT_SCALE(10)},
    {&BCameraChannels::upDown, "UpDown", BCHANNEL_AXIS, BPAD_STICK_Y | BINPUT_SCALE(10)},
    {&BCameraChannels::forwardBack, "ForwardBack", BCHANNEL_AXIS, BPAD_C_STICK_Y},
    {&BCameraChannels::turbo, "Turbo", BCHANNEL_DIGITAL, BPAD_R},
    {&BCameraChannels::slow, "Slow", BCHANNEL_DIGITAL, BPAD_L},
};

CBPivotCamera::CBPivotCamera() : CBCameraBase(kBindings, BCameraPoint{0, 0, -100}, BCameraPoint{}) {}

void CBPivotCamera::SetInfo(float x, float y, float z, float pitch, float yaw, float extra, float zoomSpeed,
                            uint32_t options) {
    SetFocus(x, y, z);
    SetOrientation(pitch, yaw, 0);
    this->extra = extra;
    m_zoomSpeed = zoomSpeed / kPadFull;
    this->options = options;
}

// Use this rather than writing focus: Update would move the eye along, but the camera would go on
// looking at the old point.
void CBPivotCamera::SetFocus(float x, float y, float z) {
    focus[0] = x;
    focus[1] = y;
    focus[2] = z;
    baSetCameraInstanceTarget(this, BCameraPoint{x, y, z});
}

void CBPivotCamera::SetDistance(float distance, float minimum, float maximum) {
    this->distance = m_settled = distance;
    this->minimum = minimum;
    this->maximum = maximum;
}

void CBPivotCamera::SetChannels(_TBIInputChannel* leftRight, _TBIInputChannel* upDown,
                                _TBIInputChannel* forwardBack, _TBIInputChannel* turbo, _TBIInputChannel* slow) {
    m_channels = {leftRight, upDown, forwardBack, nullptr, turbo, slow};
}

void CBPivotCamera::TakeBackZoom() {
    distance = m_settled;
    // Otherwise the next Update would zoom again with the same value; with 0 it also takes the
    // restored distance as settled.
    if (m_channels.forwardBack) m_channels.forwardBack->value = 0;
}

void CBPivotCamera::StayAboveFloor() {
    // With the floor at 0, the focus at 50 and a distance of 100 this is -0.5, a pitch of -30
    // degrees. The default floor gives minus infinity, which never limits.
    const float sine = (floor - focus[1]) / distance;  // of the pitch at which the eye is on the floor
    if (std::sin(pitch) >= sine) return;
    // A floor higher than the eye can reach gives more than 1, where asin fails; the eye then goes
    // straight above the focus.
    const float lowest = std::asin(std::min(sine, 1.0f));
    // Both angles have the same sine; this keeps an eye that has passed the vertical on its own
    // side.
    pitch = std::cos(pitch) >= 0 ? lowest : kPi - lowest;
    if (pitch < 0) pitch += 2 * kPi;
}

void CBPivotCamera::Update(float timeStep) {
    Turn(options & BPIVOT_INVERT, options & BPIVOT_INVERT);
    // Taken before the zoom, so while the stick is held this stays the distance at which the zoom
    // began.
    if (!Value(m_channels.forwardBack)) m_settled = distance;
    distance -= m_zoomSpeed * HurriedStep(timeStep) * Value(m_channels.forwardBack);
    distance = std::max(minimum, std::min(distance, maximum));

    StayAboveFloor();

    float eye[] = {0, 0, -distance};
    bmVectorRotateXY(eye, eye, pitch, yaw);
    bmVectorCombine(eye, eye, 1, focus, 1);
    baSetCameraInstanceSource(this, BCameraPoint{eye[0], eye[1], eye[2], tilt});
}
