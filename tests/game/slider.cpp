// The sliding pictures' rules without pictures: how fair they are, and that every knockout comes to its end.
#include <gtest/gtest.h>

#include "minigameMatches.h"
#include "modes/minigames/slider/sliderRules.h"

namespace {

void PlayRound(QGM_SliderRules& rules) {
    while (!rules.Shuffle()) {
    }
    while (!rules.IsRoundOver()) rules.Step({});
    rules.EndRound();
}

// People press nothing.
MatchEnd PlayMatch(const QGM_Seats& seats, int variant) {
    QGM_SliderRules rules(seats, variant);
    for (rules.BeginRound(); !rules.IsOver(); rules.BeginRound())
        rules.IsLeftToComputers() ? rules.ShareOutPoints() : PlayRound(rules);
    return {rules.GetPoints()};
}

}  // namespace

TEST(Slider, ComputersAreEquallyGoodInEverySeat) {
    for (const int variant : {1, 2}) {
        const std::string title = "slider " + std::to_string(variant);
        const MatchWins wins =
            PlayMatches(title.c_str(), [=](const QGM_Seats& seats) { return PlayMatch(seats, variant); });
        for (const double share : wins.bySeat) EXPECT_NEAR(share, 0.25, 0.04);
    }
}

TEST(Slider, AKnockoutEndsWhoeverIsLeft) {
    constexpr struct {
        int people;
        bool computers;
        int points;                          // of all together
    } kCases[] = {{0, true, 4 + 3 + 2},      // three rounds
                  {1, true, 4 + 2 + 1 + 2},  // the person is out in the first of them; chance decides the others
                  {2, true, 3 + 2},
                  {2, false, 0},
                  {4, true, 0}};
    for (const auto& [people, computers, points] : kCases) {
        QGM_Seats seats;
        for (int seat = 0; seat < kSeats; ++seat)
            seats[seat] = {.isAI = seat >= people, .plays = seat < people || computers};
        const QGM_PerSeat<int> all = PlayMatch(seats, 1).points;
        EXPECT_EQ(all[0] + all[1] + all[2] + all[3], points) << people << " people";
    }
}

TEST(Slider, AllTilesBetweenCursorAndGapMoveAtOnce) {
    QGM_SliderBoard board;
    EXPECT_FALSE(board.Slide(1));  // the cursor is on the gap
    board.MoveCursor(QGM_SLIDE_UP);
    board.MoveCursor(QGM_SLIDE_LEFT);
    EXPECT_FALSE(board.Slide(1));  // out of line
    board.MoveCursor(QGM_SLIDE_DOWN);
    board.MoveCursor(QGM_SLIDE_LEFT);
    EXPECT_TRUE(board.Slide(1));
    EXPECT_EQ(board.tiles, (std::array{0, 1, 2, 3, 4, 5, 8, 6, 7}));
    EXPECT_EQ(board.gap, 6);
}
