/*
 * Runs the minigame as a ring of stages: show what to count, count down, play, show the results
 * and begin again. The rules own all counts and the round number; hall, taps, rows and board only
 * read them or are handed values from them. Each stage is a row of member functions for entering,
 * waiting and leaving, and the waiting function begins the next stage. The variant with three
 * kinds puts the true counts between play and results. The ring is left in ShowTargets, when the
 * rules have no further round.
 */
#include "spotterGameState.h"

#include <cmath>
#include <string>

#include "bKernel/text.h"
#include "bMaths/random.h"
#include "core/ownView.h"
#include "effects/fxManager.h"
#include "effects/light.h"
#include "minigameFile.h"
#include "minigameTable.h"
#include "overlays/pieces.h"
#include "resources/stringTable.h"
#include "sound/sfxManager.h"
#include "sound/sfxResource.h"
#include "sound/speechManager.h"

constexpr char kBlur[] = "testblur";

// What is made first lies on top.
QGM_SpotterGameState::QGM_SpotterGameState(const char* name, int variant, SG_Player_States* players,
                                           SG_Scores* scores)
    : QGM_MinigameState(name, variant, players, scores),
      m_rules(m_seats, variant),
      m_round(AddText(AddSet(*m_overlayManager, "Round"), {0, 0, QGM_TEXT_SHADOW, kUnseen})),
      m_countdown(*m_overlayManager, m_row.announcer, {.growth = 4}),
      m_taps(*m_overlayManager, m_seats),
      m_counts(*m_overlayManager, m_seats, m_rules.CountsKindsApart()),
      m_board(*m_overlayManager),
      m_machines(LoadMinigameFile<QGM_SfxResource>(QGM_MINIGAME_MGAMES6, "soundfx\\factoryloop.wav")) {
    constexpr float kDirection[4] = {-0.8639f, 0.2592f, -0.4319f, 1};
    m_lightManager->AddSun(kDirection, 105, 114, 114);
}

std::span<const QGM_StepRow<QGM_SpotterGameState>> QGM_SpotterGameState::Rows() {
    using State = QGM_SpotterGameState;
    // The span that is returned points into this table, so it has to be static to outlive the
    // call.
    static constexpr QGM_StepRow<State> kRows[] = {
        {INSTRUCTIONS, &State::ShowTargets, &State::AwaitTargetsSeen, &State::LeaveTargets},
        {COUNTDOWN, &State::ShowRound, &State::CountDown},
        {PLAY, &State::StartMachines, &State::Play, &State::EndRound},
        {TRUECOUNTS, &State::ShowTrueCounts, &State::AwaitTrueCountsSeen},
        {RESULTS, &State::ShowResults, &State::AwaitResultsSeen, &State::LeaveResults}};
    return kRows;
}

void QGM_SpotterGameState::Begin() { m_steps.Begin(INSTRUCTIONS); }

void QGM_SpotterGameState::Step(const QGM_SeatPads& pads) {
    // The seed is set anew at each step, so what is drawn later in the step follows from the
    // timer. The remainder keeps it below 23000: 24.5 seconds give 1.5 and thus 1500.
    bmSRand(uint32_t(std::fmod(m_timer, 23.0f) * 1000));
    if (m_steps.GetStep() == PLAY) {
        m_rules.Step(pads);
        // This has to follow each step of the rules, exactly once: a robot that has just been sent
        // has made 0 steps only until the next one, and that is how the hall notices it.
        m_hall.Follow(m_rules);
        m_taps.Step(m_rules);
        for (int seat = 0; seat < kSeats; ++seat) {
            const auto& now = m_rules.m_players[seat].now;
            if (now.added) PlaySeatSfx("soundfx\\spot 0", seat);
            if (now.removed) PlaySfx("soundfx\\removerobot.wav");
        }
    }
    m_steps.Update(kStepSeconds);
}

void QGM_SpotterGameState::Show(float) { m_hall.Show(m_rules, m_timer); }

void QGM_SpotterGameState::Draw() {
    // The view has a name so that it lasts until the base class has drawn everything.
    const QGM_OwnView view(kSpotterEye, kSpotterTarget);
    QGM_MinigameState::Draw();
}

bool QGM_SpotterGameState::IsSeen() {
    constexpr float kReadingSeconds = 3;
    // The time counts from the start of the stage, so a press within the first three seconds does
    // nothing. After that the prompt is asked for at every step until somebody presses.
    if (m_steps.GetTime() < kReadingSeconds) return false;
    m_board.ShowPrompt();
    return AnyPressed(QGM_BUTTON_A);
}

// ---- The stages, in order

