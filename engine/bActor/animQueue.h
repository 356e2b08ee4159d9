// What the nodes of an instance play, one entry after the other.
// Queueing and flushing reach all nodes below the given one, and without a node every root node, except those
// marked BNODE_APART. A full queue refuses the entry. Speed 0 is the segment's own, start -1 the segment's start.
// What is queued while an instance is updated plays from the next update on, so that all nodes stay together.
#pragma once

#include <cstdint>

struct _TBActorAnimSegment;
struct _TBActorInstance;
struct _TBActorNodeInstance;

enum EBQueueCallbackReason { BQUEUECALL_FINISHED, BQUEUECALL_FLUSHED };

// A result other than 0 stops the other callbacks of the same update.
using _TBAnimQueueCallback = int (*)(EBQueueCallbackReason reason, _TBActorInstance* instance,
                                     _TBActorNodeInstance* node, const _TBActorAnimSegment* segment, void* context);

enum EBAnimQueueKind : uint32_t {
    BANIM_NONE,
    BANIM_PLAY,
    BANIM_BLEND,       // from segment 1 into segment 2
    BANIM_BLENDSTATE,  // from the current pose into segment 1
    BANIM_BLENDTONODE  // into what another node plays
};

enum EBAnimQueueFlag : uint16_t {
    BANIMFLAG_LOOP = 0x01,
    BANIMFLAG_PLAYON = 0x02,      // a finished blend goes on as a play
    BANIMFLAG_NOCALLBACK = 0x04,  // entries of the nodes below the one that was asked for
    BANIMFLAG_NEW = 0x08,         // not updated yet
    BANIMFLAG_MOTIONPLAYS = 0x10  // the motion node plays instead of blending
};

struct _TBAnimQueueEntry {
    uint8_t inUse = 0;
    uint16_t flags = 0;
    EBAnimQueueKind kind = BANIM_NONE;
    const _TBActorAnimSegment* segment1 = nullptr;
    const _TBActorAnimSegment* segment2 = nullptr;
    float blend = 0, blendRate = 0;  // 0 to 1, and what is added per frame
    int32_t time1 = 0, time2 = 0;    // 1/1024 frame
    int32_t speed1 = 0, speed2 = 0;  // time per frame; negative plays backwards
    _TBAnimQueueCallback callback = nullptr;
    void* context = nullptr;
    _TBActorNodeInstance* other = nullptr;
    int32_t repeats = 0;
    uint32_t update = 0;  // the one in which it was queued; 0 between updates
};

void baQueueNodeAnim(_TBActorInstance* instance, _TBActorNodeInstance* node, EBAnimQueueKind kind,
                     const _TBActorAnimSegment* segment1, const _TBActorAnimSegment* segment2, int32_t speed1,
                     int32_t speed2, int32_t start1, int32_t start2, float blendRate, uint32_t flags,
                     _TBAnimQueueCallback callback, void* context, int32_t repeats);
void baQueueNodeAnimNormal(_TBActorInstance* instance, _TBActorNodeInstance* node,
                           const _TBActorAnimSegment* segment, int32_t speed, int32_t start, uint32_t flags,
                           _TBAnimQueueCallback callback, void* context, int32_t repeats);
void baQueueNodeAnimBlend(_TBActorInstance* instance, _TBActorNodeInstance* node,
                          const _TBActorAnimSegment* segment1, const _TBActorAnimSegment* segment2, int32_t speed1,
                          int32_t speed2, int32_t start1, int32_t start2, float blendRate, uint32_t flags,
                          _TBAnimQueueCallback callback, void* context, int32_t repeats);
void baQueueNodeAnimBlendState(_TBActorInstance* instance, _TBActorNodeInstance* node,
                               const _TBActorAnimSegment* segment, int32_t speed, int32_t start, float blendRate,
                               uint32_t flags, _TBAnimQueueCallback callback, void* context, int32_t repeats);
// Both segments reach their ends together.
void baQueueNodeAnimBlendNormalised(_TBActorInstance* instance, _TBActorNodeInstance* node,
                                    const _TBActorAnimSegment* segment1, const _TBActorAnimSegment* segment2,
                                    int32_t speed, int32_t start1, int32_t start2, uint32_t flags,
                                    _TBAnimQueueCallback callback, void* context, int32_t repeats);
void baQueueNodeAnimBlendToNode(_TBActorInstance* instance, _TBActorNodeInstance* node, _TBActorNodeInstance* other,
                                float blendRate, uint32_t flags, _TBAnimQueueCallback callback, void* context);

// `from` counts entries from the one that plays. Each flushed entry is free when its callback is called.
void baFlushNodeQueue(_TBActorInstance* instance, _TBActorNodeInstance* node, int recurse, int from);
// The mask sets the callback (1) and the context (2), also of all nodes below (4).
void baSetAnimQueueCallback(_TBActorInstance* instance, _TBActorNodeInstance* node, _TBAnimQueueCallback callback,
                            void* context, uint32_t mask, int from);
void baSetAnimQueueFlags(_TBActorInstance* instance, _TBActorNodeInstance* node, uint32_t mask, uint32_t values,
                         int from, int recurse);
// Of what plays. The mask sets speed 1 (1), speed 2 (2), the blend rate (4) and the blend (8).
void baSetAnimSpeed(_TBActorNodeInstance* node, int recurse, int32_t speed1, int32_t speed2, float blendRate,
                    float blend, uint32_t mask);
int baIsActorAnimPlaying(_TBActorInstance* instance, _TBActorNodeInstance* node, int recurse,
                         const _TBActorAnimSegment** segment);
// Copies the pose too. Without a source node: those of all root nodes.
void baCopyAnimQueue(_TBActorInstance* destInstance, _TBActorNodeInstance* destNode,
                     _TBActorInstance* sourceInstance, _TBActorNodeInstance* sourceNode, int recurse);
// When the source blends from a pose, the destination takes over its queue.
void baMatchNodeAnim(_TBActorNodeInstance* dest, _TBActorNodeInstance* source, int recurse);

// What plays, or NULL.
_TBAnimQueueEntry* bPlayingEntry(const _TBActorNodeInstance* node);
bool bIsQueueFull(const _TBActorNodeInstance* node);
void bCopyQueueEntries(_TBActorNodeInstance* dest, const _TBActorNodeInstance* source);
