/*
 * Holds a pause menu that lasts for one update: Activate marks it open, and the next Update clears
 * that mark and answers with resume, whatever the player does.
 */
#pragma once

#include "gameObject.h"

class QGM_OverlayManager;

enum QGM_EMenuResult {
    QGM_MENURESULT_OPEN = 0,
    QGM_MENURESULT_BACK = 2,
    QGM_MENURESULT_RESUME = 4,
    QGM_MENURESULT_RESTART = 5,
    QGM_MENURESULT_LEAVE = 6,
};

// Closes again at once.
class QGM_PauseMenu : public QGM_Object {
  public:
    QGM_PauseMenu(QGM_OverlayManager*, int /*controller*/, int /*withoutQuit*/) {}
    void Activate() { m_active = true; }
    int IsActive() const { return m_active; }
    int Update() {
        m_active = false;
        return QGM_MENURESULT_RESUME;
    }

  private:
    bool m_active = false;
};
