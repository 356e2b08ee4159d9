/*
 * Moves the runners of a wheel game step by step and settles who gets which place. Step clears
 * what the runners reported last, lets health wane in the second variant, and then moves them in
 * seat order, so the lower seat wins when two arrive together. On the way a runner may stumble,
 * eat or reach the end of its track. All places are given in Place, whose count m_placed tells
 * when the game goes from RUN towards END and OVER.
 */
#include "wheelRules.h"

#include <algorithm>
#include <iterator>

#include "bMaths/random.h"

constexpr int kStepsPerSecond = 60;
constexpr int kReach = 200;  // how far ahead of a runner gates and cheese are touched

QGM_WheelRules::QGM_WheelRules(const QGM_Seats& seats, int variant)
    : m_seats(seats), m_variant(variant), m_playing(CountPlaying(seats)) {
    PrepareComputers();
    if (IsRace()) return;
    for (QGM_WheelRunner& runner : m_runners) LayCheese(runner);
}

// The time limits in Step count from the start of their phase. m_allSteps runs on, so waning and
// slowing down keep their rhythm.
void QGM_WheelRules::Enter(Phase phase) {
    m_phase = phase;
    m_steps = 0;
}

void QGM_WheelRules::Step(const QGM_SeatPads& pads) {
    constexpr int kRaceSteps = 60 * kStepsPerSecond, kLastSteps = 5 * kStepsPerSecond,
                  kEndSteps = 7 * kStepsPerSecond;
    ++m_steps;
    ++m_allSteps;
    // Before Wane and Move, which write into it what happens in this step.
    for (QGM_WheelRunner& runner : m_runners) runner.now = {};
    if (!IsRace() && m_phase < END) Wane();
    for (int seat = 0; seat < kSeats; ++seat)
        if (m_seats[seat].plays) Move(m_runners[seat], m_seats[seat].isAI ? Think(m_runners[seat]) : pads[seat]);

    if (m_phase == RUN && IsRace() && m_steps > kRaceSteps) Enter(OVER);
    if (m_phase == LASTSECONDS && m_steps > kLastSteps) RankByHealth();
    if (m_phase == END && m_steps > kEndSteps) Enter(OVER);
}

// Who has a place rolls on until the wheel stands.
void QGM_WheelRules::Move(QGM_WheelRunner& runner, const QGM_SeatPad& pad) {
    if (runner.place) {
        runner.speed = std::max(runner.speed - runner.braking, 0.0f);
    } else {
        // In the air or falling, a runner ignores the pad and keeps its speed until Recover lets
        // it go.
        runner.IsOnFoot() ? Steer(runner, pad) : runner.Recover();
        IsRace() ? TouchGates(runner) : TouchCheese(runner);
    }
    runner.position += int(runner.speed);
    if (!runner.place && runner.position > GetTrack()) FinishTrack(runner);
}

void QGM_WheelRules::Steer(QGM_WheelRunner& runner, const QGM_SeatPad& pad) const {
    constexpr float kTap = 2, kLoss = 1 / 25.f, kFastestRace = 70, kFastestTrial = 40;
    constexpr int kStepsPerLoss = 20;
    if (pad.Pressed(QGM_BUTTON_A))
        runner.speed = std::min(runner.speed + kTap, IsRace() ? kFastestRace : kFastestTrial);
    if (m_allSteps % kStepsPerLoss == 0) runner.speed -= runner.speed * kLoss;
    runner.FindGait();
    if (!pad.Pressed(QGM_BUTTON_B)) return;
    runner.Begin(QGM_GAIT_JUMP);
    runner.now.jumped = true;
}

// Who has become too slow stands still.
void QGM_WheelRunner::FindGait() {
    constexpr float kRun = 5, kStart = 2, kSlowestStart = 1;
    // Who ran stops below 5, who is starting not until below 1. One tap from a stand gives 2 and
    // START, the third gives 6 and RUN.
    const float slowest = gait == QGM_GAIT_RUN ? kRun : kSlowestStart;
    if (speed < slowest) {
        gait = QGM_GAIT_STAND;
        speed = 0;
    } else if (speed >= kStart) {
        gait = speed >= kRun ? QGM_GAIT_RUN : QGM_GAIT_START;
    }
}

