// How computers run. Each has another strength: the strong tap faster, and seldom jump at the wrong moment.
#include <algorithm>
#include <iterator>

#include "bMaths/random.h"
#include "wheelRules.h"

static constexpr struct {
    float tapSeconds;    // after which it taps
    float tapReduction;  // what then is taken from the time; the rest counts for the next tap
    int skill;
} kStrengths[] = {{0.2f, 0.2f, 5}, {0.18f, 0.18f, 6}, {0.15f, 0.14f, 9}, {0.13f, 0.11f, 11}};
static_assert(std::size(kStrengths) == kSeats);

void QGM_WheelRules::PrepareComputers() {
    QGM_PerSeat<int> strengths = {0, 1, 2, 3};
    bmShuffle(strengths);
    for (int seat = 0; seat < kSeats; ++seat)
        if (m_seats[seat].isAI) m_runners[seat].ai.strength = strengths[seat];
}

QGM_SeatPad QGM_WheelRules::Think(QGM_WheelRunner& runner) const {
    if (runner.place || runner.gait == QGM_GAIT_JUMP) return {};
    const auto& [tapSeconds, tapReduction, skill] = kStrengths[runner.ai.strength];
    QGM_SeatPad pad;
    runner.ai.tapSeconds += kStepSeconds;
    if (runner.ai.tapSeconds > tapSeconds) {
        runner.ai.tapSeconds -= tapReduction;
        pad.pressed |= 1u << QGM_BUTTON_A;
    }
    if (IsRace() ? JumpsGate(runner, skill) : JumpsForCheese(runner, skill)) pad.pressed |= 1u << QGM_BUTTON_B;
    return pad;
}

bool QGM_WheelRules::JumpsGate(const QGM_WheelRunner& runner, int skill) const {
    constexpr int kStepsAhead = 12, kHesitation = 50;
    return HasGates(runner) &&
           FindWheelGate(runner.position, runner.position + int(runner.speed * kStepsAhead)) >= 0 &&
           bmRand() % kHesitation < skill;
}

// A wrong choice runs under cheese that hangs high, and jumps over cheese on the ground.
bool QGM_WheelRules::JumpsForCheese(QGM_WheelRunner& runner, int skill) {
    constexpr int kStepsAhead = 16, kDifficulty = 17;
    const auto next = std::ranges::find_if(
        runner.cheese, [&](const QGM_WheelCheese& cheese) { return cheese.position > runner.position; });
    const int index = int(next - runner.cheese.begin());
    if (next == runner.cheese.end() || index == runner.ai.decided) return false;
    if (float(next->position - runner.position) >= runner.speed * kStepsAhead) return false;
    runner.ai.decided = index;
    const bool isRight = bmRand() % kDifficulty < skill;
    return next->isHigh == isRight;
}
