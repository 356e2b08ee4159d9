/*
 * Runs a memory game through three stages: countdown, play and a last look at the picture. Step
 * stores the pads and lets m_steps call the methods that Rows lists for the current stage; a stage
 * starts the next one through m_steps.Begin. During play the rules move first, and board, markers,
 * sounds, scores and clock then show the outcome. The variant decides whether players take turns,
 * and only then are there a clock and greetings.
 */
#include "memoryGameState.h"

#include "bKernel/text.h"
#include "characters.h"
#include "minigameFile.h"
#include "minigameTable.h"
#include "overlays/menuLook.h"
#include "resources/stringTable.h"
#include "sound/speechManager.h"

namespace {

constexpr float kStripY = -148, kClockY = -85, kMessageY = 210;
constexpr QGM_ClockFiles kClockFiles = {.package = QGM_MINIGAME_MGAMES3, .sounds = nullptr};

// With each pair, by character.
constexpr const char* kCheers[] = {"sazzo_shortcheer.wav", "halden_victory_short.wav", "pikkel_cheershort.wav",
                                   "lorna_victoryshort.wav"};

}  // namespace

// What is made first lies on top.
QGM_MemoryGameState::QGM_MemoryGameState(const char* name, int variant, SG_Player_States* players,
                                         SG_Scores* scores)
    : QGM_MinigameState(name, variant, players, scores),
      m_rules(m_seats, variant, players->aiDifficulty),
      m_countdown(*m_overlayManager, m_row.announcer, {.seconds = 1.2f}),
      m_message(AddText(AddSet(*m_overlayManager, "Turn"), {0, kMessageY, 0, kMenuRed})),
      m_strip(*m_overlayManager, m_seats, kStripY),
      m_clock(m_rules.TakesTurns() ? std::make_unique<QGM_BarClock>(*m_overlayManager, kClockFiles, kClockY)
                                   : nullptr),
      m_markers(*m_overlayManager, m_seats, m_rules),
      m_board(*m_overlayManager, m_seats, m_rules) {}

void QGM_MemoryGameState::Begin() {
    for (int seat = 0; seat < kSeats; ++seat) m_strip.SetScore(seat, 0);
    if (m_rules.TakesTurns()) GreetTurn();
    m_steps.Begin(COUNTDOWN);
}

std::span<const QGM_StepRow<QGM_MemoryGameState>> QGM_MemoryGameState::Rows() {
    using State = QGM_MemoryGameState;
    // The second entry runs when a stage begins, the third in each step of it; the countdown needs
    // no beginning.
    static constexpr QGM_StepRow<State> kRows[] = {{COUNTDOWN, nullptr, &State::CountDown},
                                                   {PLAY, &State::BeginPlay, &State::Play},
                                                   {OVER, &State::ShowPicture, &State::AwaitEnd}};
    return kRows;
}

void QGM_MemoryGameState::Step(const QGM_SeatPads& pads) {
    // The methods of the stages take no arguments, so Play reads the pads from here.
    m_pads = pads;
    m_steps.Update(kStepSeconds);
}

void QGM_MemoryGameState::PlaySounds() const {
    for (int seat = 0; seat < kSeats; ++seat) {
        const auto& now = m_rules.m_players[seat].now;
        if (now.moved) PlaySeatSfx("soundfx\\leftright 0", seat);
        if (now.turned != kNoCard) PlaySeatSfx("soundfx\\cardturn", seat);
        if (now.missed != kNoCard) PlaySeatSfx("soundfx\\match unsuccess 0", seat);
        // Only the first card of the pair is asked, so that two cards give one cheer.
        if (now.pair[0] != kNoCard) g_speechManager->PlaySpeech(bkStringLwrCRC(kCheers[m_seats[seat].character]));
    }
}

// "Player 2, it's your turn".
void QGM_MemoryGameState::GreetTurn() {
    constexpr float kOthersAlpha = 0.2f;
    m_shownTurn = m_rules.GetTurn();
    m_markers.GreetTurn();
    for (int seat = 0; seat < kSeats; ++seat) m_strip.DimPortrait(seat, seat == m_shownTurn ? 1 : kOthersAlpha, 0);
    char16_t text[64];
    // Seats count from 0 but players from 1, so seat 1 is greeted as player 2.
    bkStringSprintf16(text, std::size(text), "%S %d %S", g_strings->String("STR_MINIGAMES_MASTER_PLAYER"),
                      m_shownTurn + 1, g_strings->String("STR_WIMBO_TAKE_YOUR_TURN"));
    m_message->SetString(text);
    SetAlpha(m_message, 1);
    // The message stays for a second, then fades for another.
    SetAlpha(m_message, 0, 1, 1);
}

// ---- The stages, in order

void QGM_MemoryGameState::CountDown() {
    // The rules don't step before this is done, so no marker moves, and cards that lie open can be
    // studied for as long as the countdown lasts.
    if (m_countdown.Step()) m_steps.Begin(PLAY);
}

void QGM_MemoryGameState::BeginPlay() {
    m_board.CoverAll();
    if (m_clock) m_clock->Start({m_rules.GetMostTurnSeconds()});
}

void QGM_MemoryGameState::Play() {
    m_rules.Step(m_pads);
    m_board.Step();
    m_markers.Step();
    PlaySounds();
    for (int seat = 0; seat < kSeats; ++seat) m_strip.SetScore(seat, m_rules.m_players[seat].pairs);
    if (m_clock) m_clock->Show(m_rules.GetTurnSeconds());
    // A seat that keeps its turn isn't greeted again.
    if (m_rules.TakesTurns() && m_rules.GetTurn() != m_shownTurn) GreetTurn();
    // Asked last, so that the final pair is still shown, cheered and counted.
    if (m_rules.IsOver()) m_steps.Begin(OVER);
}

// The result counts from here on, even for those who don't wait.
void QGM_MemoryGameState::ShowPicture() {
    SetResult(m_rules.GetPoints());
    m_board.End();
    m_markers.End();
    // Undoes the dimming by GreetTurn; seats that don't play are left as they are.
    for (int seat = 0; seat < kSeats; ++seat)
        if (m_seats[seat].plays) m_strip.DimPortrait(seat, 1, 1);
}

void QGM_MemoryGameState::AwaitEnd() {
    constexpr float kSeconds = 5;
    // The cards take one of these seconds to fade, so the picture lies bare for about four.
    if (m_steps.GetTime() >= kSeconds) RequestShutdown();
}
