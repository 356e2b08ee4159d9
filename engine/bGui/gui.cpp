/*
 * Keeps the menus of the development GUI and runs them once a frame. Every element hangs in one
 * ring behind s_elements, while items refer to submenus and submenus back to their parent, so
 * deletion has to clear these links as well as the ring's. bgInitGui sets up the ring and the
 * input channels and must precede the creation of menus. bgEnterGui then claims the input through
 * bExclusiveMap, bgPoll handles input and draws, and bgExitGui gives the input back.
 */
#include "bGui/gui.h"

#include <algorithm>
#include <cstdio>

#include "bGui/guiHAL.h"
#include "bGui/guiState.h"
#include "bInput/input.h"
#include "bKernel/heap.h"

_TBGuiState bGuiState;
static _TBGuiElement s_elements;  // head of the ring of all elements, oldest first

// visit must not delete the element it is given, because the next link is read from it afterwards.
template <class Visit>
static void ForEachElement(Visit visit) {
    for (_TBGuiElement* e = s_elements.next; e != &s_elements; e = e->next) visit(e);
}

// ---- Start and stop

int bgInitGui() {
    constexpr struct {
        const char* name;
        uint32_t flags;
    } kChannels[] = {{"Left", BCHANNEL_REPEAT}, {"Right", BCHANNEL_REPEAT},  {"Up", BCHANNEL_REPEAT},
                     {"Down", BCHANNEL_REPEAT}, {"Select", BCHANNEL_REPEAT}, {"Deselect", BCHANNEL_DEBOUNCE},
                     {"Next", BCHANNEL_REPEAT}, {"Prior", BCHANNEL_REPEAT},  {"Exit", BCHANNEL_DEBOUNCE}};
    // Checks the number only; the order must match the BGUI_ channel indices, since channel[i] is
    // made from row i.
    static_assert(std::size(kChannels) == BGUI_CHANNEL_COUNT);

    bGuiState = {.colour = {{255, 255, 255, 255},  // BGUI_COLOUR_TEXT
                            {0, 0, 0, 255},        // BGUI_COLOUR_TEXTBACKGROUND
                            {0, 0, 0, 255},        // BGUI_COLOUR_NORMALTEXT
                            {180, 140, 100, 255},  // BGUI_COLOUR_MENU
                            {0, 0, 0, 255},        // BGUI_COLOUR_4
                            {115, 189, 183, 255},  // BGUI_COLOUR_5
                            {255, 255, 255, 255},  // BGUI_COLOUR_HIGHLIGHTTEXT
                            {0, 0, 127, 255}}};    // BGUI_COLOUR_HIGHLIGHT
    s_elements.next = s_elements.previous = &s_elements;
    bGuiState.map = biCreateMap(BGUI_CHANNEL_COUNT);
    // The GUI stays unusable: without a map bgEnterGui refuses to enter.
    if (!bGuiState.map) return 0;
    for (int i = 0; i < BGUI_CHANNEL_COUNT; ++i) {
        bGuiState.channel[i] =
            biCreateChannel(bGuiState.map, kChannels[i].name, BCHANNEL_DIGITAL, kChannels[i].flags, 0, 0, 0);
    }
    bInitGuiHAL();
    return 1;
}

void bgShutdownGui() {
    // Frees the input before the map that holds it is deleted.
    bgExitGui();
    while (s_elements.next != &s_elements) bgDeleteElement(s_elements.next);
    bShutdownGuiHAL();
    biDeleteMap(bGuiState.map);
    bGuiState.map = nullptr;
}

// ---- Elements

_TBGuiElement* bgCreateMenu(uint32_t flags) {
    bkHeapGroupPush("GUI Menu");
    auto* menu = bkHeapNew<_TBGuiElement>(BHEAP_DATA);
    bkHeapGroupPop();
    if (!menu) return nullptr;
    // Other flag bits are dropped. The menu goes in just before the head, which is the end of the
    // ring.
    menu->flags = flags & BGUI_POPUP;
    menu->next = &s_elements;
    menu->previous = s_elements.previous;
    menu->previous->next = menu->next->previous = menu;
    return menu;
}

