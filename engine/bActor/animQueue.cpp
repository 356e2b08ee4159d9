#include "bActor/animQueue.h"

void baFlushNodeQueue(_TBActorInstance*, _TBActorNodeInstance*, int, int) {}
