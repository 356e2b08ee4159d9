/*
 * Drives the help screens and the credits by pad presses and frame counts, and checks that the
 * state beneath them comes back to the head of the stack. StartGame pushes that state, "Below",
 * once the needed packages are loaded, so finding it at the head means that the screen on top has
 * gone.
 */
#include "states/screens.h"

#include "core/controller.h"
#include "gameTest.h"
#include "resources/packageManager.h"
#include "resources/stringTable.h"

// Those that only show something, over another state.
class Screens : public GameTest {
  protected:
    void StartGame(const HostOptions& options = {.disc = SAMPLE_DISC}) {
        Start(options);
        ASSERT_TRUE(RunUntil([] { return g_packageManager->FinishedLoadingNeeded(); }));
        g_gameStateStack->PushState<QGM_ResourceGameState>("Below");
    }
};

TEST_F(Screens, HelpClosesByOneButtonOfTheFirstPad) {
    StartGame();
    // The unary plus turns each lambda into a plain function pointer; as lambdas they would have
    // different types and couldn't share one list.
    for (const auto open : {+[] { return OpenPadHelp(nullptr); }, +[] { return OpenRobotCardHelp(); }}) {
        const QGM_GameState* help = open();
        Press(QGM_BUTTON_START);
        Press(QGM_BUTTON_B);
        Press(QGM_BUTTON_A, 1);
        EXPECT_EQ(g_gameStateStack->m_head, help);
        EXPECT_FALSE(help->m_paused);
        Press(QGM_BUTTON_A);
        EXPECT_TRUE(HeadIs("Below"));
    }
}

TEST_F(Screens, CreditsEndAfterTheirLastLine) {
    StartGame();
    const int lines =
        g_strings->StringNameToIndex("STR_ENDCREDITS") - g_strings->StringNameToIndex("STR_BEGINCREDITS");
    OpenNextState(QGM_NEXT_CREDITS);
    // Each line gets 42 frames. Ten lines would still be showing after 415 frames and have to be
    // gone by frame 435.
    Frames(42 * lines - 5);
    EXPECT_TRUE(HeadIs("Credits"));
    Frames(20);
    EXPECT_TRUE(HeadIs("Below"));

    OpenNextState(QGM_NEXT_CREDITS);
    Press(QGM_BUTTON_B);
    EXPECT_TRUE(HeadIs("Below"));
    End();

    StartGame({});  // on a disc without texts
    OpenNextState(QGM_NEXT_CREDITS);
    Frames(2);
    EXPECT_TRUE(HeadIs("Below"));
}
