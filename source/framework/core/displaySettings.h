// The screen's size and the camera's projection. The field of view, in radians, eases towards its target.
#pragma once

#include <cstdint>

struct _TBCameraInstance;

constexpr float kGameFovX = 1.3089969f;  // 75 degrees
constexpr float kFovAspect = 0.75f;

class QGM_DisplaySettings {
  public:
    int SetupDisplay(int width, int height);  // -1: the game's own size; 0 when there is no display
    void CloseDisplay();
    void ResetDisplay();  // view, viewport and object matrix as a new scene expects them
    int Update();         // once a frame
    void SetupCameraInstance(_TBCameraInstance* camera);

    int SetFovTarget(float fov);  // horizontal; the vertical one follows
    int SetFov(float fov);
    int SetFovXTarget(float fov);
    int SetFovX(float fov);
    int SetFovYTarget(float fov);
    int SetFovY(float fov);
    int RestoreDefaultFovTarget() { return SetFovTarget(kGameFovX); }
    int RestoreDefaultFov() { return SetFov(kGameFovX); }

    void RequestScreenShot() { m_screenshotCount = 1; }

    int m_width = 512, m_height = 448;
    int m_colourBits = 32, m_depthBits = 32;
    float m_fovX = kGameFovX, m_fovY = kGameFovX * kFovAspect;
    float m_fovXTarget = kGameFovX, m_fovYTarget = kGameFovX * kFovAspect;
    float m_nearClip = 5, m_farClip = 75000;
    int m_screenshotCount = 0;
    bool m_fullScreen = true;
    bool m_palMode = false;  // 512 x 512 at 50 Hz

  private:
    void TakeScreenShot();
};

inline QGM_DisplaySettings g_displaySettings;