void QGM_WheelRunner::Begin(QGM_EWheelGait jumpOrStumble) {
    gait = jumpOrStumble;
    gaitSteps = 0;
}

void QGM_WheelRunner::Recover() {
    if (++gaitSteps < (gait == QGM_GAIT_JUMP ? kWheelJumpSteps : kWheelStumbleSteps)) return;
    // Set first, so that FindGait applies the limit for runners: who gets up slower than 5 stands
    // still.
    gait = QGM_GAIT_RUN;
    FindGait();
}

// ---- What is in the way

bool QGM_WheelRules::HasGates(const QGM_WheelRunner& runner) const {
    return IsRace() && runner.position > kWheelTurn && runner.position < GetTrack() - kWheelTurn;
}

int FindWheelGate(int from, int to) {
    // Distances go around the turn, and the added turn keeps them from being negative. From 9900
    // to 12300 the stretch begins at 4900 in its turn, so the gate at 2200 is 2300 ahead, which is
    // less than 2400.
    const auto gate = std::ranges::find_if(kWheelGates, [=](int position) {
        return (position - from % kWheelTurn + kWheelTurn) % kWheelTurn < to - from;
    });
    return gate == std::end(kWheelGates) ? -1 : int(gate - kWheelGates);
}

void QGM_WheelRules::TouchGates(QGM_WheelRunner& runner) const {
    constexpr int kReachBack = 100, kReachBackOfLanding = 10;
    // A jump meets gates in a single step, when gaitSteps is 26. A gate more than 10 units behind
    // by then is cleared.
    if (runner.IsOnFoot())
        HitGate(runner, kReachBack, QGM_GAIT_STUMBLE, 2 / 3.f);
    else if (runner.gait == QGM_GAIT_JUMP && runner.gaitSteps == kWheelLandingStep)
        HitGate(runner, kReachBackOfLanding, QGM_GAIT_TRIP, 1 / 2.f);
}

// Who hardly moves gets a push, or would never get past the gate.
void QGM_WheelRules::HitGate(QGM_WheelRunner& runner, int reachBack, QGM_EWheelGait fall, float speedKept) const {
    constexpr float kPush = 5;
    if (!HasGates(runner)) return;
    const int gate = FindWheelGate(runner.position - reachBack, runner.position + int(runner.speed) + kReach);
    if (gate < 0) return;
    // From a stand, 0 becomes 5 and then 3.3, which rolls 3 units a step, about 120 in the 40
    // steps of a stumble.
    if (runner.speed < kPush) runner.speed += kPush;
    runner.speed *= speedKept;
    runner.Begin(fall);
    runner.now.gate = gate;
}

void QGM_WheelRules::TouchCheese(QGM_WheelRunner& runner) {
    constexpr int kReachBack = 100, kHighFrom = 3 * kWheelJumpSteps / 10, kHighTo = 9 * kWheelJumpSteps / 10;
    constexpr int kGood = 5, kBad = -1;
    const bool isHigh = !runner.IsOnFoot();
    // Steps 11 to 31 of the 36, as the limits come out at 10 and 32.
    if (isHigh && (runner.gaitSteps <= kHighFrom || runner.gaitSteps >= kHighTo)) return;
    for (QGM_WheelCheese& cheese : runner.cheese) {
        const int distance = cheese.position - runner.position;
        if (cheese.isEaten || cheese.isHigh != isHigh) continue;
        if (distance <= -kReachBack || distance >= int(runner.speed) + kReach) continue;
        cheese.isEaten = true;
        runner.health = std::min(runner.health + (cheese.isBad ? kBad : kGood), kWheelHealth);
        runner.now.cheese = int(&cheese - runner.cheese.data());
    }
}

// At first all of it is good, and hangs high. Later it gets scarce, but never does bad cheese follow bad cheese.
void QGM_WheelRules::LayCheese(QGM_WheelRunner& runner) const {
    constexpr int kMost = 20, kFewerPerLap = 2, kLength = 80000;
    const auto happens = [] { return bmRand() % 10 < 4; };
    // 20, then 18 and so on. After ten laps it is 0, and the loop with its division by count
    // doesn't run.
    const int count = std::max(kMost - kFewerPerLap * runner.laps, 0);
    runner.cheese.clear();
    for (int i = 1; i <= count; ++i) {
        const int position = i * kLength / count;
        // On the first lap the six pieces before 27500 hang high, and the thirteen before 55000
        // are good.
        const auto isWithin = [&](int thirds) { return !runner.laps && position < thirds * GetTrack() / 3; };
        const bool followsBad = i > 1 && runner.cheese.back().isBad;
        const bool isHigh = isWithin(1) || happens(), isBad = !isWithin(2) && !followsBad && happens();
        runner.cheese.push_back({position, isBad, isHigh});
    }
    runner.ai.decided = -1;
}

