// Announces the cards that were played, one after the other. The battle waits for it.
#pragma once

#include "rules.h"

class QGM_Battle;

// Stands in until there is a display.
class QGM_BattleDisplayWildCardAction : public QGM_Object {
  public:
    explicit QGM_BattleDisplayWildCardAction(QGM_Battle*) {}

    void AddInfo(const _QGM_WildCardInfo&, int /*tookEffect*/) {}
    void Show(float /*delay*/) {}  // what was added
    void Hide() {}
    int Update() { return 1; }  // 1 when the player has seen the last one
    int IsActive() const { return 0; }
};
