/*
 * Works out where the camera stands and what it looks at, and hands both to the renderer. Update
 * either plays the running camera case or eases towards the place that FindPlace derives from the
 * followed actor, the zoom and the second stick. StartCameraCase keeps the player's mode in
 * m_savedMode; PanCameraCase restores it when the time is up, and the same Update then snaps back
 * to the player. The player's choices go to g_gameData, where the constructor of the next camera
 * finds them.
 */
#include "room/exploreCam.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "bDisplay/view.h"
#include "core/controller.h"
#include "core/frameInfo.h"
#include "core/timeSpan.h"
#include "core/utilities.h"
#include "progress/gameData.h"
#include "resources/actorResource.h"
#include "room/explore.h"

namespace {

constexpr float kFramesPerSecond = 60;  // in which the rates below are given

// WayIn turns these into a step that doesn't depend on the picture rate: 0.1 covers 10% of the
// remaining way in one frame and 1 - 0.9 * 0.9 = 19% in two.
constexpr float kFollowing = 0.1f, kFollowingZoomed = 0.18f;  // the part of the way to go, for each frame
constexpr float kBlending = 0.03f, kMostBlend = 0.7f;
constexpr float kLookAside = 450;  // with the stick all the way

constexpr float kShakeHeight = 2.5f;
// A sixth of a wave for each frame. A shake of 23 lasts about 22 frames, and its swing shrinks
// with what is left of it.
constexpr float kShakeStep = std::numbers::pi_v<float> / 3;

constexpr float kHudFade = 1;  // seconds

// What a part of the way for each frame comes to in several of them, or in less than one.
float WayIn(float frames, float part) { return 1 - std::pow(1 - part, frames); }

_TBVector3 Between(_TBVector3 a, _TBVector3 b, float way) { return a + (b - a) * way; }

}  // namespace

QGM_ExploreCam::QGM_ExploreCam(QGM_Explore* explore)
    : m_mode(g_gameData.m_cameraChoice == QGM_CAMERA_OVERHEAD ? QGM_CAMERA_OVERHEAD : QGM_CAMERA_ISOMETRIC),
      m_explore(explore),
      m_zoom(g_gameData.m_cameraZoom) {}

int QGM_ExploreCam::Update(int snap, int frozen) {
    const float frames = g_frame.m_gameFrameTime * kFramesPerSecond;
    if (m_mode == QGM_CAMERA_CASE) {
        if (PanCameraCase(frozen)) {
            SetView();
            return m_mode;
        }
        // The case has just ended. The player's view must be back in this very picture, even if
        // the caller asked for a frozen camera, or the last view of the case would stay.
        snap = 1;
        frozen = 0;
    }
    if (!frozen && m_actor) {
        if (m_mode == QGM_CAMERA_ISOMETRIC) BlendByStick(frames);
        Follow(frames, snap);
    }
    SetView();
    return m_mode;
}

void QGM_ExploreCam::SetView() const {
    float position[4] = {0, 0, 0, 1}, target[4] = {0, 0, 0, 1};
    m_position.Store(position);
    m_target.Store(target);
    bdSetViewLookAt(position, target, 0);
}

// ---- Behind the player

void QGM_ExploreCam::Follow(float frames, int snap) {
    const QGM_CameraPlace place = FindPlace();
    const bool isClose = m_zoom && m_mode == QGM_CAMERA_ISOMETRIC;
    m_follows = Between(m_follows, place.target, snap ? 1 : WayIn(frames, isClose ? kFollowingZoomed : kFollowing));
    m_offset = Between(m_offset, place.offset, snap ? 1 : WayIn(frames, kFollowing));
    m_yaw = place.yaw;

    // The shake is added to a copy: in m_follows it would feed into the next step of following.
    // The position is taken from the shaken target, so both move together and the direction of
    // view stays.
    m_target = m_follows;
    if (m_shake > 0) {
        m_target.y += kShakeHeight * m_shake * std::sin(m_shake);
        m_shake -= kShakeStep * frames;
    }
    m_position = m_target - m_offset;
}

QGM_CameraPlace QGM_ExploreCam::FindPlace() const {
    const _TBVector3 player(m_actor->m_position);
    if (m_mode == QGM_CAMERA_OVERHEAD) return SeeFromAbove(m_settings, player + LookedAside(), m_zoom);
    const QGM_CameraPlace side = SeeFromSide(m_settings, player, m_zoom);
    const QGM_CameraPlace above = SeeFromAbove(m_settings, player, m_zoom);
    return {.target = Between(side.target, above.target, m_blend),
            .offset = Between(side.offset, above.offset, m_blend),
            .yaw = utilAngleSlerp(side.yaw, above.yaw, m_blend)};
}

// ---- The player's choice

