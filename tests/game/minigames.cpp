/*
 * Tests the minigames from the ranking of their players to whole evenings in the running game.
 * Some tests hand points straight to RankSeats and the result board. Others open a game through
 * OpenMinigames or the menus and wait until a certain state is the head of the stack. The blind
 * runs do without data, while those that compare pictures or go through the menus use the sample
 * disc.
 */
#include "bDisplay/view.h"
#include "gameTest.h"
#include "modes/frontend/frontEnd.h"
#include "modes/minigames/minigameState.h"
#include "modes/minigames/minigameTable.h"
#include "modes/minigames/ranking.h"
#include "modes/minigames/resultBoard.h"
#include "overlays/loadingScreen.h"
#include "progress/gameData.h"
#include "resources/packageManager.h"
#include "states/screens.h"

class Minigames : public GameTest {
  protected:
    // One round of a game, with so many people; the evening is over when the state below is the head again.
    void Open(int game, int people) {
        m_players.numRounds = 1;
        // Seats from this number on are computers: 0 people make four computers, 1 leaves them
        // seats 1 to 3.
        for (int seat = 0; seat < kSeats; ++seat) m_players.isAI[seat] = seat >= people;
        ASSERT_TRUE(OpenMinigames(&m_players, game));
    }
    static bool GameRuns() { return dynamic_cast<QGM_MinigameState*>(g_gameStateStack->m_head); }

    // The games get its address and write to it, so it has to last as long as the evening.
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
        // Equal points keep the order of the seats. In the fourth case seat 0 has 9 points but
        // doesn't play, so seats 1 and 3 lead together with 0.
        const QGM_Ranking ranking = RankSeats(seats, c.points);
        EXPECT_EQ(ranking.seats, c.order);
        EXPECT_EQ(ranking.leaders, c.leaders);
    }
}

TEST_F(Minigames, NobodyCheersWithoutAPoint) {
    Start({.blind = true}, {"mode", "options"});
    ASSERT_TRUE(PressUntil([] { return HeadIs("Options"); }));
    const QGM_Seats seats;
    QGM_ResultBoard board(*static_cast<QGM_ResourceGameState*>(g_gameStateStack->m_head)->m_overlayManager, seats);
    // The 0 comes after a round with a winner, so one who was left over from it would be noticed.
    for (const int points : {1, 0, 2}) {
        const QGM_PerSeat<int> values = {0, points, 0, 0};
        board.Show(u"", RankSeats(seats, values), values, {"", ""});
        EXPECT_EQ(board.GetWinner() != nullptr, points > 0) << points;
    }
}

// Not where his jumps have just taken him.
TEST_F(Minigames, TheWinnerHasTheSamePlaceWheneverHeBeginsToCheer) {
    struct Evening : QGM_ResourceGameState {  // acts after its actors have moved
        Evening() : QGM_ResourceGameState("Evening") {}
        void Update() override {
            QGM_ResourceGameState::Update();
            // Runs the step once and leaves an empty function in its place, so that calling it in
            // each frame is fine. It comes after the base class's update, in which the actors
            // move.
            std::exchange(next, [] {})();
        }
        std::function<void()> next = [] {};
    };
    constexpr int kPikkel = 2;
    Start({.disc = SAMPLE_DISC}, {"mode", "options"});
    ASSERT_TRUE(PressUntil([] { return HeadIs("Options"); }));
    auto* evening = g_gameStateStack->PushState<Evening>();
    QGM_Seats seats;
    // The seat's character and the package loaded below have to be the same one.
    seats[0].character = kPikkel;
    QGM_ResultBoard board(*evening->m_overlayManager, seats);
    g_packageManager->SetCharPackagePriority(QGM_CHAR_PIKKEL, QGM_PRIORITY_NEEDED);
    ASSERT_TRUE(RunUntil([] { return g_packageManager->FinishedLoadingNeeded(); }));

    const auto takeLegs = [&](int jumped) {
        Frames(jumped);
        // Only stored here; the board appears within the first of the 150 frames. The lambda may
        // hold references because it has run before this function returns.
        evening->next = [&] { board.Show(u"", {{0}, 1}, {1}, {"", ""}); };
        Frames(150);
        std::vector<uint8_t> rgb = HostShownPicture().rgb;
        // Keeps the last third of the bytes, which are the lowest rows: of 900 bytes, those from
        // 600 on.
        rgb.erase(rgb.begin(), rgb.end() - std::ptrdiff_t(rgb.size() / 3));
        return rgb;
    };
    // Its picture is dropped, as it would differ from the later ones.
    takeLegs(0);  // the board fades in
    const std::vector<uint8_t> legs = takeLegs(0);
    // He has been jumping for 150 frames since the last board; these add 20, 50 or 80, so each new
    // cheer begins at another point of his jump.
    for (const int jumped : {20, 50, 80}) EXPECT_EQ(takeLegs(jumped), legs) << jumped;
}

