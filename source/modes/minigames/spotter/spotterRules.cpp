/*
 * Decides what is counted, which robots come, and what each count is worth. BeginRound picks the
 * targets, Step takes the presses, moves the robots on and sends new ones, and EndRound lets the
 * computers count and adds the points. True counts rise when a robot sets out, and a round ends
 * only after the last has left. Targets, true counts and player counts share one order, so an
 * index means the same in each when kinds are counted apart.
 */
#include "spotterRules.h"

#include <algorithm>
#include <cstdlib>
#include <span>
#include <utility>

#include "bMaths/random.h"

namespace {

struct Round {
    float seconds;      // in which robots are sent
    float interval;     // seconds between them at least
    int mostRobots;     // on their way at once
    float exactChance;  // that a computer's count is right
    int errorMargin;    // else it is so many off at most
};
// The first index is the variant less one, the second the round less one.
constexpr Round kRounds[2][3] = {{{30, 0.2f, 6, 0.5f, 2}, {30, 0.4f, 6, 0.3f, 3}, {30, 0.3f, 6, 0.1f, 4}},
                                 {{30, 1.1f, 5, 0.7f, 1}, {30, 0.9f, 5, 0.5f, 2}, {40, 0.7f, 5, 0.3f, 3}}};

constexpr int kAllThatCount[] = {7, 4, 9, 0, 10};                                        // when every robot counts
// No robot stands in two of these lists, so the three targets always differ and each robot belongs
// to one button.
constexpr int kFirstKinds[] = {4, 7}, kSecondKinds[] = {6}, kThirdKinds[] = {10, 1, 0};  // a button for one of each

// The list must not be empty, as its size is the divisor.
int PickFrom(std::span<const int> robots) { return robots[bmRand() % robots.size()]; }

std::vector<int> ChooseTargets(int variant, int round) {
    std::vector<int> targets;
    if (variant == 2) {
        targets = {PickFrom(kFirstKinds), PickFrom(kSecondKinds), PickFrom(kThirdKinds)};
    } else if (round == 3) {
        targets.assign(std::begin(kAllThatCount), std::end(kAllThatCount));
        bmShuffle(targets);
    } else {
        // Here the round is 1 or 2 and is also the number of targets. A robot drawn twice is drawn
        // again.
        while (int(targets.size()) < round) {
            const int robot = bmRand() % kSpotterRobots;
            if (std::ranges::find(targets, robot) == targets.end()) targets.push_back(robot);
        }
    }
    return targets;
}

}  // namespace

void QGM_SpotterRules::BeginRound() {
    // After the third round the number goes to 4, which is what IsOver looks for, and nothing else
    // is touched. Points are kept from round to round; only the counts are cleared.
    if (++m_round > kRoundCount) return;
    m_targets = ChooseTargets(m_variant, m_round);
    m_trueCounts = {};
    m_travellers = {};
    m_steps = m_sinceLast = 0;
    m_isRoundOver = false;
    for (QGM_SpotterPlayer& player : m_players) player.counts = {};
}

void QGM_SpotterRules::Step(const QGM_SeatPads& pads) {
    if (m_isRoundOver) return;
    ++m_steps;
    ++m_sinceLast;
    for (int seat = 0; seat < kSeats; ++seat)
        if (!m_seats[seat].isAI) Count(m_players[seat], pads[seat]);
    // Moving comes before sending, so a new robot ends this step with 0 steps made, which the hall
    // relies on.
    MoveOn();
    SendRobots();
}

void QGM_SpotterRules::Count(QGM_SpotterPlayer& player, const QGM_SeatPad& pad) const {
    constexpr QGM_EButton kButtons[kSpotterCounts] = {QGM_BUTTON_B, QGM_BUTTON_A, QGM_BUTTON_Z};
    player.now = {};
    if (CountsKindsApart()) {
        for (int i = 0; i < kSpotterCounts; ++i) {
            player.counts[i] += pad.Pressed(kButtons[i]);
            // Several buttons in one step each raise their own count, but they make a single
            // added.
            player.now.added |= pad.Pressed(kButtons[i]);
        }
        return;
    }
    player.now.added = pad.Pressed(QGM_BUTTON_A);
    // Adding wins when both buttons are pressed in the same step.
    player.now.removed = !player.now.added && pad.Pressed(QGM_BUTTON_B);
    player.counts[0] += player.now.added - player.now.removed;
}

