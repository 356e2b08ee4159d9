/*
 * Each node holds a ring of animation entries, and the used entry at its head is the one that
 * plays. The queueing functions build one entry and pass it to Queue, which copies it into the
 * first free slot of the node and of the partaking nodes below. The rest flush, alter or copy what
 * is queued, addressing entries by their position from the head. Entries are stamped with the
 * number of the update under way, by which the update loop recognises fresh ones and leaves them
 * for the next update.
 */
#include "bActor/animQueue.h"

#include <algorithm>
#include <cmath>

#include "bActor/animUpdate.h"
#include "bActor/instance.h"
#include "bMaths/matrix.h"
#include "bMaths/random.h"

// ---- Entries

static _TBAnimQueueEntry& EntryAt(const _TBActorNodeInstance* node, int position) {
    // Positions count from the head and wrap round the array: with queueHead 3 and queueLength 4,
    // position 2 is slot (3 + 2) % 4 = 1. The length must not be 0, as it is the divisor.
    return node->queue[(node->queueHead + position) % node->queueLength];
}

_TBAnimQueueEntry* bPlayingEntry(const _TBActorNodeInstance* node) {
    // The length is tested first because EntryAt would divide by 0 on a node without a queue.
    if (node->queueLength == 0 || !EntryAt(node, 0).inUse) return nullptr;
    return &EntryAt(node, 0);
}

static _TBAnimQueueEntry* FindFreeEntry(const _TBActorNodeInstance* node) {
    for (int i = 0; i < node->queueLength; ++i) {
        // The scan starts at the head, so after a full flush the head slot itself is refilled and
        // plays next. With a length of 0 nothing is found, and the node counts as full.
        if (!EntryAt(node, i).inUse) return &EntryAt(node, i);
    }
    return nullptr;
}

bool bIsQueueFull(const _TBActorNodeInstance* node) { return !FindFreeEntry(node); }

template <typename Apply>
static void ForEachEntry(const _TBActorNodeInstance* node, int from, const Apply& apply) {
    for (int i = from; i < node->queueLength; ++i) {
        if (EntryAt(node, i).inUse) apply(EntryAt(node, i));
    }
}

// For those that take part in what is done to their parent or to all nodes.
template <typename Apply>
static void ForEachPartaker(_TBActorNodeInstance* ring, const Apply& apply) {
    bForEachSibling(ring, [&](_TBActorNodeInstance* node) {
        // Skipping a node also skips what is below it, since Queue and baFlushNodeQueue go down
        // only from the nodes they are given here.
        if (!(node->flags & BNODE_APART)) apply(node);
    });
}

// ---- Queueing

static int32_t SpeedOf(int32_t speed, const _TBActorAnimSegment* segment) {
    if (speed) return speed;
    // The segment may be null, as for the second one of a plain play; that case and a segment
    // without a speed of its own both get kTimePerFrame.
    return segment && segment->speed ? segment->speed : kTimePerFrame;
}

static int32_t StartOf(int32_t start, const _TBActorAnimSegment* segment) {
    return start == -1 && segment ? segment->start : start;
}

// The entry comes by value, so flags changed on the way down do not leak to siblings. Without a
// node, each root counts as the one asked for and keeps its callback.
static void Queue(_TBActorInstance* instance, _TBActorNodeInstance* node, _TBAnimQueueEntry entry) {
    if (!node)
        return ForEachPartaker(instance->rootNodeInstance, [&](auto* root) { Queue(instance, root, entry); });
    // A full node refuses only its own copy; the nodes below are still tried.
    if (_TBAnimQueueEntry* const queued = FindFreeEntry(node)) {
        *queued = entry;
        if (entry.kind == BANIM_BLENDTONODE)
            queued->time1 = node->time;
        else if (entry.flags & BANIMFLAG_MOTIONPLAYS && node == instance->motionNode)
            queued->kind = BANIM_PLAY;
    }
    // Set after the node's own copy is stored, so that only the nodes below finish without a
    // report.
    entry.flags |= BANIMFLAG_NOCALLBACK;
    ForEachPartaker(node->firstChild, [&](auto* child) { Queue(instance, child, entry); });
}