// Whoever leads to the element no longer does.
static void Forget(const _TBGuiElement* element) {
    if (bGuiState.mainMenu == element) bGuiState.mainMenu = nullptr;
    if (bGuiState.currentMenu == element) bGuiState.currentMenu = nullptr;
    ForEachElement([&](_TBGuiElement* other) {
        if (other->parent == element) other->parent = nullptr;
        for (_TBGuiMenuItem& item : other->items) {
            if (item.submenu == element) item.submenu = nullptr;
        }
    });
}

void bgDeleteElement(_TBGuiElement* element) {
    if (!element) return;
    // Clearing the links first ends cycles: if A opens B and B opens A, deleting A empties B's
    // item, so deleting B does not come back to A.
    Forget(element);
    // The element stays in the ring during this loop, so that Forget reaches its items too. A
    // submenu used by two of them is deleted once; the second finds a null pointer.
    for (int i = 0; i < element->count; ++i) bgDeleteElement(element->items[i].submenu);
    element->previous->next = element->next;
    element->next->previous = element->previous;
    bkHeapFree(element, "elementPtr");
}

_TBGuiElement* bgSetMainMenu(_TBGuiElement* element) {
    // A pop-up or null leaves the main menu as it was. The element is returned either way, so the
    // result does not tell success.
    if (element && element->type == BGUI_MENU && !IsPopup(element)) bGuiState.mainMenu = element;
    return element;
}

_TBGuiElement* bgFindElement(EBGuiElementType type, int id) {
    _TBGuiElement* found = nullptr;
    ForEachElement([&](_TBGuiElement* e) {
        // The walk goes on to the end, but the oldest match is kept.
        if (!found && e->type == type && e->id == id) found = e;
    });
    return found;
}

// ---- Items

static void SetName(_TBGuiMenuItem& item, const char* name) {
    // Cuts names to 29 characters and the terminator. The width is measured on the shortened text,
    // the one that is shown.
    std::snprintf(item.name, sizeof item.name, "%s", name);
    item.width = uint16_t(bGuiTextExtent(nullptr, item.name));
}

// index must be from 0 to count. Ids are kept in 16 bits, so one outside 0 to 65535 would not be
// found again.
static _TBGuiMenuItem* InsertAt(_TBGuiElement* menu, int index, const char* name, int id, _TBGuiElement* submenu,
                                uint32_t flags) {
    if (!menu || menu->count == kMaxMenuItems) return nullptr;
    _TBGuiMenuItem* item = menu->items + index;
    // Backwards, because the ranges overlap: with 3 items and index 1, item 2 moves to 3 before
    // item 1 moves to 2.
    std::move_backward(item, menu->items + menu->count, menu->items + menu->count + 1);
    ++menu->count;
    *item = {.flags = uint16_t(flags), .submenu = submenu, .id = uint16_t(id)};
    SetName(*item, name ? name : "");
    if (submenu) submenu->parent = menu;
    return item;
}

_TBGuiMenuItem* bgAddMenuItem(_TBGuiElement* menu, const char* name, int id, _TBGuiElement* submenu,
                              uint32_t flags) {
    return InsertAt(menu, menu ? menu->count : 0, name, id, submenu, flags);
}

_TBGuiMenuItem* bgInsertMenuItem(_TBGuiElement* menu, _TBGuiMenuItem* after, const char* name, int id,
                                 _TBGuiElement* submenu, uint32_t flags) {
    // after must be an item of this menu; the index comes from its address.
    return InsertAt(menu, after ? int(after - menu->items) + 1 : 0, name, id, submenu, flags);
}

