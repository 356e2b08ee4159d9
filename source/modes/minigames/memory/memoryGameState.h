// Wimbo's cards, in two variants: all at once, after a look at the open cards, and turn by turn.
#pragma once

#include <memory>

#include "core/steps.h"
#include "countdown.h"
#include "memoryBoard.h"
#include "memoryMarkers.h"
#include "minigameState.h"
#include "playerStrip.h"
#include "roundClock.h"

class QGM_StringOverlay;

class QGM_MemoryGameState : public QGM_MinigameState {
  public:
    QGM_MemoryGameState(const char* name, int variant, SG_Player_States* players, SG_Scores* scores);

  protected:
    void Begin() override;
    void Step(const QGM_SeatPads& pads) override;

  private:
    enum Stage { COUNTDOWN, PLAY, OVER };

    static std::span<const QGM_StepRow<QGM_MemoryGameState>> Rows();

    void CountDown();
    void BeginPlay();
    void Play();
    void ShowPicture();
    void AwaitEnd();

    void PlaySounds() const;
    void GreetTurn();

    QGM_MemoryRules m_rules;
    QGM_SeatPads m_pads;
    int m_shownTurn = -1;  // the seat that was told so

    QGM_Countdown m_countdown;
    QGM_StringOverlay* m_message;
    QGM_PlayerStrip m_strip;
    std::unique_ptr<QGM_BarClock> m_clock;  // of a turn
    QGM_MemoryMarkers m_markers;
    QGM_MemoryBoard m_board;

    QGM_Steps<QGM_MemoryGameState> m_steps{this, Rows()};
};
