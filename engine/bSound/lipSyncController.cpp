/*
 * Drives an actor's node from a lip-sync line, by turning and moving it or by blending morph
 * targets. Attaching puts bLipSyncNodeController in the node's controller slot and remembers what
 * was there, so that handlers form a chain through the previous fields. On each call the handler
 * runs the one below it, finds the frame from the timer and applies its values. Past the last
 * frame it takes itself off and restores the previous handler. Set a controller up before
 * attaching it, as setup overwrites the whole structure.
 */
#include <algorithm>
#include <array>
#include <cmath>

#include "bActor/instance.h"
#include "bKernel/timer.h"
#include "bMaths/quaternion.h"
#include "bSound/lipSync.h"

constexpr float kQuarterTurn = float(M_PI / 2);

void bsSetupLipSyncController(_TBLipSyncController* controller, uint32_t flags, EBLipSyncRotationOrder order,
                              float rx, float ry, float rz, float tx, float ty, float tz, float hx, float hy,
                              float hz) {
    *controller = {.flags = flags,
                   .rotationOrder = order,
                   .rotation = {rx, ry, rz},
                   .translation = {tx, ty, tz},
                   .threshold = {hx, hy, hz}};
}

void bsSetupLipSyncTargetController(_TBLipSyncController* controller, uint32_t flags, int targetA, float scaleA,
                                    float thresholdA, int targetB, float scaleB, float thresholdB) {
    *controller = {.flags = flags | BLIPSYNC_TARGETS,
                   .threshold = {thresholdA, thresholdB},
                   .target = {uint8_t(targetA), uint8_t(targetB)},
                   .targetScale = {scaleA, scaleB}};
}

static bool IsInstalled(const _TBActorNodeInstance* node, const _TBLipSyncController* controller) {
    return node->controller == bLipSyncNodeController && node->controllerContext == controller;
}

// Also when others were attached on top of it.
static bool Drives(const _TBLipSyncController* controller, const _TBActorNodeInstance* node) {
    _TBNodeController function = node->controller;
    const void* context = node->controllerContext;
    // The chain can be followed only through lip-sync handlers, whose contexts are known to be
    // controllers. The walk stops at the first handler of another kind.
    while (function == bLipSyncNodeController && context != controller) {
        const auto* other = static_cast<const _TBLipSyncController*>(context);
        function = other->previous;
        context = other->previousContext;
    }
    return function == bLipSyncNodeController;
}

void bsAttachLipSyncToNode(const _TBLipSync* lipSync, _TBActorNodeInstance* node,
                           _TBLipSyncController* controller) {
    controller->lipSync = lipSync;
    controller->startTime = bkTimerRead();
    controller->pausedTime = controller->pauseStart = 0;
    // Installing it a second time would make it its own previous handler, and
    // bLipSyncNodeController would call itself without end. So a node that it already drives just
    // gets the restarted clock.
    if (Drives(controller, node)) {
        // CurrentFrame takes a count of 0 to mean that the line is over.
        controller->useCount = std::max(controller->useCount, 1);  // it may have been set up anew
        return;
    }
    controller->previous = node->controller;
    controller->previousContext = node->controllerContext;
    ++controller->useCount;
    baSetActorNodeController(node, bLipSyncNodeController, controller);
}

int bsRemoveLipSyncFromNode(_TBActorNodeInstance* node, _TBLipSyncController* controller) {
    // Works only at the top of the chain. Taking out a controller from underneath would leave the
    // one above pointing at it.
    if (!IsInstalled(node, controller)) return 0;
    const float origin[4] = {0, 0, 0, 1};
    baSetAdditionalNodeOrientation(node, bIdentityQuaternion);
    baSetAdditionalNodePosition(node, origin);
    baSetActorNodeController(node, controller->previous, controller->previousContext);
    --controller->useCount;
    return 1;
}

int bsPauseLipSync(_TBLipSyncController* controller, int pause) {
    if (pause == 1) {
        // A repeated pause keeps the first start, so no paused time is lost.
        if (!controller->pauseStart) controller->pauseStart = bkTimerRead();
    } else if (controller->pauseStart) {
        // Started at tick 1000, paused at 1600 and resumed at 2000, the line has 400 paused ticks;
        // at 2300 it has played 900.
        controller->pausedTime += bkTimerRead() - controller->pauseStart;
        controller->pauseStart = 0;
    }
    return 1;
}

