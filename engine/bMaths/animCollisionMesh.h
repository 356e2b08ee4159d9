#pragma once

#include "bKernel/resource.h"

struct _TBAnimatingCollisionMesh : _TBResourceInfo {};

_TBAnimatingCollisionMesh* bLoadAnimatingCollisionMeshByCRC(_TBPackageIndex* package, NameCRC name);
void bDeleteAnimatingCollisionMesh(_TBAnimatingCollisionMesh* mesh);
