/*
 * Keeps the cameras in a ring and turns the current one into the view. bInitCamera has to link the
 * ring before a camera is created. Callers then choose a current camera, and each call of
 * bUpdateViewFromCamera resolves its source and target, held as variants, into a position with
 * either a point to look at or an orientation.
 */
#include "bActor/camera.h"

#include <algorithm>
#include <utility>

#include "bActor/instance.h"
#include "bKernel/heap.h"
#include "bMaths/matrix.h"

// The head is not a camera itself. An empty ring is the head linked to itself, so linking and
// unlinking need no null checks.
static _TBCameraInstance cameraList;  // the head of a ring
static _TBCameraInstance* currentCamera = nullptr;

int bInitCamera() {
    cameraList.next = cameraList.prev = &cameraList;
    currentCamera = nullptr;
    return 1;
}

void bShutdownCamera() { baDeleteCameraInstance(nullptr); }

_TBCameraInstance* baCreateCameraInstance(_TBCameraInstance* camera, uint32_t flags,
                                          const _TBCameraInstanceControl& source,
                                          const _TBCameraInstanceControl& target) {
    // The caller's bit is dropped, so that deletion frees only what was allocated here.
    flags &= ~BCAMERA_ALLOCATED;
    // Memory passed in is overwritten, links included, so it must not hold a camera that is still
    // in the ring.
    if (!camera) {
        camera = bkHeapNew<_TBCameraInstance>(BHEAP_ACTOR);
        if (!camera) return nullptr;
        flags |= BCAMERA_ALLOCATED;
    }
    *camera = {.source = source,
               .target = target,
               .flags = flags,
               .fovX = bViewInfo.fovX,
               .fovY = bViewInfo.fovY,
               .nearPlane = bViewInfo.nearPlane,
               .farPlane = bViewInfo.farPlane,
               .next = &cameraList,
               .prev = cameraList.prev};
    // camera->prev is still the old tail, or the head when the ring is empty, so this appends at
    // the end.
    camera->prev->next = cameraList.prev = camera;
    return camera;
}

void baDeleteCameraInstance(_TBCameraInstance* camera) {
    if (!camera) {
        while (cameraList.next != &cameraList) baDeleteCameraInstance(cameraList.next);
        return;
    }
    // Deleting twice is harmless only for a camera in the caller's memory, where the null links
    // can still be read; an allocated one is gone after the first time.
    if (!camera->next) return;  // it went with all others
    if (camera == currentCamera) currentCamera = nullptr;
    camera->prev->next = camera->next;
    camera->next->prev = camera->prev;
    camera->next = camera->prev = nullptr;
    if (camera->flags & BCAMERA_ALLOCATED) bkHeapFree(camera, "camera");
}

void baSetCameraInstanceSource(_TBCameraInstance* camera, const _TBCameraInstanceControl& source) {
    camera->source = source;
}

void baSetCameraInstanceTarget(_TBCameraInstance* camera, const _TBCameraInstanceControl& target) {
    camera->target = target;
}

void baSetCameraInstanceView(_TBCameraInstance* camera, float fovX, float fovY, float nearPlane, float farPlane,
                             uint32_t mask) {
    if (mask & BCAMERA_FOVX) camera->fovX = fovX;
    if (mask & BCAMERA_FOVY) camera->fovY = fovY;
    if (mask & BCAMERA_NEAR) camera->nearPlane = nearPlane;
    if (mask & BCAMERA_FAR) camera->farPlane = farPlane;
}

// Returns the previous camera so that a caller can put it back. Null is allowed and leaves the
// view alone from then on.
_TBCameraInstance* baSetCameraInstance(_TBCameraInstance* camera) { return std::exchange(currentCamera, camera); }
_TBCameraInstance* baGetCurrentCameraInstance() { return currentCamera; }

// ---- The view

namespace {

// Fills point and roll; false for an orientation.
struct FindPoint {
    float* point;
    float* roll;

    bool Is(float x, float y, float z, float turned) const {
        point[0] = x, point[1] = y, point[2] = z;
        *roll = turned;
        return true;
    }
    bool operator()(const BCameraPoint& c) const { return Is(c.x, c.y, c.z, c.roll); }
    bool operator()(const BCameraBoundPoint& c) const { return Is(c.point[0], c.point[1], c.point[2], c.roll); }
    bool operator()(const BCameraNode& c) const {
        float p[4] = {c.x, c.y, c.z, 1};
        // The offset goes through the node's world matrix first and then through the camera's own;
        // without a node only the latter applies.
        if (c.node) bmMatMultiplyVector(c.node->world, p);
        bmMatMultiplyVector(c.matrix, p);
        return Is(p[0], p[1], p[2], c.roll);
    }
    bool operator()(const BCameraCallback& c) const {
        c.callback(point, roll, c.context);
        return true;
    }
    // Chosen only for types without an overload of their own; point and roll stay as they were.
    bool operator()(const auto&) const { return false; }
};

struct SetOrientation {
    void operator()(const BCameraQuaternion& c) const {
        const float quaternion[] = {c.x, c.y, c.z, c.w};
        bdSetViewOrientationFromQuaternion(quaternion);
    }
    void operator()(const BCameraBoundQuaternion& c) const { bdSetViewOrientationFromQuaternion(c.quaternion); }
    void operator()(const BCameraAngles& c) const { bdSetViewOrientation(c.x, c.y, c.z, c.order); }
    void operator()(const BCameraBoundAngles& c) const {
        bdSetViewOrientation(c.angles[0], c.angles[1], c.angles[2], c.order);
    }
    void operator()(const auto&) const {}
};

}  // namespace

int bUpdateViewFromCamera() {
    if (!currentCamera) return 0;
    const _TBCameraInstance& camera = *currentCamera;
    float eye[4], target[4], roll = 0;
    // A source that yields no point thus keeps the current view position.
    std::copy_n(bViewInfo.position, 4, eye);
    const bool looksAtPoint = std::visit(FindPoint{target, &roll}, camera.target);
    // Must come after the target, since both write the same roll: a target's 0.5 followed by a
    // source's 0 gives 0.
    std::visit(FindPoint{eye, &roll}, camera.source);  // its roll is the one that counts
    if (looksAtPoint) {
        bdSetViewLookAt(eye, target, roll);
    } else {
        // The roll is not used here, as the orientation alone sets how the view is turned.
        bdSetViewPosition(eye[0], eye[1], eye[2]);
        std::visit(SetOrientation(), camera.target);
    }

    const _TBViewInfo& view = bViewInfo;
    // Set only on a difference, and both angles together even if just one changed.
    if (camera.fovX != view.fovX || camera.fovY != view.fovY) bdSetFOV(camera.fovX, camera.fovY);
    if (camera.nearPlane != view.nearPlane || camera.farPlane != view.farPlane) {
        bdSetViewClipPlanes(camera.nearPlane, camera.farPlane);
    }
    return 1;
}
