// The question whether the room's puzzle is to begin anew, which Z opens. Where nothing can be begun anew it says
// so instead.
#pragma once

#include "core/gameObject.h"

class QGM_Explore;
class QGM_OverlaySet;

class QGM_RestartPrompt : public QGM_Object {
  public:
    explicit QGM_RestartPrompt(QGM_Explore* explore);

    void Update();  // once a picture

  private:
    bool CanOpen() const;
    void Open();
    void Close();

    QGM_Explore* m_explore;
    bool m_canRestart;
    QGM_OverlaySet* m_set;
    bool m_wasReleased = true;  // since the last answer
};
