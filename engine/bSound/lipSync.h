// Lip sync: one mouth value for each 1/60 s of a spoken line moves a node of an actor, or blends its morph targets.
// A controller is its caller's and must outlive every node that it drives. Its clock is real time: pause it with
// the game. It leaves the node by itself when the line is over.
#pragma once

#include <span>

#include "bKernel/resource.h"

struct _TBActorInstance;
struct _TBActorNodeInstance;

constexpr int kLipSyncRate = 60;  // values a second
constexpr int kLipSyncExtraValues = 8;

struct _TBLipSync : _TBResourceInfo {
    std::span<const uint8_t> first;   // one value a frame
    std::span<const uint8_t> second;  // may be missing
    int secondStride = 1;             // 9 when extra values follow each one
    const uint8_t* image = nullptr;
};

_TBLipSync* bLoadLipSyncByCRC(_TBPackageIndex* package, NameCRC name);
void bDeleteLipSync(_TBLipSync* lipSync);

// The time is in 1/1024 s. Outputs may be NULL; extra has room for 8 values. 0 past the end.
int bsGetLipSyncData(const _TBLipSync* lipSync, uint32_t time, int* value, int* value2, int* extra);

enum EBLipSyncFlag : uint32_t {
    BLIPSYNC_TARGETS = 0x1,
    BLIPSYNC_NORMALS = 0x2,  // of morph targets
    BLIPSYNC_SECOND = 0x10,  // turn and move by the second track
};

enum EBLipSyncRotationOrder : int32_t {
    BLIPSYNC_XYZ,
    BLIPSYNC_XZY,
    BLIPSYNC_YXZ,
    BLIPSYNC_YZX,
    BLIPSYNC_ZXY,
    BLIPSYNC_ZYX
};

struct _TBLipSyncController {
    const _TBLipSync* lipSync = nullptr;
    uint32_t flags = 0;
    EBLipSyncRotationOrder rotationOrder = BLIPSYNC_XYZ;
    int useCount = 0;           // nodes
    float rotation[3] = {};     // quarter turns at the highest value
    float translation[3] = {};  // for each step of the value
    float threshold[3] = {};    // of axes or targets
    uint8_t target[2] = {};     // the second may be 0 for none
    float targetScale[2] = {};
    int (*previous)(_TBActorInstance*, _TBActorNodeInstance*, void*) = nullptr;
    void* previousContext = nullptr;
    uint64_t startTime = 0, pausedTime = 0, pauseStart = 0;  // ticks
};

void bsSetupLipSyncController(_TBLipSyncController* controller, uint32_t flags, EBLipSyncRotationOrder order,
                              float rx, float ry, float rz, float tx, float ty, float tz, float hx, float hy,
                              float hz);
void bsSetupLipSyncTargetController(_TBLipSyncController* controller, uint32_t flags, int targetA, float scaleA,
                                    float thresholdA, int targetB, float scaleB, float thresholdB);

// Each attaching starts the line anew on every node of the controller.
void bsAttachLipSyncToNode(const _TBLipSync* lipSync, _TBActorNodeInstance* node, _TBLipSyncController* controller);
int bsRemoveLipSyncFromNode(_TBActorNodeInstance* node, _TBLipSyncController* controller);
int bsPauseLipSync(_TBLipSyncController* controller, int pause);
int bsGetLipSyncPosition(const _TBLipSyncController* controller);  // 1/1024 s, or -1

int bLipSyncNodeController(_TBActorInstance* instance, _TBActorNodeInstance* node, void* controller);