void baQueueNodeAnim(_TBActorInstance* instance, _TBActorNodeInstance* node, EBAnimQueueKind kind,
                     const _TBActorAnimSegment* segment1, const _TBActorAnimSegment* segment2, int32_t speed1,
                     int32_t speed2, int32_t start1, int32_t start2, float blendRate, uint32_t flags,
                     _TBAnimQueueCallback callback, void* context, int32_t repeats) {
    if (!segment1 || (kind == BANIM_BLEND && !segment2)) return;  // not every actor has every animation
    // BANIMFLAG_NEW makes the first step raise the events of the starting frame as well.
    Queue(instance, node,
          {.inUse = 1,
           .flags = uint16_t(flags | BANIMFLAG_NEW),
           .kind = kind,
           .segment1 = segment1,
           .segment2 = segment2,
           .blendRate = blendRate,
           .time1 = StartOf(start1, segment1),
           .time2 = StartOf(start2, segment2),
           .speed1 = SpeedOf(speed1, segment1),
           .speed2 = SpeedOf(speed2, segment2),
           .callback = callback,
           .context = context,
           .repeats = repeats,
           .update = bAnimUpdate});
}

void baQueueNodeAnimNormal(_TBActorInstance* instance, _TBActorNodeInstance* node,
                           const _TBActorAnimSegment* segment, int32_t speed, int32_t start, uint32_t flags,
                           _TBAnimQueueCallback callback, void* context, int32_t repeats) {
    baQueueNodeAnim(instance, node, BANIM_PLAY, segment, nullptr, speed, 0, start, -1, 0, flags, callback, context,
                    repeats);
}

void baQueueNodeAnimBlend(_TBActorInstance* instance, _TBActorNodeInstance* node,
                          const _TBActorAnimSegment* segment1, const _TBActorAnimSegment* segment2, int32_t speed1,
                          int32_t speed2, int32_t start1, int32_t start2, float blendRate, uint32_t flags,
                          _TBAnimQueueCallback callback, void* context, int32_t repeats) {
    baQueueNodeAnim(instance, node, BANIM_BLEND, segment1, segment2, speed1, speed2, start1, start2, blendRate,
                    flags, callback, context, repeats);
}

void baQueueNodeAnimBlendState(_TBActorInstance* instance, _TBActorNodeInstance* node,
                               const _TBActorAnimSegment* segment, int32_t speed, int32_t start, float blendRate,
                               uint32_t flags, _TBAnimQueueCallback callback, void* context, int32_t repeats) {
    baQueueNodeAnim(instance, node, BANIM_BLENDSTATE, segment, nullptr, speed, 0, start, -1, blendRate, flags,
                    callback, context, repeats);
}

void baQueueNodeAnimBlendNormalised(_TBActorInstance* instance, _TBActorNodeInstance* node,
                                    const _TBActorAnimSegment* segment1, const _TBActorAnimSegment* segment2,
                                    int32_t speed, int32_t start1, int32_t start2, uint32_t flags,
                                    _TBAnimQueueCallback callback, void* context, int32_t repeats) {
    // Tested here already, because the lengths are read before baQueueNodeAnim can refuse a null
    // segment.
    if (!segment1 || !segment2) return;
    // At least 1, so that a segment whose start equals its end does not cause a division by 0
    // below.
    const double length1 = std::max(segment1->end - segment1->start, 1);
    const double length2 = std::max(segment2->end - segment2->start, 1);
    const double shorter = std::min(length1, length2);
    const double pace = SpeedOf(speed, length2 < length1 ? segment2 : segment1);
    // The pace belongs to the shorter segment, and the longer one is sped up by the ratio of the
    // lengths. Lengths 10240 and 5120 at pace 1024 give speeds 2048 and 1024 and a blend rate of
    // 1024 / 5120 = 0.2, so both segments and the blend take 5 frames. The rate uses the absolute
    // pace, so the blend still rises when the segments play backwards.
    baQueueNodeAnim(instance, node, BANIM_BLEND, segment1, segment2, bmFloatToInt(length1 / shorter * pace),
                    bmFloatToInt(length2 / shorter * pace), start1, start2, float(std::abs(pace) / shorter), flags,
                    callback, context, repeats);
}

