// What stands in the middle of the screen: the number of the round, what to do now, and "READY!".
#pragma once

class QGM_OverlayManager;
class QGM_OverlaySet;
class QGM_StringOverlay;

class QGM_GarnoCubeTexts {
  public:
    explicit QGM_GarnoCubeTexts(QGM_OverlayManager& manager);

    void ShowRound(int round);
    void ShowTask(const char* key);  // NULL: none
    void ShowReady();

  private:
    QGM_StringOverlay* m_round;
    QGM_StringOverlay* m_ready;
    QGM_OverlaySet* m_taskSet;
    QGM_StringOverlay* m_task;
};
