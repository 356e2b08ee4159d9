/*
 * Drives the menus as a player would, by writing values into the GUI's input channels and polling,
 * then looks at bGuiState, the menu structures or the drawn pixels. The fixture supplies a running
 * display and an initialised GUI, and MakeMenus builds the tree that the steering tests walk.
 * Choices come back through the Choose callback, which shares two globals with the tests. A main
 * menu has to be set before bgEnterGui, or the GUI stays inactive.
 */
#include "bGui/gui.h"

#include <cstring>

#include "bGui/guiHAL.h"
#include "bGui/guiState.h"
#include "textTest.h"

namespace {

int g_chosen, g_leave;
// Records the id of the chosen item. Returning a nonzero g_leave asks the GUI to close, which it
// does once the select button is up.
int Choose(_TBGuiEventInfo* event) {
    g_chosen = event->id;
    return g_leave;
}

class Gui : public DisplayTest {
  protected:
    Gui() {
        StartDisplay();
        LeaveSceneStates();
        LogOf([] { EXPECT_EQ(bgInitGui(), 1); });
    }
    // Runs before the destructor of DisplayTest, so the GUI is shut down while its base fixture
    // still exists.
    ~Gui() override { bgShutdownGui(); }

    // A bar of three menus; the last is disabled.
    void MakeMenus() {
        // The bar is made without BGUI_POPUP because bgSetMainMenu does not accept a popup.
        m_bar = bgCreateMenu(0);
        m_file = bgCreateMenu(BGUI_POPUP), m_view = bgCreateMenu(BGUI_POPUP), m_deep = bgCreateMenu(BGUI_POPUP);
        bgAddMenuItem(m_bar, "File", 1, m_file, 0);
        bgAddMenuItem(m_bar, "View", 2, m_view, 0);
        bgAddMenuItem(m_bar, "Off", 3, bgCreateMenu(BGUI_POPUP), BGUI_ITEM_DISABLED);
        bgAddMenuItem(m_file, "Open", 10, nullptr, 0);
        // The selection steps over a separator, but it does stop on a disabled item such as
        // "Never", which then cannot be chosen.
        bgAddMenuItem(m_file, "", 0, nullptr, BGUI_ITEM_SEPARATOR);
        bgAddMenuItem(m_file, "Save", 11, nullptr, 0);
        bgAddMenuItem(m_file, "Never", 12, nullptr, BGUI_ITEM_DISABLED);
        bgAddMenuItem(m_view, "Cameras", 20, m_deep, 0);
        bgAddMenuItem(m_deep, "Town", 30, nullptr, 0);
        bgSetMainMenu(m_bar);
    }

    // l r u d as on the pad, s selects and b goes back.
    static void Press(const char* buttons) {
        // A letter's position here is its index into bGuiState.channel, so the order must match
        // the channel numbers. Only these letters may be passed, since strchr returns null for
        // others.
        constexpr char kButtons[] = "lrudsb";
        for (; *buttons; ++buttons) {
            _TBIInputChannel* channel = bGuiState.channel[std::strchr(kButtons, *buttons) - kButtons];
            // The value is up for exactly one poll, so each letter counts as one press, and a
            // repeated letter as a new one.
            channel->value = kPadFull;
            bgPoll();
            channel->value = 0;
        }
    }

