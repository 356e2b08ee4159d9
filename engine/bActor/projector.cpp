/*
 * Keeps the eye, focus and rotation of a projector consistent, and builds from them the view and
 * the projection to its texture. Setters either store a value and derive the rest at once, or
 * store a pointer that Update reads later. Which part is derived depends on the control: the
 * rotation when looking at the focus, the eye when orbiting it. The rest tests whether an actor's
 * box meets the picture and draws the frustum as white shapes.
 */
#include "bActor/projector.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "bActor/instance.h"
#include "bDisplay/primitive.h"
#include "bDisplay/renderState.h"
#include "bDisplay/texture.h"
#include "bMaths/quaternion.h"

CBProjector* bActiveProjector[8];

CBProjector::CBProjector(EBProjectorControl control, uint32_t flags) : m_control(control), m_flags(flags) {
    m_fovX = m_fovY = std::numbers::pi_v<float> / 2;
    // The identity: until it is turned, the projector looks along the world's z axis.
    bmMatScale(m_viewRotation, 1, 1, 1);
    CalcProjectionMatrix();
}

// The picture fills the texture from 0 to 1, t downwards. The graphics processor divides by the third coordinate,
// which is the distance.
void CBProjector::CalcProjectionMatrix() {
    // With an angle of 90 degrees x is 0.5, so a point at X = Z gets 0.5 * Z + 0.5 * Z, which is 1
    // after the division, and one at X = -Z gets 0.
    const float x = 0.5f / std::tan(m_fovX / 2), y = 0.5f / std::tan(m_fovY / 2);
    const float projection[4][4] = {{x}, {0, -y}, {0.5f, 0.5f, 1, 1}, {}};
    std::copy_n(&projection[0][0], 16, &m_projection[0][0]);
}

void CBProjector::UpdateOrientationPosition() {
    if (m_control == BPROJECTOR_LOOKAT) {
        bLookAtOrientation(m_viewRotation, m_eye, m_focus, 0);
        return;
    }
    // Column 2 holds the viewing direction in world axes. Unturned, with the focus at the origin
    // and a distance of 100, the eye comes to z = -100.
    for (int i = 0; i < 3; ++i) m_eye[i] = m_focus[i] - m_distance * m_viewRotation[i][2];
}

static void SetAngles(float (*viewRotation)[4], float x, float y, float z) {
    bmMatZXYRotation(viewRotation, -x, -y, -z);
}

static void SetQuaternion(float (*viewRotation)[4], const float* quaternion) {
    bmQuatToMatrix(viewRotation, quaternion);
    // The transpose of a rotation is its inverse: the quaternion turns the projector, the view
    // needs the way back.
    bmMatTranspose(viewRotation, viewRotation);
}

// The focus comes first, because the last step derives the eye or the rotation from it. Of the
// other sources one at most is read, and a followed eye goes before any orientation.
void CBProjector::Update() {
    if (m_followedFocus) bmVectorCombine(m_focus, m_followedFocus, 1, m_focusOffset, 1);
    if (m_followedEye)
        std::copy_n(m_followedEye, 4, m_eye);
    else if (m_followedAngles[0])
        SetAngles(m_viewRotation, *m_followedAngles[0], *m_followedAngles[1], *m_followedAngles[2]);
    else if (m_followedQuaternion)
        SetQuaternion(m_viewRotation, m_followedQuaternion);
    else if (m_followedMatrix)
        bmMatTranspose(m_viewRotation, m_followedMatrix);
    UpdateOrientationPosition();
}

// ---- Placing it

void CBProjector::SetFocus(float x, float y, float z) {
    const float point[] = {x, y, z, 1};
    SetFocus(point, 0);
}

void CBProjector::SetFocus(const float* point, int follow) {
    m_actor = nullptr;
    m_followedFocus = follow ? point : nullptr;
    // An offset left over from an actor would otherwise be added to the followed point in Update.
    std::ranges::fill(m_focusOffset, 0.0f);
    if (follow) return;
    std::copy_n(point, 4, m_focus);
    UpdateOrientationPosition();
}

void CBProjector::FocusOnActor(_TBActorInstance* instance, const float* offset, int follow) {
    // A box from 0 to 180 in height gives an offset of 90 above the actor's position. Offsets are
    // in world axes and don't turn with the actor.
    const float middle[] = {0, (instance->actor->minY + instance->actor->maxY) / 2, 0, 1};
    m_actor = instance;
    std::copy_n(offset ? offset : middle, 4, m_focusOffset);
    m_followedFocus = follow ? instance->position : nullptr;
    if (follow) return;
    bmVectorCombine(m_focus, instance->position, 1, m_focusOffset, 1);
    UpdateOrientationPosition();
}

void CBProjector::SetPosition(float x, float y, float z) {
    const float point[] = {x, y, z, 1};
    SetPosition(point, 0);
}

void CBProjector::SetPosition(const float* point, int follow) {
    m_followedEye = follow ? point : nullptr;
    if (follow) return;
    std::copy_n(point, 4, m_eye);
    UpdateOrientationPosition();
}

// Drops the former source of the orientation. Setters call it before they store their own pointer,
// since it clears them all.
void CBProjector::FollowNoOrientation(float distance) {
    std::ranges::fill(m_followedAngles, nullptr);
    m_followedQuaternion = nullptr;
    m_followedMatrix = nullptr;
    if (distance != 0) m_distance = distance;
}

void CBProjector::SetOrientation(float x, float y, float z, float distance) {
    FollowNoOrientation(distance);
    SetAngles(m_viewRotation, x, y, z);
    UpdateOrientationPosition();
}

