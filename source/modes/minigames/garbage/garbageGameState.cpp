/*
 * Runs a garbage game from the price list, where there is one, through the countdown to the play
 * itself. m_steps drives the stages, and during PLAY Step does the work: the rules move first, and
 * yard, display and sounds follow, because they show what the rules did in that very step. Once
 * there is a winner the scene is relit, and when the rules are over their points are handed back.
 */
#include "garbageGameState.h"

#include <algorithm>
#include <utility>

#include "effects/light.h"
#include "garbageKinds.h"
#include "garbageView.h"
#include "minigameTable.h"
#include "sound/sfxManager.h"
#include "sound/speechManager.h"

QGM_GarbageGameState::QGM_GarbageGameState(const char* name, int variant, SG_Player_States* players,
                                           SG_Scores* scores)
    : QGM_MinigameState(name, variant, players, scores),
      m_rules(m_seats, variant),
      m_countdown(*m_overlayManager, m_row.announcer, {.seconds = 1.2f, .growth = 4}),
      m_prices(m_rules.HasOmrahs() ? nullptr : std::make_unique<QGM_GarbagePrices>(*m_overlayManager)),
      m_hud(*m_overlayManager, m_seats, m_rules.HasOmrahs()),
      m_yard(m_rules, m_seats) {
    constexpr float kDirection[] = {-1, 1, -1, 0}, kAmbient[] = {0.3f, 0.3f, 0.3f};
    m_lightManager->AddSun(kDirection, 100, 100, 100);
    std::ranges::copy(kAmbient, m_ambientColour);
}

void QGM_GarbageGameState::Begin() {
    // Step leaves the display alone until PLAY, so this gives it the scores for the stages before.
    m_hud.Step(m_rules);
    // ShowPrices uses m_prices unchecked, so PRICES may begin only if it exists.
    m_steps.Begin(m_prices ? PRICES : COUNTDOWN);
}

std::span<const QGM_StepRow<QGM_GarbageGameState>> QGM_GarbageGameState::Rows() {
    using State = QGM_GarbageGameState;
    static constexpr QGM_StepRow<State> kRows[] = {
        {PRICES, &State::ShowPrices, &State::AwaitPricesSeen, &State::HidePrices},
        {COUNTDOWN, nullptr, &State::CountDown},
        {PLAY}};
    return kRows;
}

void QGM_GarbageGameState::Step(const QGM_SeatPads& pads) {
    m_steps.Update(kStepSeconds);
    if (m_steps.GetStep() != PLAY) return;
    m_rules.Step(pads);
    m_yard.Step();
    m_hud.Step(m_rules);
    PlaySounds();
    const int winner = m_rules.GetWinner();
    // The exchange returns the old value, so Crown runs once and adds a single light.
    if (winner >= 0 && !std::exchange(m_isWon, true)) Crown(winner);
    if (m_rules.IsOver()) HandBack(m_rules.GetPoints());
}

void QGM_GarbageGameState::PlaySounds() const {
    constexpr float kMissedVolume = 0.8f;
    for (int kind = 0; kind < QGM_GARBAGE_KINDS; ++kind) {
        if (m_rules.m_now.eaten[kind]) PlaySfx(kGarbageKinds[kind].eaten);
        if (m_rules.m_now.missed[kind]) PlaySfx(kGarbageKinds[kind].missed, kMissedVolume);
    }
    if (m_rules.m_now.tenSecondsLeft) g_speechManager->PlaySpeech(bkStringLwrCRC("sazzo_10secleft.wav"));
}

// It gets dark, but for a light of the winner's colour.
void QGM_GarbageGameState::Crown(int winner) {
    constexpr float kAmbient[] = {0.3f, 0.3f, 0.5f}, kRange = 250;
    constexpr int kColours[][3] = {{127, 127, 0}, {0, 0, 127}, {0, 127, 0}, {127, 50, 90}};  // by character
    std::ranges::copy(kAmbient, m_ambientColour);
    ResetAmbientLight();
    // The sun goes out too, so the new light has to be added and enabled after this.
    m_lightManager->DisableAllLightSources(0);
    QGM_LightSource* light = m_lightManager->AddLightSource(new QGM_LightSource(0));
    light->SetAsPositional(QGM_GarbageYard::GetCrown(winner).data(), kRange);
    const auto& [red, green, blue] = kColours[m_seats[winner].character];
    light->SetColour(red, green, blue);
    light->Enable();
}

void QGM_GarbageGameState::Draw() {
    // It must have a name: a temporary would be gone at the semicolon, while this one lasts until
    // the glows are drawn.
    const QGM_GarbageView view;
    QGM_MinigameState::Draw();
    m_yard.DrawGlows();
}

// ---- The stages, in order

void QGM_GarbageGameState::AwaitPricesSeen() {
    if (AnyPressed(QGM_BUTTON_A)) m_steps.Begin(COUNTDOWN);
}

void QGM_GarbageGameState::CountDown() {
    constexpr float kWait = 2;
    // The countdown isn't stepped until 2 seconds of the stage have passed.
    if (m_steps.GetTime() >= kWait && m_countdown.Step()) m_steps.Begin(PLAY);
}
