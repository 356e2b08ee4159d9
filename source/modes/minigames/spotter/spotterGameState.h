// Counting the robots in Quillon's factory, in two variants.
#pragma once

#include "core/steps.h"
#include "countdown.h"
#include "minigameState.h"
#include "spotterBoard.h"
#include "spotterCountRows.h"
#include "spotterHall.h"
#include "spotterTaps.h"

class QGM_SfxResource;

// Ties the rules of the robot count to what is seen and heard. Step moves the rules on and lets
// the stages follow, Show places the robots for a picture, and Draw sets the view.
class QGM_SpotterGameState : public QGM_MinigameState {
  public:
    QGM_SpotterGameState(const char* name, int variant, SG_Player_States* players, SG_Scores* scores);

    void Draw() override;

  protected:
    void Begin() override;
    void Step(const QGM_SeatPads& pads) override;
    void Show(float seconds) override;

  private:
    enum Stage { INSTRUCTIONS, COUNTDOWN, PLAY, TRUECOUNTS, RESULTS };

    static std::span<const QGM_StepRow<QGM_SpotterGameState>> Rows();

    void ShowTargets();
    void AwaitTargetsSeen();
    void LeaveTargets();
    void ShowRound();
    void CountDown();
    void StartMachines();
    void Play();
    void EndRound();
    void ShowTrueCounts();
    void AwaitTrueCountsSeen();
    void ShowResults();
    void AwaitResultsSeen();
    void LeaveResults();

    bool IsSeen();  // everybody has had time to read, and somebody goes on

    // Members are made in the order in which they stand here. The rules come first because
    // m_counts asks them for its form, and the order of the overlays decides which lies on top.
    QGM_SpotterRules m_rules;
    QGM_StringOverlay* m_round;
    QGM_Countdown m_countdown;
    QGM_SpotterTaps m_taps;
    QGM_SpotterCountRows m_counts;
    QGM_SpotterBoard m_board;
    QGM_SpotterHall m_hall;
    QGM_SfxResource* m_machines;

    QGM_Steps<QGM_SpotterGameState> m_steps{this, Rows()};
};
