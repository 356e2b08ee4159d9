// The frame around the arena while a team's attack is on screen, in that team's colour.
#pragma once

#include "core/gameObject.h"

class QGM_BattleTextures;
class QGM_OverlayManager;
class QGM_OverlaySet;
class QGM_TextureOverlay;
class QGM_TextureResource;

class QGM_BattleHud {
  public:
    QGM_BattleHud(QGM_OverlayManager* manager, const QGM_BattleTextures& textures);

    void Show(int side, int mode, int streak);  // mode 0 slides in, others fade in
    void Hide();
    void Update(float seconds);  // in which the scene lasts; while the frame can be seen
    int HidesShadows() const;    // an attack fills the picture

  private:
    QGM_OverlaySet* MakeFrame(QGM_OverlayManager* manager, const QGM_BattleTextures& textures, int side);

    static constexpr int kMostSteps = 8;

    QGM_OverlaySet* m_frames[2];
    QGM_TextureOverlay* m_steps[2][kMostSteps];  // one for each time that the wheel's winner has won in a row
    QGM_TextureOverlay* m_newest[2];             // blinks in the last of them
    QGM_TextureResource* m_text;
    float m_textScroll = 0;
    int m_side = 0;
    int m_mode = 0;
};
