#include "bMaths/animCollisionMesh.h"

#include "bKernel/heap.h"

_TBAnimatingCollisionMesh* bLoadAnimatingCollisionMeshByCRC(_TBPackageIndex*, NameCRC) { return nullptr; }
void bDeleteAnimatingCollisionMesh(_TBAnimatingCollisionMesh* mesh) { bkHeapDelete(mesh); }
