#pragma once

#include "bKernel/resource.h"

struct _TBLipSync : _TBResourceInfo {};

_TBLipSync* bLoadLipSyncByCRC(_TBPackageIndex* package, NameCRC name);
void bDeleteLipSync(_TBLipSync* lipSync);
