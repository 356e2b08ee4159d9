/*
 * Keeps the rules as a chain of stages that Step drives one fixed step at a time. In the memory
 * variant it runs round, show, ready, answer, replay, pause and back; in the other the replay is
 * left out, the first round starts at the answers, and a step count ends the game. Stage handlers
 * take no arguments, so Step passes them the pads through m_pads. What has just happened stays in
 * m_shownNow and each player's now until the next Step clears it.
 */
#include "garnoCubeRules.h"

#include <algorithm>
#include <functional>
#include <set>

#include "bMaths/random.h"

namespace {

constexpr int kSecond = 60;  // steps
constexpr int kGameSteps = 60 * kSecond;
constexpr int kPauseSteps = 2 * kSecond;
constexpr int kShowSteps = kSecond, kReplaySteps = kSecond / 2;  // of a colour

bool IsThrough(const QGM_GarnoCubePlayer& player) { return player.isDone || !player.lives; }

}  // namespace

// No colour comes three times in a row.
QGM_GarnoCubeRules::QGM_GarnoCubeRules(const QGM_Seats& seats, int variant, const QGM_PerSeat<int>& strengths)
    : m_seats(seats), m_variant(variant) {
    for (size_t i = 0; i < m_sequence.size(); ++i) {
        int colour = bmRand() % 3;
        // After two equal colours a third one moves on to the next: 2, 2, 2 becomes 2, 2, 0.
        if (i >= 2 && colour == m_sequence[i - 1] && colour == m_sequence[i - 2]) colour = (colour + 1) % 3;
        m_sequence[i] = EGarnoCubeColour(colour);
    }
    for (int seat = 0; seat < kSeats; ++seat) {
        // An empty seat counts as out from the start, so that WatchPlayers doesn't wait for it.
        if (!seats[seat].plays) m_players[seat].lives = 0;
        if (seats[seat].isAI) PrepareAi(m_players[seat], strengths[seat]);
    }
}

std::span<const QGM_StepRow<QGM_GarnoCubeRules>> QGM_GarnoCubeRules::Rows() {
    using Rules = QGM_GarnoCubeRules;
    static constexpr QGM_StepRow<Rules> kRows[] = {{QGM_CUBE_ROUND, nullptr, &Rules::AwaitShow},
                                                   {QGM_CUBE_SHOW, &Rules::BeginSequence, &Rules::ShowSequence},
                                                   {QGM_CUBE_READY, nullptr, &Rules::AwaitAnswers},
                                                   {QGM_CUBE_ANSWER, &Rules::BeginAnswers, &Rules::WatchPlayers},
                                                   {QGM_CUBE_REPLAY, &Rules::BeginSequence, &Rules::ReplaySequence},
                                                   {QGM_CUBE_PAUSE, &Rules::EndRound, &Rules::AwaitRound},
                                                   {QGM_CUBE_OVER}};
    return kRows;
}

// The first colour of the second variant is seen during the countdown.
void QGM_GarnoCubeRules::Start() { m_stages.Begin(IsMemory() ? QGM_CUBE_ROUND : QGM_CUBE_ANSWER); }

void QGM_GarnoCubeRules::Step(const QGM_SeatPads& pads) {
    m_pads = pads;
    m_shownNow = QGM_CUBE_NOTHING;
    for (QGM_GarnoCubePlayer& player : m_players) player.now = {};
    // Steps count in the second variant alone, since && stops at IsMemory() first. At step 3600
    // the game ends whatever the stage, and IsOver() keeps the end from beginning again.
    if (!IsMemory() && ++m_steps >= kGameSteps && !IsOver()) m_stages.Begin(QGM_CUBE_OVER);
    m_stages.Update(1);
}

void QGM_GarnoCubeRules::AwaitShow() {
    if (m_stages.GetTime() > kPauseSteps) m_stages.Begin(QGM_CUBE_SHOW);
}

// ---- The big cube

