// The rules of Garno's cube without pictures: how fair they are, how long a match lasts, and who is out when.
#include <gtest/gtest.h>

#include "minigameMatches.h"
#include "modes/minigames/cube/garnoCubeRules.h"

namespace {

// GetColour gives 0 to 2, which is the index here. Each entry is a mask with one bit set, as a
// pad's pressed field holds all its buttons together.
constexpr uint32_t kButtons[] = {1 << QGM_BUTTON_B, 1 << QGM_BUTTON_A, 1 << QGM_BUTTON_Z};  // by colour

struct Person {
    int memory = kGarnoCubeMost;  // colours in a row that they keep in mind; longer ones they guess
    int steps = 30;               // between two answers
};

// Answers for the first seat on every steps-th step of the answer stage and gives an empty pad
// otherwise. stepsOfAnswer counts from 1, so somebody with 30 steps answers at 30, 60, 90 and so
// on.
QGM_SeatPad PlayAsPerson(const QGM_GarnoCubeRules& rules, const Person& person, int stepsOfAnswer) {
    const QGM_GarnoCubePlayer& player = rules.m_players[0];
    if (rules.GetStage() != QGM_CUBE_ANSWER || player.isDone || stepsOfAnswer % person.steps) return {};
    // Once the row is longer than the memory each answer is a guess among three colours, also for
    // the colours at its beginning.
    const int colour = rules.GetLength() <= person.memory ? rules.GetColour(player.answered) : bmRand() % 3;
    return {.pressed = kButtons[colour]};
}

struct Match {
    int variant;
    std::array<int, kSeats> strengths = {1, 1, 1, 1};
    bool withPerson = false;  // in the first seat
    Person person = {};
    int matches = 250;
};

// Plays the matches with one set of rules each and adds up their final lengths, divided by the
// number of matches, so rounds ends as the mean.
MatchWins Play(const Match& match) {
    double rounds = 0;
    const std::string title = "cube " + std::to_string(match.variant);
    const MatchWins wins = PlayMatches(
        title.c_str(),
        [&](QGM_Seats seats) {
            seats[0].isAI = !match.withPerson;
            QGM_GarnoCubeRules rules(seats, match.variant, match.strengths);
            rules.Start();
            int steps = 0;
            for (int stepsOfAnswer = 0; !rules.IsOver(); ++steps) {
                // The stage is read before the step. The count is 1 on the first step of an answer
                // stage and falls back to 0 outside it, so each row starts the person's clock
                // anew.
                stepsOfAnswer = rules.GetStage() == QGM_CUBE_ANSWER ? stepsOfAnswer + 1 : 0;
                rules.Step({PlayAsPerson(rules, match.person, stepsOfAnswer)});
            }
            rounds += double(rules.GetLength()) / match.matches;
            return MatchEnd{rules.GetPoints(), match.strengths, steps};
        },
        match.matches);
    fprintf(stderr, "          %.1f colours in the end\n", rounds);
    return wins;
}

}  // namespace

TEST(GarnoCube, ComputersAreEquallyGoodInEverySeat) {
    for (const int variant : {1, 2}) {
        const MatchWins wins = Play({.variant = variant, .matches = 1000});
        // With 1000 matches a share of 0.25 scatters by about 0.014 by chance alone, so narrower
        // bounds would fail without a cause.
        for (const double share : wins.bySeat) EXPECT_NEAR(share, 0.25, variant == 1 ? 0.03 : 0.05);
    }
    constexpr double kPoints[] = {17, 31, 47, 66};
    const MatchWins wins = Play({.variant = 2, .strengths = {0, 1, 2, 3}});
    for (int seat = 0; seat < kSeats; ++seat) EXPECT_NEAR(wins.points[seat], kPoints[seat], 3);
}

TEST(GarnoCube, AGoodMemoryAndQuickFingersWin) {
    const auto winsOf = [](int variant, const Person& person) {
        return Play({.variant = variant, .withPerson = true, .person = person}).bySeat[0];
    };
    EXPECT_NEAR(winsOf(1, {.memory = 4}), 0.37, 0.1);
    EXPECT_NEAR(winsOf(1, {.memory = 6}), 0.8, 0.1);
    // The memory stays at its full default here, so only the pace decides: 15 steps more between
    // answers turn a sure win into a rare one.
    EXPECT_GT(winsOf(2, {.steps = 45}), 0.9);
    EXPECT_LT(winsOf(2, {.steps = 60}), 0.2);
}

// The one in seat n makes mistakes from round n on, and so is out one round later.
TEST(GarnoCube, TwoMistakesEndTheMemoryGameForAPlayer) {
    // With two people the first errs in rounds 1 and 2 and is out with 3 points. The second has
    // erred once by then, is the last one left and gets 4, and the length stays at 2.
    constexpr struct {
        int people;
        QGM_PerSeat<int> points;
        int rounds;
    } kCases[] = {{4, {1, 2, 3, 4}, 4}, {3, {2, 3, 4, 0}, 3}, {2, {3, 4, 0, 0}, 2}, {1, {4, 0, 0, 0}, 2}};
    for (const auto& [people, points, rounds] : kCases) {
        QGM_Seats seats;
        for (int seat = people; seat < kSeats; ++seat) seats[seat] = {.isAI = true, .plays = false};
        QGM_GarnoCubeRules rules(seats, 1, {});
        rules.Start();
        while (!rules.IsOver()) {
            QGM_SeatPads pads;
            for (int seat = 0; seat < people && rules.GetStage() == QGM_CUBE_ANSWER; ++seat) {
                // isWrong is added as 0 or 1, so a mistake is the next colour, and 2 wraps to 0.
                const int answered = rules.m_players[seat].answered, isWrong = rules.GetLength() > seat;
                pads[seat].pressed = kButtons[(rules.GetColour(answered) + isWrong) % 3];
            }
            rules.Step(pads);
        }
        EXPECT_EQ(rules.GetPoints(), points) << people << " people";
        EXPECT_EQ(rules.GetLength(), rounds) << people << " people";
    }
}

// Of those who answer at once the first seat is the first. Every mistake is heard, not only somebody's first one.
TEST(GarnoCube, TheSoonerARightAnswerTheMorePoints) {
    QGM_GarnoCubeRules rules({}, 2, {});
    rules.Start();
    int rounds = 0;
    while (!rules.IsOver()) {
        QGM_SeatPads pads;
        const int colour = rules.GetColour(0);
        pads[0].pressed = kButtons[(colour + 1) % 3];
        // The second seat waits until the third is done and so answers at least one step after the
        // others, which makes it the last of the three that are right.
        if (rules.m_players[2].isDone) pads[1].pressed = kButtons[colour];
        pads[2].pressed = pads[3].pressed = kButtons[colour];
        rules.Step(pads);
        // The first seat errs once in every round, so its failures count the rounds, and the
        // points below are multiples of them.
        rounds += rules.m_players[0].now.failed;
    }
    // Without any rounds the points would all be 0 and the next comparison would hold for nothing.
    EXPECT_GT(rounds, 25);
    EXPECT_EQ(rules.GetPoints(), (QGM_PerSeat<int>{0, 2 * rounds, 4 * rounds, 3 * rounds}));
}
