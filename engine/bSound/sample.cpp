#include "bSound/sample.h"

#include "bKernel/heap.h"

_TBSample* bLoadSampleByCRC(_TBPackageIndex*, NameCRC) { return nullptr; }
void bDeleteSample(_TBSample* sample) { bkHeapDelete(sample); }

void bsStopAllChannels() {}
