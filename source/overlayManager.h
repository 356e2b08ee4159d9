// The overlay sets of a state, which it owns.
#pragma once

#include "overlaySet.h"

class QGM_OverlayManager : public QGM_Object {
  public:
    QGM_OverlaySet* AddOverlaySet(QGM_OverlaySet* set) { return m_sets.emplace_back(set).get(); }
    void Update() {}
    void Draw() {}
    int ContainsVisibleScreenFxTerminator() const { return 0; }

  private:
    std::vector<std::unique_ptr<QGM_OverlaySet>> m_sets;
};
