// A view for a piece of drawing, whatever camera the scene has. The scene's view comes back at the end of the
// block.
#pragma once

#include "bActor/camera.h"
#include "bDisplay/view.h"

class QGM_OwnView {
  public:
    QGM_OwnView(const float* eye, const float* target) {
        bdSetViewLookAt(eye, target, 0);
        bdSetupView();
    }
    QGM_OwnView(const QGM_OwnView&) = delete;
    ~QGM_OwnView() {
        baSetCameraInstance(m_camera);
        bdSetViewPosition(m_view.position[0], m_view.position[1], m_view.position[2]);
        bdSetViewMatrix(m_view.orientation);
        bdSetupView();
    }

  private:
    const _TBViewInfo m_view = bViewInfo;
    _TBCameraInstance* const m_camera = baSetCameraInstance(nullptr);
};