// -1 when the line is over.
static int CurrentFrame(const _TBLipSyncController* controller) {
    if (!controller->useCount) return -1;
    // During a pause the clock stands at the moment the pause began.
    const uint64_t now = controller->pauseStart ? controller->pauseStart : bkTimerRead();
    const uint64_t played = now - controller->startTime - controller->pausedTime;
    // One and a half seconds of play give frame 90, whatever the timer's frequency.
    const uint64_t frame = played * kLipSyncRate / bTimerFrequency;
    return frame < controller->lipSync->first.size() ? int(frame) : -1;
}

int bsGetLipSyncPosition(const _TBLipSyncController* controller) {
    const int frame = CurrentFrame(controller);
    // Rounds down: frame 30 gives 512, and frame 1 gives 17.
    return frame < 0 ? -1 : int(int64_t(frame) * 1024 / kLipSyncRate);
}

static float Above(float value, float threshold) { return std::max(value - threshold, 0.0f); }

static int SecondValue(const _TBLipSync& lipSync, int frame) {
    // Reads the first byte of each group and passes over the extra values. Without a second track
    // the value is 0.
    return lipSync.second.empty() ? 0 : lipSync.second[size_t(frame) * lipSync.secondStride];
}

static void SetWeights(_TBActorInstance* instance, _TBActorNodeInstance* node,
                       const _TBLipSyncController& controller, float (&weights)[2]) {
    // Target 0 in second place means that just the first weight is handed over.
    baSetMorphTargetList(instance, node, controller.target[1] ? 2 : 1, controller.target, weights,
                         controller.flags & BLIPSYNC_NORMALS ? BMORPHCALL_NORMALS : EBMorphCallFlag{});
}

static void BlendTargets(_TBActorInstance* instance, _TBActorNodeInstance* node,
                         const _TBLipSyncController& controller, int frame) {
    // The first track feeds the first target and the second track the second.
    const int values[2] = {controller.lipSync->first[frame], SecondValue(*controller.lipSync, frame)};
    float weights[2];
    for (int i = 0; i < 2; ++i)
        weights[i] = Above(float(values[i]), controller.threshold[i]) * controller.targetScale[i] / 255;
    SetWeights(instance, node, controller, weights);
}

static void TurnAndMove(_TBActorNodeInstance* node, const _TBLipSyncController& controller, int frame) {
    // Indexed directly by rotationOrder, so the entries must keep the order of
    // EBLipSyncRotationOrder.
    constexpr std::array kToQuaternion = {bmEulerToQuatXYZ, bmEulerToQuatXZY, bmEulerToQuatYXZ,
                                          bmEulerToQuatYZX, bmEulerToQuatZXY, bmEulerToQuatZYX};
    const _TBLipSync& lipSync = *controller.lipSync;
    const int value = controller.flags & BLIPSYNC_SECOND ? SecondValue(lipSync, frame) : lipSync.first[frame];
    float angle[3], offset[4] = {0, 0, 0, 1};
    for (int i = 0; i < 3; ++i) {
        const float above = Above(float(value), controller.threshold[i]);
        // With a rotation of 1 and a threshold of 51, a value of 255 leaves 204, which is 0.8 of a
        // quarter turn or 72 degrees. The offset is not divided by 255, as its factor counts for
        // each step.
        angle[i] = above * controller.rotation[i] * kQuarterTurn / 255;
        offset[i] = above * controller.translation[i];
    }
    float quaternion[4];
    kToQuaternion[controller.rotationOrder](quaternion, angle[0], angle[1], angle[2]);
    baSetAdditionalNodeOrientation(node, quaternion);
    baSetAdditionalNodePosition(node, offset);
}

// Targets stay as they were set last, which may be in the middle of a word.
static void End(_TBActorInstance* instance, _TBActorNodeInstance* node, _TBLipSyncController* controller) {
    float closed[2] = {};
    // The weights are cleared only after a successful removal. Under another controller the
    // removal fails, and later calls try again.
    if (bsRemoveLipSyncFromNode(node, controller) && controller->flags & BLIPSYNC_TARGETS)
        SetWeights(instance, node, *controller, closed);
}

int bLipSyncNodeController(_TBActorInstance* instance, _TBActorNodeInstance* node, void* context) {
    auto* controller = static_cast<_TBLipSyncController*>(context);
    // Runs even while this line is paused, so a pause here does not hold up the handlers below.
    if (controller->previous) controller->previous(instance, node, controller->previousContext);
    // The node keeps the pose or weights that were set last.
    if (controller->pauseStart) return 1;
    const int frame = CurrentFrame(controller);
    if (frame < 0) {
        End(instance, node, controller);
        return 0;
    }
    if (controller->flags & BLIPSYNC_TARGETS)
        BlendTargets(instance, node, *controller, frame);
    else
        TurnAndMove(node, *controller, frame);
    return 1;
}
