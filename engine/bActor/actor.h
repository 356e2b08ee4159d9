#pragma once

#include "bKernel/resource.h"

struct _TBActor : _TBResourceInfo {};

_TBActor* bLoadActorByCRC(_TBPackageIndex* package, NameCRC name);
void bDeleteActor(_TBActor* actor);
