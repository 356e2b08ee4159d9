#include "bActor/instance.h"

int bInitActor() { return 1; }
void bShutdownActor() {}
