#include "bActor/actor.h"

#include "bKernel/heap.h"

_TBActor* bLoadActorByCRC(_TBPackageIndex*, NameCRC) { return nullptr; }
void bDeleteActor(_TBActor* actor) { bkHeapDelete(actor); }