bool QGM_ExploreCam::CanLookAround() const {
    const QGM_PlayerBlock* player = m_explore ? m_explore->m_player : nullptr;
    return !player || (!player->m_controlsLocked && !player->m_talking);
}

// Up leads above.
void QGM_ExploreCam::BlendByStick(float frames) {
    if (CanLookAround())
        m_blend = std::clamp(m_blend - g_controller[0].m_sticks[1].y * kBlending * frames, 0.0f, kMostBlend);
}

_TBVector3 QGM_ExploreCam::LookedAside() const {
    if (!CanLookAround()) return {};
    const QGM_Stick& stick = g_controller[0].m_sticks[1];
    // The facing counts quarter turns. At 0, forward is +z and right is +x, so a stick held fully
    // right moves the target by 450 along x, and one held up (y = -1) by 450 along z.
    const float yaw = float(m_settings.facing) * std::numbers::pi_v<float> / 2;
    const _TBVector3 forward(std::sin(yaw), 0, std::cos(yaw)), right(forward.z, 0, -forward.x);
    return (right * stick.x - forward * stick.y) * kLookAside;
}

void QGM_ExploreCam::ResetOrientation(int snap) {
    if (snap) Update(1, 0);
}

void QGM_ExploreCam::NextCamera() {
    if (m_mode == QGM_CAMERA_CASE) return;
    m_mode = m_mode == QGM_CAMERA_ISOMETRIC ? QGM_CAMERA_OVERHEAD : QGM_CAMERA_ISOMETRIC;
    g_gameData.m_cameraChoice = m_mode;
}

void QGM_ExploreCam::NextZoom() {
    if (m_mode == QGM_CAMERA_CASE) return;
    m_zoom = !m_zoom;
    g_gameData.m_cameraZoom = m_zoom;
}

// ---- Camera cases

QGM_ExploreCameraCase* QGM_ExploreCam::CameraCaseFinder(const char* name) {
    const auto found = std::ranges::find(m_cases, name, &QGM_ExploreCameraCase::name);
    // Unused places have an empty name, so a search for an empty name would find one of them; that
    // counts as not found.
    return found == m_cases.end() || found->name.empty() ? nullptr : &*found;
}

int QGM_ExploreCam::StartCameraCase(const char* name, float seconds) {
    const QGM_ExploreCameraCase* found = CameraCaseFinder(name);
    if (!found || seconds <= 0) return 0;
    m_case = found;
    m_caseTime = 0;
    m_caseSeconds = seconds;
    // A case may start while another runs. Saving the mode then would store QGM_CAMERA_CASE, and
    // the player's own view would never return.
    if (m_mode != QGM_CAMERA_CASE) m_savedMode = m_mode;
    m_mode = QGM_CAMERA_CASE;
    if (m_explore) m_explore->ShowHud(0, kHudFade);
    ShowSkipText(CanSkipCase());
    return 1;
}

void QGM_ExploreCam::ShowSkipText(int on) {
    constexpr float kDelay = 1;
    if (on) g_controller[0].IgnoreButton(QGM_BUTTON_A, kDelay);
    if (m_explore) m_explore->m_skipSet->AlphaFade(float(on), kHudFade, on ? kDelay : 0);
}

// 0 when it has ended: the player's own view is back.
int QGM_ExploreCam::PanCameraCase(int hold) {
    if (m_caseTime <= m_caseSeconds) {
        PlaceCase();
        if (hold) return 1;
        // Ending sets the time past the length of the case, so the check below fails and the
        // player's view is restored in this same call.
        if (CanSkipCase() && IsHeld(QGM_BUTTON_A)) EndCurrentCameraCase();
        m_caseTime += g_frame.m_gameFrameTime;
        if (m_caseTime <= m_caseSeconds) return 1;
    }
    m_mode = m_savedMode;
    m_shake = 0;
    if (m_explore) m_explore->ShowHud(1, kHudFade);
    ShowSkipText(0);
    return 0;
}

void QGM_ExploreCam::PlaceCase() {
    constexpr float kMoveWhileTalking = 3;  // seconds
    const QGM_ExploreCameraCase& c = *m_case;
    const bool moves = c.finalPosition.x != 0 && c.finalPosition.y != 0 && c.finalPosition.z != 0;
    // Without a transition of its own, a case of 6 seconds with a delay of 2 moves for 4. If the
    // delay fills the whole case this is 0 or less, but then the time never passes the delay and
    // nothing is divided by it.
    const float rest = m_caseSeconds < kWhileTalking ? m_caseSeconds - c.delay : kMoveWhileTalking;
    const float transition = c.transition != 0 ? c.transition : rest;
    const float way =
        !moves || m_caseTime <= c.delay ? 0 : EaseInOut(std::min((m_caseTime - c.delay) / transition, 1.0f));
    m_position = Between(c.startPosition, c.finalPosition, way);
    m_target = Between(c.startLookAt, c.finalLookAt, way);
}
