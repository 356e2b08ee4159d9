// Ossary's sliding pictures, in two variants: a knockout, and seven races.
#pragma once

#include "core/steps.h"
#include "countdown.h"
#include "minigameState.h"
#include "playerStrip.h"
#include "roundClock.h"
#include "sliderBoardView.h"
#include "sliderRules.h"

class QGM_SliderGameState : public QGM_MinigameState {
  public:
    QGM_SliderGameState(const char* name, int variant, SG_Player_States* players, SG_Scores* scores);

    void Draw() override;

  protected:
    void Begin() override;
    void Step(const QGM_SeatPads& pads) override;
    void Show(float seconds) override;

  private:
    enum Stage { INTRODUCTION, MESSAGE, SHUFFLE, COUNTDOWN, PLAY, ROUNDEND, SHAREOUT, OVER };
    static constexpr int kPictures = 6;

    static std::span<const QGM_StepRow<QGM_SliderGameState>> Rows();

    void Introduce();
    void PrepareRound();
    void AwaitMessageSeen();
    void Shuffle();
    void RevealBoards();
    void CountDown();
    void StartClock();
    void Play();
    void EndRound();
    void AwaitRoundEnd();
    void ShareOut();
    void AwaitOver();

    void Follow(int seat);  // what happened to it in the last step
    void ShowNextPicture();
    void ShowMessage(const char16_t* text, bool prompts);
    void HideMessage();
    template <class Action>
    void ForEachIn(Action action);  // with the view of who is still in

    QGM_SliderRules m_rules;
    QGM_OverlaySet* m_messageSet;
    QGM_StringOverlay* m_message;
    QGM_StringOverlay* m_prompt;
    QGM_Countdown m_countdown;
    QGM_RingClock m_clock;
    QGM_PlayerStrip m_strip;
    QGM_TextureOverlay* m_goal;  // the picture as it should be
    QGM_PerSeat<std::unique_ptr<QGM_SliderBoardView>> m_views;

    std::array<int, kPictures> m_order;
    int m_picture = -1;  // that is shown
    QGM_TextureResource* m_texture = nullptr;
    QGM_TextureResource* m_goalTexture = nullptr;
    QGM_PerSeat<QGM_ActorResource*> m_robots = {};
    bool m_awaitsConfirm = false;  // somebody was knocked out

    QGM_Steps<QGM_SliderGameState> m_steps{this, Rows()};
};
