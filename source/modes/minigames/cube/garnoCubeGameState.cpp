/*
 * Joins the rules of both variants to what is seen and heard. In each step the rules move first,
 * then the current row of the step table, then the boards and the cubes, so that everything reacts
 * to the same events. Play watches for a change of the rules' stage and passes it on once through
 * BeginStage to the boards, texts, clock and big cube. The memory game skips opening and
 * countdown; both variants end in the results, which hand back the points.
 */
#include "garnoCubeGameState.h"

#include "characters.h"
#include "core/ownView.h"
#include "effects/fxDrawing.h"
#include "effects/fxManager.h"
#include "effects/light.h"
#include "minigameTable.h"
#include "pixelPoint.h"
#include "resources/fileResources.h"
#include "resources/resourceManager.h"
#include "sound/sfxManager.h"

namespace {

constexpr float kCubeY = 50, kClockY = 180, kStripY = -165;

// The memory game: what the players have to do, and whether the big cube is there.
constexpr struct {
    const char* task;
    bool showsCube;
} kTasks[] = {{nullptr, false},
              {"STR_GARNOCUBE_WATCH_REMEMBER", true},
              {"STR_GARNOCUBE_WATCH_REMEMBER", true},
              {"STR_GARNOCUBE_YOUR_GO", false},
              {"STR_GARNOCUBE_REPLAY", true},
              {"STR_GARNOCUBE_REPLAY", true},
              {nullptr, false}};
// The table is indexed by the stage, so a new stage needs a row at its place; this stops the build
// if the number of rows no longer fits.
static_assert(std::size(kTasks) == QGM_CUBE_OVER + 1);

// The rules take a strength for each seat, but the players' data holds a single one for the game.
QGM_PerSeat<int> AllOf(int strength) {
    QGM_PerSeat<int> strengths;
    strengths.fill(strength);
    return strengths;
}

}  // namespace

// What is made first lies on top.
QGM_GarnoCubeGameState::QGM_GarnoCubeGameState(const char* name, int variant, SG_Player_States* players,
                                               SG_Scores* scores)
    : QGM_MinigameState(name, variant, players, scores),
      m_rules(m_seats, variant, AllOf(players->aiDifficulty)),
      m_countdown(*m_overlayManager, m_row.announcer),
      m_texts(*m_overlayManager),
      m_strip(*m_overlayManager, m_seats, kStripY, m_rules.IsMemory() ? "STR_LIVES" : nullptr),
      m_clock(*m_overlayManager, {QGM_MINIGAME_GARNOCUBE, "sfx"}, 60, kClockY),
      m_cube(0, kCubeY, 1) {
    for (int seat = 0; seat < kSeats; ++seat) {
        // Seats that do not play keep an empty board, which is why loops over m_boards test for
        // it.
        if (!m_seats[seat].plays) continue;
        m_boards[seat] = std::make_unique<QGM_GarnoCubeBoard>(*m_overlayManager, seat, m_seats[seat]);
        m_sadPortraits[seat] = LoadForCharacter(MinigamePackageName(QGM_MINIGAME_GARNOCUBE),
                                                "textures\\char_{name}_lose.tga", m_seats[seat].character);
    }
    constexpr float kTowardsLight[4] = {0.5f, 0, -1, 1};
    m_lightManager->AddSun(kTowardsLight, 127, 127, 127);
    SetEnvironmentMap(MinigamePackageName(QGM_MINIGAME_GARNOCUBE).c_str(), "textures\\envir01.bmp");
}

void QGM_GarnoCubeGameState::Begin() {
    m_fxManager->StartEffect("battleswirl", nullptr, kUntilStopped, 0);
    // The big cube starts with the first colour in front, without a roll.
    m_cube.ShowFace(m_rules.GetColour(0));
    // The memory game needs no countdown, as its players first watch; they are told to get ready
    // when it is their turn to answer.
    m_steps.Begin(m_rules.IsMemory() ? PLAY : OPENING);
}

