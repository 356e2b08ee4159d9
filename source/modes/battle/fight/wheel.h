// The wheel of fortune, which decides who attacks. One team stops it; the slice under the pointer names the winner.
// Who wins again and again gets smaller slices and a faster wheel.
#pragma once

#include "core/gameObject.h"

class QGM_Battle;
class QGM_OverlaySet;
class QGM_StringOverlay;
class QGM_TextureOverlay;
class QGM_WoFOverlay;

class QGM_BattleWheelOfFortune : public QGM_Object {
  public:
    explicit QGM_BattleWheelOfFortune(QGM_Battle* battle);

    void PrepareForFirstRound(int team);
    void PrepareForNextRound();
    void ForceWheelReset();

    void Show(int pad, int robot);  // pad -1: the computer turns it, as well as its robot can
    int Update();                   // 1 when the result was shown
    void ShowRes();
    void Hide();

    int InvertBias();  // returns the winner from then on
    void VirusWheel();

    // For lessons.
    void Flash(int on);        // of the player's slices
    void SetWinner(int team);  // who also won the spin before

    int m_winner = -1;
    int m_streak = 0;  // how often its last winner had won before
    float m_speedFactor = 1;

  private:
    enum Status { IDLE, SPINNING, STOPPING, STOPPED };

    void CreateOverlays();
    void SetStatus(Status status);
    void ShowWhoTurns();
    void Aim(int robot);
    void Spin();
    void Tick();
    void Flicker();
    void ResetStreak();

    static constexpr int kLevels = 3;

    QGM_Battle* m_battle;
    QGM_OverlaySet* m_set;
    QGM_OverlaySet* m_infoSet;
    QGM_WoFOverlay* m_wheel;
    QGM_StringOverlay* m_statusText;
    QGM_StringOverlay* m_targetText;
    QGM_TextureOverlay* m_levels[kLevels];
    QGM_TextureOverlay* m_spinners[kLevels];

    Status m_status = IDLE;
    float m_timer = 0;  // seconds in the status
    int m_pad = -1;
    int m_spinner = 0;  // the team that turns it
    int m_previousWinner = -1;
    int m_tickingTeam = -1;
    float m_target = 0;  // the computer's
};
