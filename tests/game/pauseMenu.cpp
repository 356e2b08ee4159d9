/*
 * Walks through the pause menu with button presses and checks what they lead to: the screen that
 * opens, whether the state below stays paused, and how many states are left. StartGame has to come
 * first, then Pause puts a state on the stack and opens its menu. The tests work on the game's
 * globals, above all g_gameStateStack and the first entry of g_controller. Where a test opens
 * several menus in turn, it ends each state before the next one.
 */
#include "states/pauseMenu.h"

#include "core/controller.h"
#include "gameTest.h"
#include "overlays/loadingScreen.h"
#include "progress/battleInfo.h"
#include "progress/cardControl.h"
#include "resources/packageManager.h"

namespace {

constexpr int A = QGM_BUTTON_A, B = QGM_BUTTON_B, UP = QGM_BUTTON_UP, DOWN = QGM_BUTTON_DOWN,
              START = QGM_BUTTON_START;

}  // namespace

class PauseMenu : public GameTest {
  protected:
    void StartGame() {
        Start({.disc = SAMPLE_DISC});
        ASSERT_TRUE(RunUntil([] { return g_packageManager->FinishedLoadingNeeded(); }));
    }
    // A state of that kind, paused.
    QGM_ResourceGameState* Pause(int kind, int withoutQuit = 0) {
        auto* state = g_gameStateStack->PushState<QGM_ResourceGameState>("Paused", kind, withoutQuit);
        // Waits before the press, so that START reaches the state and not the loading screen.
        EXPECT_TRUE(RunUntil([] { return !g_loadingScreen->IsActive(); }));
        Press(START);
        EXPECT_TRUE(state->m_paused);
        g_cardControl->m_started = true;  // the options needn't read the memory card
        g_cardControl->m_cardPresent = false;
        return state;
    }
};

TEST_F(PauseMenu, OpensWhatItOffers) {
    const struct {
        // Without the quit entry the menu is one shorter. Going up from the top comes round to the
        // end, so in a battle "Options" is three steps up with it and two without.
        int kind, withoutQuit;
        std::initializer_list<int> buttons;
        const char* head;
    } cases[] = {
        {QGM_STATE_EXPLORE, 0, {DOWN, A}, "Explore Save"},
        {QGM_STATE_EXPLORE, 0, {DOWN, DOWN, DOWN, A}, "Pad Help"},
        {QGM_STATE_MINIGAME, 0, {DOWN, A}, "Options"},
        {QGM_STATE_TOURNAMENT, 0, {DOWN, A}, "Tournament Save"},
        {QGM_STATE_BATTLE, 0, {DOWN, A}, "Robot Card Help"},
        {QGM_STATE_BATTLE, 0, {UP, UP, UP, A}, "Options"},
        {QGM_STATE_BATTLE, 1, {UP, UP, A}, "Options"},
        {QGM_STATE_PLAIN, 0, {UP, UP, A}, "Options"},
    };
    StartGame();
    // Saving is on offer only when no tournament is being set up; the next test leaves this out
    // and lands in "Options" with the same buttons.
    g_tournament->m_settingUp = 0;
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        QGM_ResourceGameState* state = Pause(c.kind, c.withoutQuit);
        for (int button : c.buttons) {
            g_controller[0].m_buttons[button].edge = 1;
            g_controller[0].m_buttons[START].edge = button == A;  // doesn't count with the selection
            // Updates the head directly, so the edge set above counts for exactly one update and
            // is cleared before the next button.
            g_gameStateStack->m_head->Update();
            g_controller[0].m_buttons[button].edge = 0;
        }
        EXPECT_TRUE(HeadIs(c.head)) << g_gameStateStack->m_head->m_name;
        if (!g_gameStateStack->m_head->m_pauseEnabled) g_gameStateStack->m_head->RequestShutdown();
        // The opened screen needs frames to go away; then the paused state must be on top again.
        Frames(2);
        EXPECT_EQ(g_gameStateStack->m_head, state);
        EXPECT_TRUE(state->m_paused);
        state->RequestShutdown();
        Frames(1);
    }
}