void QGM_GarnoCubeRules::BeginSequence() { m_shown = 0; }

// A colour comes when the time of the stage is a multiple of stepsOfColour. m_shown is already
// past it on return, so the caller finds its index at m_shown - 1.
bool QGM_GarnoCubeRules::ShowNext(int stepsOfColour) {
    if (int(m_stages.GetTime()) % stepsOfColour) return false;
    m_shownNow = GetColour(m_shown++);
    return true;
}

void QGM_GarnoCubeRules::ShowSequence() {
    if (ShowNext(kShowSteps) && m_shown == m_length) m_stages.Begin(QGM_CUBE_READY);
}

void QGM_GarnoCubeRules::ReplaySequence() {
    if (!ShowNext(kReplaySteps)) return;
    for (QGM_GarnoCubePlayer& player : m_players) {
        // The replay of a player stops at the first mistake, so correct counts the right answers
        // before it. Answers not given in time are still QGM_CUBE_NOTHING, which matches no
        // colour: with 2 of 4 given, the third fails at the latest.
        if (!player.lives || player.failed) continue;
        player.now.colour = player.answers[m_shown - 1];
        player.now.colour == m_shownNow ? void(++player.correct) : Fail(player);
    }
    if (m_shown == m_length) m_stages.Begin(QGM_CUBE_PAUSE);
}

// ---- The answers

void QGM_GarnoCubeRules::AwaitAnswers() {
    if (!IsMemory() || m_stages.GetTime() > kPauseSteps) m_stages.Begin(QGM_CUBE_ANSWER);
}

void QGM_GarnoCubeRules::BeginAnswers() {
    m_answerSteps = m_places = 0;
    for (QGM_GarnoCubePlayer& player : m_players) {
        player.answers.fill(QGM_CUBE_NOTHING);
        player.answered = player.correct = player.place = 0;
        player.isDone = player.failed = false;
    }
}

int QGM_GarnoCubeRules::GetAnswerSteps() const {
    if (!IsMemory()) return 2 * kSecond;
    // That is 3 seconds for one colour, 5 for two and 7 for four.
    return (m_length == 1 ? 3 : m_length + 3) * kSecond;
}

void QGM_GarnoCubeRules::WatchPlayers() {
    ++m_answerSteps;
    for (int seat = 0; seat < kSeats; ++seat)
        if (!IsThrough(m_players[seat])) WatchPlayer(seat);
    if (std::ranges::all_of(m_players, IsThrough)) m_stages.Begin(IsMemory() ? QGM_CUBE_REPLAY : QGM_CUBE_PAUSE);
}

// In the first variant mistakes come out in the replay.
void QGM_GarnoCubeRules::WatchPlayer(int seat) {
    QGM_GarnoCubePlayer& player = m_players[seat];
    const bool isLate = m_answerSteps > GetAnswerSteps();
    if (!isLate) {
        const EGarnoCubeColour colour = m_seats[seat].isAI ? AskTheAi(player) : GetInput(m_pads[seat]);
        if (colour == QGM_CUBE_NOTHING) return;
        player.now.colour = player.answers[player.answered++] = colour;
    }
    player.isDone = isLate || player.answered == m_length;
    if (IsMemory()) return;
    // Rounds of the second variant have one colour, so the first answer decides. Whoever is late
    // still has QGM_CUBE_NOTHING there, which is a mistake. Right answers in the same step take
    // their places in the order of the seats.
    if (player.answers[0] == GetColour(0))
        player.place = ++m_places;
    else
        Fail(player);
}

// Of several at once the last one counts.
EGarnoCubeColour QGM_GarnoCubeRules::GetInput(const QGM_SeatPad& pad) {
    // The first match in this table wins: Z together with B gives blue.
    constexpr std::pair<QGM_EButton, EGarnoCubeColour> kButtons[] = {
        {QGM_BUTTON_Z, QGM_CUBE_BLUE}, {QGM_BUTTON_A, QGM_CUBE_GREEN}, {QGM_BUTTON_B, QGM_CUBE_RED}};
    for (const auto& [button, colour] : kButtons)
        if (pad.Pressed(button)) return colour;
    return QGM_CUBE_NOTHING;
}

