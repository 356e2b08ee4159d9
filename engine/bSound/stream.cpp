#include "bSound/stream.h"

#include "bKernel/heap.h"

_TBAudioStream* bLoadAudioStreamByCRC(_TBPackageIndex*, NameCRC) { return nullptr; }
void bDeleteAudioStream(_TBAudioStream* stream) { bkHeapDelete(stream); }

void bUpdateMusic() {}
void bStopAllAudioStreams() {}