std::span<const QGM_StepRow<QGM_GarnoCubeGameState>> QGM_GarnoCubeGameState::Rows() {
    using State = QGM_GarnoCubeGameState;
    // Each row has what is done on entering a step and what is done while it lasts.
    static constexpr QGM_StepRow<State> kRows[] = {{OPENING, nullptr, &State::AwaitCountdown},
                                                   {COUNTDOWN, nullptr, &State::CountDown},
                                                   {PLAY, &State::StartGame, &State::Play},
                                                   {RESULTS, &State::ShowResults, &State::Celebrate}};
    return kRows;
}

void QGM_GarnoCubeGameState::Step(const QGM_SeatPads& pads) {
    // The rules stand still until play begins, but go on during the results. They come before the
    // rest because the boards and Play read what happened in this very step, such as an answer or
    // a colour just shown.
    if (m_steps.GetStep() >= PLAY) m_rules.Step(pads);
    m_steps.Update(kStepSeconds);
    // After the update above, so that a board has been told of a new stage before it steps through
    // it.
    for (const auto& board : m_boards)
        if (board) board->Step(m_rules);
    m_cube.Step();
    m_sparkles.Update();
}

void QGM_GarnoCubeGameState::Show(float) {
    for (int seat = 0; seat < kSeats; ++seat) {
        const QGM_GarnoCubePlayer& player = m_rules.m_players[seat];
        if (m_seats[seat].plays) m_strip.SetScore(seat, m_rules.IsMemory() ? player.lives : player.points);
    }
    // The memory game has time to show only while players answer; the other variant shows it
    // throughout play.
    if (m_steps.GetStep() == PLAY && (!m_rules.IsMemory() || m_stage == QGM_CUBE_ANSWER))
        m_clock.Show(m_rules.GetSeconds());
}

void QGM_GarnoCubeGameState::Draw() {
    const QGM_OwnView view(kMinigameView.eye, kMinigameView.target);
    m_fxManager->DrawBackgroundFx();
    // From back to front: the grounds, then the cubes, then the portraits and signs that must
    // cover them, and the sparkles over it all.
    DrawBoards([](const QGM_GarnoCubeBoard& board) { board.DrawGround(); });
    {
        // The braces end the life of these states before the covers are drawn.
        const QGM_RenderStates states({{BRENDERSTATE_DEPTHCOMPARE, BDEPTH_LESS}});
        RenderAllActors();
        RenderAllActorsAlpha();
    }
    DrawBoards([this](const QGM_GarnoCubeBoard& board) { board.DrawCover(m_rules); });
    DrawSparkles();
}

template <class Action>
void QGM_GarnoCubeGameState::DrawBoards(Action draw) const {
    // Both objects must live through the whole loop, since the boards draw in pixels and set up
    // neither themselves.
    const QGM_ScreenSpace space;
    const QGM_FxScreenStates states(1);
    for (const auto& board : m_boards)
        if (board) draw(*board);
}

void QGM_GarnoCubeGameState::DrawSparkles() const {
    const QGM_FxBlending blending(BBLEND_ALPHA);
    const QGM_RenderStates states({{BRENDERSTATE_CULL, BCULL_NONE}, {BRENDERSTATE_DEPTHCOMPARE, BDEPTH_ALWAYS}});
    bdSetIdentityObjectMatrix();
    bdSetTexture(0, nullptr);
    m_sparkles.Draw([](float light, int kind) {
        // The kind chooses the row, so only 0 to 3 may occur: white, reddish, bluish and greenish.
        constexpr float kColours[][3] = {{2, 2, 2}, {2, 1, 1}, {1, 1, 2}, {1, 2, 1}};
        const auto& [red, green, blue] = kColours[kind];
        return MakeColour(red, green, blue, light);
    });
}

// ---- The stages, in order

