// A text console on the screen for development. Until it is enabled, all other calls do nothing.
#pragma once

#include <cstdarg>

struct _TBFont;

void bdEnableConsoleWindow(int enable);
[[gnu::format(printf, 1, 2)]] void bdConsoleWindowPrintf(const char* format, ...);
[[gnu::format(printf, 1, 0)]] void bdConsoleWindowVPrintf(const char* format, va_list arguments);
void bdResetConsoleWindow();
// -1 leaves a value as it is.
void bdFormatConsoleWindow(int x, int y, int height);
void bdSetConsoleWindowFont(_TBFont* font, float scale, int red, int green, int blue, int alpha);
void bdShowConsoleWindow(int shown);
void bRenderConsoleWindow();
