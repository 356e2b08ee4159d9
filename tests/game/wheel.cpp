// The wheel's rules without pictures: how fair they are, and how long computers and people run.
#include <gtest/gtest.h>

#include "minigameMatches.h"
#include "modes/minigames/wheel/wheelRules.h"

namespace {

constexpr uint32_t kRun = 1u << QGM_BUTTON_A, kJump = 1u << QGM_BUTTON_B;

struct Person {
    // He taps in one step out of this many: with 8, in steps 0, 8, 16 and so on.
    int stepsPerTap = 8;
    int jumpsAhead = 0;  // of a gate or of cheese, in steps; 0: never
};

// Makes the pad of one step from the runner's present state alone, with nothing remembered between
// steps.
QGM_SeatPad PlayAs(const Person& person, const QGM_WheelRules& rules, const QGM_WheelRunner& runner, int step) {
    QGM_SeatPad pad{.pressed = step % person.stepsPerTap ? 0 : kRun};
    // The distance looked ahead grows with the speed: at speed 10 and 12 steps it is 120. With 0
    // steps it ends at the runner himself, so no cheese can lie within it.
    const int ahead = runner.position + int(runner.speed) * person.jumpsAhead;
    bool jumps;
    if (rules.IsRace())
        jumps = rules.HasGates(runner) && FindWheelGate(runner.position, ahead) >= 0;
    else
        jumps = std::ranges::any_of(runner.cheese, [&](const QGM_WheelCheese& cheese) {
            // Worth a jump is good cheese that hangs high, to catch it, and bad cheese that lies
            // low, to clear it. For low good and high bad cheese he stays on the ground.
            return cheese.position > runner.position && cheese.position < ahead && cheese.isHigh != cheese.isBad;
        });
    if (jumps) pad.pressed |= kJump;
    return pad;
}

struct Figures {
    MatchWins wins;
    // Play first adds up the times here and turns them into means when it prints them.
    std::map<int, double> seconds;  // until who has this strength is done; -1: people
};

// Plays many matches of a variant and gathers wins and times. With a person, seat 0 is played by
// PlayAs; without one a computer takes it too.
Figures Play(int variant, const Person* person = nullptr) {
    constexpr int kMatches = 1000;
    Figures figures;
    std::map<int, int> done;
    double all = 0;
    const auto play = [&](QGM_Seats seats) {
        seats[0].isAI = !person;
        QGM_WheelRules rules(seats, variant);
        int step = 0;
        for (; !rules.IsOver(); ++step) {
            QGM_SeatPads pads;
            if (person) pads[0] = PlayAs(*person, rules, rules.m_runners[0], step);
            rules.Step(pads);
            for (const QGM_WheelRunner& runner : rules.m_runners) {
                // The sums are right because placed marks just the step in which a runner is done;
                // if it stayed set, he would be counted again in later steps.
                if (!runner.now.placed) continue;
                figures.seconds[runner.ai.strength] += double(step) * kStepSeconds;
                ++done[runner.ai.strength];
            }
        }
        all += double(step) * kStepSeconds;
        return MatchEnd{rules.GetPoints(), rules.GetStrengths()};
    };
    figures.wins = PlayMatches(("wheel " + std::to_string(variant)).c_str(), play, kMatches);
    fprintf(stderr, "          %.0f s; done after", all / kMatches);
    // The division writes the mean back through the reference, so the caller gets means too. It
    // can't divide by zero, since a strength gets its entry in seconds and in done together.
    for (auto& [strength, seconds] : figures.seconds)
        fprintf(stderr, "  %d: %.0f s", strength, seconds /= done[strength]);
    fprintf(stderr, "\n");
    return figures;
}

}  // namespace

TEST(Wheel, ComputersAreEquallyGoodInEverySeat) {
    // The first row belongs to variant 1, where strength shortens the time, the second to variant
    // 2, where it makes a runner last longer.
    constexpr int kSeconds[][4] = {{47, 42, 32, 27}, {32, 35, 45, 49}};  // by strength
    for (const int variant : {1, 2}) {
        Figures figures = Play(variant);
        for (const double share : figures.wins.bySeat) EXPECT_NEAR(share, 0.25, 0.03);
        for (int strength = 0; strength < 4; ++strength)
            EXPECT_NEAR(figures.seconds[strength], kSeconds[variant - 1][strength], 2);
    }
}

TEST(Wheel, WhoTapsFastWinsOnlyByJumping) {
    // Both tap once in 8 steps, so the jumps are the whole difference between them.
    constexpr Person kJumper = {.jumpsAhead = 12}, kStumbler;
    for (const int variant : {1, 2}) {
        EXPECT_GT(Play(variant, &kJumper).wins.bySeat[0], 0.9);
        EXPECT_LT(Play(variant, &kStumbler).wins.bySeat[0], 0.2);
    }
}

// Whoever stands still before a gate would otherwise stay there.
TEST(Wheel, EveryoneGetsPastAGate) {
    QGM_WheelRules rules({}, 1);
    QGM_WheelRunner& runner = rules.m_runners[0];
    // He starts 150 before the first gate, one turn on, and no button is pressed in the 300 steps
    // that follow.
    runner.position = kWheelTurn + kWheelGates[0] - 150;
    for (int step = 0; step < 300; ++step) rules.Step({});
    EXPECT_GT(runner.position, kWheelTurn + kWheelGates[0]);
    EXPECT_EQ(runner.speed, 0);
}

// Nobody runs, so strength alone decides: all last 20 seconds. Then seven more pass.
TEST(Wheel, EverybodyWhoTakesPartHasAPlace) {
    for (const int people : {2, 3, 4}) {
        QGM_Seats seats;
        for (int seat = people; seat < kSeats; ++seat) seats[seat] = {.isAI = true, .plays = false};
        QGM_WheelRules rules(seats, 2);
        int steps = 0, undecided = 0;
        for (; !rules.IsOver(); ++steps) {
            rules.Step({});
            // Counts the steps after which the match was still open, so it gives the moment of the
            // decision, while steps runs on to the end.
            undecided += !rules.IsDecided();
        }
        EXPECT_NEAR(undecided * kStepSeconds, 20, 0.1);
        EXPECT_NEAR(steps * kStepSeconds, 27, 0.1);
        // The last seat that plays gets 4 points and those before it one less each: two people get
        // 3 and 4, three get 2, 3 and 4. Empty seats get 0.
        for (int seat = 0; seat < kSeats; ++seat)
            EXPECT_EQ(rules.GetPoints()[seat], seat < people ? 5 - people + seat : 0);
    }
}

// Five seconds after the last person, however many computers go out in them.
TEST(Wheel, WithoutPeopleATrialEndsSoon) {
    QGM_Seats seats;
    for (int seat = 1; seat < kSeats; ++seat) seats[seat].isAI = true;
    QGM_WheelRules rules(seats, 2);
    rules.m_runners[0].health = 1;
    // Seats 1 and 2 get 4 and 6, so that they go out soon after the person; seat 3 keeps what the
    // rules gave it.
    for (int seat = 1; seat < 3; ++seat) rules.m_runners[seat].health = 2 * seat + 2;
    int steps = 0;
    for (; !rules.IsOver(); ++steps) rules.Step({});
    // One second until the person is out, five more for the computers, and the seven that follow a
    // decision.
    EXPECT_NEAR(steps * kStepSeconds, 1 + 5 + 7, 0.1);
    EXPECT_EQ(rules.GetPoints(), (QGM_PerSeat<int>{1, 2, 3, 4}));
}
