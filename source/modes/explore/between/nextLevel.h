// Leads into a district: after a boss it offers to save, then it shows the district's picture while the packages of
// the first room arrive, and builds that room. What lay on the stack above the menu goes.
#pragma once

#include "overlays/fade.h"
#include "states/resourceGameState.h"

class QGM_SplashResource;
class QGM_StringOverlay;

class QGM_NextLevel : public QGM_ResourceGameState {
  public:
    explicit QGM_NextLevel(const char* name);

    int Activate() override;
    void Update() override;
    void Draw() override;

  private:
    void LaunchNextLevel();
    void ClearGameStateStack();

    const int m_district;
    QGM_SplashResource* m_picture;
    QGM_StringOverlay* m_title;
    QGM_FadeManager m_fadeIn, m_fadeOut;
    float m_shownSeconds = 0;
    bool m_leaving = false;
    bool m_saved;  // or nothing is to be saved
};
