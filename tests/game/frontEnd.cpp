/*
 * Plays the menus through simulated pads and checks which page or game state each path ends in.
 * OpenMenu starts the game and presses on until the menu is up; the tests then jump to a page with
 * ShowPage, press buttons and look at the page, the state stack or the player states. Menu and
 * Page cast the head state unchecked, so they may be used only while the front end is on top. That
 * is why tests wait for MenuIsOpen after a replay or reset.
 */
#include "modes/frontend/frontEnd.h"

#include "core/controller.h"
#include "gameTest.h"
#include "overlays/loadingScreen.h"
#include "progress/cardControl.h"
#include "progress/cheats.h"
#include "progress/gameData.h"
#include "states/resetAndDisc.h"

class FrontEnd : public GameTest {
  protected:
    static constexpr int A = QGM_BUTTON_A, B = QGM_BUTTON_B;

    void OpenMenu(const std::string& disc = SAMPLE_DISC, bool blind = false) {
        Start({.disc = disc, .pads = "1-2 2 x\n1-2 3 x\n1-2 4 x\n", .blind = blind});  // so that all pads are there
        ASSERT_TRUE(PressUntil(MenuIsOpen));  // past the logos and questions about the card
    }
    // The front end can be the head while the loading screen still covers it, so both are asked.
    static bool MenuIsOpen() { return HeadIs("Front End") && !g_loadingScreen->IsActive(); }
    static QGM_FrontEnd& Menu() { return *static_cast<QGM_FrontEnd*>(g_gameStateStack->m_head); }
    static QGM_EMenuPage Page() { return Menu().GetPage()->m_row.page; }
};

TEST_F(FrontEnd, EveryItemLeadsThereAndBackToIt) {
    OpenMenu();
    for (const QGM_EMenuPage page : {QGM_PAGE_MAIN, QGM_PAGE_EXTRAS}) {
        Menu().ShowPage(page);
        const auto items = g_menuPages[page].items;
        // The step to the right belongs to the loop header so that it also happens on continue.
        // The menu's cursor and i thus stay in step, given that the page opens on item 0.
        for (int i = 0; i < int(items.size()); ++i, Press(QGM_BUTTON_RIGHT)) {
            if (items[i].page == QGM_PAGE_NONE) continue;
            SCOPED_TRACE(items[i].name);
            Press(A);
            EXPECT_EQ(Page(), items[i].page);
            Press(B);
            EXPECT_EQ(Page(), page);
            EXPECT_EQ(Menu().GetPage()->m_currentItem, i);
        }
    }
}

TEST_F(FrontEnd, ASoftResetEndsOnTheMainPageWithoutTheFilm) {
    OpenMenu();
    // QGM_PAGE_COUNT itself is no page; that extra pass resets out of the options instead.
    for (int page = 0; page <= QGM_PAGE_COUNT; ++page) {
        SCOPED_TRACE(page);
        if (page < QGM_PAGE_COUNT)
            Menu().ShowPage(QGM_EMenuPage(page));
        else
            OpenOptions();
        Frames(2);
        ResetButtonCallback("_Reset", nullptr, nullptr, nullptr);
        Frames(3);
        ASSERT_TRUE(HeadIs("Front End"));
        EXPECT_EQ(Page(), QGM_PAGE_MAIN);
        ASSERT_TRUE(RunUntil(MenuIsOpen));
    }
}

TEST_F(FrontEnd, AResetOutOfADeepStackOpensOneMenuWhichReadsTheCard) {
    OpenMenu();
    const int states = g_gameStateStack->m_count;
    for (const char* name : {"Room", "Battle", "Saving"}) g_gameStateStack->PushState<QGM_ResourceGameState>(name);
    Frames(2);
    g_cardControl->m_cardPresent = true;  // another one than before
    ResetButtonCallback("_Reset", nullptr, nullptr, nullptr);
    ASSERT_TRUE(RunUntil([] { return HeadIs("Load Global Data"); }));
    // With n states while the menu is open, there are n + 3 after the pushes. n + 1 here means
    // that the pushed states are gone and one loading state has come; n afterwards shows that no
    // second menu was left behind.
    EXPECT_EQ(g_gameStateStack->m_count, states + 1);
    ASSERT_TRUE(RunUntil(MenuIsOpen));
    EXPECT_EQ(g_gameStateStack->m_count, states);
}

