#include "bActor/animUpdate.h"

#include <algorithm>
#include <bit>
#include <cstdio>
#include <span>
#include <utility>

#include "bActor/instance.h"
#include "bMaths/quaternion.h"

constexpr int kMaxFinished = 8;        // reported per update
constexpr int kMaxPartsPerStep = 256;  // stops queues that take no time and copy each other
constexpr int kMaxFollowed = 8;

struct _TAnimUpdateCallbackInfo {
    _TBActorNodeInstance* node;
    const _TBActorAnimSegment* segment;
    void* context;
    _TBAnimQueueCallback callback;
};

struct AnimUpdate {
    _TBActorInstance* instance;
    float frames;
    float way[4] = {0, 0, 0, 1};  // of the motion node, in the actor's space
    int playing = 0;
    int finishedCount = 0;
    _TAnimUpdateCallbackInfo finished[kMaxFinished] = {};
};

// ---- Events

struct AnimEventSender {
    _TBActorInstance* instance;
    _TBActorNodeInstance* node;
};

_TBActorInstance* bAnimEventInstance(const _TBEventData* data) {
    return data ? std::bit_cast<AnimEventSender>(*data).instance : nullptr;
}
_TBActorNodeInstance* bAnimEventNode(const _TBEventData* data) {
    return data ? std::bit_cast<AnimEventSender>(*data).node : nullptr;
}

static void RaiseAnimEvent(const AnimEventSender& sender, const _TBAnimEvent& event) {
    char text[256];
    std::snprintf(text, sizeof(text), "%s", event.text);
    const auto data = std::bit_cast<_TBEventData>(sender);
    bkGenerateEvent(event.name, text, &data, 1);
}

static int FrameAt(int32_t time) { return (time + kTimePerFrame / 2) >> 10; }

// In the order in which the time crosses them. The first frame is left out when the time stood on it before.
static void PlayAnimEvents(const AnimEventSender& sender, int32_t from, int32_t to, bool withFirst) {
    const std::span<const _TBAnimEvent> events = sender.node->trackNode->events;
    if (events.empty()) return;
    const int direction = to < from ? -1 : 1;
    const int end = FrameAt(to) + direction;
    for (int frame = FrameAt(from) + (withFirst ? 0 : direction); frame != end; frame += direction) {
        for (const _TBAnimEvent& event : events) {
            if (event.frame == frame) RaiseAnimEvent(sender, event);
        }
    }
}

// ---- Steps

// A value on its way through a range: a time through its segment, or a blend from 0 to 1.
struct Run {
    double from = 0, way = 0, low = 0, high = 0;
    double part = 1;  // of the way, after which it leaves the range; 1 when it stays

    Run() = default;
    Run(double from_, double way_, double low_, double high_) : from(from_), way(way_), low(low_), high(high_) {
        if (way != 0) part = std::clamp((Ahead() - from) / way, 0.0, 1.0);
    }
    double Ahead() const { return way < 0 ? low : high; }
    double Behind() const { return way < 0 ? high : low; }
    bool EndsAt(double p) const { return part < 1 && part == p; }
    double At(double p) const { return EndsAt(p) ? Ahead() : from + way * p; }
};

static bool IsStill(const _TBActorAnimSegment& segment) { return segment.end - segment.start < kTimePerFrame; }

// A still lasts as long as it loops or blends.
static Run TimeRun(const _TBAnimQueueEntry& entry, const _TBActorAnimSegment& segment, int32_t time, int32_t speed,
                   float frames) {
    const bool stands = IsStill(segment) && (entry.flags & BANIMFLAG_LOOP || entry.kind != BANIM_PLAY);
    return {double(time), stands ? 0.0 : double(bmFloatToInt(double(speed) * frames)), double(segment.start),
            double(segment.end)};
}

static void AddWay(AnimUpdate* update, const _TBActorNodeInstance* node, const Run& time, double part,
                   float weight) {
    float from[4] = {}, to[4] = {};
    baEvalAnimTrack3(from, &node->trackNode->translation, int32_t(time.from));
    baEvalAnimTrack3(to, &node->trackNode->translation, int32_t(time.At(part)));
    for (int i = 0; i < 3; ++i) update->way[i] += (to[i] - from[i]) * weight;
}

