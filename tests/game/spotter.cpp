// The rules of counting robots, without pictures.
#include <gtest/gtest.h>

#include <numeric>

#include "minigameMatches.h"
#include "modes/minigames/spotter/spotterRules.h"

namespace {

// What somebody presses who sees each robot that sets out.
QGM_SeatPad CountWhatComes(const QGM_SpotterRules& rules) {
    constexpr QGM_EButton kButtons[] = {QGM_BUTTON_B, QGM_BUTTON_A, QGM_BUTTON_Z};
    for (const QGM_SpotterTraveller& traveller : rules.m_travellers) {
        const auto target = std::ranges::find(rules.GetTargets(), traveller.robot);
        // A robot is reacted to only while its steps are still 0, so that it isn't counted again
        // on later steps. Empty places and robots that nobody asked for are passed over.
        if (traveller.robot == kNoSpotterRobot || traveller.steps > 0 || target == rules.GetTargets().end())
            continue;
        // If kinds are counted apart, the place among the targets selects the button: index 0
        // gives B, 1 gives A, 2 gives Z.
        const auto button = rules.CountsKindsApart() ? kButtons[target - rules.GetTargets().begin()] : QGM_BUTTON_A;
        return {.pressed = 1u << button};
    }
    return {};
}

MatchEnd Play(const QGM_Seats& seats, int variant) {
    QGM_SpotterRules rules(seats, variant);
    MatchEnd match;
    for (rules.BeginRound(); !rules.IsOver(); rules.BeginRound()) {
        // The pads start empty and are filled after each step, so a press reaches the rules one
        // step after its robot was seen. All seats get the same presses.
        for (QGM_SeatPads pads; !rules.IsRoundOver(); pads.fill(CountWhatComes(rules))) {
            rules.Step(pads);
            ++match.steps;
        }
        rules.EndRound();
    }
    match.points = rules.GetPoints();
    return match;
}

}  // namespace

TEST(Spotter, ComputersAreEquallyGoodInEverySeat) {
    // The average points of a seat in variants 1 and 2. The result must lie within 1 of them, so
    // 26.5 passes for the first and 27.5 doesn't.
    constexpr double kPoints[] = {26, 83};
    for (const int variant : {1, 2}) {
        const MatchWins wins = PlayMatches(("spotter " + std::to_string(variant)).c_str(),
                                           [=](const QGM_Seats& seats) { return Play(seats, variant); });
        for (const double share : wins.bySeat) EXPECT_NEAR(share, 0.25, 0.03);
        EXPECT_NEAR(std::accumulate(wins.points.begin(), wins.points.end(), 0.0) / kSeats, kPoints[variant - 1], 1);
    }
}

TEST(Spotter, WhoMissesNoRobotHasAllPoints) {
    QGM_Seats seats;
    seats[3].plays = false;
    EXPECT_EQ(Play(seats, 1).points, (QGM_PerSeat<int>{30, 30, 30, 0}));
    EXPECT_EQ(Play(seats, 2).points, (QGM_PerSeat<int>{90, 90, 90, 0}));
}

TEST(Spotter, EachMistakeCostsAPoint) {
    // Too many and too few cost the same: 3 too many leave 10 - 3 = 7. An error of 11 would give
    // -1 but stops at 0.
    constexpr struct { int off, points; } kCases[] = {{0, 10}, {-1, 9}, {3, 7}, {-10, 0}, {11, 0}};
    for (const auto& [off, points] : kCases) {
        QGM_SpotterRules rules({}, 1);
        rules.BeginRound();
        while (!rules.IsRoundOver()) rules.Step({});
        const int robots = rules.GetTrueCounts()[0];
        // The count is replaced after the last step and before EndRound, which turns it into
        // points.
        rules.m_players[0].counts[0] = robots + off;
        rules.EndRound();
        EXPECT_EQ(rules.GetPoints()[0], points);
        // This seat's count stayed at 0, so it is off by the number of robots: 6 of them leave 4
        // points.
        EXPECT_EQ(rules.GetPoints()[1], std::max(10 - robots, 0));  // pressed nothing
    }
}
