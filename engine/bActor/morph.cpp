#include "bActor/morph.h"

_TBMorphHeader* bFixupMorph(const Reader&, uint32_t, _TBActor*) { return nullptr; }
void baSetMorphTargetList(_TBActorInstance*, _TBActorNodeInstance*, uint32_t, const uint8_t*, float*, uint32_t) {}