static void Pose(_TBActorInstance* instance, _TBActorNodeInstance* node, const _TBAnimQueueEntry& entry) {
    if (entry.kind == BANIM_PLAY)
        baSetNodeFrame(instance, node, entry.time1, 0);
    else if (entry.kind == BANIM_BLEND)
        baSetNodeBlend(instance, node, entry.time1, entry.time2, entry.blend, 0);
    else
        baSetNodeBlendTargetValue(instance, node, entry.time1, entry.blend, 0);
}

static void Report(AnimUpdate* update, _TBActorNodeInstance* node, const _TBAnimQueueEntry& entry) {
    if (!entry.callback || entry.flags & BANIMFLAG_NOCALLBACK || update->finishedCount == kMaxFinished) return;
    update->finished[update->finishedCount++] = {node, entry.segment1, entry.context, entry.callback};
}

// The time whose events are raised.
static int32_t LeadingTime(const _TBAnimQueueEntry& entry) {
    return entry.kind == BANIM_BLEND ? entry.time2 : entry.time1;
}

static void Finish(AnimUpdate* update, _TBActorNodeInstance* node, _TBAnimQueueEntry* entry) {
    Report(update, node, *entry);
    entry->inUse = 0;
    node->queueHead = uint8_t((node->queueHead + 1) % node->queueLength);
    // Where one goes on from the frame on which the other ended, the events of that frame have been raised.
    _TBAnimQueueEntry* const next = bPlayingEntry(node);
    if (next && FrameAt(LeadingTime(*next)) == FrameAt(LeadingTime(*entry))) next->flags &= ~BANIMFLAG_NEW;
}

// The entry goes on as a play of what it blended into, which is the first segment when a blend ran backwards.
static void PlayOn(_TBAnimQueueEntry* entry) {
    if (entry->kind == BANIM_BLEND && entry->blend > 0) {
        entry->segment1 = entry->segment2;
        entry->time1 = entry->time2;
        entry->speed1 = entry->speed2;
    }
    entry->kind = BANIM_PLAY;
}

// Plays until the step or something in the entry ends. False when the node is done.
static bool PlayEntry(AnimUpdate* update, _TBActorNodeInstance* node, _TBAnimQueueEntry* entry, float* frames) {
    const bool isBlend = entry->kind == BANIM_BLEND;
    const Run time1 = TimeRun(*entry, *entry->segment1, entry->time1, entry->speed1, *frames);
    const Run time2 = isBlend ? TimeRun(*entry, *entry->segment2, entry->time2, entry->speed2, *frames) : Run();
    const Run blend = entry->kind == BANIM_PLAY ? Run() : Run(entry->blend, entry->blendRate * *frames, 0, 1);
    const Run& leading = isBlend ? time2 : time1;
    const double part = std::min({time1.part, time2.part, blend.part});

    entry->time1 = int32_t(time1.At(part));
    entry->time2 = int32_t(time2.At(part));
    entry->blend = float(blend.At(part));
    *frames -= float(*frames * part);
    if (node == update->instance->motionNode) {
        AddWay(update, node, time1, part, isBlend ? 1 - entry->blend : 1);
        if (isBlend) AddWay(update, node, time2, part, entry->blend);
    }
    Pose(update->instance, node, *entry);
    const bool isNew = entry->flags & BANIMFLAG_NEW;
    entry->flags &= ~BANIMFLAG_NEW;
    PlayAnimEvents({update->instance, node}, int32_t(leading.from), LeadingTime(*entry), isNew);

    const bool wasReplaced = bPlayingEntry(node) != entry || entry->update == bAnimUpdate;
    if (part == 1 || wasReplaced) return false;
    if (blend.EndsAt(part)) {
        if (!isBlend || entry->flags & BANIMFLAG_PLAYON || entry->repeats > 1)
            PlayOn(entry);
        else
            Finish(update, node, entry);
        return true;
    }
    if (!(entry->flags & BANIMFLAG_LOOP) && (isBlend || entry->repeats-- <= 1)) {
        Finish(update, node, entry);
        return true;
    }
    if (!isBlend && IsStill(*entry->segment1)) return false;  // it repeats once an update
    if (time1.EndsAt(part)) entry->time1 = int32_t(time1.Behind());
    if (time2.EndsAt(part)) entry->time2 = int32_t(time2.Behind());
    if (leading.EndsAt(part)) entry->flags |= BANIMFLAG_NEW;
    return true;
}

