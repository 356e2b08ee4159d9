/*
 * Turns positions in the world into pixels and keeps the graphics processor's matrices in step
 * with the CPU's copies. The viewport, camera and projection setters write bViewInfo, bdSetupView
 * builds bViewMatrix from it, and UpdateProducts joins view, projection and object matrix for the
 * projecting functions to read. Products not needed at once carry valid flags, and bDirtyMatrix
 * defers the upload to bCalcTotalMatrix at the next draw. bInitView comes first, then
 * bdSetViewport, since the projections are built from the viewport's ratios. In bmMatMultiply the
 * last factor acts on a point first.
 */
#include "bDisplay/view.h"

#include <algorithm>
#include <cmath>

#include "bActor/camera.h"
#include "bActor/light.h"
#include "bActor/projector.h"
#include "bDisplay/display.h"
#include "bDisplay/renderTarget.h"
#include "bMaths/pi.h"
#include "bMaths/quaternion.h"

_TBViewInfo bViewInfo;
float bViewMatrix[4][4];
float bTotalMatrix[4][4];
float bNormalMatrix[4][4];
float orthoProjectionMatrix[4][4];
float perspProjectionMatrix[4][4];
// In sprite mode this points at the perspective matrix while GX has s_spriteProjection loaded, so
// it does not tell what the hardware uses.
const float (*projectionMatrix)[4] = perspProjectionMatrix;
int bDirtyMatrix = 0;

static float s_spriteProjection[4][4];
// depth counts pushes past the end of mode too, so that each pop still meets its own push.
static struct {
    uint32_t mode[kProjectionModeDepth];
    int depth;
} s_modeStack;
static void (*s_objectMatrixCallback)(float (*matrix)[4], void* context);
static void* s_objectMatrixContext;

// Fills in fields only; bdSetViewport builds the projections and loads them. The viewport's width
// is 0 until then, so bdSetFOV with fovY 0 has to wait for it.
void bInitView() {
    bViewInfo = {};
    s_modeStack = {};
    bViewInfo.fovX = kDefaultFovX;
    bViewInfo.fovY = kDefaultFovY;
    bViewInfo.nearPlane = 1;
    bViewInfo.farPlane = 10000;
    bdSetViewIdentity();
    bmMatScale(bViewInfo.object, 1, 1, 1);
}

// ---- Viewport

void bdSetViewport(int x, int y, int width, int height) {
    const _TBDisplayInfo& display = bDisplayInfo;
    if (width <= 0 || height <= 0) return;
    // A rectangle that misses the display is refused and the old viewport stays: x = -100 with
    // width 100 ends at 0. One that overlaps is kept whole, so its centre and ratios describe the
    // full size, not the visible part.
    if (x >= display.width || y >= display.height || x + width <= 0 || y + height <= 0) return;
    display.renderTarget->viewport = {x, y, width, height};

    _TBViewInfo& v = bViewInfo;
    v.x = x, v.y = y, v.width = width, v.height = height;
    v.halfWidth = width / 2, v.halfHeight = height / 2;
    v.centreX = x + v.halfWidth, v.centreY = y + v.halfHeight;
    v.widthRatio = float(width) / display.width, v.heightRatio = float(height) / display.height;
    v.inverseWidthRatio = float(display.width) / width, v.inverseHeightRatio = float(display.height) / height;
    // Comes last, as it rebuilds the projections from the ratios just stored. A narrower clip
    // rectangle set earlier is lost.
    bdSetClipRectangle(x, y, width, height);
}