void baQueueNodeAnimBlendToNode(_TBActorInstance* instance, _TBActorNodeInstance* node, _TBActorNodeInstance* other,
                                float blendRate, uint32_t flags, _TBAnimQueueCallback callback, void* context) {
    // No segment is needed: FollowNode takes it from what `other` plays at each update.
    Queue(instance, node,
          {.inUse = 1,
           .flags = uint16_t(flags | BANIMFLAG_NEW),
           .kind = BANIM_BLENDTONODE,
           .blendRate = blendRate,
           .callback = callback,
           .context = context,
           .other = other,
           .update = bAnimUpdate});
}

// ---- Changing

static void Flush(_TBActorInstance* instance, _TBActorNodeInstance* node, _TBAnimQueueEntry& entry) {
    // Freed before the callback, which may then queue a successor into this very slot.
    entry.inUse = 0;
    if (!entry.callback || entry.kind == BANIM_BLENDTONODE) return;
    entry.callback(BQUEUECALL_FLUSHED, instance, node, entry.kind == BANIM_BLEND ? entry.segment2 : entry.segment1,
                   entry.context);
}

void baFlushNodeQueue(_TBActorInstance* instance, _TBActorNodeInstance* node, int recurse, int from) {
    const auto flush = [&](auto* n) { baFlushNodeQueue(instance, n, recurse, from); };
    if (!node) return ForEachPartaker(instance->rootNodeInstance, flush);
    // The pose is saved before any callback can queue something new. The head stays where it is:
    // from 0 empties the queue, while from 1 lets the playing entry run on.
    bSaveNodePose(node);
    ForEachEntry(node, from, [&](_TBAnimQueueEntry& entry) { Flush(instance, node, entry); });
    if (recurse) ForEachPartaker(node->firstChild, flush);
}

void baSetAnimQueueCallback(_TBActorInstance* instance, _TBActorNodeInstance* node, _TBAnimQueueCallback callback,
                            void* context, uint32_t mask, int from) {
    bForEachNode(instance, node, mask & 4, [&](_TBActorNodeInstance* n) {
        // `from` applies to the given node only; other visited nodes are changed from their
        // playing entry on.
        ForEachEntry(n, n == node ? from : 0, [&](_TBAnimQueueEntry& entry) {
            if (mask & 1) entry.callback = callback;
            if (mask & 2) entry.context = context;
        });
    });
}

void baSetAnimQueueFlags(_TBActorInstance* instance, _TBActorNodeInstance* node, uint32_t mask, uint32_t values,
                         int from, int recurse) {
    bForEachNode(instance, node, recurse, [&](_TBActorNodeInstance* n) {
        ForEachEntry(n, from, [&](_TBAnimQueueEntry& entry) {
            // Bits outside the mask survive, and values outside it are ignored: flags 0x09 with
            // mask 0x03 and values 0x02 become 0x0A.
            entry.flags = uint16_t((entry.flags & ~mask) | (values & mask));
        });
    });
}

void baSetAnimSpeed(_TBActorNodeInstance* node, int recurse, int32_t speed1, int32_t speed2, float blendRate,
                    float blend, uint32_t mask) {
    bForEachNode(node, recurse, [&](_TBActorNodeInstance* n) {
        _TBAnimQueueEntry* const entry = bPlayingEntry(n);
        // An entry that follows another node is left out, as FollowNode sets its segment, time and
        // speed itself.
        if (!entry || entry->kind == BANIM_BLENDTONODE) return;
        if (mask & 1) entry->speed1 = SpeedOf(speed1, entry->segment1);
        if (mask & 2) entry->speed2 = SpeedOf(speed2, entry->segment2);
        if (mask & 4) entry->blendRate = blendRate;
        if (mask & 8) entry->blend = blend;
    });
}

