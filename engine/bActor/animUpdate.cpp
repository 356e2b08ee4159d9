#include "bActor/animUpdate.h"

#include <algorithm>
#include <bit>
#include <cmath>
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

// What runs in an entry during a step, and the part of the step after which the first of it ends.
struct EntryRuns {
    bool isBlend;
    Run time1, time2, blend;
    double part;

    EntryRuns(const _TBAnimQueueEntry& entry, float frames) : isBlend(entry.kind == BANIM_BLEND) {
        // A still lasts as long as it loops or blends.
        const bool stillsLast = entry.flags & BANIMFLAG_LOOP || entry.kind != BANIM_PLAY;
        const auto timeRun = [&](const _TBActorAnimSegment& segment, int32_t time, int32_t speed) {
            const int32_t way = stillsLast && IsStill(segment) ? 0 : bmFloatToInt(double(speed) * frames);
            return Run(time, way, segment.start, segment.end);
        };
        time1 = timeRun(*entry.segment1, entry.time1, entry.speed1);
        if (isBlend) time2 = timeRun(*entry.segment2, entry.time2, entry.speed2);
        if (entry.kind != BANIM_PLAY) blend = Run(entry.blend, entry.blendRate * frames, 0, 1);
        part = std::min({time1.part, time2.part, blend.part});
    }
    // The one whose events are raised.
    const Run& Leading() const { return isBlend ? time2 : time1; }
    // Rounding may let a segment end just before the blend that was timed to end with it.
    bool BlendEnds() const {
        constexpr double kRounding = 1e-3;
        return blend.part < 1 && blend.part <= part + kRounding;
    }
};

static void AddWay(AnimUpdate* update, const _TBActorNodeInstance* node, const Run& time, double part,
                   float share) {
    float from[4] = {}, to[4] = {};
    baEvalAnimTrack3(from, &node->trackNode->translation, int32_t(time.from));
    baEvalAnimTrack3(to, &node->trackNode->translation, int32_t(time.At(part)));
    for (int i = 0; i < 3; ++i) update->way[i] += (to[i] - from[i]) * share;
}

// Blending from a pose, a whole frame goes that part of the way that is left which the blend has reached. Other
// steps get as far in the same time.
static float PartOfWayLeft(float blend, const _TBAnimQueueEntry& entry, float frames) {
    const float inWholeFrames = (blend + entry.blend + entry.blendRate) / 2;
    return 1 - std::pow(1 - std::clamp(inWholeFrames, 0.0f, 1.0f), frames);
}

// After a step that began at the given blend.
static void Pose(_TBActorInstance* instance, _TBActorNodeInstance* node, const _TBAnimQueueEntry& entry,
                 float blend, float frames) {
    if (entry.kind == BANIM_PLAY)
        baSetNodeFrame(instance, node, entry.time1, 0);
    else if (entry.kind == BANIM_BLEND)
        baSetNodeBlend(instance, node, entry.time1, entry.time2, entry.blend, 0);
    else
        baSetNodeBlendTargetValue(instance, node, entry.time1, PartOfWayLeft(blend, entry, frames), 0);
}

static void Report(AnimUpdate* update, _TBActorNodeInstance* node, const _TBAnimQueueEntry& entry) {
    if (!entry.callback || entry.flags & BANIMFLAG_NOCALLBACK || update->finishedCount == kMaxFinished) return;
    update->finished[update->finishedCount++] = {node, entry.segment1, entry.context, entry.callback};
}

static void Finish(AnimUpdate* update, _TBActorNodeInstance* node, _TBAnimQueueEntry* entry) {
    Report(update, node, *entry);
    entry->inUse = 0;
    node->queueHead = uint8_t((node->queueHead + 1) % node->queueLength);
}

// The entry goes on as a play of what it blended into, which is the first segment when a blend ran backwards.
static void PlayOn(_TBAnimQueueEntry* entry) {
    if (entry->kind == BANIM_BLEND && entry->blend > 0.5f) {
        entry->segment1 = entry->segment2;
        entry->time1 = entry->time2;
        entry->speed1 = entry->speed2;
    }
    entry->kind = BANIM_PLAY;
}

