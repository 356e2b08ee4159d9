// Captures the scene, so that a screen effect can draw the whole picture in another way.
// Draw the scene between DrawStart and DrawEnd; what is drawn after that stays as it is.
#pragma once

#include "core/gameObject.h"

struct _TBRenderTarget;
class QGM_FxInstance;

enum QGM_ECaptureMode : uint8_t {
    QGM_CAPTURE_NONE,  // screen effects aren't seen
    QGM_CAPTURE_DRAW,  // the scene is drawn into the capture
    QGM_CAPTURE_COPY   // the scene is drawn to the screen and copied at its end
};
inline QGM_ECaptureMode g_useRenderTarget = QGM_CAPTURE_DRAW;

class QGM_ScreenFx : public QGM_Object {
  public:
    QGM_ScreenFx();
    QGM_ScreenFx(const QGM_ScreenFx&) = delete;
    ~QGM_ScreenFx();

    void DrawStart(const float* colour);  // of the background, 0 to 255
    void DrawEnd();
    void SetAsTexture();  // on stage 0
    void DefaultDraw();   // the captured picture as it is

    // A screen effect puts itself here in every update and takes itself out when it ends. The last one is drawn.
    QGM_FxInstance* m_effect = nullptr;

  private:
    _TBRenderTarget* m_target;  // NULL when it couldn't be made: nothing is captured then
};

inline QGM_ScreenFx* g_screenFx = nullptr;