void QGM_SpotterGameState::ShowTargets() {
    constexpr struct {
        const char* text;
        const char* speech;
    } kRounds[] = {{"STR_SPOTTER_COUNT_ROBOTS", "sazzo_countthe#.wav"},
                   {"STR_SPOTTER_COUNT_MORE_ROBOTS", "sazzo_countthe.wav"},
                   {"STR_SPOTTER_COUNT_ALL_ROBOTS", "sazzo_countall.wav"}};
    m_rules.BeginRound();
    // This check comes before anything is opened, blurred or paused, and it keeps the round within
    // 1 to 3 for the index into kRounds below.
    if (m_rules.IsOver()) return HandBack(m_rules.GetPoints());
    EnablePause(0);
    m_fxManager->StartEffect(kBlur, nullptr, kUntilStopped, 0);
    m_board.SetRobots(m_rules.GetTargets());
    if (m_rules.CountsKindsApart()) {
        m_board.Open(g_strings->String("STR_SPOTTER_FOR_EACH"));
        // These labels stand in the order of the targets and of the buttons in
        // QGM_SpotterRules::Count. Change one and the others must change too, or players press the
        // wrong button for a robot.
        m_board.ShowRobots({u"@(S)", u"@(X)", u"@(Z)"});
        return;
    }
    const auto& [text, speech] = kRounds[m_rules.GetRound() - 1];
    m_board.Open(g_strings->String(text));
    m_board.ShowRobots({});
    g_speechManager->PlaySpeech(bkStringLwrCRC(speech));
}

void QGM_SpotterGameState::AwaitTargetsSeen() {
    if (IsSeen()) m_steps.Begin(COUNTDOWN);
}

void QGM_SpotterGameState::LeaveTargets() {
    m_board.Close();
    // Blur and pause are undone here as a pair with ShowTargets, so play runs sharp and can be
    // paused.
    m_fxManager->StopEffect(kBlur);
    EnablePause(1);
}

void QGM_SpotterGameState::ShowRound() {
    char16_t text[32];
    bkStringSprintf16(text, std::size(text), "%S %d", g_strings->String("STR_GARNOCUBE_ROUND"), m_rules.GetRound());
    m_round->SetString(text);
    // Size and colour are set back first, because the last round left the text large and
    // transparent.
    m_round->SetInfo(QGM_INFO_SCALE, 2, 2, 0, 0);
    m_round->SetInfo(QGM_INFO_COLOUR, 1, 1, 1, 1);
    m_round->AlterTo(QGM_INFO_SCALE, 4, 4, 0, 0, 1);
    m_round->AlterTo(QGM_INFO_COLOUR, 1, 1, 1, 0, 1.2f, 0, 0, QGM_TASK_EASEOUT);
    m_countdown.Restart();
}

void QGM_SpotterGameState::CountDown() {
    constexpr float kRoundSeconds = 1.2f;
    // The countdown is not stepped until the round's title has faded, which takes the same 1.2
    // seconds in ShowRound.
    if (m_steps.GetTime() >= kRoundSeconds && m_countdown.Step()) m_steps.Begin(PLAY);
}

void QGM_SpotterGameState::StartMachines() { m_machines->PlaySfx(1, 1, 0, 1, nullptr, 40); }

void QGM_SpotterGameState::Play() {
    // The rules report the end only when the last robot has left, so nobody is still on the way
    // when the stage changes.
    if (m_rules.IsRoundOver()) m_steps.Begin(m_rules.CountsKindsApart() ? TRUECOUNTS : RESULTS);
}

void QGM_SpotterGameState::EndRound() {
    m_machines->StopSample();
    // This settles the computers' counts and the points, and has to happen before ShowResults
    // reads them.
    m_rules.EndRound();
    g_speechManager->PlaySpeech(bkStringLwrCRC((std::string(m_row.announcer) + "_roundover.wav").c_str()));
}

void QGM_SpotterGameState::ShowTrueCounts() {
    std::vector<std::u16string> labels;
    for (const int count : m_rules.GetTrueCounts()) {
        char16_t text[16];
        bkStringSprintf16(text, std::size(text), "%d", count);
        labels.push_back(text);
    }
    // TRUECOUNTS has no function for leaving: the board stays open for RESULTS, and LeaveResults
    // closes it.
    m_board.Open(g_strings->String("STR_SPOTTER_SHOULD_OF_COUNTED"));
    m_board.ShowRobots(labels);
}

void QGM_SpotterGameState::AwaitTrueCountsSeen() {
    if (IsSeen()) m_steps.Begin(RESULTS);
}

void QGM_SpotterGameState::ShowResults() {
    if (m_rules.CountsKindsApart()) {
        m_board.HideRobots();
        m_board.Open(g_strings->String("STR_SPOTTER_ROBOTS_SPOTTED"));
    } else {
        char16_t text[64];
        // In this variant only the first count is in use, even when several kinds were to be
        // counted, as they are added together.
        bkStringSprintf16(text, std::size(text), "%S %d %S", g_strings->String("STR_SPOTTER_SHOULD_OF_COUNTED"),
                          m_rules.GetTrueCounts()[0], g_strings->String("STR_SPOTTER_ROBOTS"));
        m_board.Open(text);
    }
    m_counts.Show(m_rules);
}

void QGM_SpotterGameState::AwaitResultsSeen() {
    // The last round goes this way as well; ShowTargets then finds that the game is over.
    if (IsSeen()) m_steps.Begin(INSTRUCTIONS);
}

void QGM_SpotterGameState::LeaveResults() {
    m_counts.Hide();
    m_board.Close();
}
