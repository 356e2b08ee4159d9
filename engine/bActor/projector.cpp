#include "bActor/projector.h"

CBProjector* bActiveProjector[8];
