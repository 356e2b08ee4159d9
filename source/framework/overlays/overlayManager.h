// The overlay sets of a state, which it owns. The newest set is drawn first, under the others.
#pragma once

#include "overlays/overlaySet.h"

class QGM_OverlayManager : public QGM_Object {
  public:
    QGM_OverlayManager() = default;
    QGM_OverlayManager(const QGM_OverlayManager&) = delete;
    virtual ~QGM_OverlayManager();

    QGM_OverlaySet* AddOverlaySet(QGM_OverlaySet* set);
    void ForceSetToFront(QGM_OverlaySet* set);
    void SetProjectionMode(int mode) { m_projectionMode = mode; }  // EBProjectionMode: the screen or perspective

    // While it is on, only what lies above the end of the effect on the whole picture moves: the pause menu.
    void SetPaused(int on) { m_paused = on; }
    void Update();
    void Draw();
    int ContainsVisibleScreenFxTerminator() const;
    static void DrawScreenPoly(float alpha);  // darkens the whole screen

  private:
    friend class QGM_OverlaySet;

    static void DrawSet(const QGM_OverlaySet& set);
    static void DrawOverlay(QGM_Overlay& overlay, float alpha);

    std::list<QGM_OverlaySet*> m_sets;  // as they are drawn
    int m_paused = 0;
    int m_projectionMode = 0;
};
