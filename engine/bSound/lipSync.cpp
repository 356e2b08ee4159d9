#include "bSound/lipSync.h"

#include "bKernel/heap.h"

_TBLipSync* bLoadLipSyncByCRC(_TBPackageIndex*, NameCRC) { return nullptr; }
void bDeleteLipSync(_TBLipSync* lipSync) { bkHeapDelete(lipSync); }