TEST_F(PauseMenu, PassesOverSavingATournamentThatIsBeingSetUp) {
    StartGame();
    Pause(QGM_STATE_TOURNAMENT);
    Press({DOWN, A});
    EXPECT_TRUE(HeadIs("Options")) << g_gameStateStack->m_head->m_name;
}

TEST_F(PauseMenu, ClosesInAllItsWays) {
    const struct {
        // UP and A open a question about leaving. There B or the first answer leads back to the
        // menu, START closes everything, and DOWN with A leaves.
        std::initializer_list<int> buttons;
        bool paused, leaves;
    } cases[] = {{{A}, false, false},           {{START}, false, false},   {{B}, false, false},
                 {{UP, A, B}, true, false},     {{UP, A, A}, true, false}, {{UP, A, START}, false, false},
                 {{UP, A, DOWN, A}, true, true}};
    StartGame();
    // The depth without the state: one more means that it is still there, the same depth that it
    // has ended.
    const int states = g_gameStateStack->GetHead();
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        QGM_ResourceGameState* state = Pause(QGM_STATE_MINIGAME);
        Press(c.buttons);
        ASSERT_EQ(g_gameStateStack->GetHead(), c.leaves ? states : states + 1);
        // The state has ended, so its pointer must not be used any more.
        if (c.leaves) continue;
        EXPECT_EQ(state->m_paused, c.paused);
        state->RequestShutdown();
        Frames(1);
    }
}

TEST_F(PauseMenu, ThePressThatClosesItDoesNothingElse) {
    StartGame();
    for (const auto& [input, button] : {std::pair{"a", A}, {"b", B}}) {
        QGM_ResourceGameState* state = Pause(QGM_STATE_MINIGAME);
        Frames(60);  // the state may have begun with buttons that it ignores
        // Holds the pad itself instead of setting an edge, so the button is still down when the
        // menu closes.
        HostHoldPad(0, input);
        EXPECT_TRUE(RunUntil([=] { return !state->m_paused; }, 60)) << input;
        // The button is physically down but must not count as held, or the game would act on the
        // press that closed the menu.
        EXPECT_FALSE(IsHeld(button)) << input;
        HostHoldPad(0, "");
        Frames(2);
        state->RequestShutdown();
        Frames(1);
    }
}

TEST_F(PauseMenu, LeavingAStoryEndsItsStates) {
    StartGame();
    // Taken before "Story" goes on the stack, so coming back to this depth means that the story
    // and the battle have both ended.
    const int states = g_gameStateStack->GetHead();
    g_gameStateStack->PushState<QGM_ResourceGameState>("Story", QGM_STATE_EXPLORE);
    Pause(QGM_STATE_BATTLE);
    Press({UP, UP, A, DOWN, A});  // out of the battle alone
    EXPECT_TRUE(HeadIs("Story"));
    Pause(QGM_STATE_BATTLE);
    // One UP fewer than before picks the entry that ends the whole story.
    Press({UP, A, DOWN, A});
    EXPECT_EQ(g_gameStateStack->GetHead(), states);
}

TEST_F(PauseMenu, AsksForAMissingController) {
    StartGame();
    Pause(QGM_STATE_MINIGAME);
    Frames(30);  // until the loading screen has faded
    const auto pictureWith = [](int portStatus) {
        for (int frame = 0; frame < 3; ++frame) {
            // Set again before each frame, since a frame may read the real state of the port.
            g_controller[0].m_portStatus = portStatus;
            mainFrame();
        }
        return HostShownPicture().rgb;
    };
    const std::vector<uint8_t> message = pictureWith(2);
    EXPECT_EQ(pictureWith(2), message);  // nothing moves on it
    // Another port status has to change the picture, or the comparison above would also hold for a
    // message that never appears.
    EXPECT_NE(pictureWith(1), message);
}
