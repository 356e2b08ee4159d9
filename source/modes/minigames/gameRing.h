// The ring from which the players choose the next game. One that is locked is a "?".
#pragma once

#include <vector>

#include "minigameTable.h"

class QGM_Overlay;
class QGM_OverlayManager;
class QGM_OverlaySet;
class QGM_StringOverlay;
class QGM_TextureResource;

bool IsMinigameOpen(int number);

class QGM_GameRing {
  public:
    explicit QGM_GameRing(QGM_OverlayManager& manager);

    void Open(int round);
    void Close();
    void Turn(int step);

    int GetGame() const { return m_game; }  // in front
    QGM_TextureResource* GetIcon() const { return m_textures[m_game]; }

  private:
    void ShowName(int game);

    QGM_OverlaySet* m_set;
    QGM_StringOverlay* m_round;
    std::vector<QGM_StringOverlay*> m_names;
    std::vector<QGM_TextureResource*> m_textures;
    std::vector<QGM_Overlay*> m_icons;
    int m_game = 0;
};
