#pragma once

#include "bKernel/resource.h"

struct _TBSample : _TBResourceInfo {};

_TBSample* bLoadSampleByCRC(_TBPackageIndex* package, NameCRC name);
void bDeleteSample(_TBSample* sample);

void bsStopAllChannels();
