#pragma once

#include "bKernel/resource.h"

struct _TBSet : _TBResourceInfo {};

_TBSet* bLoadSetByCRC(_TBPackageIndex* package, NameCRC name);
void bDeleteSet(_TBSet* set);
