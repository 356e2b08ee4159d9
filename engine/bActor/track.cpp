/*
 * Evaluates key-framed tracks at a time and writes the results into the poses of node instances.
 * Every evaluation finds the keys around the time and interpolates between them, linearly for
 * vectors and weights, spherically for rotations. The posing calls share one walk over a node's
 * translation, scale and rotation, and differ in how they combine evaluated values. Blending from
 * a saved pose takes two steps: save the pose and set the target time, then apply blend values as
 * often as needed.
 */
#include "bActor/track.h"

#include <algorithm>

#include "bActor/instance.h"
#include "bMaths/quaternion.h"

// ---- Tracks

// Where a time lies: on a key, which is then both, or on the way from one to the next.
template <typename Key>
struct KeyPair {
    // Both refer into the track's key array, which has to outlive the pair.
    const Key& from;
    const Key& to;
    float way = 0;
};

template <typename Key>
static KeyPair<Key> FindKeys(std::span<const Key> keys, int32_t time) {
    const auto timeOf = [](const Key& key) { return key.frame * kTimePerFrame; };
    // Needs at least one key, in ascending order of frame. This finds the first key strictly after
    // the time, so of several keys on the same frame the last one counts as reached.
    const auto later = std::ranges::upper_bound(keys, time, {}, timeOf);
    if (later == keys.begin()) return {keys.front(), keys.front()};
    const Key& from = later[-1];
    if (later == keys.end() || timeOf(from) == time) return {from, from};
    // The later key is strictly later, so the divisor is above 0. With keys on frames 0 and 4
    // (times 0 and 4096), time 1024 gives 0.25.
    return {from, *later, float(time - timeOf(from)) / float(timeOf(*later) - timeOf(from))};
}

template <typename Track, typename Key>
static float ValueOf(const Track& track, const Key& key, int component) {
    return key.value[component] * track.scale[component] + track.bias[component];
}

void baEvalAnimTrack3(float* out, const _TBAnimTrack3* track, int32_t time) {
    if (track->keys.empty()) return;
    const auto [from, to, way] = FindKeys(track->keys, time);
    for (int i = 0; i < 3; ++i) {
        const float start = ValueOf(*track, from, i);
        out[i] = start + (ValueOf(*track, to, i) - start) * way;
    }
}

void baEvalAnimTrack4(float* out, const _TBAnimTrack4* track, int32_t time) {
    if (track->keys.empty()) return;
    const auto [from, to, way] = FindKeys(track->keys, time);
    float end[4];
    for (int i = 0; i < 4; ++i) {
        out[i] = ValueOf(*track, from, i);
        end[i] = ValueOf(*track, to, i);
    }
    // On a key, out already holds the exact value and needs no slerp.
    if (way > 0) bmQuatSlerp(out, out, end, way);
}

// A target may change its place from key to key, so that six are on their way at most.
void baEvalAnimTrackTarget3(float* weights, uint8_t* targets, const _TBAnimTrackTarget3* track, int32_t time) {
    if (track->keys.empty()) return;
    const auto [from, to, way] = FindKeys(track->keys, time);
    std::fill_n(weights, kMaxMorphTargets, 0.0f);
    std::fill_n(targets, kMaxMorphTargets, uint8_t(0));
    // Example: going from targets {5, 7, 0} to {7, 9, 0} with way 0.25, target 5 fades to 0.75 of
    // its weight, 7 moves between its two weights although its place differs, and 9 takes the
    // third slot with 0.25 of its weight.
    int used = 0;
    for (int i = 0; i < 3; ++i) {
        targets[i] = from.target[i];
        // A target that the next key lacks gives 3 here and fades towards 0.
        const auto next = std::ranges::find(to.target, targets[i]) - to.target;
        const float start = ValueOf(*track, from, i);
        const float end = next < 3 ? ValueOf(*track, to, int(next)) : 0;
        weights[i] = start + (end - start) * way;
        // Ends one past the last slot that has a target, so empty slots at the end can be reused
        // below.
        if (targets[i]) used = i + 1;
    }
    // Adds the targets that only the next key has, growing from 0. Three slots plus three new
    // targets just fill kMaxMorphTargets.
    for (int i = 0; i < 3; ++i) {
        if (std::ranges::find(from.target, to.target[i]) != std::end(from.target)) continue;
        targets[used] = to.target[i];
        weights[used++] = ValueOf(*track, to, i) * way;
    }
}

// ---- Poses

static void Evaluate(float* out, const _TBAnimTrack3& track, int32_t time) { baEvalAnimTrack3(out, &track, time); }
static void Evaluate(float* out, const _TBAnimTrack4& track, int32_t time) { baEvalAnimTrack4(out, &track, time); }

// The track argument only selects the overload, so that one generic callback lerps translation and
// scale but slerps rotation.
static void Mix(const _TBAnimTrack3&, float* out, const float* a, const float* b, float t) {
    bmVectorLerp(out, a, b, t);
}
static void Mix(const _TBAnimTrack4&, float* out, const float* a, const float* b, float t) {
    bmQuatSlerp(out, a, b, t);
}

