// Wakes up when all robots of the district have been won: it talks the player into the boss's battle, and after a
// victory the district ends.
#pragma once

#include "core/gameObject.h"
#include "overlays/exploreDialog.h"
#include "progress/helpMarker.h"

class QGM_Explore;
class QGM_OverlaySet;
class QGM_TextureOverlay;

class QGM_BossBattleTrigger : public QGM_Object {
  public:
    void Init(QGM_Explore* explore);  // once the room's player is there
    int Update();                     // 1 while a boss's battle is under way
    void UpdateDialog();              // its buttons, when the player hears nobody else
    int Draw();
    int Action();  // the next line; 0 at the end
    int CancelAction();
    int AllRobotsDefeated() const;
    void StartBattle();
    void DistrictFinished();  // with the scenes that follow

    int m_armed = 0;
    int m_autoStart = 0;
    int m_dialogRunning = 0;

  private:
    void EditRoomForBoss();
    void TakeResult();
    void ShowPrompt(bool on);

    QGM_Explore* m_explore = nullptr;
    QGM_ExploreDialog m_dialog;
    QGM_OverlaySet* m_set = nullptr;
    QGM_TextureOverlay* m_bubble = nullptr;
    QGM_TextureOverlay* m_button = nullptr;
    bool m_roomEdited = false;
    bool m_promptShown = false;
    bool m_promptHeard = false;
};
