// A team's face at the edge of the screen, with the bars that slide out beside it.
#pragma once

#include "core/gameObject.h"

class QGM_Battle;
class QGM_OverlayManager;

enum QGM_EPlayerPanelMode {
    QGM_PANEL_FACE,
    QGM_PANEL_CARDBAR,
    QGM_PANEL_ATTACKBAR,
    QGM_PANEL_WINNER,
    QGM_PANEL_BARS,
    QGM_PANEL_NEWCARD,
    QGM_PANEL_BONUS
};

// Stands in until there are panels.
class QGM_BattleDisplayPlayerPanel : public QGM_Object {
  public:
    QGM_BattleDisplayPlayerPanel(float /*x*/, float /*y*/, int /*side*/, QGM_OverlayManager*, QGM_Battle*) {}

    void Show(QGM_EPlayerPanelMode) {}
    void Hide() {}
};
