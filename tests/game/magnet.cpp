// The magnet game's rules without pictures: how fair it is, and how far people get.
#include <gtest/gtest.h>

#include <cctype>

#include "minigameMatches.h"
#include "modes/minigames/magnet/tolvarRules.h"

namespace {

// At 60 steps a second these are six seconds.
constexpr int kStepsBeforePlay = 360;  // in which lasers and steam already work

// Looks one and two rows ahead; what is on in the player's own row doesn't count. A laser that is
// on bars its row in each column. Steam from the left bars columns below 3 and steam from the
// right those above 1, so column 2 is hit from both sides.
bool IsClear(const QGM_TolvarRules& rules, const QGM_TolvarPlayer& player) {
    const auto isNext = [&](int row) { return row == player.Row() + 1 || row == player.Row() + 2; };
    return !(rules.IsBarrierOn() && isNext(g_tolvarFields[player.layout].barrierRow)) &&
           std::ranges::none_of(player.jets, [&](const QGM_TolvarSteamJet& jet) {
               return jet.on && isNext(jet.row) && (jet.IsLeft() ? player.Column() < 3 : player.Column() > 1);
           });
}

// The steam of the next nozzle doesn't reach the other side.
int SafeColumn(const QGM_TolvarPlayer& player) {
    // Takes the first jet in the array at or beyond the player's row, which is the next one only
    // while the jets are sorted by rising row. Steam from the left sends the player to column 3;
    // steam from the right, or no jet ahead, to column 1.
    const auto next = std::ranges::find_if(player.jets, [&](const auto& jet) { return jet.row >= player.Row(); });
    return next != player.jets.end() && next->IsLeft() ? 3 : 1;
}

// Presses five times a second, and minds what hurts. Knows the way through the maze.
QGM_SeatPad PlayAsPerson(const QGM_TolvarRules& rules, const QGM_TolvarPlayer& player, int step) {
    // Twelve steps at 60 a second make the five presses.
    constexpr int kStepsPerPress = 12;
    int column;
    bool pulls;
    if (rules.IsMaze()) {
        // Lower case makes capital letters lead the same way. An 'r' in column 2 aims at column 3,
        // an 'l' at column 1, and other cells keep the column.
        const int way = std::tolower(TolvarMazeCell(player.layout, player.Row(), player.Column()));
        column = player.Column() + (way == 'r') - (way == 'l');
        // On a '.' it waits, except in the last row, where it has to pull in order to finish.
        pulls = way != '.' || player.Row() == kTolvarRows;
    } else {
        column = SafeColumn(player);
        pulls = IsClear(rules, player);
    }
    // The stick leans by half the distance: full tilt from 2 units on, and 0.5 at 1 unit, so that
    // the magnet slows down as it arrives.
    const float distance = float(column) * kTolvarCell - player.magnetX;
    // The way has to be clear in the very step that is a multiple of 12; otherwise the press is
    // lost and the next chance comes 12 steps later.
    return {.x = std::clamp(distance / 2, -1.0f, 1.0f),
            .pressed = uint32_t(pulls && step % kStepsPerPress == 0) << QGM_BUTTON_A};
}

struct Figures {
    MatchWins wins;
    // Pulled down by each seat, on average over the matches.
    QGM_PerSeat<double> robots = {};
    // Until the first seat had its place, on average; a match in which it got none counts to its
    // end.
    double seconds = 0;
};

struct Match {
    int variant;
    int people = 0;
    int strength = -1;  // of all computers; else each has its own
    int matches = 250;
};

Figures Play(const Match& match) {
    Figures figures;
    const std::string title = "magnet " + std::to_string(match.variant);
    figures.wins = PlayMatches(
        title.c_str(),
        [&](QGM_Seats seats) {
            // The seats are a copy, so people put here don't stay for the next match.
            for (int seat = 0; seat < match.people; ++seat) seats[seat].isAI = false;
            QGM_TolvarRules rules(seats, match.variant);
            if (match.strength >= 0)
                for (QGM_TolvarPlayer& player : rules.m_players) player.ai.strength = match.strength;
            // Runs before Start and with empty pads, so that play doesn't begin with everything at
            // rest.
            for (int step = 0; step < kStepsBeforePlay; ++step) rules.Step({});
            rules.Start();
            QGM_SeatPads pads;
            for (int step = 0; !rules.IsOver(); ++step) {
                for (int seat = 0; seat < match.people; ++seat)
                    pads[seat] = PlayAsPerson(rules, rules.m_players[seat], step);
                rules.Step(pads);
                // A place of 0 means that the seat is still playing. Each such step adds its share
                // of the average, with 250 matches a 250th of a step's length.
                if (!rules.m_players[0].place) figures.seconds += double(kStepSeconds) / match.matches;
            }
            for (int seat = 0; seat < kSeats; ++seat)
                figures.robots[seat] += double(rules.m_players[seat].robots) / match.matches;
            return MatchEnd{rules.GetPoints(), rules.GetStrengths()};
        },
        match.matches);
    fprintf(stderr, "          robots");
    for (const double robots : figures.robots) fprintf(stderr, " %4.2f", robots);
    fprintf(stderr, "; the first seat played for %.0f s\n", figures.seconds);
    return figures;
}

}  // namespace

