#include "bDisplay/font.h"

#include "bKernel/heap.h"

_TBFont* bLoadFontByCRC(_TBPackageIndex*, NameCRC) { return nullptr; }
void bDeleteFont(_TBFont* font) { bkHeapDelete(font); }
int bInitFont() { return 1; }
void bShutdownFont() {}
