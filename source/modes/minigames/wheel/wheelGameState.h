// Brisko's wheels, in two variants: a race over gates, and running after cheese.
#pragma once

#include "core/steps.h"
#include "countdown.h"
#include "minigameState.h"
#include "wheelCamera.h"
#include "wheelHud.h"
#include "wheelLane.h"

class QGM_SfxResource;

class QGM_WheelGameState : public QGM_MinigameState {
  public:
    QGM_WheelGameState(const char* name, int variant, SG_Player_States* players, SG_Scores* scores);

    void Draw() override;

  protected:
    void Begin() override;
    void Step(const QGM_SeatPads& pads) override;
    void Show(float seconds) override;

  private:
    // Also the order in which they follow one another; none comes back.
    enum Stage { FLIGHT, COUNTDOWN, PLAY };

    static std::span<const QGM_StepRow<QGM_WheelGameState>> Rows();

    void Fly();
    void Arrive();
    void CountDown();

    void Follow(int seat);  // what happened to it in the last step
    void DrawShadows() const;

    // Stands before the HUD, which is built by its IsRace, and before the lanes, which go on
    // reading its runners. Members are destroyed in reverse, so it outlives both.
    QGM_WheelRules m_rules;
    QGM_Countdown m_countdown;
    QGM_WheelHud m_hud;
    QGM_WheelCamera m_camera;
    // By pointer, since each lane gives its own address to its wheel's callback and must not move.
    QGM_PerSeat<std::unique_ptr<QGM_WheelLane>> m_lanes;
    QGM_TextureResource* m_shadow;
    QGM_SfxResource* m_rolling;
    QGM_SfxResource* m_cheers;
    QGM_SfxResource* m_sighs;

    QGM_Steps<QGM_WheelGameState> m_steps{this, Rows()};
};
