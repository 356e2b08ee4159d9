// Wakes up when all robots of the district have been won: it talks the player into the boss's battle, and after a
// victory the district ends.
#pragma once

#include <memory>

#include "core/gameObject.h"
#include "progress/helpMarker.h"

class QGM_Explore;
class QGM_ExploreDialog;

class QGM_BossBattleTrigger : public QGM_Object {
  public:
    QGM_BossBattleTrigger();
    ~QGM_BossBattleTrigger();

    void Init(QGM_Explore* explore);
    int Update();
    int Draw();
    int Action();  // the next line; 0 at the end
    int CancelAction();
    int AllRobotsDefeated() const;
    void DistrictFinished();

    int m_armed = 0;
    int m_autoStart = 0;
    int m_dialogRunning = 0;

  private:
    QGM_Explore* m_explore = nullptr;
    std::unique_ptr<QGM_ExploreDialog> m_dialog;
};
