// What the parts of the GUI share.
#pragma once

#include "bGui/gui.h"
#include "bInput/input.h"
#include "console/gx.h"

enum EBGuiChannel {
    BGUI_LEFT,
    BGUI_RIGHT,
    BGUI_UP,
    BGUI_DOWN,
    BGUI_SELECT,
    BGUI_DESELECT,
    BGUI_NEXT,
    BGUI_PRIOR,
    BGUI_EXIT,
    BGUI_CHANNEL_COUNT
};

struct _TBGuiState {
    GXColor colour[BGUI_COLOUR_COUNT];
    int32_t transparentText = 0;  // draw no background pixels
    _TBIChannelMap* map = nullptr;
    _TBIInputChannel* channel[BGUI_CHANNEL_COUNT] = {};
    _TBGuiElement* mainMenu = nullptr;
    _TBGuiElement* currentMenu = nullptr;  // gets the input
    int32_t active = 0;
    int32_t leaving = 0;  // as soon as the button is released
    _TBGuiCallback callback = nullptr;
};
extern _TBGuiState bGuiState;

inline bool IsPopup(const _TBGuiElement* menu) { return menu->flags & BGUI_POPUP; }
inline _TBGuiMenuItem* SelectedItem(_TBGuiElement* menu) { return bgFindMenuItemByIndex(menu, menu->selected); }

inline bool IsPressed(EBGuiChannel channel) { return bGuiState.channel[channel]->value != 0; }

void bGuiOpenMenu(_TBGuiElement* menu);  // it gets the input
void bGuiHandleInput();
void bGuiDrawMenus();