// Calls pose(current value, saved value, track) for each animated channel.
template <typename Pose>
static void PoseChannels(_TBActorNodeInstance* node, const Pose& pose) {
    const _TBActorNode& tracks = *node->trackNode;
    const auto poseChannel = [&](int animated, int written, float* value, const float* saved, const auto& track) {
        // Skipping tracks without keys also protects the callbacks: their local arrays are
        // uninitialized, and evaluating such a track would write nothing into them.
        if (!(node->flags & animated) || track.keys.empty()) return;
        pose(value, saved, track);
        node->flags |= written;
    };
    poseChannel(BNODE_TRANSLATES, BNODE_TRANSLATED, node->translation, node->savedTranslation, tracks.translation);
    poseChannel(BNODE_SCALES, BNODE_SCALED, node->scale, node->savedScale, tracks.scale);
    poseChannel(BNODE_ROTATES, BNODE_ROTATED, node->orientation, node->savedOrientation, tracks.rotation);
}

void baSetNodeFrame(_TBActorInstance* instance, _TBActorNodeInstance* node, int32_t time, int recurse) {
    bForEachNode(instance, node, recurse, [&](_TBActorNodeInstance* n) {
        n->time = time;
        n->blend = 0;
        PoseChannels(n, [&](float* value, const float*, const auto& track) { Evaluate(value, track, time); });
        // Of the posing calls here only this one evaluates morph tracks; the blends leave morph
        // weights as they are.
        if (!(n->flags & BNODE_MORPHS)) return;
        baEvalAnimTrackTarget3(n->morphWeight, n->morphTarget, n->morphTrack, time);
        n->flags |= BNODE_MORPHED;
    });
}

void baSetNodeBlend(_TBActorInstance* instance, _TBActorNodeInstance* node, int32_t time1, int32_t time2,
                    float blend, int recurse) {
    bForEachNode(instance, node, recurse, [&](_TBActorNodeInstance* n) {
        // The node remembers only the second time, which is what baGetNodeFrame reports while no
        // queue entry plays.
        n->time = time2;
        n->blend = blend;
        PoseChannels(n, [&](float* value, const float*, const auto& track) {
            float from[4], to[4];
            Evaluate(from, track, time1);
            Evaluate(to, track, time2);
            Mix(track, value, from, to, blend);
        });
    });
}

void baSetNodeBlendMulti(_TBActorInstance* instance, _TBActorNodeInstance* node, int32_t time1, float weight1,
                         int32_t time2, float weight2, int32_t time3, float weight3, int32_t time4, float weight4,
                         int recurse) {
    const struct {
        int32_t time;
        float weight;
    } parts[] = {{time1, weight1}, {time2, weight2}, {time3, weight3}, {time4, weight4}};
    // Without a weight above 0 there is nothing to divide by, and the pose stays.
    if (std::max({weight1, weight2, weight3, weight4}) <= 0) return;
    bForEachNode(instance, node, recurse, [&](_TBActorNodeInstance* n) {
        PoseChannels(n, [&](float* value, const float*, const auto& track) {
            float total = 0;
            for (const auto& part : parts) {
                if (part.weight <= 0) continue;
                total += part.weight;
                float next[4];
                Evaluate(next, track, part.time);
                // Keeps a running average. Weights 1, 1 and 2 give mixing factors 0, 0.5 and 0.5,
                // which leaves shares of 0.25, 0.25 and 0.5. The first part that counts has factor
                // 0, so the old pose drops out. Rotations are slerped one after another, so with
                // more than two parts their order can matter.
                Mix(track, value, next, value, 1 - part.weight / total);
            }
        });
    });
}

void baSetNodeBlendMulti(_TBActorInstance* instance, _TBActorNodeInstance* node, int32_t time1, float weight1,
                         int32_t time2, float weight2, int32_t time3, float weight3, int recurse) {
    // The weight of 0 makes the fourth part drop out.
    baSetNodeBlendMulti(instance, node, time1, weight1, time2, weight2, time3, weight3, 0, 0, recurse);
}

// Copies all three channels, animated or not, as the starting point for baSetNodeBlendValue.
void bSaveNodePose(_TBActorNodeInstance* node) {
    bRow(node->savedTranslation) = bRow(node->translation);
    bRow(node->savedScale) = bRow(node->scale);
    bRow(node->savedOrientation) = bRow(node->orientation);
}

void baSetNodeBlendTarget(_TBActorInstance* instance, _TBActorNodeInstance* node, int32_t time, int recurse) {
    bForEachNode(instance, node, recurse, [&](_TBActorNodeInstance* n) {
        n->time = time;
        bSaveNodePose(n);
    });
}

void baSetNodeBlendTargetValue(_TBActorInstance* instance, _TBActorNodeInstance* node, int32_t time, float blend,
                               int recurse) {
    // Has to come first: the blend reads the saved pose and the time set here.
    baSetNodeBlendTarget(instance, node, time, recurse);
    baSetNodeBlendValue(instance, node, blend, recurse);
}

void baSetNodeBlendValue(_TBActorInstance* instance, _TBActorNodeInstance* node, float blend, int recurse) {
    bForEachNode(instance, node, recurse, [&](_TBActorNodeInstance* n) {
        n->blend = blend;
        PoseChannels(n, [&](float* value, const float* saved, const auto& track) {
            float to[4];
            Evaluate(to, track, n->time);
            // Starts from the saved value, not the current one, so repeated calls don't add up.
            // From 0 towards 10, a blend of 0.5 gives 5 and a later 0.75 gives 7.5.
            Mix(track, value, saved, to, blend);
        });
    });
}

int32_t baGetNodeFrame(const _TBActorInstance*, const _TBActorNodeInstance* node) {
    // While a queue entry plays, its time counts rather than the one stored in the node.
    const _TBAnimQueueEntry* const playing = bPlayingEntry(node);
    return playing ? playing->time1 : node->time;
}