// A test for each game, since whole games take long.
class EachMinigame : public Minigames, public testing::WithParamInterface<int> {};

// Test names have to be unique, so the variant's number follows the game's word.
INSTANTIATE_TEST_SUITE_P(, EachMinigame, testing::Range(0, kMinigameVariants), [](const auto& test) {
    return MinigameOf(test.param).word + std::to_string(VariantOf(test.param));
});

// Nothing waits for a picture, a model or a sound.
TEST_P(EachMinigame, IsPlayedToItsEndWithoutAnyData) {
    Start({.blind = true}, {"mode", "options"});
    ASSERT_TRUE(PressUntil([] { return HeadIs("Options"); }));
    // A game may set its own planes for near and far, and has to put them back when it ends.
    const auto view = [] { return std::pair(bViewInfo.nearPlane, bViewInfo.farPlane); };
    const auto viewBefore = view();
    Open(GetParam(), 0);
    ASSERT_TRUE(PressUntil(GameRuns));
    // Whole games need far more frames than a way through menus, hence a limit of their own.
    ASSERT_TRUE(PressUntil([] { return HeadIs("Options"); }, 40000));
    EXPECT_FALSE(m_players.abandoned);
    EXPECT_EQ(view(), viewBefore);
}

TEST_F(Minigames, WhoLeavesAGameIsStillAmongThePlayers) {
    const auto isOnPage = [](QGM_EMenuPage page) {
        // The cast gives null while another state is the head, and a menu still behind the loading
        // screen doesn't count as open.
        const auto* menu = dynamic_cast<QGM_FrontEnd*>(g_gameStateStack->m_head);
        return menu && !g_loadingScreen->IsActive() && menu->GetPage()->m_row.page == page;
    };
    Start({.disc = SAMPLE_DISC});
    ASSERT_TRUE(PressUntil([&] { return isOnPage(QGM_PAGE_MAIN); }));
    static_cast<QGM_FrontEnd*>(g_gameStateStack->m_head)->ShowPage(QGM_PAGE_MINIGAMEPLAYERS);
    Press("aaaa");  // joins, is Sazzo, goes on, and plays five rounds
    // A state can be the head before it may be paused, and presses should come only after that.
    ASSERT_TRUE(RunUntil([] { return HeadIs("MasterMiniGame") && g_gameStateStack->m_head->m_pauseEnabled; }));
    // The game has to be unlocked before it can be chosen.
    g_gameSave.m_bonus.UnlockMinigame(FindMinigame("magnet"));
    // One press to the right per game, from the first one up to this index.
    for (int i = 0; i < FindMinigame("magnet"); ++i) Press("r");
    ASSERT_TRUE(PressUntil(GameRuns));
    ASSERT_TRUE(RunUntil([] { return !g_loadingScreen->IsActive(); }));
    Press("s");
    ASSERT_TRUE(g_gameStateStack->m_head->m_paused);
    Press("uaua");  // "exit" is the last item, and "yes" the second one
    ASSERT_TRUE(RunUntil([&] { return isOnPage(QGM_PAGE_MINIGAMEPLAYERS); }));
    // One press is enough to go on, because the player is still joined and needn't join again.
    Press("a");
    EXPECT_TRUE(isOnPage(QGM_PAGE_MINIGAMES));
}