void CBProjector::SetOrientation(const float* x, const float* y, const float* z, float distance) {
    FollowNoOrientation(distance);
    // Update tests only the first pointer but reads all three, so none may be NULL.
    m_followedAngles[0] = x, m_followedAngles[1] = y, m_followedAngles[2] = z;
}

void CBProjector::SetOrientation(const float* quaternion, float distance, int follow) {
    FollowNoOrientation(distance);
    if (follow) {
        m_followedQuaternion = quaternion;
        return;
    }
    SetQuaternion(m_viewRotation, quaternion);
    UpdateOrientationPosition();
}

void CBProjector::SetOrientation(const float (*matrix)[4], float distance, int follow) {
    FollowNoOrientation(distance);
    if (follow) {
        m_followedMatrix = matrix;
        return;
    }
    bmMatTranspose(m_viewRotation, matrix);
    UpdateOrientationPosition();
}

void CBProjector::SetViewInfo(float fovX, float fovY, float nearPlane, float farPlane) {
    if (fovX != 0) m_fovX = fovX;
    if (fovY != 0) m_fovY = fovY;
    // The near and far distances don't enter the projection; they bound the shapes that are drawn
    // of the frustum.
    if (nearPlane != 0) m_near = nearPlane;
    if (farPlane != 0) m_far = farPlane;
    CalcProjectionMatrix();
}

void CBProjector::SetDistance(float distance) {
    m_distance = distance;
    UpdateOrientationPosition();
}

void CBProjector::GetView(float (*view)[4]) const {
    // The eye has to be moved to the origin before the rotation, which turns about the origin.
    bmMatTranslate(view, -m_eye[0], -m_eye[1], -m_eye[2]);
    bmMatMultiply(view, m_viewRotation, view);
}

bool CBProjector::Reaches(const _TBActorInstance* instance) const {
    float toPicture[4][4];
    GetView(toPicture);
    bmMatMultiply(toPicture, m_projection, toPicture);
    bmMatMultiply(toPicture, toPicture, instance->world);

    const _TBActor& a = *instance->actor;
    // The box is ruled out only when its eight corners lie beyond the same side. A box that passes
    // may still miss the picture, and the far distance isn't tested.
    bool beyond[5] = {true, true, true, true, true};  // all corners, of a side of the picture or behind the eye
    for (int corner = 0; corner < 8; ++corner) {
        float p[4] = {corner & 1 ? a.maxX : a.minX, corner & 2 ? a.maxY : a.minY, corner & 4 ? a.maxZ : a.minZ, 1};
        bmMatMultiplyVector(toPicture, p);
        // The bounds 0 and 1 are multiplied by the distance p[2], which avoids dividing by one
        // that is zero or negative. For p = (3, 1, 2) the quotient would be 1.5, and p[2] - p[0] =
        // -1 shows it beyond the right side.
        const float inside[] = {p[0], p[2] - p[0], p[1], p[2] - p[1], p[2]};
        for (int i = 0; i < 5; ++i) beyond[i] = beyond[i] && inside[i] < 0;
    }
    return std::ranges::none_of(beyond, std::identity{});
}

// ---- Showing it

static void DrawWhite(EBPrimKind kind, const _TBPrimVertex* vertices, int count, const float (*view)[4]) {
    float toWorld[4][4];
    // The vertices are in the projector's own space; the inverse of its view takes them to the
    // world. Without an inverse nothing is drawn.
    if (!bmMatInverse(toWorld, view)) return;
    bdSetObjectMatrix(toWorld);
    bdSetTexture(0, nullptr);
    bdDrawPrimitive(kind, vertices, count);
}

static _TBPrimVertex White(float x, float y, float z) {
    return {.x = x, .y = y, .z = z, .r = 255, .g = 255, .b = 255, .a = 255};
}

// Of a rectangle across the frustum, clockwise from the upper left.
static _TBPrimVertex Corner(int corner, float fovX, float fovY, float distance) {
    // The distance runs along the slanting side, not the axis: with 90 degrees across and a
    // distance of 100, x and z are both about 70.7.
    const float x = std::sin(fovX / 2) * distance, y = std::sin(fovY / 2) * distance;
    // Corner 4 is corner 0 again, so that callers can close the rectangle.
    corner &= 3;
    return White(corner == 1 || corner == 2 ? x : -x, corner < 2 ? y : -y, std::cos(fovX / 2) * distance);
}

void CBProjector::DrawMaskFrustum(const float (*view)[4]) {
    // The tip and five corners, the first one repeated, make the four sides; the far end stays
    // open.
    _TBPrimVertex fan[6] = {White(0, 0, 0)};
    for (int i = 0; i < 5; ++i) fan[i + 1] = Corner(i, m_fovX, m_fovY, m_far);
    bdPushRenderState(BRENDERSTATE_CULL, BCULL_NONE);
    DrawWhite(BPRIMKIND_TRIFAN, fan, 6, view);
    bdPopRenderState(BRENDERSTATE_CULL);
}

void CBProjector::Show() {
    // Three lines for each of four corners and one along the axis make 13 lines, or 26 vertices.
    _TBPrimVertex lines[26];
    _TBPrimVertex* end = lines;
    const auto line = [&](const _TBPrimVertex& from, const _TBPrimVertex& to) { *end++ = from, *end++ = to; };
    for (int i = 0; i < 4; ++i) {
        line(White(0, 0, 0), Corner(i, m_fovX, m_fovY, m_far));
        for (const float distance : {m_near, m_far}) {
            line(Corner(i, m_fovX, m_fovY, distance), Corner(i + 1, m_fovX, m_fovY, distance));
        }
    }
    line(White(0, 0, 0), White(0, 0, Corner(0, m_fovX, m_fovY, m_far).z));
    float view[4][4];
    GetView(view);
    DrawWhite(BPRIMKIND_LINES, lines, int(end - lines), view);
}
