// Vossa's shooting gallery: the target range, and rapid fire.
#pragma once

#include "core/steps.h"
#include "countdown.h"
#include "minigameState.h"
#include "playerStrip.h"
#include "vossaGallery.h"
#include "vossaShots.h"
#include "vossaTexts.h"

// Owns the rules and all that shows them. Only Step, by way of Play, moves the rules on; Draw and
// PlaySounds just read them.
class QGM_VossaGameState : public QGM_MinigameState {
  public:
    QGM_VossaGameState(const char* name, int variant, SG_Player_States* players, SG_Scores* scores);

    void Draw() override;

  protected:
    void Begin() override;
    void Step(const QGM_SeatPads& pads) override;

  private:
    enum Stage { INSTRUCTIONS, COUNTDOWN, PLAY, SHOTS };

    static std::span<const QGM_StepRow<QGM_VossaGameState>> Rows();

    void ShowInstructions() { m_texts.ShowInstructions(); }
    void AwaitInstructionsSeen();
    void HideInstructions() { m_texts.HideInstructions(); }
    void CountDown();
    void Play(const QGM_SeatPads& pads);
    void ShowShots();
    void AwaitShotsSeen();

    void PlaySounds() const;

    // Members are made in this order, whatever the constructor's list says. The rules have to come
    // before m_texts, which is told whether there are friends.
    QGM_VossaRules m_rules;
    QGM_Countdown m_countdown;
    QGM_PlayerStrip m_strip;
    QGM_VossaTexts m_texts;
    QGM_VossaGallery m_gallery;
    QGM_VossaShots m_shots;

    QGM_Steps<QGM_VossaGameState> m_steps{this, Rows()};
};
