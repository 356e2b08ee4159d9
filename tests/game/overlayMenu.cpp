/*
 * Drives a menu by single button edges and compares a written record of its callbacks with the
 * expected text. NotedMenu adds a short note for each callback, and the fixture's Press empties
 * the notes, feeds the buttons one by one and returns what was added. The pages must be filled
 * before Activate, since opening the menu picks the first of them.
 */
#include "overlays/overlayMenu.h"

#include <cstring>

#include "core/controller.h"
#include "gameTest.h"
#include "overlays/overlayManager.h"

namespace {

// The place of a letter is the action's number and, through SetupBindings, the button's index as
// well. The order must therefore follow that of the actions.
constexpr const char kButtons[] = "DUSRLudXB";  // one for each action

class NotedMenu : public QGM_OverlayMenu {
  public:
    explicit NotedMenu(QGM_OverlayManager* manager) : QGM_OverlayMenu(manager, 0) {}

    void SetupBindings() override {
        for (int action = 0; action < QGM_MENU_ACTIONCOUNT; ++action) m_bindings[action] = action;
    }
    void OnOpen() override { SetCurrentSet(pages[0]); }
    void OnClose(int result) override { notes += "close" + std::to_string(result); }
    void OnItemSelect(QGM_OverlayMenuItem* item) override { Note('!', item); }
    void OnItemDeselect(QGM_OverlayMenuItem* item) override { Note('.', item); }
    void OnItemModify(QGM_OverlayMenuItem* item) override {
        // Notes the value instead of the id. The cast holds because the only item modified here is
        // an integer item.
        notes += '=' + std::to_string(static_cast<QGM_IntegerMenuItem*>(item)->GetValue()) + ' ';
    }
    void OnItemFocus(QGM_OverlayMenuItem* item) override { Note('+', item); }
    void OnItemDefocus(QGM_OverlayMenuItem* item) override { Note('-', item); }
    void SetNormalItem(QGM_OverlayMenuItem*) override {}

    void Note(char what, const QGM_OverlayMenuItem* item) { notes += what + std::to_string(item->m_id) + ' '; }

    std::string notes;
    QGM_OverlayMenuSet* pages[2];
};

}  // namespace

class OverlayMenu : public GameTest {
  protected:
    // Presses one button after the other and returns what the menu was told.
    std::string Press(NotedMenu& menu, const std::string& buttons) {
        menu.notes.clear();
        for (char button : buttons) {
            int& edge = g_controller[0].m_buttons[std::strchr(kButtons, button) - kButtons].edge;
            // The edge lasts for exactly one update; left set, it would count as a new press in
            // the next. m_result keeps the answer of the last button only.
            edge = 1;
            m_result = menu.Update();
            edge = 0;
        }
        return menu.notes;
    }
    int m_result = 0;
};

TEST_F(OverlayMenu, FollowsTheButtons) {
    Start();
    QGM_OverlayManager manager;
    NotedMenu menu(&manager);
    for (QGM_OverlayMenuSet*& page : menu.pages) {
        page = new QGM_OverlayMenuSet(manager.AddOverlaySet(new QGM_OverlaySet(0, "Page", 3)));
        menu.AddMenuSet(page);
    }
    const auto add = [&](QGM_OverlayMenuSet* page, QGM_OverlayMenuItem* item) {
        item->m_overlay = page->m_set->AddOverlay(new QGM_Overlay(0, 0));
        page->AddMenuItem(item);
        return item;
    };
    add(menu.pages[0], new QGM_IntegerMenuItem(1, 3, 3, 3, nullptr));
    // Disabled, so the focus must pass over it.
    add(menu.pages[0], new QGM_OverlayMenuItem(2, nullptr))->m_enabled = 0;
    add(menu.pages[0], new QGM_OverlayMenuItem(1, nullptr));
    add(menu.pages[1], new QGM_OverlayMenuItem(9, nullptr));

    EXPECT_EQ(Press(menu, "DB"), "");
    menu.Activate();
    // Item 1 has the focus first although it was added last.
    EXPECT_EQ(menu.notes, "+1 ");
    EXPECT_EQ(Press(menu, "DDU"), "-1 +3 -3 +1 -1 +3 ");
    // The values run from 1 to 3 and go round: up from 3 gives 1, down gives 3 and then 2.
    EXPECT_EQ(Press(menu, "LuddL"), "-3 !3 =1 =3 =2 .3 +3 ");
    // Changing the page notes the new focus but no loss of the old one.
    EXPECT_EQ(Press(menu, "S"), "+9 ");
    EXPECT_TRUE(menu.pages[1]->m_set->IsVisible() && !menu.pages[0]->m_set->IsVisible());
    EXPECT_EQ(Press(menu, "DDL"), "-9 ");  // no other item takes the focus
    EXPECT_EQ(m_result, 0);
    EXPECT_EQ(Press(menu, "B"), "close2");
    EXPECT_EQ(m_result, QGM_MENURESULT_BACK);
    // Once closed, the menu neither notes a button nor repeats its result.
    EXPECT_EQ(Press(menu, "X"), "");
    EXPECT_EQ(m_result, 0);
}
