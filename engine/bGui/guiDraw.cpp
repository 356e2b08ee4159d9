/*
 * Draws the open menus from the shared GUI state and leaves the menus themselves unchanged. The
 * bar is drawn first, then the pop-up of its selected item, and each pop-up draws the next in the
 * same way, so a submenu lies over the menu that opened it. The chain ends at the current menu,
 * which is found through the parent links and not by the selections alone. Text and icons take
 * their colour from the shared text slot, which is overwritten for each item.
 */
#include <algorithm>

#include "bDisplay/display.h"
#include "bGui/guiHAL.h"
#include "bGui/guiState.h"

constexpr int kBarTop = 30, kBarHeight = 16, kBarGap = 8;
constexpr int kRowHeight = 14;
constexpr int kNameLeft = 18;  // in a pop-up

static GXColor Colour(EBGuiColourID id) { return bGuiState.colour[id]; }
static bool IsHidden(const _TBGuiMenuItem& item) { return item.flags & BGUI_ITEM_HIDDEN; }

// Climbs the parent links from the current menu and is true only for a menu above it. A menu that
// was left keeps its selected item, so the selection alone would show closed pop-ups again. With a
// bar, a pop-up and a current submenu, the first two give true and the submenu false.
static bool LeadsToCurrent(const _TBGuiElement* menu) {
    const _TBGuiElement* at = bGuiState.currentMenu;
    while (at && at != menu) at = at->parent;
    return at && at != bGuiState.currentMenu;
}

static void PrintName(int x, int y, const _TBGuiMenuItem& item, GXColor colour) {
    bGuiState.colour[BGUI_COLOUR_TEXT] = colour;
    bGuiPrintText(nullptr, x, y, item.name);
}

static void DrawItem(const _TBGuiMenuItem& item, int x, int y, int widest, bool selected) {
    if (item.flags & BGUI_ITEM_SEPARATOR) {
        bGuiDrawHBar(x + 2, y + kRowHeight / 2, widest, Colour(BGUI_COLOUR_MENU));
        return;
    }
    const GXColor bright = Colour(BGUI_COLOUR_HIGHLIGHTTEXT);
    GXColor colour = selected ? bright : Colour(BGUI_COLOUR_NORMALTEXT);
    if (item.flags & BGUI_ITEM_DISABLED) {
        colour = {uint8_t(bright.r / 2), uint8_t(bright.g / 2), uint8_t(bright.b / 2), 255};
    }
    PrintName(x + kNameLeft, y + 1, item, colour);
    // Icons have no colour argument: they use what PrintName left in the text slot, so they are
    // dimmed with a disabled item and must come after it.
    if (item.flags & BGUI_ITEM_TICKED) bGuiPrintIcon(BGUI_ICON_TICK, x + 5, y + 1);
    if (item.submenu) bGuiPrintIcon(BGUI_ICON_SUBMENU, x + kNameLeft + widest, y + 1);
}

static void DrawPopup(_TBGuiElement* menu, int x, int y) {
    int widest = 0, rows = 0;
    for (int i = 0; i < menu->count; ++i) {
        if (IsHidden(menu->items[i])) continue;
        widest = std::max<int>(widest, menu->items[i].width);
        ++rows;
    }
    const int width = widest + 28, height = rows * kRowHeight + 4;
    // On a display 640 wide, a pop-up 100 wide asked for at 600 moves to 540. The outer max wins
    // if the menu is larger than the display, which keeps its top-left corner in view.
    x = std::max(std::min(x, bDisplayInfo.width - width), 0);
    y = std::max(std::min(y, bDisplayInfo.height - height), 0);
    bGuiFillRect(x, y, width, height, Colour(BGUI_COLOUR_MENU));
    bGuiDrawFrame(x, y, width, height, BGUI_FRAME_RAISED, Colour(BGUI_COLOUR_MENU));

    int itemY = y + 2, selectedY = itemY;
    for (int i = 0; i < menu->count; ++i) {
        if (IsHidden(menu->items[i])) continue;
        const bool selected = i == menu->selected;
        if (selected) {
            bGuiFillRect(x + 1, itemY, width - 2, kRowHeight + 1, Colour(BGUI_COLOUR_HIGHLIGHT));
            selectedY = itemY;
        }
        DrawItem(menu->items[i], x, itemY, widest, selected);
        itemY += kRowHeight;
    }
    const _TBGuiMenuItem* item = SelectedItem(menu);
    if (item && item->submenu && LeadsToCurrent(menu)) DrawPopup(item->submenu, x + width - 2, selectedY);
}

static void DrawBar(_TBGuiElement* bar) {
    constexpr GXColor kClosed = {191, 191, 191, 255};
    const GXColor colour = bar->open ? Colour(BGUI_COLOUR_MENU) : kClosed;
    bGuiFillRect(0, kBarTop, bDisplayInfo.width, kBarHeight, colour);

    int x = 5, selectedX = x;
    for (int i = 0; i < bar->count; ++i) {
        const _TBGuiMenuItem& item = bar->items[i];
        if (IsHidden(item)) continue;
        if (x + item.width > bDisplayInfo.width) break;
        if (bar->open && i == bar->selected) {
            const int style = bGuiState.currentMenu == bar ? BGUI_FRAME_RAISED : BGUI_FRAME_SUNKEN;
            bGuiDrawFrame(x - 3, kBarTop + 1, item.width + 6, kRowHeight, style, colour);
            selectedX = x;
        }
        PrintName(x, kBarTop + 1, item, Colour(BGUI_COLOUR_NORMALTEXT));
        x += item.width + kBarGap;
    }
    const _TBGuiMenuItem* item = SelectedItem(bar);
    if (item && item->submenu && LeadsToCurrent(bar)) DrawPopup(item->submenu, selectedX - 4, kBarTop + 15);
}

void bGuiDrawMenus() {
    bGuiState.transparentText = 1;
    if (bGuiState.mainMenu) DrawBar(bGuiState.mainMenu);
}