TEST_F(FrontEnd, CheatsWorkOnTheirPageAlone) {
    // Sets the button edges by hand and calls the cheats' Update itself, so no game frame runs
    // between two buttons. The exchange puts -1 back, so a hit is reported once and can't be taken
    // for one of the next call.
    const auto enterOne = [] {
        g_controller[0].m_idleTime = 0;
        for (const int button :
             {QGM_BUTTON_R, QGM_BUTTON_Y, QGM_BUTTON_Y, QGM_BUTTON_A, QGM_BUTTON_R, QGM_BUTTON_L, QGM_BUTTON_L}) {
            int& edge = g_controller[0].m_buttons[button].edge;
            edge = 1;
            g_cheat.Update();
            edge = 0;
        }
        return std::exchange(g_cheat.m_lastCheat, -1) >= 0;
    };
    OpenMenu();
    for (const bool reset : {false, true}) {
        Menu().ShowPage(QGM_PAGE_CHEATS);
        EXPECT_TRUE(enterOne());
        if (reset)
            ResetButtonCallback("_Reset", nullptr, nullptr, nullptr);
        else
            Press(B);
        Frames(3);
        ASSERT_TRUE(RunUntil(MenuIsOpen));
        EXPECT_FALSE(enterOne()) << "after a reset: " << reset;
    }
}

TEST_F(FrontEnd, AScenesReplayLeadsBackToItsTitle) {
    constexpr int kTitle = 2;
    OpenMenu();
    // Scenes are numbered one above their place in the list: item 2 needs scene 3 to be marked as
    // viewed.
    g_gameSave.m_bonus.SetCutsceneViewed(QGM_LEVEL_RESIDENTIAL, kTitle + 1);
    Menu().ShowPage(QGM_PAGE_CUTSCENES);
    while (Menu().GetPage()->m_currentItem != kTitle) Press(QGM_BUTTON_DOWN);
    // The order matters: leaving with Start returns to the same title, from which A can begin the
    // scene again, while the reset ends on the main page.
    for (const bool isReset : {false, true}) {
        Press(A);
        ASSERT_TRUE(HeadIs("CutScene"));
        Frames(300);
        if (isReset)
            ResetButtonCallback("_Reset", nullptr, nullptr, nullptr);
        else
            Press(QGM_BUTTON_START);
        ASSERT_TRUE(RunUntil(MenuIsOpen));
        EXPECT_EQ(Page(), isReset ? QGM_PAGE_MAIN : QGM_PAGE_CUTSCENES);
        EXPECT_TRUE(isReset || Menu().GetPage()->m_currentItem == kTitle);
    }
}

// The opening and the district behind it don't exist yet.
TEST_F(FrontEnd, ANewStoryLeadsIntoTheGarden) {
    OpenMenu(SAMPLE_DISC, true);
    Menu().ShowPage(QGM_PAGE_CHARACTER);
    Press(A);
    // The two scenes have the same state name. Waiting for "Next Level" between them keeps the
    // first scene from passing for the second.
    for (const char* state : {"CutScene", "Next Level", "CutScene", "Halden's Garden"})
        ASSERT_TRUE(PressUntil([=] { return HeadIs(state); })) << state;
    EXPECT_EQ(g_gameData.m_district, QGM_LEVEL_RESIDENTIAL);
    EXPECT_EQ(g_gameData.m_room, 0);
}

TEST_F(FrontEnd, ASavedGameIsOfferedFirst) {
    OpenMenu();
    Menu().ShowPage(QGM_PAGE_STORY);
    Frames(2);
    // The slot is filled after the page has opened, so the offer can't rest on what the slots held
    // at that moment.
    g_gameSave.m_slots[1].m_empty = 0;
    Frames(2);
    Press(A);
    EXPECT_TRUE(RunUntil([] { return HeadIs("Explore Load"); }));
}

TEST_F(FrontEnd, ShowsFilmsAndBattlesInTurnToNobody) {
    OpenMenu();
    for (const char* shown : {"Video", "Battle", "Video", "Battle"}) {
        ASSERT_TRUE(RunUntil(MenuIsOpen));
        // Setting both clocks stands in for a long wait without input, so that a single frame is
        // enough to start the show.
        g_controller[0].m_idleTime = Menu().m_timer = 31;
        Frames(1);
        EXPECT_TRUE(HeadIs(shown)) << g_gameStateStack->m_head->m_name;
        g_gameStateStack->m_head->RequestShutdown();
    }
}

