/*
 * Opens the display, sets its projection and eases the field of view. SetupDisplay has to settle
 * the size first, as ResetDisplay builds the viewport from it. Update counts the frames until a
 * requested screenshot and moves both angles towards their targets, and SetupCameraInstance hands
 * a camera the angles and clip planes of that moment.
 */
#include "core/displaySettings.h"

#include <algorithm>

#include "bActor/camera.h"
#include "bDisplay/display.h"
#include "bDisplay/renderState.h"
#include "bDisplay/view.h"
#include "bKernel/kernel.h"
#include "core/frameInfo.h"

namespace {

constexpr uint32_t kInWindow = 0x20, kGameDisplay = 0x80;  // for development machines; the console ignores them
constexpr int kPicturesUntilScreenShot = 2;                // by then a menu that asked for one has gone

}  // namespace

int QGM_DisplaySettings::SetupDisplay(int width, int height) {
    m_width = width >= 0 ? width : 512;
    m_height = height >= 0 ? height : m_palMode ? 512 : 448;
    const uint32_t mode = m_palMode ? BDISPLAY_PAL : BDISPLAY_NTSC;
    const uint32_t flags = mode | kGameDisplay | (m_fullScreen ? 0 : kInWindow);
    // Fails before any render state is set.
    if (!bdOpenDisplay(m_width, m_height, m_colourBits, m_depthBits, flags)) return 0;

    bdSetRenderState(BRENDERSTATE_CULL, BCULL_NONE);
    bdSetRenderState(BRENDERSTATE_FILTER, BFILTER_LINEAR);
    bdSetRenderState(BRENDERSTATE_FOG, 0);
    ResetDisplay();
    bdSetProjectionMode(BPROJECTION_PERSPECTIVE, 0);
    return 1;
}

void QGM_DisplaySettings::CloseDisplay() { bdCloseDisplay(); }

void QGM_DisplaySettings::ResetDisplay() {
    bdSetFOV(m_fovX, m_fovY);
    bdSetViewClipPlanes(m_nearClip, m_farClip);
    bdSetViewport(0, 0, m_width, m_height);
    bdSetIdentityObjectMatrix();
}

int QGM_DisplaySettings::Update() {
    // RequestScreenShot sets 1, which two updates raise to 2 and 3; the third takes the picture,
    // and the count goes back to 0.
    if (m_screenshotCount && m_screenshotCount++ > kPicturesUntilScreenShot) TakeScreenShot();

    // A frame of 0.05 seconds covers a twentieth of the distance that is left. A step above 1
    // would overshoot the target.
    const float step = std::min(g_frame.m_frameTime, 1.0f);
    m_fovX += (m_fovXTarget - m_fovX) * step;
    m_fovY += (m_fovYTarget - m_fovY) * step;
    bdSetFOV(m_fovX, m_fovY);
    return 1;
}

void QGM_DisplaySettings::TakeScreenShot() {
    char name[64];
    bdScreenshot(bkGenerateUniqueFilename(name, sizeof name, "scr", ".bmp"));
    m_screenshotCount = 0;
}

void QGM_DisplaySettings::SetupCameraInstance(_TBCameraInstance* camera) {
    baSetCameraInstanceView(camera, m_fovX, m_fovY, m_nearClip, m_farClip,
                            BCAMERA_FOVX | BCAMERA_FOVY | BCAMERA_NEAR | BCAMERA_FAR);
}

// A fov of 1 gives 0.75 for the vertical angle.
int QGM_DisplaySettings::SetFovTarget(float fov) { return SetFovXTarget(fov) && SetFovYTarget(fov * kFovAspect); }
int QGM_DisplaySettings::SetFov(float fov) { return SetFovX(fov) && SetFovY(fov * kFovAspect); }

int QGM_DisplaySettings::SetFovXTarget(float fov) {
    m_fovXTarget = fov;
    return 1;
}

int QGM_DisplaySettings::SetFovYTarget(float fov) {
    m_fovYTarget = fov;
    return 1;
}

int QGM_DisplaySettings::SetFovX(float fov) {
    m_fovX = fov;
    // The target moves along, or Update would ease the angle back to the old one.
    return SetFovXTarget(fov);
}

int QGM_DisplaySettings::SetFovY(float fov) {
    m_fovY = fov;
    return SetFovYTarget(fov);
}
