#include "bDisplay/console.h"

void bdConsoleWindowPrintf(const char*, ...) {}
void bdConsoleWindowVPrintf(const char*, va_list) {}
void bRenderConsoleWindow() {}