TEST_F(FrontEnd, NewsWaitForAPageWhereTheyCanBeSeen) {
    OpenMenu();
    Menu().ShowPage(QGM_PAGE_CHALLENGE);
    g_gameSave.m_bonus.UnlockChallenge(1);
    Frames(2);
    // Still true after two frames on this page, so the news have not been used up.
    EXPECT_TRUE(g_gameSave.m_bonus.AreThereSomeNewCheats());
}

TEST_F(FrontEnd, MinigamePlayersGetDifferentCharacters) {
    struct Player {
        int pad, steps;  // to the right
    };
    // Pad n begins on character n, and 0 follows 3: pad 2 goes two steps from 2 and gets 0.
    // Computers take the characters left over in ascending order, here 1, 2 and 3. In the last
    // case pad 1 stands on 1, which pad 0 has taken, and gets 0; pad 3 finds 3 taken and gets 2.
    const struct {
        std::vector<Player> players;
        std::array<int, kMinigamePlayers> characters, computers;
    } cases[] = {{{{2, 2}}, {1, 2, 0, 3}, {1, 1, 0, 1}},
                 {{{0, 3}, {1, 1}}, {3, 2, 0, 1}, {0, 0, 1, 1}},
                 {{{0, 1}, {1, 0}, {2, 1}, {3, 0}}, {1, 0, 3, 2}, {0, 0, 0, 0}}};  // some look at a taken one
    OpenMenu();
    for (const auto& c : cases) {
        Menu().ShowPage(QGM_PAGE_MINIGAMEPLAYERS);
        for (const auto& [pad, steps] : c.players) {
            Press(A, pad);
            for (int i = 0; i < steps; ++i) Press(QGM_BUTTON_RIGHT, pad);
            Press(A, pad);
        }
        Press(A, c.players[0].pad);
        EXPECT_EQ(Page(), QGM_PAGE_MINIGAMES);
        const SG_Player_States& states = Menu().m_playerStates;
        EXPECT_TRUE(std::ranges::equal(states.character, c.characters));
        EXPECT_TRUE(std::ranges::equal(states.isAI, c.computers));
        EXPECT_EQ(states.numHumans, int(c.players.size()));
        ResetButtonCallback("_Reset", nullptr, nullptr, nullptr);  // nobody has joined the next menu
        Frames(2);
        ASSERT_TRUE(RunUntil(MenuIsOpen));
    }
}

TEST_F(FrontEnd, WhoIsLeftAloneWithoutComputersPlaysAgainstThem) {
    OpenMenu();
    Menu().ShowPage(QGM_PAGE_MINIGAMEPLAYERS);
    for (const int pad : {0, 1}) Press({A, A}, pad);
    Press(QGM_BUTTON_X);
    ASSERT_FALSE(Menu().m_playerStates.aiPlayersOn);
    Press(B, 0);  // chooses again
    // Set by hand because Press would run frames of its own, and pad 0 is to leave just as pad 1
    // goes on.
    g_controller[0].m_buttons[B].edge = 1;
    Press(A, 1);
    EXPECT_EQ(Page(), QGM_PAGE_MINIGAMES);
    EXPECT_TRUE(Menu().m_playerStates.aiPlayersOn);
}

TEST_F(FrontEnd, AnUnpluggedPadKeepsNobodyFromGoingOn) {
    OpenMenu();
    Menu().ShowPage(QGM_PAGE_MINIGAMEPLAYERS);
    // This pad joins but chooses no character, which holds up pad 0 until the port status changes.
    Press(A, 1);
    Press(A, 0);
    Press(A, 0);
    Press(A, 0);
    EXPECT_EQ(Page(), QGM_PAGE_MINIGAMEPLAYERS);
    g_controller[1].m_portStatus = 2;
    Press(A, 0);
    Press(A, 0);
    EXPECT_EQ(Page(), QGM_PAGE_MINIGAMES);
}

TEST_F(FrontEnd, OpensWithoutAnyData) {
    OpenMenu("");
    for (int page = 0; page < QGM_PAGE_COUNT; ++page) {
        Menu().ShowPage(QGM_EMenuPage(page));
        // Nothing is expected in the loop; getting through these frames on each page is the test.
        Frames(3);
    }
}
