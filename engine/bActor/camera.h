// Cameras: where the view comes from. A camera has a source (the eye) and a target (a point to look at, or an
// orientation); each is one of the controls below and may follow something that moves. What a control points to
// must live as long as the control. The current camera sets the view at every bdSetupView.
#pragma once

#include <cstdint>
#include <variant>

#include "bDisplay/view.h"

struct _TBActorNodeInstance;

struct BCameraPoint {
    float x = 0, y = 0, z = 0;
    float roll = 0;
};
struct BCameraBoundPoint {
    const float* point = nullptr;
    float roll = 0;
};
// A point of an actor: in the node's space when a node is given.
struct BCameraNode {
    const float (*matrix)[4] = nullptr;
    const _TBActorNodeInstance* node = nullptr;
    float x = 0, y = 0, z = 0;
    float roll = 0;
};
struct BCameraQuaternion {
    float x = 0, y = 0, z = 0, w = 0;
};
struct BCameraBoundQuaternion {
    const float* quaternion = nullptr;
};
struct BCameraAngles {
    float x = 0, y = 0, z = 0;
    EBViewportRotationOrder order = {};
};
struct BCameraBoundAngles {
    const float* angles = nullptr;
    EBViewportRotationOrder order = {};
};
struct BCameraCallback {
    void (*callback)(float* position, float* roll, void* context) = nullptr;
    void* context = nullptr;
};

// Quaternions and angles are for targets only.
using _TBCameraInstanceControl =
    std::variant<BCameraPoint, BCameraBoundPoint, BCameraNode, BCameraQuaternion, BCameraBoundQuaternion,
                 BCameraAngles, BCameraBoundAngles, BCameraCallback>;

enum EBCameraFlag : uint32_t { BCAMERA_ALLOCATED = 1 };  // the other bits are the caller's

enum EBCameraView : uint32_t { BCAMERA_FOVX = 1, BCAMERA_FOVY = 2, BCAMERA_NEAR = 4, BCAMERA_FAR = 8 };

struct _TBCameraInstance {
    _TBCameraInstanceControl source, target;
    uint32_t flags = 0;
    float fovX = 0, fovY = 0;
    float nearPlane = 0, farPlane = 0;
    _TBCameraInstance* next = nullptr;
    _TBCameraInstance* prev = nullptr;
};

int bInitCamera();
void bShutdownCamera();
int bUpdateViewFromCamera();  // 0 when no camera is current

// Without a record of the caller's one is allocated. Field of view and clip planes start as the view's.
_TBCameraInstance* baCreateCameraInstance(_TBCameraInstance* camera, uint32_t flags,
                                          const _TBCameraInstanceControl& source,
                                          const _TBCameraInstanceControl& target);
void baDeleteCameraInstance(_TBCameraInstance* camera);  // NULL deletes all
void baSetCameraInstanceSource(_TBCameraInstance* camera, const _TBCameraInstanceControl& source);
void baSetCameraInstanceTarget(_TBCameraInstance* camera, const _TBCameraInstanceControl& target);
void baSetCameraInstanceView(_TBCameraInstance* camera, float fovX, float fovY, float nearPlane, float farPlane,
                             uint32_t mask);  // EBCameraView: what to set

_TBCameraInstance* baSetCameraInstance(_TBCameraInstance* camera);  // returns the one that was current
_TBCameraInstance* baGetCurrentCameraInstance();
