// Looks for a reset by the console's button or the pads' combination and acts on it: the event "_Reset" hands a
// soft reset to the game; without a client the console itself resets. Waiting loops call this too.
#pragma once

enum EBResetMode { BRESET_CHECK, BRESET_SOFT, BRESET_MENU };

int bResetCheck(int mode);  // 1 when it acted
