// A place where the messenger robot has something to say.
#pragma once

#include <memory>
#include <string>

#include "bMaths/vector3.h"
#include "core/gameObject.h"

class QGM_Explore;
class QGM_ExploreDialog;
class QGM_PlayerBlock;

class QGM_HelpMarker : public QGM_Object {
  public:
    explicit QGM_HelpMarker(QGM_Explore* explore);
    ~QGM_HelpMarker();

    int AddDialog(int key, int side = 0);
    void SetFinalDialog();  // after the last line
    void RemoveDialogList();

    int Update(QGM_PlayerBlock* player);        // 1 while its dialog is open
    int Action(QGM_PlayerBlock* player);        // the next line; 0 at the end
    int CancelAction(QGM_PlayerBlock* player);  // the last one again

    std::string m_name, m_cameraCase;
    _TBVector3 m_position{-330, 50, 0};
    float m_radius = 0;
    int m_armed = 1;
    int m_started = 0;  // begins without the talk button
    int m_dialogRunning = 0;
    int m_activated = 0;
    int m_sayOnce = 0;
    int m_repeat = 0;
    int m_opensTeamSelection = 0;
    int m_rememberAsRoomDialog = 1;

  private:
    QGM_Explore* m_explore;
    std::unique_ptr<QGM_ExploreDialog> m_dialog;
};
