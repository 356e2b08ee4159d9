// Everything that the game creates with new lives on the engine heap, whose leak report names the place.
#pragma once

#include "bKernel/heap.h"

struct QGM_Object : BHeapObject {};
