// Shapes, text and icons in GUI pixels: from the display's top-left corner, x right, y down.
// Draw between bGuiLockScreen and bGuiUnlockScreen, which don't nest.
#pragma once

#include <string_view>

#include "console/gx.h"

constexpr int kGuiTextHeight = 12;

struct _TBGuiBitmap {
    int width = 0;
    std::string_view rows[kGuiTextHeight];  // '1' is a pixel of the character
};

struct _TBGuiFont {
    _TBGuiBitmap characters[95];  // from code 32 on
};
extern const _TBGuiFont bDefGuiFont;
const _TBGuiBitmap& bGuiCharacter(const _TBGuiFont* font, char character);  // NULL: the default font

enum EBGuiIcons { BGUI_ICON_SUBMENU, BGUI_ICON_TICK };

enum EBGuiFrameStyle {
    BGUI_FRAME_RAISED,
    BGUI_FRAME_SUNKEN,
    BGUI_FRAME_PLAIN,
    BGUI_FRAME_DOUBLERAISED,
    BGUI_FRAME_DOUBLESUNKEN
};

void bInitGuiHAL();
void bShutdownGuiHAL();

void bGuiLockScreen();
void bGuiUnlockScreen();

GXColor bGuiDeltaRGB(GXColor colour, int delta);
void bGuiFillRect(int x, int y, int width, int height, GXColor colour);
void bGuiDrawFrame(int x, int y, int width, int height, int style, GXColor colour);  // a negative style: nothing
void bGuiDrawVBar(int x, int y, int height, GXColor colour);
inline void bGuiDrawHBar(int, int, int, GXColor) {}  // separators are gaps

// In the GUI's text colours.
void bGuiPrintText(const _TBGuiFont* font, int x, int y, const char* text);
void bGuiPrintIcon(EBGuiIcons icon, int x, int y);
int bGuiTextExtent(const _TBGuiFont* font, const char* text);
void bGuiCentreText(const _TBGuiFont* font, int x0, int x1, int y, const char* text);
void bGuiRightText(const _TBGuiFont* font, int x, int y, const char* text);
