/*
 * Runs tournaments through the real menus and states. Play opens the options, sets up g_tournament
 * by hand with the first few entrants as people, and then moves on to the tournament state; the
 * tests press on from there and check the bracket.
 */
#include "core/controller.h"
#include "gameTest.h"
#include "progress/battleInfo.h"
#include "states/screens.h"

class Tournaments : public GameTest {
  protected:
    // Goes on with the record, pressing A now and then.
    void Play(int people) {
        Start({}, {"mode", "options"});
        ASSERT_TRUE(PressUntil([] { return HeadIs("Options"); }));
        g_tournament->Reset();
        g_tournament->m_settingUp = 0;
        for (int i = 0; i < kEntrants; ++i) g_tournament->m_computer[i] = i >= people;
        OpenNextState(QGM_NEXT_TOURNAMENT);
        Frames(2);
    }
};

TEST_F(Tournaments, OfComputersEndWithAWinner) {
    Play(0);
    ASSERT_TRUE(PressUntil([] { return !HeadIs("Tournament"); }, 10000));
    EXPECT_EQ(g_tournament->m_currentMatch, kMatches);
    // Winners are entered behind the first kEntrants places, so the winner of the last match
    // stands in the last place.
    const int winner = g_tournament->m_bracket[2 * kMatches];
    for (int i = 0; i < kEntrants; ++i) EXPECT_EQ(g_tournament->IsPlayerDefeated(i), i != winner);
}

TEST_F(Tournaments, LetAPersonBeginAgainstTheComputer) {
    Play(1);
    // Entrant 7 comes first and, with eight entrants, the person, 0, second. The person still gets
    // side A, so EndMatch(1) lets 7 win.
    for (int i = 0; i < kEntrants; ++i) g_tournament->m_bracket[i] = (i + 7) % kEntrants;
    ASSERT_TRUE(PressUntil([] { return HeadIs("Battle Team Select"); }, 10000));
    EXPECT_EQ(g_battleInfo->m_garageA, &g_tournament->m_garages[0]);
    EXPECT_EQ(g_battleInfo->m_garageB, &g_tournament->m_garages[7]);
    g_tournament->EndMatch(1);
    EXPECT_EQ(g_tournament->m_bracket[kEntrants], 7);
    EXPECT_TRUE(g_tournament->IsPlayerDefeated(0));
}
