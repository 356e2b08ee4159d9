/*
 * Puts the seats that play in order of their points, highest first, and counts how many share the
 * top.
 */
#include "ranking.h"

#include <algorithm>

QGM_Ranking RankSeats(const QGM_Seats& seats, const QGM_PerSeat<int>& points) {
    const auto pointsOf = [&](int seat) { return points[seat]; };
    QGM_Ranking ranking;
    for (int seat = 0; seat < kSeats; ++seat) {
        if (seats[seat].plays) ranking.seats.push_back(seat);
    }
    // Points of 5, 7, 7 and 2 give the order 1, 2, 0, 3 and two leaders; the stable sort keeps
    // seat 1 before seat 2.
    std::ranges::stable_sort(ranking.seats, std::greater{}, pointsOf);
    if (!ranking.seats.empty())
        ranking.leaders = int(std::ranges::count(ranking.seats, points[ranking.seats[0]], pointsOf));
    return ranking;
}
