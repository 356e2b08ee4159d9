// Menus for development tools: a bar at the top of the screen with pull-down and nested pop-up menus.
// While the GUI is entered it alone gets the input; call bgPoll once a frame between begin and end of the scene.
// An item's address changes when items before it are inserted or deleted.
#pragma once

#include <cstdint>

struct _TBPackageIndex;
struct _TBGuiElement;

constexpr int kMaxMenuItems = 32;

enum EBGuiColourID {
    BGUI_COLOUR_TEXT,
    BGUI_COLOUR_TEXTBACKGROUND,
    BGUI_COLOUR_NORMALTEXT,
    BGUI_COLOUR_MENU,
    BGUI_COLOUR_4,
    BGUI_COLOUR_5,
    BGUI_COLOUR_HIGHLIGHTTEXT,
    BGUI_COLOUR_HIGHLIGHT,
    BGUI_COLOUR_COUNT
};

enum EBGuiElementType : int32_t { BGUI_MENU };
enum EBGuiElementFlag : uint32_t { BGUI_POPUP = 1 };  // a vertical list that cannot be the menu bar

enum EBGuiItemFlag : uint16_t {
    BGUI_ITEM_SEPARATOR = 1,
    BGUI_ITEM_DISABLED = 2,
    BGUI_ITEM_TICKED = 4,
    BGUI_ITEM_HIDDEN = 8
};

struct _TBGuiMenuItem {
    char name[30] = {};
    uint16_t flags = 0;
    _TBGuiElement* submenu = nullptr;
    uint16_t id = 0;
    uint16_t width = 0;  // of the name in pixels
};

struct _TBGuiElement {
    int32_t type = BGUI_MENU;
    int32_t open = 0;  // the menu bar, while the GUI is entered
    int32_t id = 0;
    int32_t count = 0;
    uint32_t flags = 0;
    _TBGuiMenuItem items[kMaxMenuItems];
    int32_t selected = -1;
    _TBGuiElement* next = this;
    _TBGuiElement* previous = this;
    _TBGuiElement* parent = nullptr;  // the menu whose item opens this one
};

enum EBGuiEvent : int32_t { BGUI_EVENT_CHOSEN };
struct _TBGuiEventInfo {
    int32_t kind = BGUI_EVENT_CHOSEN;
    int32_t id = 0;
};
using _TBGuiCallback = int (*)(_TBGuiEventInfo* event);  // not 0: leave the GUI once the button is released

int bgInitGui();
void bgShutdownGui();

// NULL when memory is short; the calls that build menus take it and do nothing.
_TBGuiElement* bgCreateMenu(uint32_t flags);
void bgDeleteElement(_TBGuiElement* element);  // with its submenus
_TBGuiElement* bgSetMainMenu(_TBGuiElement* element);
_TBGuiElement* bgFindElement(EBGuiElementType type, int id);

// NULL when the menu is full.
_TBGuiMenuItem* bgAddMenuItem(_TBGuiElement* menu, const char* name, int id, _TBGuiElement* submenu,
                              uint32_t flags);
// Right after the given item, or at the front for NULL.
_TBGuiMenuItem* bgInsertMenuItem(_TBGuiElement* menu, _TBGuiMenuItem* after, const char* name, int id,
                                 _TBGuiElement* submenu, uint32_t flags);
void bgDeleteMenuItem(_TBGuiElement* menu, _TBGuiMenuItem* item);
// Name and submenu stay when NULL, the id when 0, and the flags outside the mask.
void bgSetMenuItem(_TBGuiMenuItem* item, const char* name, int id, _TBGuiElement* submenu, uint32_t bits,
                   uint32_t mask);
int bgCountMenuItems(const _TBGuiElement* menu);
_TBGuiMenuItem* bgFindMenuItemByIndex(_TBGuiElement* menu, int index);
_TBGuiMenuItem* bgFindMenuItemById(_TBGuiElement* menu, int id, uint32_t flags);  // flags bit 0: in submenus too

void bgSetColour(EBGuiColourID id, int red, int green, int blue);
int bgLoadElementFile(_TBPackageIndex* package, const char* path);

void bgEnterGui(_TBGuiCallback callback);
void bgExitGui();
bool bgIsEntered();
void bgPoll();
