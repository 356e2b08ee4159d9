#include "bActor/track.h"

void baEvalAnimTrack3(float*, const _TBAnimTrack3*, int32_t) {}
void baEvalAnimTrack4(float*, const _TBAnimTrack4*, int32_t) {}
