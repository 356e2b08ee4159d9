// What an attack did, and how the battle ends.
#pragma once

#include "core/gameObject.h"

class QGM_Battle;

// Stands in until there is a panel: the player has always read enough.
class QGM_BattleDisplayAttackResult : public QGM_Object {
  public:
    explicit QGM_BattleDisplayAttackResult(QGM_Battle*) {}

    void Show() {}
    void Hide() {}
    int Update() { return 1; }  // 1 when the player goes on
    void ShowDeath() {}
    void ShowWinner() {}
    void ShowLoser() {}
    void ShowCapture(const char* /*key*/, int /*robot*/) {}  // robot -1: the text alone
};
