/*
 * Turns pressed channels into moves of the selection and of the current menu, and reports a chosen
 * item to the callback. A menu is entered by setting its parent and making it current; going back
 * follows that parent. If the current menu is a bar it has its turn first, and then whichever menu
 * is current by that time is handled in the same call. The callback's answer is stored as the wish
 * to leave the GUI.
 */
#include "bGui/guiHAL.h"
#include "bGui/guiState.h"
#include "bInput/input.h"

// ---- Moving about

// To the next item that can be selected, round the ends; if there is none, nothing changes.
static void MoveSelection(_TBGuiElement* menu, int direction) {
    int index = menu->selected;
    for (int i = 0; i < menu->count; ++i) {
        // Adding the count keeps the sum from going negative: of 5 items, going back from 0 gives
        // 4. The -1 set by bGuiOpenMenu leads to 0.
        index = (index + direction + menu->count) % menu->count;
        // Disabled items are not passed over: they can be selected, but OpensMenu and Choose turn
        // them down.
        if (menu->items[index].flags & (BGUI_ITEM_SEPARATOR | BGUI_ITEM_HIDDEN)) continue;
        menu->selected = index;
        return;
    }
}

void bGuiOpenMenu(_TBGuiElement* menu) {
    bGuiState.currentMenu = menu;
    menu->selected = -1;
    MoveSelection(menu, 1);
}

static bool OpensMenu(const _TBGuiMenuItem* item) {
    return item && item->submenu && !(item->flags & BGUI_ITEM_DISABLED);
}

// Several items may open the same menu: it goes back to the one that opened it last.
static void OpenSubmenu(_TBGuiElement* menu, const _TBGuiMenuItem* item) {
    item->submenu->parent = menu;
    bGuiOpenMenu(item->submenu);
}

// From a pop-up to its neighbour on the menu bar.
static void MoveAlongBar(_TBGuiElement* bar, int direction) {
    MoveSelection(bar, direction);
    const _TBGuiMenuItem* item = SelectedItem(bar);
    if (OpensMenu(item))
        OpenSubmenu(bar, item);
    else
        bGuiState.currentMenu = bar;
}

static _TBGuiElement* BarOf(_TBGuiElement* menu) {
    while (menu && IsPopup(menu)) menu = menu->parent;
    return menu;
}

// ---- Buttons

static void HandleBar() {
    _TBGuiElement* bar = bGuiState.currentMenu;
    if (IsPressed(BGUI_RIGHT)) {
        MoveSelection(bar, 1);
    } else if (IsPressed(BGUI_LEFT)) {
        MoveSelection(bar, -1);
    } else if (IsPressed(BGUI_DOWN) || IsPressed(BGUI_SELECT)) {
        const _TBGuiMenuItem* item = SelectedItem(bar);
        if (!OpensMenu(item)) return;
        OpenSubmenu(bar, item);
        // bGuiHandleInput goes on with the new pop-up in this same call. If Down still had its
        // value there, it would move straight on to the second item.
        biForceDebounce(bGuiState.channel[BGUI_SELECT]);
        bGuiState.channel[BGUI_DOWN]->value = 0;
    }
}

static void Choose(const _TBGuiMenuItem* item) {
    if (item->flags & BGUI_ITEM_DISABLED || !bGuiState.callback) return;
    _TBGuiEventInfo event = {BGUI_EVENT_CHOSEN, item->id};
    bGuiState.leaving = bGuiState.callback(&event);
}

// Enters a submenu, or from an item without one goes to the next menu on the bar. An item whose
// submenu is disabled does neither.
static void GoRight(_TBGuiElement* menu, const _TBGuiMenuItem* item) {
    if (!IsPopup(menu)) return;
    if (OpensMenu(item))
        OpenSubmenu(menu, item);
    else if (_TBGuiElement* bar = BarOf(menu); bar && !item->submenu)
        MoveAlongBar(bar, 1);
}

static void GoLeft(_TBGuiElement* menu) {
    if (!IsPopup(menu) || !menu->parent) return;
    if (IsPopup(menu->parent))
        bGuiState.currentMenu = menu->parent;
    else
        MoveAlongBar(menu->parent, -1);
}

void bGuiHandleInput() {
    if (!IsPopup(bGuiState.currentMenu)) HandleBar();
    // Fetched again because HandleBar may have opened a pop-up. If the bar is still current,
    // GoRight and GoLeft ignore it, so one press doesn't move it twice.
    _TBGuiElement* menu = bGuiState.currentMenu;
    const _TBGuiMenuItem* item = SelectedItem(menu);
    if (IsPressed(BGUI_DOWN)) {
        MoveSelection(menu, 1);
    } else if (IsPressed(BGUI_UP)) {
        MoveSelection(menu, -1);
    } else if (IsPressed(BGUI_SELECT) && OpensMenu(item)) {
        OpenSubmenu(menu, item);
    } else if (IsPressed(BGUI_RIGHT) && item) {
        GoRight(menu, item);
    } else if (IsPressed(BGUI_DESELECT)) {
        if (menu->parent) bGuiState.currentMenu = menu->parent;
    } else if (IsPressed(BGUI_LEFT)) {
        GoLeft(menu);
    } else if (IsPressed(BGUI_SELECT) && item && !item->submenu) {
        Choose(item);
    }
}
