// The card that introduces an enemy, and the page of awards at the end of a battle between two people.
#pragma once

#include "core/gameObject.h"

class QGM_Battle;
class QGM_BattleTextures;
class QGM_OverlayManager;

// Both stand in until there are pages.
class QGM_BattleDisplayIntro : public QGM_Object {
  public:
    QGM_BattleDisplayIntro(QGM_OverlayManager*, QGM_BattleTextures*) {}

    void Show() {}
    void Hide() {}
};

class QGM_BattleDisplayResults : public QGM_Object {
  public:
    QGM_BattleDisplayResults(QGM_OverlayManager*, QGM_Battle*) {}

    void Show() {}
    void Hide() {}
    int Update() { return 1; }  // 1 when the player goes on
    int IsActive() const { return 0; }
};
