#pragma once

#include "bKernel/resource.h"

struct _TBAudioStream : _TBResourceInfo {};

_TBAudioStream* bLoadAudioStreamByCRC(_TBPackageIndex* package, NameCRC name);
void bDeleteAudioStream(_TBAudioStream* stream);

void bUpdateMusic();
void bStopAllAudioStreams();
