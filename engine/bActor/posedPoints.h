// Where all that an actor is made of stands: for cameras and pictures, not for every frame.
#pragma once

#include <vector>

#include "bActor/instance.h"
#include "bMaths/vector3.h"

// Of an instance that stands at the origin, as it was last prepared: of the node and all below it, or of all nodes.
std::vector<_TBVector3> baFindPosedPoints(const _TBActorInstance* instance, _TBActorNodeInstance* top);
