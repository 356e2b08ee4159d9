// The pages of the debug display.
#pragma once

#include <string>

#include "debug/debugDisplay.h"

struct QGM_DebugPage {
    std::string Word() const;  // the name on the command line: small letters without spaces

    const char* name;
    void (*draw)();
};
extern const QGM_DebugPage g_debugPages[QGM_DEBUG_COUNT];
