// Key-framed tracks, and the poses of node instances that come from them.
// Times count 1/1024 frame. A stored value is key * scale + bias.
// A posing call without a node poses every root node; recurse adds all nodes below. Only animated channels change.
#pragma once

#include <cstdint>
#include <span>

#include "bKernel/reader.h"

class HeapArena;
struct _TBActorInstance;
struct _TBActorNodeInstance;

constexpr int32_t kTimePerFrame = 1024;
constexpr int kMaxMorphTargets = 6;  // blended at a time

struct _TBAnimKey3 {
    uint16_t frame = 0;
    uint16_t value[3] = {};
};
struct _TBAnimKey4 {
    uint16_t frame = 0;
    uint16_t value[4] = {};
};
struct _TBAnimKeyTarget3 {
    uint16_t frame = 0;
    uint16_t value[3] = {};  // weights
    uint8_t target[3] = {};  // 0: none
};

// Without keys a node keeps its pose.
struct _TBAnimTrack3 {
    std::span<const _TBAnimKey3> keys;
    float bias[3] = {}, scale[3] = {};
};
struct _TBAnimTrack4 {
    std::span<const _TBAnimKey4> keys;
    float bias[4] = {}, scale[4] = {};
};
struct _TBAnimTrackTarget3 {
    std::span<const _TBAnimKeyTarget3> keys;
    float bias[3] = {}, scale[3] = {};
};

// Read a stored track; false when it doesn't hold together.
bool bReadAnimTrack(Reader* in, _TBAnimTrack3* track, HeapArena* arena);
bool bReadAnimTrack(Reader* in, _TBAnimTrack4* track, HeapArena* arena);
bool bReadAnimTrack(Reader* in, _TBAnimTrackTarget3* track, HeapArena* arena);

// Before the first key a track has its first value, after the last one its last. Without keys nothing is written.
void baEvalAnimTrack3(float* out, const _TBAnimTrack3* track, int32_t time);
void baEvalAnimTrack4(float* out, const _TBAnimTrack4* track, int32_t time);
// Write kMaxMorphTargets weights and target numbers.
void baEvalAnimTrackTarget3(float* weights, uint8_t* targets, const _TBAnimTrackTarget3* track, int32_t time);

void baSetNodeFrame(_TBActorInstance* instance, _TBActorNodeInstance* node, int32_t time, int recurse);
void baSetNodeBlend(_TBActorInstance* instance, _TBActorNodeInstance* node, int32_t time1, int32_t time2,
                    float blend, int recurse);
// Weights count in proportion to each other; those that aren't above 0 don't count.
void baSetNodeBlendMulti(_TBActorInstance* instance, _TBActorNodeInstance* node, int32_t time1, float weight1,
                         int32_t time2, float weight2, int32_t time3, float weight3, int32_t time4, float weight4,
                         int recurse);
void baSetNodeBlendMulti(_TBActorInstance* instance, _TBActorNodeInstance* node, int32_t time1, float weight1,
                         int32_t time2, float weight2, int32_t time3, float weight3, int recurse);
// Blends start from the pose that baSetNodeBlendTarget, baSetNodeBlendTargetValue or baFlushNodeQueue saved.
void baSetNodeBlendTarget(_TBActorInstance* instance, _TBActorNodeInstance* node, int32_t time, int recurse);
void baSetNodeBlendTargetValue(_TBActorInstance* instance, _TBActorNodeInstance* node, int32_t time, float blend,
                               int recurse);
void baSetNodeBlendValue(_TBActorInstance* instance, _TBActorNodeInstance* node, float blend, int recurse);
int32_t baGetNodeFrame(const _TBActorInstance* instance, const _TBActorNodeInstance* node);
void bSaveNodePose(_TBActorNodeInstance* node);