void bdSetClipRectangle(int x, int y, int width, int height) {
    const _TBViewInfo& v = bViewInfo;
    // The far edges are taken while x and y still hold the caller's values. For a viewport from
    // -10, 100 wide, and the same rectangle, right is 90, x becomes 0 and the scissor is 90 wide.
    const int right = std::min(x + width, v.x + v.width);
    const int bottom = std::min(y + height, v.y + v.height);
    x = std::max({x, v.x, 0});  // a viewport may begin outside the display, the hardware's scissor may not
    y = std::max({y, v.y, 0});
    // An empty intersection leaves the earlier scissor and clip in force and skips the rebuilding
    // below.
    if (right <= x || bottom <= y) return;

    bDisplayInfo.renderTarget->clip = {x, y, right - x, bottom - y};
    GXSetScissor(x, y, right - x, bottom - y);
    bCalcOrthoProjectionMatrix();
    bCalcPerspProjectionMatrix();
    bCalcSpriteProjectionMatrix();
    bdSetProjectionMode(v.projectionMode, 1);
    // Brings pending changes of position and orientation into effect as well.
    bdSetupView();
}

// ---- Projection
// The hardware's viewport is always the whole display: each projection squeezes its picture into the viewport.

static float ViewportCentreX() {
    // In clip space the display spans -1 to 1. On a display 640 wide, a viewport at 320 with width
    // 320 gives (2 * (320 - 320) + 320) / 640 = 0.5, the middle of the right half.
    return float(2 * (bViewInfo.x - bDisplayInfo.halfWidth) + bViewInfo.width) / bDisplayInfo.width;
}

static float ViewportCentreY() {
    // Negated because pixels count downwards and clip space upwards.
    return -float(2 * (bViewInfo.y - bDisplayInfo.halfHeight) + bViewInfo.height) / bDisplayInfo.height;
}

void bCalcOrthoProjectionMatrix() {
    float(&m)[4][4] = orthoProjectionMatrix;
    // Screen units are those of the whole display and shrink with the viewport: on a display 640
    // wide with a viewport half as wide, x = 320 lies 320 * 0.5 / 320 = 0.5 from the centre, on
    // the viewport's right edge. Before the bias, depth 0 to 1 lands on -1 to -0.01, short of the
    // far limit at 0.
    bmMatScale(m, bViewInfo.widthRatio / bDisplayInfo.halfWidth, bViewInfo.heightRatio / bDisplayInfo.halfHeight,
               0.99f);
    m[3][0] = ViewportCentreX();
    m[3][1] = ViewportCentreY();
    m[3][2] = bViewInfo.zBias - 1;
}

// The view looks down negative z, so w = -z is the depth. Before the bias the near plane divides
// to -1 and the far plane to 0: with near 1 and far 3, z = -1 gives (0.5 - 1.5) / 1 = -1 and z =
// -3 gives (1.5 - 1.5) / 3 = 0. The two planes must differ.
void bCalcPerspProjectionMatrix() {
    const float nearPlane = bViewInfo.nearPlane, farPlane = bViewInfo.farPlane;
    float(&m)[4][4] = perspProjectionMatrix;
    bmMatScale(m, bViewInfo.widthRatio / std::tan(bViewInfo.fovX / 2),
               bViewInfo.heightRatio / std::tan(bViewInfo.fovY / 2), -nearPlane / (farPlane - nearPlane));
    // Multiplied by z and later divided by -z, the negated centre becomes a plain shift, the same
    // at every depth.
    m[2][0] = -ViewportCentreX();
    m[2][1] = -ViewportCentreY();
    m[2][3] = -1;
    m[3][2] = -farPlane * nearPlane / (farPlane - nearPlane) + bViewInfo.zBias;
    m[3][3] = 0;
}

// Display pixels from the top-left corner, whatever the viewport, as bdProjectVertices gives them.
void bCalcSpriteProjectionMatrix() {
    float(&m)[4][4] = s_spriteProjection;
    // On a display 640 wide, x = 0 goes to -1, 320 to 0 and 640 to 1; the top row goes to y = 1.
    bmMatScale(m, 2.0f / bDisplayInfo.width, -2.0f / bDisplayInfo.height, 1);
    m[3][0] = -1;
    m[3][1] = 1;
    m[3][2] = bViewInfo.zBias;
}

