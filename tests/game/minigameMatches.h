// Matches of four computers without pictures, to see whether a game is fair:
//     const MatchWins wins = PlayMatches("magnet", [](const QGM_Seats& seats) {
//         QGM_TolvarRules rules(seats, 1);
//         while (!rules.IsOver()) rules.Step({});
//         return MatchEnd{rules.GetPoints(), rules.GetStrengths()};
//     });
//     for (const double share : wins.bySeat) EXPECT_NEAR(share, 0.25, 0.02);
#pragma once

#include <algorithm>
#include <cstdio>
#include <functional>
#include <map>

#include "bMaths/random.h"
#include "modes/minigames/seats.h"

struct MatchEnd {
    QGM_PerSeat<int> points;
    QGM_PerSeat<int> strengths = {};  // of the computers, where the game has them
    int steps = 0;                    // that it took, where somebody wants to know
};

// Shares of all matches, 0 to 1. A victory that several share counts in parts, and a match without points for none.
struct MatchWins {
    QGM_PerSeat<double> bySeat = {};
    std::map<int, double> byStrength;  // of the matches of each one with that strength
    double nobody = 0;
    QGM_PerSeat<double> points = {};  // on average
    double seconds = 0, shortest = 1e9, longest = 0;
};

inline MatchWins PlayMatches(const char* game, const std::function<MatchEnd(const QGM_Seats&)>& play,
                             int matches = 1000) {
    QGM_Seats seats;
    for (int seat = 0; seat < kSeats; ++seat) seats[seat] = {.character = seat, .isAI = true};
    MatchWins wins;
    std::map<int, int> played;  // by strength
    bmSRand(1);
    for (int match = 0; match < matches; ++match) {
        const auto [points, strengths, steps] = play(seats);
        const double seconds = steps * double(kStepSeconds);
        wins.seconds += seconds / matches;
        wins.shortest = std::min(wins.shortest, seconds);
        wins.longest = std::max(wins.longest, seconds);
        const int most = std::ranges::max(points);
        const auto winners = double(std::ranges::count(points, most));
        if (most == 0) wins.nobody += 1.0 / matches;
        for (int seat = 0; seat < kSeats; ++seat) {
            ++played[strengths[seat]];
            wins.points[seat] += double(points[seat]) / matches;
            if (most == 0 || points[seat] < most) continue;
            wins.bySeat[seat] += 1 / winners / matches;
            wins.byStrength[strengths[seat]] += 1 / winners;
        }
    }
    fprintf(stderr, "%-9s by seat", game);
    for (const double share : wins.bySeat) fprintf(stderr, " %4.1f %%", 100 * share);
    fprintf(stderr, ", nobody %4.1f %%; by strength", 100 * wins.nobody);
    for (auto& [strength, count] : wins.byStrength) {
        count /= played[strength];
        fprintf(stderr, "  %d: %4.1f %%", strength, 100 * count);
    }
    fprintf(stderr, "\n          points");
    for (const double points : wins.points) fprintf(stderr, " %.1f", points);
    if (wins.longest > 0) fprintf(stderr, "; %.1f s (%.1f to %.1f)", wins.seconds, wins.shortest, wins.longest);
    fprintf(stderr, "\n");
    return wins;
}
