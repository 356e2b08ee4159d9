// Shows what B would do to the block before the player.
#pragma once

#include <array>

#include "core/gameObject.h"
#include "player/playerBlock.h"

class QGM_OverlaySet;
class QGM_TextureOverlay;

class QGM_ActionIcon : public QGM_Object {
  public:
    explicit QGM_ActionIcon(QGM_OverlaySet* hud);

    void Update(int action);  // QGM_EPlayerAction

  private:
    QGM_TextureOverlay* m_button;
    std::array<QGM_TextureOverlay*, QGM_PLAYER_ACTIONS> m_icons;
    int m_shown = QGM_PLAYER_TALK;
};
