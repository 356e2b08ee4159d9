// From a point in the world to a pixel: viewport, scissor, view, projection and object matrix.
// Matrices act on row vectors. A change of the view's position or orientation takes effect at the next bdSetupView.
//
// Screen spaces: mode 0 has its origin at the display's centre, x right, y up, in pixels; mode 2 at the top-left
// corner, y down.
#pragma once

#include <cstdint>

enum EBProjectionMode : uint32_t { BPROJECTION_SCREEN, BPROJECTION_PERSPECTIVE, BPROJECTION_SPRITE };

// The order in which the camera turns about its axes.
enum EBViewportRotationOrder : int32_t {
    BROTATION_XYZ,
    BROTATION_XZY,
    BROTATION_YXZ,
    BROTATION_YZX,
    BROTATION_ZXY,
    BROTATION_ZYX
};

enum EBVisibility : int { BVISIBILITY_OUTSIDE, BVISIBILITY_INSIDE, BVISIBILITY_CROSSING };

constexpr int kProjectionModeDepth = 15;
constexpr float kDefaultFovX = 1.2217305f;  // 70 degrees
constexpr float kDefaultFovY = 0.9162979f;  // 52.5 degrees

struct _TBViewInfo {
    float position[4] = {};
    float orientation[4][4] = {};  // from the world's axes to the view's, before the flip of z
    float nearPlane = 0, farPlane = 0;
    float fovX = 0, fovY = 0;  // radians
    uint32_t projectionMode = 0;
    int32_t x = 0, y = 0, width = 0, height = 0;  // the viewport, in display pixels
    int32_t halfWidth = 0, halfHeight = 0;
    int32_t centreX = 0, centreY = 0;
    float widthRatio = 0, heightRatio = 0;  // viewport over display
    float inverseWidthRatio = 0, inverseHeightRatio = 0;
    float view[4][4] = {};
    float viewProjection[4][4] = {};
    float object[4][4] = {};
    float modelView[4][4] = {};
    float objectToClip[4][4] = {};
    float objectToScreen[4][4] = {};
    float viewport[4][4] = {};  // from clip space to display pixels
    float zBias = 0;
    int32_t objectToScreenValid = 0, viewProjectionValid = 0;
};

extern _TBViewInfo bViewInfo;
extern float bViewMatrix[4][4];    // world to view
extern float bTotalMatrix[4][4];   // object to view, as the graphics processor has it
extern float bNormalMatrix[4][4];  // the inverse transpose of bTotalMatrix
extern float orthoProjectionMatrix[4][4];
extern float perspProjectionMatrix[4][4];
extern const float (*projectionMatrix)[4];  // the current one for points projected by the CPU
extern int bDirtyMatrix;

void bInitView();

void bdSetViewport(int x, int y, int width, int height);
void bdSetClipRectangle(int x, int y, int width, int height);

void bdSetupView();
void bdSetViewPosition(float x, float y, float z);
void bdSetViewOrientation(float x, float y, float z, EBViewportRotationOrder order);
void bdSetViewOrientationFromQuaternion(const float* quaternion);
void bdSetViewMatrix(const float (*matrix)[4]);
void bdSetViewIdentity();
void bdSetViewLookAt(const float* eye, const float* target, float roll);
void bLookAtOrientation(float (*orientation)[4], const float* eye, const float* target, float roll);
void bdSetViewLookPivot(const float* pivot, float xAngle, float yAngle, float distance);
void bdSetViewClipPlanes(float nearPlane, float farPlane);
void bdSetFOV(float fovX, float fovY);  // fovY 0: from fovX and the viewport's shape
float bdCalcVerticalFOV(float fovX, int width, int height);
void bdSetZBias(float bias);

void bdSetProjectionMode(uint32_t mode, int force);
void bdPushProjectionMode(uint32_t mode);
void bdPopProjectionMode();
void bCalcOrthoProjectionMatrix();
void bCalcPerspProjectionMatrix();
void bCalcSpriteProjectionMatrix();

void bdSetObjectMatrix(const float (*matrix)[4]);
void bdSetIdentityObjectMatrix();
void bdGetObjectMatrix(float (*out)[4]);
void bdSetObjectMatrixCallback(void (*callback)(float (*matrix)[4], void* context), void* context);
void bCalcTotalMatrix();  // every draw begins with it

// A bit for each clip plane that a point of clip space lies beyond.
inline uint32_t bClipCode(const float* p) {
    return (p[0] <= -p[3] ? 0x01 : 0) | (p[0] >= p[3] ? 0x02 : 0) | (p[1] <= -p[3] ? 0x04 : 0) |
           (p[1] >= p[3] ? 0x08 : 0) | (p[2] + p[3] <= 0 ? 0x10 : 0) | (p[2] >= 0 ? 0x20 : 0);
}

EBVisibility bdTestBBVisibility(const float (*matrix)[4], float minX, float maxX, float minY, float maxY,
                                float minZ, float maxZ);
int bdTestSphereVisibility(float* centre, float radius);

// Points are four floats, w = 1. Results: pixels from the viewport's centre, y up; depth; 1 / w.
void bdProjectVertices(float* out, const float* in, int count);
void bdProjectClipVertices(float* out, const float* in, int count, uint32_t* andCodes, uint32_t* orCodes);
void bdScreenToWorldPoint(float x, float y, float* out);
void bdScreenToWorldPointOffset(float x, float y, float offset, float* out);
void bdXFormWorldToView(float* out, const float* in, int count);

// Sizes at a point in pixels of the viewport. The result is the point's depth, or 0 outside the clip planes.
float bdWorldToScreenSizeXY(const float* point, float sizeX, float sizeY, float* screenX, float* screenY);
float bdWorldToScreenSizeX(const float* point, float size, float* screenX);
float bdWorldToScreenSizeY(const float* point, float size, float* screenY);

void bGCMatMultiply(float (*dst)[4], const float (*a)[4], const float (*b)[4]);
