// The rules of counting robots, without pictures.
#include <gtest/gtest.h>

#include "minigameMatches.h"
#include "modes/minigames/spotter/spotterRules.h"

namespace {

struct Match {
    QGM_PerSeat<int> points;
    double seconds = 0;  // of play
};

// What somebody presses who sees each robot that sets out.
QGM_SeatPad CountWhatComes(const QGM_SpotterRules& rules) {
    constexpr QGM_EButton kButtons[] = {QGM_BUTTON_B, QGM_BUTTON_A, QGM_BUTTON_Z};
    for (const QGM_SpotterTraveller& traveller : rules.m_travellers) {
        const auto target = std::ranges::find(rules.GetTargets(), traveller.robot);
        if (traveller.robot == kNoSpotterRobot || traveller.steps > 0 || target == rules.GetTargets().end())
            continue;
        const auto button = rules.CountsKindsApart() ? kButtons[target - rules.GetTargets().begin()] : QGM_BUTTON_A;
        return {.pressed = 1u << button};
    }
    return {};
}

Match Play(const QGM_Seats& seats, int variant) {
    QGM_SpotterRules rules(seats, variant);
    Match match;
    for (rules.BeginRound(); !rules.IsOver(); rules.BeginRound()) {
        for (QGM_SeatPads pads; !rules.IsRoundOver(); pads.fill(CountWhatComes(rules))) {
            rules.Step(pads);
            match.seconds += double(kStepSeconds);
        }
        rules.EndRound();
    }
    match.points = rules.GetPoints();
    return match;
}

}  // namespace

TEST(Spotter, ComputersAreEquallyGoodInEverySeat) {
    constexpr double kPoints[] = {26, 83};
    for (const int variant : {1, 2}) {
        double points = 0, longest = 0;
        const auto play = [&](const QGM_Seats& seats) {
            const Match match = Play(seats, variant);
            for (const int one : match.points) points += one / 4000.0;
            longest = std::max(longest, match.seconds);
            return MatchEnd{match.points};
        };
        const MatchWins wins = PlayMatches(("spotter " + std::to_string(variant)).c_str(), play);
        fprintf(stderr, "          %.1f points each, %.0f s of play at most\n", points, longest);
        for (const double share : wins.bySeat) EXPECT_NEAR(share, 0.25, 0.03);
        EXPECT_NEAR(points, kPoints[variant - 1], 1);
    }
}

TEST(Spotter, WhoMissesNoRobotHasAllPoints) {
    QGM_Seats seats;
    seats[3].plays = false;
    EXPECT_EQ(Play(seats, 1).points, (QGM_PerSeat<int>{30, 30, 30, 0}));
    EXPECT_EQ(Play(seats, 2).points, (QGM_PerSeat<int>{90, 90, 90, 0}));
}

TEST(Spotter, EachMistakeCostsAPoint) {
    constexpr struct { int off, points; } kCases[] = {{0, 10}, {-1, 9}, {3, 7}, {-10, 0}, {11, 0}};
    for (const auto& [off, points] : kCases) {
        QGM_SpotterRules rules({}, 1);
        rules.BeginRound();
        while (!rules.IsRoundOver()) rules.Step({});
        const int robots = rules.GetTrueCounts()[0];
        rules.m_players[0].counts[0] = robots + off;
        rules.EndRound();
        EXPECT_EQ(rules.GetPoints()[0], points);
        EXPECT_EQ(rules.GetPoints()[1], std::max(10 - robots, 0));  // pressed nothing
    }
}