static void LoadProjection(const float (*matrix)[4], GXProjectionType type) {
    float columns[4][4];
    // GX expects matrices for column vectors, the engine's are for row vectors.
    bmMatTranspose(columns, matrix);
    GXSetProjection(columns, type);
}

// Has to follow each change of bViewMatrix, the object matrix or the projection. objectToScreen
// and viewProjection are only marked stale here; UpdateObjectToScreen and bdTestBBVisibility
// rebuild them on demand.
static void UpdateProducts() {
    _TBViewInfo& v = bViewInfo;
    bmMatMultiply(v.modelView, bViewMatrix, v.object);
    bmMatMultiply(v.objectToClip, projectionMatrix, v.modelView);
    v.objectToScreenValid = 0;
    v.viewProjectionValid = 0;
    bDirtyMatrix = 1;
}

void bdSetProjectionMode(uint32_t mode, int force) {
    // Callers that have rewritten a matrix in place pass force, since the mode is equal and the
    // new values would otherwise never be loaded.
    if (mode == bViewInfo.projectionMode && !force) return;
    bViewInfo.projectionMode = mode;
    switch (mode) {
        case BPROJECTION_SCREEN:
            projectionMatrix = orthoProjectionMatrix;
            LoadProjection(orthoProjectionMatrix, GX_ORTHOGRAPHIC);
            break;
        case BPROJECTION_PERSPECTIVE:
            projectionMatrix = perspProjectionMatrix;
            LoadProjection(perspProjectionMatrix, GX_PERSPECTIVE);
            break;
        case BPROJECTION_SPRITE:  // points of the world can still be projected by the CPU
            projectionMatrix = perspProjectionMatrix;
            LoadProjection(s_spriteProjection, GX_ORTHOGRAPHIC);
            break;
    }
    UpdateProducts();
}

void bdPushProjectionMode(uint32_t mode) {
    // Pushes beyond the 15 slots are counted but not saved. From depth 15 a push leads to 16, and
    // its pop back to 15 restores nothing; the next pop, to 14, brings back mode[14].
    if (s_modeStack.depth < kProjectionModeDepth) s_modeStack.mode[s_modeStack.depth] = bViewInfo.projectionMode;
    ++s_modeStack.depth;
    bdSetProjectionMode(mode, 0);
}

void bdPopProjectionMode() {
    if (s_modeStack.depth == 0) return;
    if (--s_modeStack.depth < kProjectionModeDepth) bdSetProjectionMode(s_modeStack.mode[s_modeStack.depth], 0);
}

// ---- View

void bdSetupView() {
    // Goes before the position and orientation are read, so that anything it writes there counts
    // in this view.
    bUpdateViewFromCamera();
    _TBViewInfo& v = bViewInfo;
    float translation[4][4], flip[4][4];
    bmMatTranslate(translation, -v.position[0], -v.position[1], -v.position[2]);
    bmMatScale(flip, 1, 1, -1);
    // The world moves by minus the position, then turns, then has z flipped, because the
    // orientation looks along positive z and the projection along negative z. For an unturned
    // camera at the origin, a point at z = 5 goes to z = -5 and so to w = 5.
    bmMatMultiply(bViewMatrix, v.orientation, translation);
    bmMatMultiply(bViewMatrix, flip, bViewMatrix);
    std::copy_n(&bViewMatrix[0][0], 16, &v.view[0][0]);
    UpdateProducts();
    bUpdateEnvironmentMapMatrix();
    bUpdateAllLights();
}

void bdSetViewPosition(float x, float y, float z) {
    const float position[4] = {x, y, z, 1};
    std::copy_n(position, 4, bViewInfo.position);
}

