// Turning nodes by code: towards a point of the world, or through a controller or an additional transform on top of
// the animation. Turn nodes after the animation update and before the instance is prepared. Angles are radians.
#pragma once

#include <cstdint>

struct _TBActorInstance;
struct _TBActorNodeInstance;

enum EBLookFlag : uint32_t {
    BLOOK_PREPARE = 1,   // rebuild the node's matrices at once
    BLOOK_CHILDREN = 2,  // and those of all nodes below
};

void baNodeLookAt(_TBActorInstance* instance, _TBActorNodeInstance* node, const float* target, float pitchMin,
                  float pitchMax, float pitchOffset, float yawMin, float yawMax, float yawOffset, float blend,
                  uint32_t lookFlags);
void baNodeLookAtUnconstrained(_TBActorInstance* instance, _TBActorNodeInstance* node, const float* target,
                               const float* forward, float blend, float angleScale, uint32_t lookFlags);
// On top of the animated orientation; nothing happens to a node whose animation didn't turn it in this update.
void baNodeLookAtAdditional(_TBActorInstance* instance, _TBActorNodeInstance* node, const float* target,
                            float pitchMin, float pitchMax, float yawMin, float yawMax, float blend,
                            uint32_t lookFlags);
void baNodeLookAtAdditionalUnconstrained(_TBActorInstance* instance, _TBActorNodeInstance* node,
                                         const float* target, float blend, uint32_t lookFlags);

// Called once an update, after the node's own animation and before its children. Its result is not used.
using _TBNodeController = int (*)(_TBActorInstance* instance, _TBActorNodeInstance* node, void* context);
void baSetActorNodeController(_TBActorNodeInstance* node, _TBNodeController controller, void* context);

void baSetAdditionalNodePosition(_TBActorNodeInstance* node, const float* position);
void baSetAdditionalNodeOrientation(_TBActorNodeInstance* node, const float* quaternion);
