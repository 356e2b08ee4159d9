#include "bActor/skin.h"

int bFixupSoftSkin(_TBActor*, const Reader&) { return 0; }
void bDeleteSoftSkin(_TBActor*) {}
void bDrawSoftSkin(_TBActorInstance*, int) {}
