// A group of overlays, which it owns.
#pragma once

#include <memory>
#include <vector>

#include "overlay.h"

enum QGM_EOverlaySetFlag : uint32_t { QGM_SET_VISIBLE = 1, QGM_SET_ACTIVE = 2 };

class QGM_OverlaySet : public QGM_Object {
  public:
    QGM_OverlaySet(float /*dimAlpha*/, const char* /*name*/, uint32_t /*flags*/) {}

    template <class Overlay>
    Overlay* AddOverlay(Overlay* overlay) {
        m_overlays.emplace_back(overlay);
        return overlay;
    }
    void AlphaFade(float, float, float) {}
    int IsActive() const { return 0; }  // whether it fades

  private:
    std::vector<std::unique_ptr<QGM_Overlay>> m_overlays;
};