void QGM_GarnoCubeGameState::AwaitCountdown() {
    constexpr float kSeconds = 2;
    // Two seconds to look around before the countdown, which adds its own silent moment in front
    // of the "3".
    if (m_steps.GetTime() >= kSeconds) m_steps.Begin(COUNTDOWN);
}

void QGM_GarnoCubeGameState::CountDown() {
    // Leaving the step at "go" also ends the calls to the countdown, which must not run on past
    // it.
    if (m_countdown.Step()) m_steps.Begin(PLAY);
}

void QGM_GarnoCubeGameState::StartGame() {
    constexpr float kHurrySeconds = 10;
    m_rules.Start();
    // In the memory game the clock starts anew with each answering stage instead, in BeginStage.
    if (!m_rules.IsMemory()) m_clock.Start({m_rules.GetMostSeconds(), kHurrySeconds});
}

void QGM_GarnoCubeGameState::Play() {
    // A stage is compared with the last one handled, so BeginStage runs once for each change. It
    // comes before the test for the end, so that the boards hear of the last stage before the
    // results begin.
    if (m_stage != m_rules.GetStage()) BeginStage();
    if (m_rules.GetShownNow() != QGM_CUBE_NOTHING) {
        m_cube.TurnToFace(m_rules.GetShownNow());
        PlayGarnoCubeNote(m_rules.GetShownNow());
    }
    if (m_rules.IsOver()) m_steps.Begin(RESULTS);
}

void QGM_GarnoCubeGameState::BeginStage() {
    m_stage = m_rules.GetStage();
    for (int seat = 0; seat < kSeats; ++seat) {
        if (!m_boards[seat]) continue;
        m_boards[seat]->BeginStage(m_rules);
        // Done again at each later stage, which changes nothing more: the seat just gets the same
        // sad portrait.
        if (!m_rules.m_players[seat].lives) m_strip.SetPortrait(seat, m_sadPortraits[seat]);
    }
    if (!m_rules.IsMemory()) return;
    m_texts.ShowTask(kTasks[m_stage].task);
    // The big cube has size 1, so a growth of -1 shrinks and fades it to nothing, and 0 brings it
    // back.
    m_cube.Grow(kTasks[m_stage].showsCube ? 0 : -1);
    switch (m_stage) {
        case QGM_CUBE_ROUND: m_texts.ShowRound(m_rules.GetLength()); return;
        case QGM_CUBE_SHOW:
            // Set at once while the cube may still be growing. If the first colour shown is this
            // one, TurnToFace then finds it in front and only adds the flourish.
            m_cube.ShowFace(m_rules.GetColour(0));
            m_clock.Show(0);
            return;
        case QGM_CUBE_ANSWER:
            m_texts.ShowReady();
            // Each answering stage gets its full time again, and the replay stops the clock.
            m_clock.Start({m_rules.GetMostSeconds()});
            return;
        case QGM_CUBE_REPLAY: m_clock.Stop(); return;
        default: return;
    }
}

void QGM_GarnoCubeGameState::ShowResults() {
    // For the variant whose clock has run since StartGame; the memory game has already stopped its
    // own at the replay.
    m_clock.Stop();
    PlaySfx("sfx\\win game.wav");
}

void QGM_GarnoCubeGameState::Celebrate() {
    constexpr int kStepsOfBurst = 32, kBurst = 16;
    constexpr float kSeconds = 5, kLift = 1;
    // The points go back after five seconds, and the return keeps further bursts from starting.
    if (m_steps.GetTime() >= kSeconds) return HandBack(m_rules.GetPoints());
    // Lets through one step in 32, beginning with the first, which makes about ten bursts in the
    // five seconds.
    if (m_resultSteps++ % kStepsOfBurst) return;
    for (int seat = 0; seat < kSeats; ++seat)
        if (m_rules.IsAhead(seat))
            m_sparkles.Start(PointAtPixel(m_boards[seat]->GetX(), m_boards[seat]->GetY()), kBurst, kLift);
}
