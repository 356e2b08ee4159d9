#include "bActor/set.h"

#include "bKernel/heap.h"

_TBSet* bLoadSetByCRC(_TBPackageIndex*, NameCRC) { return nullptr; }
void bDeleteSet(_TBSet* set) { bkHeapDelete(set, "set"); }
int bInitSet() { return 1; }
void bShutdownSet() {}
