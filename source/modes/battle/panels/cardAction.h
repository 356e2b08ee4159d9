// Announces the cards that were played, one after the other. The battle waits for it.
#pragma once

#include <vector>

#include "fight/rules.h"

class QGM_Battle;
class QGM_OverlaySet;
class QGM_StringOverlay;
class QGM_TextureOverlay;

class QGM_BattleDisplayWildCardAction : public QGM_Object {
  public:
    explicit QGM_BattleDisplayWildCardAction(QGM_Battle* battle);

    void AddInfo(const _QGM_WildCardInfo& card, int tookEffect) { m_cards.push_back({card, tookEffect}); }
    void Show(float delay);  // what was added, the last card first
    void Hide();
    int Update();  // 1 when the player has seen the last one
    int IsActive() const { return m_showing; }

  private:
    struct Entry {
        _QGM_WildCardInfo card;
        int tookEffect = 0;
    };

    void ShowLastCard();
    void SpectatorReact() const;

    QGM_Battle* m_battle;
    QGM_OverlaySet* m_set;
    QGM_TextureOverlay* m_picture;
    QGM_StringOverlay* m_name;
    QGM_StringOverlay* m_text;
    QGM_TextureOverlay* m_backing;

    std::vector<Entry> m_cards;
    bool m_showing = false;
    float m_delay = 0;  // seconds until the first one is heard; below 0 it was
};