int baIsActorAnimPlaying(_TBActorInstance* instance, _TBActorNodeInstance* node, int recurse,
                         const _TBActorAnimSegment** segment) {
    const _TBAnimQueueEntry* playing = nullptr;
    bForEachNode(instance, node, recurse, [&](_TBActorNodeInstance* n) {
        // Keeps the first playing entry in visiting order. If there is none, the caller's segment
        // pointer is left untouched.
        if (!playing) playing = bPlayingEntry(n);
    });
    if (playing && segment) *segment = playing->kind == BANIM_BLEND ? playing->segment2 : playing->segment1;
    return playing != nullptr;
}

// ---- Copying

void bCopyQueueEntries(_TBActorNodeInstance* dest, const _TBActorNodeInstance* source) {
    if (dest == source) return;
    for (int i = 0; i < dest->queueLength; ++i) {
        // Copies by position, so the two heads may differ and the destination keeps its own. A
        // shorter destination drops the source's last entries, a longer one gets empty entries at
        // its end.
        EntryAt(dest, i) = i < source->queueLength ? EntryAt(source, i) : _TBAnimQueueEntry{};
    }
}

// As if queued now, for an update under way.
static void CopyQueue(_TBActorNodeInstance* dest, const _TBActorNodeInstance* source) {
    bCopyQueueEntries(dest, source);
    // The new stamp makes PlayQueue stop at these entries during the current update. FollowNode
    // calls bCopyQueueEntries directly instead and keeps the source's stamps, so that its node can
    // play on at once.
    ForEachEntry(dest, 0, [](_TBAnimQueueEntry& entry) { entry.update = bAnimUpdate; });
}

static void CopyAnim(_TBActorNodeInstance* dest, const _TBActorNodeInstance* source) {
    CopyQueue(dest, source);
    bRow(dest->translation) = bRow(source->translation);
    bRow(dest->scale) = bRow(source->scale);
    bRow(dest->orientation) = bRow(source->orientation);
    // The saved pose goes along with the current one, as the copied entry may be a blend that
    // began from it.
    bRow(dest->savedTranslation) = bRow(source->savedTranslation);
    bRow(dest->savedScale) = bRow(source->savedScale);
    bRow(dest->savedOrientation) = bRow(source->savedOrientation);
    std::ranges::copy(source->morphWeight, dest->morphWeight);
    std::ranges::copy(source->morphTarget, dest->morphTarget);
    dest->blend = source->blend;
    dest->time = source->time;
}

void baCopyAnimQueue(_TBActorInstance* destInstance, _TBActorNodeInstance* destNode,
                     _TBActorInstance* sourceInstance, _TBActorNodeInstance* sourceNode, int recurse) {
    // The destination node is ignored in this case; with a source node it must not be null.
    if (!sourceNode)
        return bForEachPair(destInstance->rootNodeInstance, sourceInstance->rootNodeInstance, recurse, CopyAnim);
    CopyAnim(destNode, sourceNode);
    if (recurse) bForEachPair(destNode->firstChild, sourceNode->firstChild, recurse, CopyAnim);
}

void baMatchNodeAnim(_TBActorNodeInstance* dest, _TBActorNodeInstance* source, int recurse) {
    const _TBAnimQueueEntry* const playing = bPlayingEntry(source);
    if (!playing || playing->kind != BANIM_BLENDSTATE) return;
    // Each visited node gets the queue of `source` itself, not that of a counterpart below it.
    // Poses are not copied, unlike in CopyAnim.
    bForEachNode(dest, recurse, [&](_TBActorNodeInstance* node) { CopyQueue(node, source); });
}
