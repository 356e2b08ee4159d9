// A place where the messenger robot has something to say: it comes when the player does, and speaks when he presses
// X. In the air the press waits until he lands.
#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "bMaths/vector3.h"
#include "core/gameObject.h"
#include "overlays/exploreDialog.h"

class QGM_Explore;
class QGM_PlayerBlock;

class QGM_HelpMarker : public QGM_Object {
  public:
    explicit QGM_HelpMarker(QGM_Explore* explore) : m_explore(explore) {}

    int AddDialog(int key, int side = 0);              // the index of a text; the side doesn't count
    void SetFinalDialog() { m_dialog.ResetDialog(); }  // after the last line
    void RemoveDialogList();
    const std::array<int32_t, 4>& Lines() const { return m_keys; }
    void MakeThisPrevDialog() const;  // what X repeats
    void SayInstead(int32_t line);    // from now on, and X repeats it if this marker spoke last

    int Update(QGM_PlayerBlock* player);        // 1 while its dialog is open
    int Action(QGM_PlayerBlock* player);        // the next line; 0 at the end
    int CancelAction(QGM_PlayerBlock* player);  // the last one again
    bool HasSpoken() const { return !m_armed && !m_shown; }
    void SilenceForGood() { m_radius = -10; }  // also when a plate arms it afterwards

    std::string m_name, m_cameraCase;  // the case runs while it speaks
    _TBVector3 m_position{-330, 50, 0};
    float m_radius = 0;
    int m_afterBattle = 0;  // the line once its robot is won
    int m_armed = 1;
    int m_started = 0;  // begins without the talk button
    int m_dialogRunning = 0;
    int m_activated = 0;
    int m_sayOnce = 0;
    int m_repeat = 0;  // armed again after its dialog
    int m_opensTeamSelection = 0;
    int m_rememberAsRoomDialog = 1;  // X repeats it anywhere in the room
    bool m_passing = false;          // goes once it has spoken

  private:
    void ShowMarker();
    void HideMarker(QGM_PlayerBlock* player);
    void Begin(QGM_PlayerBlock* player);
    void End(QGM_PlayerBlock* player);
    void OpenTeamSelection();

    QGM_Explore* m_explore;
    QGM_ExploreDialog m_dialog;
    std::array<int32_t, 4> m_keys = {};  // its lines; 0: no more
    int m_shown = 0;
    bool m_announced = false;
    bool m_pending = false;  // X was pressed in the air
    int m_cameraCaseStarted = 0;
};
