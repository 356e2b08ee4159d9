// The wheel of fortune, which decides who attacks.
#pragma once

#include "bMaths/random.h"
#include "core/gameObject.h"

class QGM_Battle;

// Stands in until there is a wheel: it stops at once, anywhere.
class QGM_BattleWheelOfFortune : public QGM_Object {
  public:
    explicit QGM_BattleWheelOfFortune(QGM_Battle*) {}

    void PrepareForFirstRound(int team) { m_winner = team; }
    void PrepareForNextRound() {}
    void Show(int /*pad*/, int /*robot*/) {}             // pad -1: the computer turns it
    int Update() { return m_winner = bmRand() & 1, 1; }  // 1 when the result was shown
    void ShowRes() {}
    void Hide() {}
    int InvertBias() { return m_winner = 1 - m_winner; }  // the winner from then on
    void VirusWheel() {}

    int m_winner = -1;
    int m_streak = 0;  // how often its last winner had won before
    float m_speedFactor = 1;
};
