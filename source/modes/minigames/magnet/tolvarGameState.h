// Tolvar's magnet, in two variants: with steam and lasers, and as a maze.
#pragma once

#include "core/steps.h"
#include "countdown.h"
#include "minigameState.h"
#include "playerStrip.h"
#include "roundClock.h"
#include "tolvarHud.h"
#include "tolvarLanes.h"
#include "tolvarPair.h"

class QGM_FxInstance;
class QGM_SfxResource;

class QGM_TolvarGameState : public QGM_MinigameState {
  public:
    QGM_TolvarGameState(const char* name, int variant, SG_Player_States* players, SG_Scores* scores);

    void Draw() override;

  protected:
    void Begin() override;
    void Step(const QGM_SeatPads& pads) override;
    void Show(float seconds) override;

  private:
    enum Stage { WAIT, COUNTDOWN, PLAY, RESULTS };

    static std::span<const QGM_StepRow<QGM_TolvarGameState>> Rows();

    void Wait();
    void CountDown();
    void Start();
    void Play();
    void ShowResults();
    void AwaitResultsSeen();

    void Follow(int seat);  // what happened to it in the last step
    void PlaceBarrier(int seat);
    void Hum();

    QGM_TolvarRules m_rules;
    QGM_Countdown m_countdown;
    QGM_TolvarHud m_hud;
    QGM_PlayerStrip m_strip;
    QGM_BarClock m_clock;
    QGM_TolvarLanes m_lanes;
    QGM_PerSeat<std::unique_ptr<QGM_TolvarPair>> m_pairs;  // none where nobody plays
    QGM_PerSeat<QGM_FxInstance*> m_barriers = {};
    QGM_SfxResource* m_hum;
    float m_seconds = 0;  // since the game began, for what moves by itself

    QGM_Steps<QGM_TolvarGameState> m_steps{this, Rows()};
};