    _TBGuiElement *m_bar = nullptr, *m_file = nullptr, *m_view = nullptr, *m_deep = nullptr;
};

TEST_F(Gui, IsSteeredByThePad) {
    MakeMenus();
    // Left and right wrap around the bar, and down and up wrap within a menu. In "drrr", d opens
    // File, r moves to View, r opens Cameras and the last r, finding no submenu under Town, goes
    // on to Off in the bar. In "ld", down on the disabled Off opens nothing and ends on File.
    const struct {
        const char* buttons;
        const char* item;  // selected in the current menu
        int chosen;
    } cases[] = {
        {"", "File", 0},        {"l", "Off", 0},        {"ld", "File", 0},    {"d", "Open", 0},
        {"ds", "Open", 10},     {"dd", "Save", 0},      {"ddds", "Never", 0}, {"du", "Never", 0},
        {"dr", "Cameras", 0},   {"drr", "Town", 0},     {"drrs", "Town", 30}, {"drrr", "Off", 0},
        {"drrl", "Cameras", 0}, {"drrb", "Cameras", 0}, {"drl", "Open", 0},   {"dl", "Off", 0},
        {"db", "File", 0},
    };
    for (const auto& [buttons, item, chosen] : cases) {
        // With g_leave at 0 a choice leaves the GUI active, which is checked below even for the
        // cases that select an item.
        g_chosen = g_leave = 0;
        bgEnterGui(Choose);
        Press(buttons);
        const _TBGuiMenuItem* selected = SelectedItem(bGuiState.currentMenu);
        EXPECT_STREQ(selected ? selected->name : "", item) << buttons;
        EXPECT_EQ(g_chosen, chosen) << buttons;
        EXPECT_TRUE(bGuiState.active);
        // The next case expects to begin at File again, so the selection must not survive leaving
        // and entering.
        bgExitGui();
    }
}

TEST_F(Gui, GoesBackToTheMenuThatOpenedASharedOne) {
    MakeMenus();
    // m_deep now hangs under both Open and Cameras. Going back must therefore follow the way
    // taken, not a single fixed parent.
    bgSetMenuItem(&m_file->items[0], nullptr, 0, m_deep, 0, 0);
    bgEnterGui(Choose);
    Press("ds");
    EXPECT_EQ(bGuiState.currentMenu, m_deep);
    Press("b");
    EXPECT_EQ(bGuiState.currentMenu, m_file);
}

TEST_F(Gui, IsLeftWhenTheButtonThatChoseIsReleased) {
    bgEnterGui(Choose);
    EXPECT_FALSE(bGuiState.active) << "there is no menu";
    MakeMenus();
    bgEnterGui(Choose);
    EXPECT_EQ(bExclusiveMap, bGuiState.map);
    Press("d");
    g_chosen = 0, g_leave = 1;
    _TBIInputChannel* select = bGuiState.channel[BGUI_SELECT];
    // Press only touches the value, so the held button is simulated by hand. While pressState is 1
    // the GUI stays active, although Choose has already asked to leave, and goes on handling
    // polls.
    select->pressState = 1;
    Press("s");
    EXPECT_EQ(g_chosen, 10);
    Press("d");
    EXPECT_TRUE(bGuiState.active);
    select->pressState = 0;
    bgPoll();
    EXPECT_FALSE(bGuiState.active);
    // Until this moment the GUI's map was the exclusive one, so channels in other maps get input
    // again only after the release.
    EXPECT_EQ(bExclusiveMap, nullptr);
}

TEST_F(Gui, ForgetsWhatIsDeleted) {
    MakeMenus();
    // A null predecessor puts the item first. m_view is now the submenu of two items, and both
    // references must be cleared when it is deleted.
    bgInsertMenuItem(m_file, nullptr, "View", 13, m_view, 0);
    _TBGuiElement* popup = bgCreateMenu(BGUI_POPUP);
    // The refused popup still comes back as the return value, but the main menu remains the bar.
    EXPECT_EQ(bgSetMainMenu(popup), popup);
    EXPECT_EQ(bGuiState.mainMenu, m_bar);
    bgEnterGui(Choose);
    Press("dr");
    EXPECT_EQ(bGuiState.currentMenu, m_view);
    bgDeleteElement(m_view);
    EXPECT_EQ(bGuiState.currentMenu, nullptr);
    EXPECT_EQ(m_bar->items[1].submenu, nullptr);
    EXPECT_EQ(m_file->items[0].submenu, nullptr);
    // There is no current menu any more, so these presses must do nothing rather than follow a
    // dangling pointer.
    Press("ds");
    bgDeleteElement(m_bar);
    EXPECT_EQ(bGuiState.mainMenu, nullptr);
    bgPoll();
    EXPECT_EQ(bgFindElement(BGUI_MENU, 0), popup);
}

TEST_F(Gui, KeepsItemsInOrder) {
    _TBGuiElement *menu = bgCreateMenu(0), *inner = bgCreateMenu(BGUI_POPUP);
    bgAddMenuItem(menu, "a name that is longer than there is room for", 1, nullptr, 0);
    EXPECT_EQ(std::strlen(menu->items[0].name), 29u);
    // The order after the two inserts is "first", "second" and then the long name, which was cut
    // from 44 characters to 29.
    bgInsertMenuItem(menu, nullptr, "first", 2, inner, 0);
    bgInsertMenuItem(menu, &menu->items[0], "second", 3, nullptr, 0);
    bgAddMenuItem(inner, "inside", 4, nullptr, 0);
    EXPECT_STREQ(bgFindMenuItemByIndex(menu, 1)->name, "second");
    // The last argument decides whether submenus are searched too: id 4 exists only inside the
    // submenu of "first".
    EXPECT_EQ(bgFindMenuItemById(menu, 4, 0), nullptr);
    EXPECT_EQ(bgFindMenuItemById(menu, 4, 1), inner->items);
    // The selection is on the long name at index 2. Deleting an item that belongs to another menu
    // changes nothing; deleting index 0 moves the long name to index 1, and the selection moves
    // with it.
    menu->selected = 2;
    bgDeleteMenuItem(menu, inner->items);
    bgDeleteMenuItem(menu, &menu->items[0]);
    EXPECT_EQ(bgCountMenuItems(menu), 2);
    EXPECT_EQ(bgFindMenuItemById(menu, 3, 0), menu->items);
    EXPECT_EQ(menu->selected, 1);
    bgSetMenuItem(menu->items, nullptr, 0, nullptr, BGUI_ITEM_TICKED, BGUI_ITEM_TICKED | BGUI_ITEM_HIDDEN);
    EXPECT_EQ(menu->items[0].flags, BGUI_ITEM_TICKED);
    while (bgCountMenuItems(menu) < kMaxMenuItems) bgAddMenuItem(menu, nullptr, 0, nullptr, 0);
    EXPECT_EQ(bgAddMenuItem(menu, "one more", 0, nullptr, 0), nullptr);

    _TBGuiElement* const none = nullptr;  // for want of memory
    // Null passes through the whole chain: setting it as main menu returns null, and adding to
    // null returns null.
    EXPECT_EQ(bgAddMenuItem(bgSetMainMenu(none), "", 0, nullptr, 0), nullptr);
    bgDeleteElement(none);
}

// A menu "Tools", whose second item opens the same menu again.
std::vector<uint8_t> StoredMenu() {
    // Layout: 16 bytes of header beginning with the element count, 8 bytes for the first element,
    // then the menu at offset 24 with its id, kind and item count. Each item takes 44 bytes: 32
    // for the name and three words.
    Bytes out;
    out.U32(2);
    out.Zeros(12);
    out.U32(99), out.U32(7);  // of a kind unknown here
    out.U32(5), out.U32(BGUI_MENU), out.U32(2);
    // A submenu is stored as the offset of its element in the file, with 0 for none, so 24 points
    // back at this menu.
    for (const uint32_t submenu : {0, 24}) {
        const size_t start = out.Size();
        out.Text("Tools");
        // Pads the name to 32 bytes however many Text has written.
        out.Zeros(start + 32 - out.Size());
        out.U32(submenu + 1), out.U32(BGUI_ITEM_TICKED), out.U32(submenu);
    }
    return out.Take();
}

TEST_F(Gui, LoadsMenusFromFiles) {
    std::vector<uint8_t> stored = StoredMenu(), cut = stored, cutItem = stored;
    // Keeps the header and the first element only, although the count promises two. The other copy
    // lacks the last byte of its last item. Both must be refused.
    cut.resize(24);
    cutItem.pop_back();
    Put("gui.gcp", WritePackage(2, {{"menu", "", stored}, {"cut", "", cut}, {"cut item", "", cutItem}}));
    LogOf([] {
        _TBPackageIndex* package = bkOpenPackage("gui");
        EXPECT_EQ(bgLoadElementFile(package, "menu"), 1);
        EXPECT_EQ(bgLoadElementFile(package, "cut"), 0);
        EXPECT_EQ(bgLoadElementFile(package, "cut item"), 0);
        EXPECT_EQ(bgLoadElementFile(package, "none"), 0);
        bkClosePackage(package);
    });
    _TBGuiElement* menu = bgFindElement(BGUI_MENU, 5);
    ASSERT_TRUE(menu);
    EXPECT_EQ(menu->count, 2);
    EXPECT_STREQ(menu->items[0].name, "Tools");
    EXPECT_EQ(menu->items[0].flags, BGUI_ITEM_TICKED);
    EXPECT_EQ(menu->items[0].submenu, nullptr);
    ASSERT_TRUE(menu->items[1].submenu);
    // The submenu is a popup of its own and does not carry the stored id 5. Its id 25 is the word
    // written as submenu + 1 in the item that opens it.
    EXPECT_EQ(menu->items[1].submenu->id, 25);
    EXPECT_TRUE(IsPopup(menu->items[1].submenu));
}

TEST_F(Gui, DrawsItsMenus) {
    MakeMenus();
    bgSetColour(BGUI_COLOUR_MENU, 100, 50, 20);
    bgEnterGui(Choose);
    Press("d");
    Show();
    EXPECT_TRUE(Near(Pixel(400, 30), {100, 50, 20}));
    EXPECT_TRUE(Near(Pixel(400, 45), {100, 50, 20}));
    EXPECT_TRUE(Near(Pixel(400, 46), {}));
    EXPECT_TRUE(Near(Pixel(10, 50), {0, 0, 127})) << "the selected item";
    EXPECT_TRUE(Near(Pixel(10, 80), {100, 50, 20}));
    // The lit edge is the menu colour with 64 added to each component: 100, 50, 20 becomes 164,
    // 114, 84.
    EXPECT_TRUE(Near(Pixel(1, 47), {164, 114, 84})) << "the frame's lit edge";

    // Text and shapes have the same pixels.
    bdSetRenderState(BRENDERSTATE_BLENDMODE, BBLEND_ADD);
    // Locks nest: drawing takes place two deep, and each lock needs its own unlock.
    bGuiLockScreen();
    bGuiLockScreen();
    bGuiFillRect(100, 100, 40, 20, {0, 0, 200, 255});
    bGuiState.colour[BGUI_COLOUR_TEXT] = {255, 255, 255, 255};
    bGuiPrintText(nullptr, 100, 100, "E");
    bGuiUnlockScreen();
    bGuiUnlockScreen();
    Show();
    EXPECT_TRUE(Near(Pixel(100, 101), {255, 255, 255}));
    EXPECT_TRUE(Near(Pixel(104, 108), {255, 255, 255}));
    // The letter starts one row below the given y, so the rectangle still shows at its very
    // corner.
    EXPECT_TRUE(Near(Pixel(100, 100), {0, 0, 200}));
    EXPECT_TRUE(Near(Pixel(99, 101), {}));
    EXPECT_EQ(bGuiTextExtent(nullptr, "AE"), 14);
    EXPECT_EQ(bdGetRenderState(BRENDERSTATE_BLENDMODE), uint32_t(BBLEND_ADD));
}

}  // namespace
