// Everything is flat: it is seen from so far away that nothing in front looks larger than what is behind. The view
// of the scene comes back at the end of the block.
#pragma once

#include "core/ownView.h"

class QGM_GarbageView {
  public:
    QGM_GarbageView() {
        constexpr float kFovX = 0.017453292f, kFovY = 0.015271631f;  // a degree, and as 448 lines to 512 pixels
        constexpr float kNearest = 1e5f, kFarthest = 1.25e5f;  // or chutes and the wall behind them would flicker
        bdSetFOV(kFovX, kFovY);
        bdSetViewClipPlanes(kNearest, kFarthest);
    }
    QGM_GarbageView(const QGM_GarbageView&) = delete;
    ~QGM_GarbageView() {
        bdSetFOV(m_before.fovX, m_before.fovY);
        bdSetViewClipPlanes(m_before.nearPlane, m_before.farPlane);
    }

  private:
    static constexpr float kEye[] = {-1270, 1720, -120000, 1}, kTarget[] = {-1270, 460, 0, 1};

    const _TBViewInfo m_before = bViewInfo;
    const QGM_OwnView m_view{kEye, kTarget};
};
