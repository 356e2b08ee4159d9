#include "bDisplay/font.h"

int bInitFont() { return 1; }
void bShutdownFont() {}
