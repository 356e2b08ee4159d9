// Grubbet's two games: junk that falls, and little Omrahs that do.
#pragma once

#include <memory>

#include "core/steps.h"
#include "countdown.h"
#include "garbageHud.h"
#include "garbagePrices.h"
#include "garbageYard.h"
#include "minigameState.h"

// The stages run through m_steps, while m_rules decides what happens in the play and the yard and
// the display show it.
class QGM_GarbageGameState : public QGM_MinigameState {
  public:
    QGM_GarbageGameState(const char* name, int variant, SG_Player_States* players, SG_Scores* scores);

    void Draw() override;

  protected:
    void Begin() override;
    void Step(const QGM_SeatPads& pads) override;

  private:
    enum Stage { PRICES, COUNTDOWN, PLAY };

    static std::span<const QGM_StepRow<QGM_GarbageGameState>> Rows();

    void ShowPrices() { m_prices->Show(); }
    void AwaitPricesSeen();
    void HidePrices() { m_prices->Hide(); }
    void CountDown();

    void PlaySounds() const;
    void Crown(int winner);

    // Members are built in this order. m_rules comes before the others, since the constructor asks
    // it HasOmrahs() for m_prices and m_hud and hands it to m_yard.
    QGM_GarbageRules m_rules;
    QGM_Countdown m_countdown;
    // Null with Omrahs, where Begin goes straight to the countdown.
    std::unique_ptr<QGM_GarbagePrices> m_prices;  // in the first variant
    QGM_GarbageHud m_hud;
    QGM_GarbageYard m_yard;
    bool m_isWon = false;

    QGM_Steps<QGM_GarbageGameState> m_steps{this, Rows()};
};