// ---- Who is done

void QGM_WheelRules::FinishTrack(QGM_WheelRunner& runner) {
    if (IsRace()) {
        Place(runner, m_placed + 1);
        if (m_placed == m_playing) Enter(END);
        return;
    }
    // What it rolled too far is kept: 82530 becomes 30. The lap is counted before LayCheese, which
    // goes by that number.
    runner.position -= GetTrack();
    ++runner.laps;
    LayCheese(runner);
}

void QGM_WheelRules::Place(QGM_WheelRunner& runner, int place) {
    constexpr float kStepsToStop = 115, kLeastBraking = 1;
    ++m_placed;
    runner.place = place;
    // At a speed of 40, the 0.35 is raised to 1, and the wheel stands after 40 steps.
    runner.braking = std::max(runner.speed / kStepsToStop, kLeastBraking);
    runner.gait = QGM_GAIT_STOP;
    runner.now.placed = true;
}

void QGM_WheelRules::Wane() {
    constexpr int kLostPerSecond = 2;
    const int lost = m_allSteps % kStepsPerSecond ? 0 : kLostPerSecond;
    for (int seat = 0; seat < kSeats; ++seat) {
        QGM_WheelRunner& runner = m_runners[seat];
        if (!m_seats[seat].plays || runner.place) continue;
        // In most steps nothing is lost, yet the test below still finds who was brought to 0 by
        // bad cheese. Without any cheese, 40 lasts for 20 seconds.
        runner.health = std::max(runner.health - lost, 0);
        if (!runner.health) GoOut(seat);
    }
}

// Who goes out first is last. Nobody wants to watch for long once a single runner is left, or only computers are.
void QGM_WheelRules::GoOut(int seat) {
    // Worked out before Place counts this runner: of four, the first out gets 4 and the next 3. If
    // two go out in the same step, the lower seat gets the worse place.
    Place(m_runners[seat], m_playing - m_placed);
    if (!m_seats[seat].isAI) ++m_peopleOut;
    const bool isDecided = m_placed >= m_playing - 1;
    const bool isLeftToComputers = !m_seats[seat].isAI && m_peopleOut == CountPeople(m_seats);
    // Not from LASTSECONDS, or another runner going out would start the five seconds anew.
    if (m_phase == RUN && (isDecided || isLeftToComputers)) Enter(LASTSECONDS);
    if (m_placed == m_playing) Enter(END);
}

void QGM_WheelRules::RankByHealth() {
    std::vector<QGM_WheelRunner*> left;
    for (int seat = 0; seat < kSeats; ++seat)
        if (m_seats[seat].plays && !m_runners[seat].place) left.push_back(&m_runners[seat]);
    // Stable, so with equal health the lower seat stays in front. Who is out already holds one of
    // the last places, and counting from 1 fills the rest.
    std::ranges::stable_sort(left, std::greater(), &QGM_WheelRunner::health);
    int place = 1;
    for (QGM_WheelRunner* runner : left) Place(*runner, place++);
    Enter(END);
}

QGM_PerSeat<int> QGM_WheelRules::GetPoints() const {
    constexpr int kRace[] = {0, 5, 3, 1, 0}, kTrial[] = {0, 4, 3, 2, 1};  // by place
    QGM_PerSeat<int> points;
    for (int seat = 0; seat < kSeats; ++seat) points[seat] = (IsRace() ? kRace : kTrial)[m_runners[seat].place];
    return points;
}

QGM_PerSeat<int> QGM_WheelRules::GetStrengths() const {
    QGM_PerSeat<int> strengths;
    std::ranges::transform(m_runners, strengths.begin(), [](const auto& runner) { return runner.ai.strength; });
    return strengths;
}