void QGM_GarnoCubeRules::Fail(QGM_GarnoCubePlayer& player) { player.failed = player.now.failed = true; }

// ---- The end of a round

void QGM_GarnoCubeRules::EndRound() {
    for (QGM_GarnoCubePlayer& player : m_players) {
        // Lives go before rounds are counted, so whoever loses the last one hasn't survived this
        // round. With four seats the first place brings 4 points and the second 3.
        if (IsMemory() && player.lives && player.failed) --player.lives;
        if (player.place) player.points += kSeats + 1 - player.place;
        if (player.lives) ++player.rounds;
    }
    if (!IsMemory()) return;
    if (IsDecided() || m_length == kGarnoCubeMost) m_stages.Begin(QGM_CUBE_OVER);
    if (IsLeftToComputers())
        for (QGM_GarnoCubePlayer& player : m_players) player.ai.strength = 0;
}

// One alone plays for as long as they can.
bool QGM_GarnoCubeRules::IsDecided() const {
    const auto alive = std::ranges::count_if(m_players, &QGM_GarnoCubePlayer::lives);
    // With three players the game ends when one is left; whoever started alone goes on until their
    // own lives are gone.
    return alive == 0 || (alive == 1 && CountPlaying(m_seats) > 1);
}

// Nobody wants to watch them for long.
bool QGM_GarnoCubeRules::IsLeftToComputers() const {
    for (int seat = 0; seat < kSeats; ++seat)
        if (m_players[seat].lives && !m_seats[seat].isAI) return false;
    return CountPeople(m_seats) > 0;
}

void QGM_GarnoCubeRules::AwaitRound() {
    if (m_stages.GetTime() <= (IsMemory() ? kPauseSteps : kSecond)) return;
    // A memory round keeps its start and gets one colour longer; the other variant moves on to the
    // next single colour. Its pause takes more than 60 of the 3600 steps, so m_first stays below
    // 60, well inside m_sequence.
    IsMemory() ? ++m_length : ++m_first;
    m_stages.Begin(IsMemory() ? QGM_CUBE_ROUND : QGM_CUBE_SHOW);
}

// ---- The result

float QGM_GarnoCubeRules::GetMostSeconds() const {
    return float(IsMemory() ? GetAnswerSteps() : kGameSteps) * kStepSeconds;
}

// In the first variant the best have 4, the next best 3, and so on. Who is level has the same.
QGM_PerSeat<int> QGM_GarnoCubeRules::GetPoints() const {
    QGM_PerSeat<int> points = {};
    const auto resultOf = [](const QGM_GarnoCubePlayer& player) {
        return std::pair(player.rounds, player.correct);
    };
    // The set keeps each different result once, best first, by rounds and then by correct answers.
    // The position of a result is thus the number of better ones: (5, 2), (5, 2) and (3, 1) bring
    // 4, 4 and 3 points.
    std::set<std::pair<int, int>, std::greater<>> results;
    for (int seat = 0; seat < kSeats; ++seat)
        if (m_seats[seat].plays) results.insert(resultOf(m_players[seat]));
    for (int seat = 0; seat < kSeats; ++seat) {
        const QGM_GarnoCubePlayer& player = m_players[seat];
        if (!m_seats[seat].plays) continue;
        const auto better = std::distance(results.begin(), results.find(resultOf(player)));
        points[seat] = IsMemory() ? kSeats - int(better) : player.points;
    }
    return points;
}

bool QGM_GarnoCubeRules::IsAhead(int seat) const {
    const QGM_PerSeat<int> points = GetPoints();
    // Empty seats have 0 points too, and without the first test would be level with the best while
    // nobody has scored.
    return m_seats[seat].plays && points[seat] == std::ranges::max(points);
}
