// A team's face at the edge of the screen, with the bars that slide out beside it.
#pragma once

#include "core/gameObject.h"

class QGM_Battle;
class QGM_OverlayManager;
class QGM_OverlaySet;
class QGM_StringOverlay;
class QGM_TextureOverlay;

enum QGM_EPlayerPanelMode {
    QGM_PANEL_FACE,
    QGM_PANEL_CARDBAR,
    QGM_PANEL_ATTACKBAR,
    QGM_PANEL_WINNER,
    QGM_PANEL_BARS,
    QGM_PANEL_NEWCARD,
    QGM_PANEL_BONUS
};

class QGM_BattleDisplayPlayerPanel : public QGM_Object {
  public:
    QGM_BattleDisplayPlayerPanel(float x, int side, QGM_OverlayManager* manager, QGM_Battle* battle);

    void Show(QGM_EPlayerPanelMode mode);
    void Hide();
    void CalmCardBar();  // after QGM_PANEL_BONUS

    // The team display fills the bars by their scale along x.
    QGM_TextureOverlay* m_attackFill;
    QGM_TextureOverlay* m_cardFill;

  private:
    enum Part { FACE, ATTACKBAR, CARDBAR, WINNERBAR, PARTS };

    void MakeFace(float x, float y);
    void MakeBars(float x, float y);
    void Slide(Part part, bool in);
    void ShowBonusText(const char* key);

    QGM_Battle* m_battle;
    int m_side;
    bool m_shown = false;
    QGM_OverlaySet* m_sets[PARTS];
    QGM_TextureOverlay* m_portrait;
    QGM_TextureOverlay* m_newCard;
    QGM_StringOverlay* m_name;
    QGM_StringOverlay* m_attackText;
    QGM_StringOverlay* m_cardText;
};
