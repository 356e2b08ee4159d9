// Who is ahead, in a round and in the whole evening. Only who takes part has a place.
#pragma once

#include <vector>

#include "seats.h"

struct QGM_Ranking {
    std::vector<int> seats;  // the best first; of those who are level, the lower seat
    int leaders = 0;         // how many share the first place
};

QGM_Ranking RankSeats(const QGM_Seats& seats, const QGM_PerSeat<int>& points);
