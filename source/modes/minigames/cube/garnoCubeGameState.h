// Garno's cube, in two variants: a sequence to remember, and a minute of quick answers.
#pragma once

#include "countdown.h"
#include "garnoCubeBoard.h"
#include "garnoCubeTexts.h"
#include "minigameState.h"
#include "playerStrip.h"
#include "roundClock.h"
#include "sparkles.h"

class QGM_GarnoCubeGameState : public QGM_MinigameState {
  public:
    QGM_GarnoCubeGameState(const char* name, int variant, SG_Player_States* players, SG_Scores* scores);

    void Draw() override;

  protected:
    void Begin() override;
    void Step(const QGM_SeatPads& pads) override;
    void Show(float seconds) override;

  private:
    enum Stage { OPENING, COUNTDOWN, PLAY, RESULTS };

    static std::span<const QGM_StepRow<QGM_GarnoCubeGameState>> Rows();

    void AwaitCountdown();
    void CountDown();
    void StartGame();
    void Play();
    void ShowResults();
    void Celebrate();

    void BeginStage();  // of the rules
    template <class Action>
    void DrawBoards(Action draw) const;
    void DrawSparkles() const;

    QGM_GarnoCubeRules m_rules;
    EGarnoCubeGameState m_stage = QGM_CUBE_OVER;  // of the rules, that was begun last

    QGM_Countdown m_countdown;
    QGM_GarnoCubeTexts m_texts;
    QGM_PlayerStrip m_strip;
    QGM_RingClock m_clock;
    QGM_PerSeat<std::unique_ptr<QGM_GarnoCubeBoard>> m_boards;  // none where nobody plays
    QGM_PerSeat<QGM_TextureResource*> m_sadPortraits = {};
    QGM_GarnoCube m_cube;
    QGM_Sparkles m_sparkles{128};
    int m_resultSteps = 0;

    QGM_Steps<QGM_GarnoCubeGameState> m_steps{this, Rows()};
};