// The view turns against the camera: the opposite angles in the opposite order.
void bdSetViewOrientation(float x, float y, float z, EBViewportRotationOrder order) {
    using Builder = void (*)(float(*)[4], float, float, float);
    // Indexed by EBViewportRotationOrder, so the entries must keep the enum's order.
    constexpr Builder kInverse[] = {bmMatZYXRotation, bmMatYZXRotation, bmMatZXYRotation,
                                    bmMatXZYRotation, bmMatYXZRotation, bmMatXYZRotation};
    // The cast makes negative orders large, so one test covers both ends; the orientation then
    // stays as it was.
    if (uint32_t(order) >= std::size(kInverse)) return;
    kInverse[order](bViewInfo.orientation, -x, -y, -z);
    bDirtyMatrix = 1;
}

void bdSetViewOrientationFromQuaternion(const float* quaternion) {
    // Used without inversion: the quaternion must already turn the world's axes into the view's.
    bmQuatToMatrix(bViewInfo.orientation, quaternion);
    bDirtyMatrix = 1;
}

void bdSetViewMatrix(const float (*matrix)[4]) {
    // All sixteen values count: a translation in the last row is added after the position has been
    // subtracted.
    std::copy_n(&matrix[0][0], 16, &bViewInfo.orientation[0][0]);
    bDirtyMatrix = 1;
}

void bdSetViewIdentity() { bdSetViewMatrix(bIdentityMatrix); }

void bLookAtOrientation(float (*orientation)[4], const float* eye, const float* target, float roll) {
    // The vector runs from the target back to the eye. With the eye at (0, 0, -5) and the target
    // at the origin, yaw is -90 degrees and the 90 added below make it 0, the unturned camera that
    // looks along positive z.
    const float x = eye[0] - target[0], y = eye[1] - target[1], z = eye[2] - target[2];
    const float level = std::sqrt(x * x + z * z);
    const float yaw = x != 0 ? std::atan2(z, x) : z >= 0 ? kPi / 2 : -kPi / 2;
    // level is 0 when the eye is straight above or below the target, so the pitch is set to a
    // right angle instead of dividing by 0. Equal points count as looking straight down.
    const float pitch = level != 0 ? std::atan(y / level) : y >= 0 ? kPi / 2 : -kPi / 2;
    bmMatZXYRotation(orientation, -pitch, yaw + kPi / 2, -roll);
}

void bdSetViewLookAt(const float* eye, const float* target, float roll) {
    bdSetViewPosition(eye[0], eye[1], eye[2]);
    bLookAtOrientation(bViewInfo.orientation, eye, target, roll);
    bDirtyMatrix = 1;
}

// The eye circles the pivot. With both angles 0 and distance 10, level is -10 and the eye stands
// at the pivot's z - 10, looking along positive z; a quarter turn of xAngle puts it 10 above,
// looking down.
void bdSetViewLookPivot(const float* pivot, float xAngle, float yAngle, float distance) {
    const float y = distance * std::sin(xAngle), level = -distance * std::cos(xAngle);
    bdSetViewPosition(pivot[0] + level * std::sin(yAngle), pivot[1] + y, pivot[2] + level * std::cos(yAngle));
    bmMatZXYRotation(bViewInfo.orientation, -xAngle, -yAngle, 0);
    bDirtyMatrix = 1;
}

static void UpdatePerspective() {
    bCalcPerspProjectionMatrix();
    bCalcSpriteProjectionMatrix();
    bdSetProjectionMode(bViewInfo.projectionMode, 1);
}

void bdSetViewClipPlanes(float nearPlane, float farPlane) {
    bViewInfo.nearPlane = nearPlane;
    bViewInfo.farPlane = farPlane;
    UpdatePerspective();
    bUpdateFog();
}

void bdSetFOV(float fovX, float fovY) {
    bViewInfo.fovX = fovX;
    bViewInfo.fovY = fovY != 0 ? fovY : bdCalcVerticalFOV(fovX, 0, 0);
    UpdatePerspective();
}

float bdCalcVerticalFOV(float fovX, int width, int height) {
    // Width 0 asks for the viewport's own shape. The ratio applies to tangents, not angles: 70
    // degrees over 640 by 480 give tan 35 * 0.75 = 0.525, so 55.4 degrees and not 52.5.
    const float ratio = width ? float(height) / width : float(bViewInfo.height) / bViewInfo.width;
    return 2 * std::atan(std::tan(fovX / 2) * ratio);
}

