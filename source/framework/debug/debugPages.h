// The pages of the debug display.
#pragma once

#include "debug/debugDisplay.h"

struct QGM_DebugPage {
    const char* name;
    void (*draw)();
};
extern const QGM_DebugPage g_debugPages[QGM_DEBUG_COUNT];
