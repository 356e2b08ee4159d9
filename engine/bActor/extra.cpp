#include "bActor/extra.h"

int bInitExtras() { return 1; }
void bShutdownExtras() {}