void bdSetZBias(float bias) {
    // The bias is a plain addend in this element, so the difference is enough. bViewInfo.zBias
    // must still hold the old value here.
    orthoProjectionMatrix[3][2] += bias - bViewInfo.zBias;
    perspProjectionMatrix[3][2] += bias - bViewInfo.zBias;
    bViewInfo.zBias = bias;
    bdSetProjectionMode(bViewInfo.projectionMode, 1);
}

// ---- Object matrix

void bdSetObjectMatrix(const float (*matrix)[4]) {
    std::copy_n(&matrix[0][0], 16, &bViewInfo.object[0][0]);
    // The callback gets the stored copy and runs before UpdateProducts, so what it changes goes
    // into modelView and on to the projectors.
    if (s_objectMatrixCallback) s_objectMatrixCallback(bViewInfo.object, s_objectMatrixContext);
    UpdateProducts();
    for (CBProjector* projector : bActiveProjector) {
        if (projector) projector->SetRecievingGeometryMatrix(bViewInfo.object);
    }
    bUpdateEnvironmentMapMatrix();
}

// Unlike bdSetObjectMatrix, this tells neither the callback nor the projectors and leaves the
// environment map matrix alone.
void bdSetIdentityObjectMatrix() {
    std::copy_n(&bIdentityMatrix[0][0], 16, &bViewInfo.object[0][0]);
    UpdateProducts();
}

void bdGetObjectMatrix(float (*out)[4]) { std::copy_n(&bViewInfo.object[0][0], 16, &out[0][0]); }

void bdSetObjectMatrixCallback(void (*callback)(float (*matrix)[4], void* context), void* context) {
    s_objectMatrixCallback = callback;
    s_objectMatrixContext = context;
}

void bCalcTotalMatrix() {
    // The render state is read only behind this flag, so a switch of BRENDERSTATE_OBJECTMATRIX
    // shows only once bDirtyMatrix is set too.
    if (!bDirtyMatrix) return;
    const uint32_t mode = bViewInfo.projectionMode;
    const bool usesObject = mode == BPROJECTION_SCREEN && bdGetRenderState(BRENDERSTATE_OBJECTMATRIX);
    const float(*total)[4] = mode == BPROJECTION_PERSPECTIVE ? bViewInfo.modelView
                             : usesObject                    ? bViewInfo.object
                                                             : bIdentityMatrix;
    std::copy_n(&total[0][0], 16, &bTotalMatrix[0][0]);

    float columns[4][4], inverse[4][4];
    bmMatTranspose(columns, bTotalMatrix);
    GXLoadPosMtxImm(columns, GX_PNMTX0);
    if (bmMatInverse(inverse, bTotalMatrix)) {  // a squashed object keeps the normals of the one before
        // Normals need the inverse transpose, and GX's column vectors need another transpose; the
        // two cancel out, so the plain inverse is loaded.
        GXLoadNrmMtxImm(inverse, GX_PNMTX0);
        bmMatTranspose(bNormalMatrix, inverse);
    }
    bDirtyMatrix = 0;
}

// ---- Tests and conversions

