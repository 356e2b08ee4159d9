/*
 * Drives the debug menus with the pad as a player would, and checks that rows change the values
 * they refer to, call their callback and move their tick. MenuState supplies the menu and records
 * the id last chosen; DebugMenu sends the presses. The steps build on each other, because each
 * press starts from the row where the one before it left off.
 */
#include "bGui/gui.h"
#include "debug/gui.h"
#include "gameTest.h"
#include "states/pauseMenu.h"

// A state whose menu has a row of each kind, and more rows than a menu can hold.
class MenuState : public QGM_ResourceGameState {
  public:
    using QGM_ResourceGameState::QGM_ResourceGameState;

    void CreateGUI() override {
        g_gui->RegisterCallback("test", Choose, this);
        g_gui->AddMenu("Test", nullptr);
        g_gui->AddFloatRefItem("Size", 1, "test", "Test", &m_size, 0.5f);
        g_gui->AddBooleanRefItem("Big", 2, nullptr, "Test", &m_big);
        for (int i = 0; i < 60; ++i)
            g_gui->AddItem(("Row " + std::to_string(i)).c_str(), 10 + i, "test", "Test", i == 0, 1, 1);
    }
    static int Choose(_QGM_GuiItem item, void* state) {
        // The pointer is the one given to RegisterCallback, so it has to be a MenuState.
        static_cast<MenuState*>(state)->m_chosen = item.id;
        return 0;
    }

    float m_size = 1;
    bool m_big = false;
    int m_chosen = 0;
};

class DebugMenu : public GameTest {
  protected:
    void Tap(const std::string& buttons) {
        // The frames after the hold let the buttons go, so that "up" twice in a row counts as two
        // presses.
        Hold(buttons, 2);
        Frames(2);
    }
    // The row has to be built already: the item is read without a check for null.
    static uint32_t IsTicked(const char* label) { return g_gui->FindItem(label).item->flags & BGUI_ITEM_TICKED; }
};

TEST_F(DebugMenu, ChangesWhatItsRowsStandFor) {
    Start();
    auto* state = g_gameStateStack->PushState<MenuState>("Test");
    Frames(2);
    EXPECT_FALSE(g_gui->FindItem("Row 0").item) << "nothing is built unless somebody wants it";
    g_gui->SwitchOn();
    Tap("cstick=0,-1 start");
    ASSERT_TRUE(bgIsEntered());
    EXPECT_FALSE(state->m_paused) << "the press that opens the menus is theirs alone";

    Tap("stick=0,-1");  // into the menu
    Tap("right");       // to "more"
    Tap("a");
    // One step of 0.5 on top of 1. The row also has a callback, which gets its id, while "Big"
    // below has none and only flips its value.
    EXPECT_EQ(state->m_size, 1.5f);
    EXPECT_EQ(state->m_chosen, 1);
    Tap("left");
    Tap("down");
    Tap("a");
    EXPECT_TRUE(state->m_big);
    EXPECT_TRUE(IsTicked("Big"));
    Tap("up");
    Tap("up");  // round the end, to "More..."
    Tap("a");
    Tap("down");
    Tap("a");
    // Row i has the id 10 + i. One step down from where the further page opens is Row 25, which
    // takes the tick from Row 0.
    EXPECT_EQ(state->m_chosen, 10 + 25);
    EXPECT_TRUE(IsTicked("Row 25"));
    EXPECT_FALSE(IsTicked("Row 0"));

    // A long hold leaves the menus without pausing the game; only the next tap of the same button
    // reaches the state.
    Hold("start", 30);
    EXPECT_FALSE(bgIsEntered());
    EXPECT_FALSE(state->m_paused);
    Tap("start");
    EXPECT_TRUE(state->m_paused);
}