void bgDeleteMenuItem(_TBGuiElement* menu, _TBGuiMenuItem* item) {
    _TBGuiMenuItem* const end = menu->items + menu->count;
    // Compares addresses, so null or another menu's item is ignored. The submenu of a deleted item
    // is not deleted and stays in the ring.
    if (std::none_of(menu->items, end, [item](const auto& own) { return &own == item; })) return;
    std::move(item + 1, end, item);
    end[-1] = {};
    --menu->count;
    // With 3 items and the last selected, min(2, 1) gives 1; when the last item goes, -1 means no
    // selection.
    menu->selected = std::min(menu->selected, menu->count - 1);
}

void bgSetMenuItem(_TBGuiMenuItem* item, const char* name, int id, _TBGuiElement* submenu, uint32_t bits,
                   uint32_t mask) {
    if (name) SetName(*item, name);
    if (id) item->id = uint16_t(id);
    if (submenu) item->submenu = submenu;
    // Bits inside the mask are replaced, the rest kept: flags 2 with bits 4 and mask 6 become 4,
    // ticked and no longer disabled.
    item->flags = uint16_t((item->flags & ~mask) | (bits & mask));
}

int bgCountMenuItems(const _TBGuiElement* menu) { return menu->count; }

_TBGuiMenuItem* bgFindMenuItemByIndex(_TBGuiElement* menu, int index) {
    return index >= 0 && index < menu->count ? &menu->items[index] : nullptr;
}

_TBGuiMenuItem* bgFindMenuItemById(_TBGuiElement* menu, int id, uint32_t flags) {
    for (int i = 0; i < menu->count; ++i) {
        _TBGuiMenuItem& item = menu->items[i];
        if (item.id == id) return &item;
        if (!(flags & 1) || !item.submenu) continue;
        // Each submenu is searched before the next item, so the first match in reading order wins.
        // Menus that open each other in a circle would never end here.
        if (_TBGuiMenuItem* found = bgFindMenuItemById(item.submenu, id, flags)) return found;
    }
    return nullptr;
}

void bgSetColour(EBGuiColourID id, int red, int green, int blue) {
    // Ids out of range, negative ones included through the cast, change the text colour.
    const EBGuiColourID row = unsigned(id) < BGUI_COLOUR_COUNT ? id : BGUI_COLOUR_TEXT;
    bGuiState.colour[row] = {uint8_t(red), uint8_t(green), uint8_t(blue), 255};
}

// ---- Entering and leaving

void bgEnterGui(_TBGuiCallback callback) {
    _TBGuiState& gui = bGuiState;
    if (gui.active || !gui.map || s_elements.next == &s_elements) return;
    gui.callback = callback;
    gui.active = 1;
    gui.leaving = 0;
    bExclusiveMap = gui.map;
    biForceDebounce(gui.channel[BGUI_EXIT]);
    // Without a main menu the GUI still counts as entered and holds the input.
    if (!gui.mainMenu) return;
    gui.mainMenu->open = 1;
    bGuiOpenMenu(gui.mainMenu);
}

void bgExitGui() {
    // Makes a second call harmless, such as bgShutdownGui after the callback has already left.
    if (!bGuiState.active) return;
    bGuiState.active = 0;
    bExclusiveMap = nullptr;
    if (bGuiState.mainMenu) bGuiState.mainMenu->open = 0;
}

bool bgIsEntered() { return bGuiState.active; }

static bool IsReleased(const _TBIInputChannel* channel) { return !channel->value && !channel->pressState; }

void bgPoll() {
    if (!bGuiState.active) return;
    // Once leaving is set no more input is handled, but the menus are still drawn.
    if (!bGuiState.leaving && bGuiState.currentMenu) bGuiHandleInput();
    if (!bGuiState.active) return;  // the callback left, and may have shut the GUI down
    bGuiLockScreen();
    bGuiDrawMenus();
    bGuiUnlockScreen();
    // The wait for Select keeps the input here until the button that chose an item is up, so the
    // press does not reach the program behind. Exit leaves at once.
    if (IsPressed(BGUI_EXIT) || (bGuiState.leaving && IsReleased(bGuiState.channel[BGUI_SELECT]))) bgExitGui();
}