TEST(Magnet, ComputersAreEquallyGoodInEverySeat) {
    const Figures field = Play({.variant = 1, .matches = 1000});
    // Not 0.25: the shares of the seats and of nobody add up to 1, so four times 0.2 leaves about
    // a fifth of the matches in which nobody has a point.
    for (const double share : field.wins.bySeat) EXPECT_NEAR(share, 0.2, 0.03);
    for (const double robots : field.robots) EXPECT_NEAR(robots, 4.5, 0.2);
    constexpr double kMazeRobots[] = {2.8, 3.3, 3.7, 4};  // by strength
    for (int strength = 0; strength < 4; ++strength)
        for (const double robots : Play({2, 0, strength}).robots) EXPECT_NEAR(robots, kMazeRobots[strength], 0.2);
}

TEST(Magnet, SomeoneCarefulPullsSixRobotsDownInAMinute) {
    for (const int variant : {1, 2}) {
        const Figures figures = Play({variant, 1});
        EXPECT_GT(figures.wins.bySeat[0], 0.9);
        EXPECT_LT(figures.seconds, 70);
    }
}

// Nothing is in the way of a new robot but what hurts.
TEST(Magnet, WhoOnlyTapsGetsARobotDownSoon) {
    // 900 steps with a tap in every 12th make 75 taps, and the stick is never touched.
    constexpr int kSteps = 15 * 60, kStepsPerTap = 12;
    QGM_TolvarRules rules({}, 1);
    rules.Start();
    QGM_SeatPads pads;
    for (int step = 0; step < kSteps; ++step) {
        pads[0].pressed = uint32_t(step % kStepsPerTap == 0) << QGM_BUTTON_A;
        rules.Step(pads);
    }
    EXPECT_GE(rules.m_players[0].robots, 1);
}

// Two without computers play until both are through; the last of four doesn't get there, and has no points.
TEST(Magnet, IsOverWhenTheLastPlaceIsSettled) {
    for (const int people : {2, 3, 4}) {
        QGM_Seats seats;
        // A seat that doesn't play has to be marked as such, or a computer would take it and could
        // win a place.
        for (int seat = people; seat < kSeats; ++seat) seats[seat] = {.isAI = true, .plays = false};
        QGM_TolvarRules rules(seats, 1);
        rules.Start();
        QGM_SeatPads pads;
        // Seat 1 begins after 450 steps, which are 7.5 s, and seat 3 after 1350. The delays fix
        // the order of arrival, so that the points can be compared seat by seat.
        for (int step = 0; !rules.IsOver(); ++step) {
            for (int seat = 0; seat < people; ++seat)  // each one begins a little later
                pads[seat] = step < 450 * seat ? QGM_SeatPad() : PlayAsPerson(rules, rules.m_players[seat], step);
            rules.Step(pads);
        }
        // Two people get 3 and 2 and the empty seats 0. With four, the match is over once the
        // third has arrived, and seat 3 is left with 0.
        constexpr QGM_PerSeat<int> kPoints = {3, 2, 1, 0};
        for (int seat = 0; seat < kSeats; ++seat)
            EXPECT_EQ(rules.GetPoints()[seat], seat < people ? kPoints[seat] : 0);
        // Ending before kSeconds shows that the settled places ended the match.
        EXPECT_LT(rules.GetSeconds(), QGM_TolvarRules::kSeconds);
    }
}