EBVisibility bdTestBBVisibility(const float (*matrix)[4], float minX, float maxX, float minY, float maxY,
                                float minZ, float maxZ) {
    _TBViewInfo& v = bViewInfo;
    if (!v.viewProjectionValid) {
        bmMatMultiply(v.viewProjection, projectionMatrix, bViewMatrix);
        v.viewProjectionValid = 1;
    }
    float toClip[4][4];
    // matrix leads from the box's own space to the world; bViewInfo.object plays no part.
    bmMatMultiply(toClip, v.viewProjection, matrix);

    // A bit left in all means that the eight corners lie beyond one and the same plane, so the box
    // is outside. Corners beyond different planes, such as 0x01 and 0x04, leave all at 0 and any
    // at 0x05: the box counts as crossing, even if it passes by a corner of the view.
    uint32_t all = ~0u, any = 0;
    for (int corner = 0; corner < 8; ++corner) {
        // The bits of corner choose the sides: 5 is maxX, minY, maxZ.
        float p[4] = {corner & 1 ? maxX : minX, corner & 2 ? maxY : minY, corner & 4 ? maxZ : minZ, 1};
        bmMatMultiplyVector(toClip, p);
        const uint32_t code = bClipCode(p);
        all &= code;
        any |= code;
    }
    return all ? BVISIBILITY_OUTSIDE : any ? BVISIBILITY_CROSSING : BVISIBILITY_INSIDE;
}

// The centre is in the object's space and needs room for a fourth float, which is overwritten. The
// radius is in view units: a scale in the object matrix does not change it.
int bdTestSphereVisibility(float* centre, float radius) {
    centre[3] = 1;
    float p[4];
    bmMatMultiplyVector2(p, bViewInfo.modelView, centre);
    const float depth = -p[2];
    if (depth < bViewInfo.nearPlane - radius || depth > bViewInfo.farPlane + radius) return 0;
    for (int axis = 0; axis < 2; ++axis) {
        const float scale = perspProjectionMatrix[axis][axis];
        // At the centre's depth the sides lie where x * scale equals the depth. With scale 1,
        // depth 10 and radius 2, x = -12 just touches and passes, x = -13 gives -11 < -10 and
        // fails.
        if ((p[axis] + radius) * scale < -depth || (p[axis] - radius) * scale > depth) return 0;
    }
    return 1;
}

// Display pixels from the top-left corner, depth and 1 / w.
static void ProjectPoint(float* out, const float* point) {
    float p[4];
    bmMatMultiplyVector2(p, bViewInfo.objectToScreen, point);
    // A point in the plane of the eye has w = 0 and is left undivided.
    const float reciprocal = p[3] != 0 ? 1 / p[3] : 1;
    for (int i = 0; i < 3; ++i) out[i] = p[i] * reciprocal;
    out[3] = reciprocal;
}

static void UpdateObjectToScreen() {
    if (bViewInfo.objectToScreenValid) return;
    const float halfWidth = bDisplayInfo.width / 2.0f, halfHeight = bDisplayInfo.height / 2.0f;
    // The last row is multiplied by w, so the shift survives the division: 640 pixels wide, x / w
    // = 0.5 becomes 160 + 320 = 480.
    bmMatScale(bViewInfo.viewport, halfWidth, -halfHeight, 1);
    bViewInfo.viewport[3][0] = halfWidth;
    bViewInfo.viewport[3][1] = halfHeight;
    bmMatMultiply(bViewInfo.objectToScreen, bViewInfo.viewport, bViewInfo.objectToClip);
    bViewInfo.objectToScreenValid = 1;
}

// With centreY 240, row 120 becomes 120 and row 360 becomes -120.
static void CentreOnViewport(float* out) {
    out[0] -= bViewInfo.centreX;
    out[1] = bViewInfo.centreY - out[1];
}

// out may be the same array as in, since ProjectPoint has read a point before it writes one.
void bdProjectVertices(float* out, const float* in, int count) {
    UpdateObjectToScreen();
    for (; count > 0; --count, in += 4, out += 4) {
        ProjectPoint(out, in);
        CentreOnViewport(out);
    }
}

