/*
 * Runs a game of the gallery through its stages: instructions if there are friends, countdown,
 * play, and a table of the shots. Step plays a step of the rules while the stage is PLAY, and
 * m_steps calls the functions of the other stages from the table in Rows. The rules decide
 * everything; gallery, shots, texts, strip and sounds only show what m_rules holds after its step,
 * except that the gallery tells the rules where the boards are.
 */
#include "vossaGameState.h"

#include <algorithm>

#include "core/ownView.h"
#include "effects/fxManager.h"
#include "effects/light.h"
#include "minigameTable.h"
#include "sound/sfxManager.h"

// What is made first lies on top.
QGM_VossaGameState::QGM_VossaGameState(const char* name, int variant, SG_Player_States* players, SG_Scores* scores)
    : QGM_MinigameState(name, variant, players, scores),
      m_rules(m_seats, variant, players->aiDifficulty),
      m_countdown(*m_overlayManager, m_row.announcer),
      m_strip(*m_overlayManager, m_seats),
      m_texts(*m_overlayManager, m_seats, m_rules.HasFriends()),
      m_shots(*m_lightManager, m_seats) {
    // It is night: rockets light up what they pass.
    constexpr float kAmbient[] = {0.9f, 0.9f, 1}, kDirection[] = {-0.3f, 1, -1, 0};
    std::ranges::copy(kAmbient, m_ambientColour);
    m_lightManager->AddSun(kDirection, 40, 40, 50);
}

void QGM_VossaGameState::Begin() {
    for (int seat = 0; seat < kSeats; ++seat) m_strip.SetScore(seat, 0);
    m_steps.Begin(m_rules.HasFriends() ? INSTRUCTIONS : COUNTDOWN);
}

std::span<const QGM_StepRow<QGM_VossaGameState>> QGM_VossaGameState::Rows() {
    using State = QGM_VossaGameState;
    // PLAY has no functions here because Play needs the pads, which only Step gets.
    static constexpr QGM_StepRow<State> kRows[] = {
        {INSTRUCTIONS, &State::ShowInstructions, &State::AwaitInstructionsSeen, &State::HideInstructions},
        {COUNTDOWN, nullptr, &State::CountDown},
        {PLAY},
        {SHOTS, &State::ShowShots, &State::AwaitShotsSeen}};
    return kRows;
}

void QGM_VossaGameState::Step(const QGM_SeatPads& pads) {
    if (m_steps.GetStep() == PLAY) Play(pads);
    // In every stage, so that the sparks of the last hit still fade behind the table of shots.
    m_gallery.FadePuffs();
    m_steps.Update(kStepSeconds);
}

// Reads what happened in the last step of the rules, so it has to run once after each of them:
// twice would play everything again.
void QGM_VossaGameState::PlaySounds() const {
    constexpr const char* kLasers[] = {"sfx\\lasers01.wav", "sfx\\laser02.wav", "sfx\\laser03.wav",
                                       "sfx\\laser04.wav"};  // by character
    constexpr float kDull = 0.4f;
    if (m_rules.m_now.raised >= 0) PlaySfx("sfx\\targetpopup.wav");
    for (const auto& hit : m_rules.m_now.hits) PlaySfx("sfx\\hittarget.wav", 1, hit.isGood ? 1 : kDull);
    for (int seat = 0; seat < kSeats; ++seat) {
        if (!m_rules.m_cursors[seat].hasFired) continue;
        PlaySfx(kLasers[m_seats[seat].character]);
        if (!m_seats[seat].isAI) m_fxManager->StartRumbleEffect("rocketrumble", seat);
    }
}

void QGM_VossaGameState::Draw() {
    // The rules aim through the same kVossaView. With another one here, rockets would miss what
    // lies under the cursor.
    const QGM_OwnView view(kVossaView.eye, kVossaView.target);
    QGM_MinigameState::Draw();
    m_gallery.Draw(m_rules);
    // The rules stand still by then, and rockets that were in the air would hang there.
    if (m_steps.GetStep() != SHOTS) m_shots.Draw(m_rules);
}

// ---- The stages, in order

// By somebody who plays. Where only computers do, anybody may.
void QGM_VossaGameState::AwaitInstructionsSeen() {
    const auto confirms = [](const QGM_SeatPad& pad) { return pad.Pressed(QGM_BUTTON_A); };
    // With people in the game, only the pads of the seats count; without, any pad does.
    if (CountPeople(m_seats) ? std::ranges::any_of(ReadSeatPads(m_seats), confirms) : AnyPressed(QGM_BUTTON_A))
        m_steps.Begin(COUNTDOWN);
}

void QGM_VossaGameState::CountDown() {
    constexpr float kWait = 2;
    // For two seconds the countdown isn't stepped at all, because && stops at the time.
    if (m_steps.GetTime() >= kWait && m_countdown.Step()) m_steps.Begin(PLAY);
}

void QGM_VossaGameState::Play(const QGM_SeatPads& pads) {
    // The rules go first: all that follows reads their m_now, which their next step clears. The
    // places that the gallery hands over count from that next step on.
    m_rules.Step(pads);
    m_gallery.Step(m_rules, m_seats);
    m_shots.Step(m_rules);
    for (int seat = 0; seat < kSeats; ++seat) m_strip.SetScore(seat, m_rules.m_cursors[seat].points);
    for (const auto& [seat, target, isGood] : m_rules.m_now.hits)
        if (!isGood) m_texts.ShowLoss(seat, m_rules.m_targets[target]);
    m_texts.Count(m_rules.m_hits);
    PlaySounds();
    // Asked last, so that the deciding hit still gets its score, its sparks and its sound.
    if (m_rules.IsOver()) m_steps.Begin(SHOTS);
}

void QGM_VossaGameState::ShowShots() {
    // From now on nobody steps m_shots, so a light that is on would stay on.
    m_shots.End();
    m_texts.ShowShots(m_rules);
}

// Whoever still fires doesn't close the table unseen.
void QGM_VossaGameState::AwaitShotsSeen() {
    constexpr float kSeconds = 1.5f;
    if (m_steps.GetTime() > kSeconds && AnyPressed(QGM_BUTTON_A)) HandBack(m_rules.GetPoints());
}
