// Advances the animations of an instance, once a frame, and raises the events that they cross.
// An event's data carry the addresses of the instance and of the node: bAnimEventInstance and bAnimEventNode read
// them. Its text is a copy that receivers may change. Receivers may queue and flush on the same instance.
#pragma once

#include <cstdint>

#include "bActor/animQueue.h"
#include "bKernel/event.h"

// `ring` is normally the instance's rootNodeInstance. `motion`, which may be NULL, gets the way that the motion
// node went, in the world. Returns how many entries played, on all nodes together.
int baUpdateNodes(_TBActorInstance* instance, _TBActorNodeInstance* ring, float frames, float* motion);

_TBActorInstance* bAnimEventInstance(const _TBEventData* data);
_TBActorNodeInstance* bAnimEventNode(const _TBEventData* data);

inline uint32_t bAnimUpdate = 0;  // the number of the update under way, 0 between updates