// ---- Following another node

static bool IsWithin(const _TBActorNodeInstance* node, const _TBActorNodeInstance* root) {
    while (node && node != root) node = node->parent;
    return node;
}

// The node at the end of a chain of blends to nodes; NULL when it leads back or nothing plays there.
static const _TBActorNodeInstance* FindLeader(const _TBActorNodeInstance* node, const _TBAnimQueueEntry* entry) {
    for (int i = 0; i < kMaxFollowed; ++i) {
        const _TBActorNodeInstance* const other = entry->other;
        if (!other || IsWithin(other, node)) return nullptr;
        entry = bPlayingEntry(other);
        if (!entry || entry->kind != BANIM_BLENDTONODE) return entry ? other : nullptr;
    }
    return nullptr;
}

// Eases into what the other node plays, then takes over its queue. False when the node is done.
static bool FollowNode(AnimUpdate* update, _TBActorNodeInstance* node, _TBAnimQueueEntry* entry) {
    const _TBActorNodeInstance* const leader = FindLeader(node, entry);
    if (!leader) {
        Finish(update, node, entry);
        return true;
    }
    const _TBAnimQueueEntry& led = *bPlayingEntry(leader);
    entry->blend += entry->blendRate;
    if (entry->blend > 1 || led.kind != BANIM_PLAY) {
        Report(update, node, *entry);
        bCopyQueueEntries(node, leader);
        return true;
    }
    entry->segment1 = led.segment1;
    entry->time1 = led.time1;
    entry->speed1 = 0;
    Pose(update->instance, node, *entry);
    return false;
}

// ---- Nodes

static void PlayQueue(AnimUpdate* update, _TBActorNodeInstance* node) {
    float frames = update->frames;
    const _TBAnimQueueEntry* last = nullptr;
    for (int i = 0; i < kMaxPartsPerStep; ++i) {
        _TBAnimQueueEntry* const entry = bPlayingEntry(node);
        if (!entry || entry->update == bAnimUpdate) return;
        if (entry != last) ++update->playing;
        last = entry;
        const bool goesOn = entry->kind == BANIM_BLENDTONODE ? FollowNode(update, node, entry)
                                                             : PlayEntry(update, node, entry, &frames);
        if (!goesOn) return;
    }
}

static void bUpdateNodes(AnimUpdate* update, _TBActorNodeInstance* ring) {
    bForEachSibling(ring, [&](_TBActorNodeInstance* node) {
        node->flags &= ~kWrittenNodeFlags;
        PlayQueue(update, node);
        if (node->controller) node->controller(update->instance, node, node->controllerContext);
        bUpdateNodes(update, node->firstChild);
    });
}

int baUpdateNodes(_TBActorInstance* instance, _TBActorNodeInstance* ring, float frames, float* motion) {
    static uint32_t updates;
    AnimUpdate update = {.instance = instance, .frames = frames};
    const uint32_t outer = std::exchange(bAnimUpdate, ++updates);
    bUpdateNodes(&update, ring);
    bAnimUpdate = outer;

    bmQuatToMatrix(instance->rotation, instance->orientation);
    if (motion) {
        bRow(motion) = bRow(update.way) * bRow(instance->scale);
        motion[3] = 1;
        bmMatMultiplyVector(instance->rotation, motion);
    }
    for (int i = 0; i < update.finishedCount; ++i) {
        const _TAnimUpdateCallbackInfo& finished = update.finished[i];
        if (finished.callback(BQUEUECALL_FINISHED, instance, finished.node, finished.segment, finished.context))
            break;
    }
    return update.playing;
}