// ---- The robots

void QGM_SpotterRules::MoveOn() {
    for (int route = 0; route < kSpotterRoutes; ++route) {
        QGM_SpotterTraveller& traveller = m_travellers[route];
        if (traveller.robot == kNoSpotterRobot) continue;
        ++traveller.steps;
        if (traveller.GetSeconds() >= g_spotterRoutes[route].GetSeconds()) traveller = {};
    }
}

// The round ends when the last one has left.
void QGM_SpotterRules::SendRobots() {
    const Round& round = kRounds[m_variant - 1][m_round - 1];
    const auto isBusy = [](const QGM_SpotterTraveller& traveller) { return traveller.robot != kNoSpotterRobot; };
    const auto busy = std::ranges::count_if(m_travellers, isBusy);
    // Once the time is up nobody new is sent, and the round waits for those still on their way.
    if (float(m_steps) * kStepSeconds > round.seconds) {
        m_isRoundOver = busy == 0;
        return;
    }
    if (float(m_sinceLast) * kStepSeconds <= round.interval || busy >= round.mostRobots) return;
    const int route = bmRand() % kSpotterRoutes;
    // The interval is not begun anew for a busy route, so another one is drawn at the next step.
    if (isBusy(m_travellers[route])) return;
    // From here the interval counts again, even if the robot is then turned away because the route
    // is for flyers only.
    m_sinceLast = 0;
    const int robot = ChooseRobot();
    if (g_spotterRoutes[route].onlyFlyers && !g_spotterRobots[robot].flies) return;
    m_travellers[route].robot = robot;
    const auto target = std::ranges::find(m_targets, robot);
    // With targets 7, 6 and 1, robot 6 raises the second count; in the first variant all targets
    // raise the first.
    if (target != m_targets.end()) ++m_trueCounts[CountsKindsApart() ? target - m_targets.begin() : 0];
}

// In the first variant others come, too: every second one, as long as not all of them count.
int QGM_SpotterRules::ChooseRobot() const {
    const bool allCount = CountsKindsApart() || m_round == kRoundCount;
    if (allCount || bmRand() & 1) return PickFrom(m_targets);
    int robot;
    // This ends because at most two of the eleven robots are targets when it is reached.
    do robot = bmRand() % kSpotterRobots;
    while (std::ranges::find(m_targets, robot) != m_targets.end());
    return robot;
}

// ---- The end of a round

void QGM_SpotterRules::EndRound() {
    constexpr int kMostCounted = 99;
    for (int seat = 0; seat < kSeats; ++seat) {
        QGM_SpotterPlayer& player = m_players[seat];
        if (!m_seats[seat].plays) continue;
        for (int i = 0; i < HowManyCounts(); ++i) {
            // The computer's count has to be set before GetMistake compares it.
            if (m_seats[seat].isAI) player.counts[i] = CountAsComputer(m_trueCounts[i]);
            if (!CountsKindsApart()) player.counts[i] = std::min(player.counts[i], kMostCounted);
            player.points += PointsFor(GetMistake(seat, i));
        }
    }
}

int QGM_SpotterRules::CountAsComputer(int trueCount) const {
    const Round& round = kRounds[m_variant - 1][m_round - 1];
    if (bmRandShare() <= round.exactChance) return trueCount;
    const int mistake = bmRand() % round.errorMargin + 1;
    // With a margin of 4 the error is 1 to 4 either way; a true count of 2 less 3 would be -1 and
    // becomes 0.
    return std::max(trueCount + (bmRand() & 1 ? mistake : -mistake), 0);
}

int QGM_SpotterRules::GetMistake(int seat, int count) const {
    return std::abs(m_players[seat].counts[count] - m_trueCounts[count]);
}

int QGM_SpotterRules::PointsFor(int mistake) {
    constexpr int kMost = 10;
    // Three robots too many or too few bring 7 points, ten or more bring none.
    return std::max(kMost - mistake, 0);
}

QGM_PerSeat<int> QGM_SpotterRules::GetPoints() const { return OfEach(m_players, &QGM_SpotterPlayer::points); }