// Where an entry goes on from the frame on which the one before it ended, that frame's events have been raised.
static void JoinNext(const _TBActorNodeInstance* node, int32_t endTime) {
    _TBAnimQueueEntry* const next = bPlayingEntry(node);
    if (!next) return;
    const int32_t start = next->kind == BANIM_BLEND ? next->time2 : next->time1;
    if (FrameAt(start) == FrameAt(endTime)) next->flags &= ~BANIMFLAG_NEW;
}

// Something in the entry ended. False when the node is done all the same.
static bool GoOn(AnimUpdate* update, _TBActorNodeInstance* node, _TBAnimQueueEntry* entry, const EntryRuns& runs) {
    const bool isBlended = runs.BlendEnds();
    const bool playsOn = !runs.isBlend || entry->flags & BANIMFLAG_PLAYON || entry->repeats > 1;
    const bool repeats = entry->flags & BANIMFLAG_LOOP || (!runs.isBlend && !isBlended && entry->repeats-- > 1);
    if (isBlended ? !playsOn : !repeats) {
        Finish(update, node, entry);
        JoinNext(node, int32_t(runs.Leading().At(runs.part)));
        return true;
    }
    if (isBlended) {
        PlayOn(entry);
        return true;
    }
    if (!runs.isBlend && IsStill(*entry->segment1)) return false;  // repeats once an update
    if (runs.time1.EndsAt(runs.part)) entry->time1 = int32_t(runs.time1.Behind());
    if (runs.time2.EndsAt(runs.part)) entry->time2 = int32_t(runs.time2.Behind());
    if (runs.Leading().EndsAt(runs.part)) entry->flags |= BANIMFLAG_NEW;
    return true;
}

// Plays until the step or something in the entry ends. False when the node is done.
static bool PlayEntry(AnimUpdate* update, _TBActorNodeInstance* node, _TBAnimQueueEntry* entry, float* frames) {
    const EntryRuns runs(*entry, *frames);
    const double part = runs.part;
    const float played = float(*frames * part);
    *frames -= played;
    entry->time1 = int32_t(runs.time1.At(part));
    entry->time2 = int32_t(runs.time2.At(part));
    entry->blend = float(runs.blend.At(part));
    if (node == update->instance->motionNode) {
        const float share = runs.isBlend ? float(runs.blend.from + entry->blend) / 2 : 0;
        AddWay(update, node, runs.time1, part, 1 - share);
        AddWay(update, node, runs.time2, part, share);
    }
    Pose(update->instance, node, *entry, float(runs.blend.from), played);

    const bool isNew = entry->flags & BANIMFLAG_NEW;
    entry->flags &= ~BANIMFLAG_NEW;
    const Run& leading = runs.Leading();
    PlayAnimEvents({update->instance, node}, int32_t(leading.from), int32_t(leading.At(part)), isNew);
    const bool wasReplaced = bPlayingEntry(node) != entry || entry->update == bAnimUpdate;
    return part < 1 && !wasReplaced && GoOn(update, node, entry, runs);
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
static bool FollowNode(AnimUpdate* update, _TBActorNodeInstance* node, _TBAnimQueueEntry* entry, float frames) {
    const _TBActorNodeInstance* const leader = FindLeader(node, entry);
    if (!leader) {
        Finish(update, node, entry);
        return true;
    }
    const _TBAnimQueueEntry& led = *bPlayingEntry(leader);
    const float blend = entry->blend;
    entry->blend += entry->blendRate * frames;
    if (entry->blend > 1 || led.kind != BANIM_PLAY) {
        Report(update, node, *entry);
        bCopyQueueEntries(node, leader);
        return true;
    }
    entry->segment1 = led.segment1;
    entry->time1 = led.time1;
    entry->speed1 = 0;
    Pose(update->instance, node, *entry, blend, frames);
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
        const bool goesOn = entry->kind == BANIM_BLENDTONODE ? FollowNode(update, node, entry, frames)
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
