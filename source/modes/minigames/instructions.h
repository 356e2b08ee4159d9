// How a game goes: how one wins, what to beware of, and the buttons. And who plays as whom, since a character's
// colour is that of their lane, board and cursor.
#pragma once

#include "seats.h"

class QGM_Overlay;
class QGM_OverlayManager;
class QGM_OverlaySet;
class QGM_StringOverlay;
class QGM_TextureOverlay;
class QGM_TextureResource;

class QGM_Instructions {
  public:
    QGM_Instructions(QGM_OverlayManager& manager, const QGM_Seats& seats);

    void Show(int game, QGM_TextureResource* icon);
    void ShowPrompt();  // the game can begin
    void Hide();

  private:
    static constexpr int kControls = 3;

    void AddPlayers(const QGM_Seats& seats);

    QGM_OverlaySet* m_set;
    QGM_StringOverlay* m_title;
    QGM_StringOverlay* m_description;
    QGM_StringOverlay* m_controls[kControls];
    QGM_TextureOverlay* m_icon;
    QGM_StringOverlay* m_prompt;
    bool m_prompts = false;
};
