#include "bSound/sound.h"

int bInitSound() { return 1; }
void bShutdownSound() {}
