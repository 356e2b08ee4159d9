#include "gameTest.h"
#include "modes/minigames/minigameState.h"
#include "modes/minigames/minigameTable.h"
#include "modes/minigames/ranking.h"
#include "states/screens.h"

class Minigames : public GameTest {
  protected:
    // One round of a game, with so many people; the evening is over when the state below is the head again.
    void Open(int game, int people) {
        m_players.numRounds = 1;
        for (int seat = 0; seat < kSeats; ++seat) m_players.isAI[seat] = seat >= people;
        ASSERT_TRUE(OpenMinigames(&m_players, game));
    }
    static bool GameRuns() { return dynamic_cast<QGM_MinigameState*>(g_gameStateStack->m_head); }

    SG_Player_States m_players;
};

TEST_F(Minigames, OnlyWhoTakesPartHasAPlace) {
    const struct {
        std::array<bool, kSeats> plays;
        QGM_PerSeat<int> points;
        std::vector<int> order;
        int leaders;
    } cases[] = {{{1, 1, 1, 1}, {3, 3, 1, 0}, {0, 1, 2, 3}, 2},
                 {{1, 1, 1, 1}, {0, 5, 5, 2}, {1, 2, 3, 0}, 2},
                 {{1, 1, 1, 1}, {4, 4, 4, 4}, {0, 1, 2, 3}, 4},
                 {{0, 1, 0, 1}, {9, 0, 0, 0}, {1, 3}, 2},
                 {{0, 0, 1, 1}, {0, 0, 1, 2}, {3, 2}, 1}};
    for (const auto& c : cases) {
        QGM_Seats seats;
        for (int seat = 0; seat < kSeats; ++seat) seats[seat].plays = c.plays[seat];
        const QGM_Ranking ranking = RankSeats(seats, c.points);
        EXPECT_EQ(ranking.seats, c.order);
        EXPECT_EQ(ranking.leaders, c.leaders);
    }
}

// Nothing waits for a picture, a model or a sound.
TEST_F(Minigames, EveryGameIsPlayedToItsEndWithoutAnyData) {
    Start({}, {"mode", "options"});
    ASSERT_TRUE(PressUntil([] { return HeadIs("Options"); }));
    for (int game = 0; game < kMinigameVariants; ++game) {
        if (!MinigameOf(game).build) continue;
        SCOPED_TRACE(g_minigameVariants[game].titleKey);
        Open(game, 0);
        ASSERT_TRUE(PressUntil(GameRuns));
        ASSERT_TRUE(PressUntil([] { return HeadIs("Options"); }, 40000));
        EXPECT_FALSE(m_players.abandoned);
    }
}