// A bit left in andCodes means that every point is beyond that edge; orCodes 0 means that none is
// beyond any. With count 0 they stay 0x3F and 0.
void bdProjectClipVertices(float* out, const float* in, int count, uint32_t* andCodes, uint32_t* orCodes) {
    const _TBViewInfo& v = bViewInfo;
    UpdateObjectToScreen();
    *andCodes = 0x3F;
    *orCodes = 0;
    for (; count > 0; --count, in += 4, out += 4) {
        ProjectPoint(out, in);
        // Compared before CentreOnViewport, while out is still in display pixels like v.x and v.y.
        // In perspective a point behind the eye has a negative w and its depth turns positive, so
        // 0x20 catches it: near 1, far 3, one unit behind gives -2 / -1 = 2.
        const uint32_t code = (out[0] < v.x ? 0x01 : 0) | (out[0] >= v.x + v.width ? 0x02 : 0) |
                              (out[1] < v.y ? 0x04 : 0) | (out[1] >= v.y + v.height ? 0x08 : 0) |
                              (out[2] <= -1 ? 0x10 : 0) | (out[2] > 0 ? 0x20 : 0);
        *andCodes &= code;
        *orCodes |= code;
        CentreOnViewport(out);
    }
}

void bdScreenToWorldPoint(float x, float y, float* out) {
    const float nearPlane = bViewInfo.nearPlane;
    // Needed for bViewInfo.viewport, which is built there and inverted below.
    UpdateObjectToScreen();
    // The way of a projected point backwards, each matrix inverted in turn. One without an inverse
    // is passed over.
    const float(*steps[])[4] = {bViewInfo.viewport, projectionMatrix, bViewMatrix};
    float p[4] = {(x + bViewInfo.centreX) * nearPlane, (bViewInfo.centreY - y) * nearPlane, -nearPlane, nearPlane};
    for (const auto* step : steps) {
        float inverse[4][4];
        if (bmMatInverse(inverse, step)) bmMatMultiplyVector(inverse, p);
        p[3] = 1;
    }
    std::copy_n(p, 4, out);
}

void bdScreenToWorldPointOffset(float x, float y, float offset, float* out) {
    bdScreenToWorldPoint(x, y, out);
    // A positive offset leads away from the viewer, as z points forward before the flip.
    for (int i = 0; i < 3; ++i) out[i] += offset * bViewInfo.orientation[i][2];  // the view's z axis in the world
}

void bdXFormWorldToView(float* out, const float* in, int count) {
    for (; count > 0; --count, in += 4, out += 4) bmMatMultiplyVector2(out, bViewMatrix, in);
}

// Leaves *screen untouched when it returns 0. With scale 1, depth 10, size 2 and a display of 640,
// the result is 2 / 10 * 640 / 2 = 64 pixels.
static float WorldToScreenSize(const float* point, int axis, float size, float* screen) {
    float p[4];
    bmMatMultiplyVector2(p, bViewInfo.modelView, point);
    const float depth = -p[2] / p[3];
    // Written as a negation so that a depth that is not a number, from w = 0, is refused too.
    if (!(depth > bViewInfo.nearPlane && depth < bViewInfo.farPlane)) return 0;
    const int displaySize = axis == 0 ? bDisplayInfo.width : bDisplayInfo.height;
    *screen = size * perspProjectionMatrix[axis][axis] / depth * displaySize / 2;
    return depth;
}

float bdWorldToScreenSizeX(const float* point, float size, float* screenX) {
    return WorldToScreenSize(point, 0, size, screenX);
}

float bdWorldToScreenSizeY(const float* point, float size, float* screenY) {
    return WorldToScreenSize(point, 1, size, screenY);
}

float bdWorldToScreenSizeXY(const float* point, float sizeX, float sizeY, float* screenX, float* screenY) {
    return WorldToScreenSize(point, 0, sizeX, screenX) != 0 ? WorldToScreenSize(point, 1, sizeY, screenY) : 0;
}

// The swapped factors give the plain product a * b, which for GX's column vectors applies b first.
// dst needs just three rows and may be a or b, as the product is made aside.
void bGCMatMultiply(float (*dst)[4], const float (*a)[4], const float (*b)[4]) {
    float product[4][4];
    bmMatMultiply(product, b, a);
    std::copy_n(&product[0][0], 12, &dst[0][0]);
}
