/*
 * Turns a requested view into the camera on screen. SetCamType records the request; Update
 * resolves it, runs Leave for the old view and Enter for the new one, then follows a robot's
 * camera node if the view has one. Still and followed views have a camera each, and m_active
 * points at the one in use or is null. While there is one, each update also turns the arena's
 * lights to suit it.
 */
#include "fight/battleCamera.h"

#include "bMaths/quaternion.h"
#include "core/displaySettings.h"
#include "effects/fxManager.h"
#include "fight/battle.h"
#include "fight/spectator.h"

namespace {

constexpr float kOverviewEye[4] = {-1750, 725, 0, 1}, kOverviewTarget[4] = {0, 550, 0, 1};
constexpr float kDisplayEye[4] = {0, 0, -250, 1}, kDisplayTarget[4] = {0, 0, 0, 1};
constexpr float kCommentatorEye[4] = {-800, 300, 1000, 1};
constexpr float kFaceHeight = 115;  // above the root node

bool IsOverShoulder(QGM_EBattleCamera camera) { return camera == QGM_CAM_OVERTEAMA || camera == QGM_CAM_OVERTEAMB; }
bool IsOnCommentator(QGM_EBattleCamera camera) {
    return camera == QGM_CAM_ATTACKERSCOMMENTATOR || camera == QGM_CAM_DEFENDERSCOMMENTATOR;
}

}  // namespace

QGM_BattleCameras::QGM_BattleCameras(QGM_Battle* battle) : m_battle(battle) {}

void QGM_BattleCameras::SetCamType(QGM_EBattleCamera camera) {
    if (GetFollowedTeam() >= 0) g_displaySettings.RestoreDefaultFov();  // the node changed it
    m_requested = camera;
}

void QGM_BattleCameras::Update() {
    QGM_EBattleCamera wanted = m_requested;
    // The side is settled once and written back, so the view stays with that team when the
    // attacker changes: with team 1 attacking, OVERDEFENDER becomes OVERTEAMA. The views ATTACKER
    // and DEFENDER are looked up anew on each update instead.
    if (wanted == QGM_CAM_OVERATTACKER || wanted == QGM_CAM_OVERDEFENDER) {
        const int team = wanted == QGM_CAM_OVERATTACKER ? m_battle->m_attacker : 1 - m_battle->m_attacker;
        wanted = m_requested = team == 0 ? QGM_CAM_OVERTEAMA : QGM_CAM_OVERTEAMB;
    }
    if (wanted != m_current) {
        // Leave reads m_current to know what to undo, so it must run before the new view is
        // stored.
        Leave();
        m_current = wanted;
        Enter();
    }
    if (GetFollowedTeam() >= 0) Follow(GetFollowedTeam());
    // Without a camera, as for QGM_CAM_NONE, the display and the lights stay as they were.
    if (!m_active) return;
    g_displaySettings.SetupCameraInstance(&m_active->m_instance);
    AimLights();
}

void QGM_BattleCameras::Leave() {
    if (IsOverShoulder(m_current)) {
        if (auto* hidden = m_battle->m_teams[m_hiddenSide].GetCurrentRobotResource()) hidden->ShowMe();
        m_battle->HideHud();
    }
    if (IsOnCommentator(m_current)) {
        m_battle->ShowRobots(1);
        m_battle->m_arena.LightFace(0);
    }
}

void QGM_BattleCameras::Enter() {
    m_active = nullptr;
    baSetCameraInstance(nullptr);
    const int attacker = m_battle->m_attacker;
    switch (m_current) {
        case QGM_CAM_OVERVIEW: Look(kOverviewEye, kOverviewTarget); break;
        case QGM_CAM_OVERTEAMA: LookOver(0); break;
        case QGM_CAM_OVERTEAMB: LookOver(1); break;
        case QGM_CAM_ATTACKERSCOMMENTATOR: LookAtCommentator(attacker); break;
        case QGM_CAM_DEFENDERSCOMMENTATOR: LookAtCommentator(1 - attacker); break;
        case QGM_CAM_TEAMDISPLAY: Look(kDisplayEye, kDisplayTarget); break;
        // The views that follow a node end up here; Follow gives them their camera later in the
        // same update.
        default: break;
    }
}

void QGM_BattleCameras::Look(const float* from, const float* to) {
    m_still.Place(from, to);
    m_still.Activate();
    m_active = &m_still;
}

void QGM_BattleCameras::LookOver(int team) {
    QGM_BattleRobotResource* own = m_battle->m_teams[team].GetCurrentRobotResource();
    QGM_BattleRobotResource* other = m_battle->m_teams[1 - team].GetCurrentRobotResource();
    // Stored before the early return below, so that Leave finds the right side in either case.
    m_hiddenSide = team;
    if (m_battle->GetSubState() != QGM_SUB_SHOWRESULT) m_battle->ShowHud(0);
    if (!own || !other) return Look(kOverviewEye, kOverviewTarget);
    own->HideMe();
    m_battle->m_fxManager->StopAllEffectsOnActor(own);
    // The camera stands at the hidden robot's root node and looks at the opponent's.
    float from[4], to[4];
    if (own->GetNodePosition(own->m_rootNode, from) && other->GetNodePosition(other->m_rootNode, to))
        Look(from, to);
}

void QGM_BattleCameras::LookAtCommentator(int team) {
    for (int side : {0, 1})
        if (side != team && m_battle->m_spectators[side]) m_battle->m_spectators[side]->Hide();
    m_battle->ShowRobots(0);
    m_battle->m_arena.LightFace(1);

    // The speaker must exist. BeginComment asks for this view only after that commentator has
    // reacted.
    QGM_ActorResource* speaker = m_battle->m_spectators[team]->m_actor;
    float from[4], face[4];
    std::copy_n(kCommentatorEye, 4, from);
    // Team 1's commentator is seen from the mirrored side: z becomes -1000 instead of 1000.
    if (team == 1) from[2] = -from[2];
    if (!speaker->GetNodePosition(speaker->m_rootNode, face)) return;
    face[1] += kFaceHeight;
    Look(from, face);
}

int QGM_BattleCameras::GetFollowedTeam() const {
    switch (m_current) {
        case QGM_CAM_ATTACKER: return m_battle->m_attacker;
        case QGM_CAM_DEFENDER: return 1 - m_battle->m_attacker;
        case QGM_CAM_TEAMA: return 0;
        case QGM_CAM_TEAMB: return 1;
        default: return -1;
    }
}

void QGM_BattleCameras::Follow(int team) {
    QGM_BattleRobotResource* robot = m_battle->m_teams[team].GetCurrentRobotResource();
    // Without a robot or a node the overview stands in. That makes m_still the active camera, so
    // m_node is activated again as soon as the node can be read.
    if (!robot || !robot->GetCameraNodeInfo(m_node.m_position, m_node.m_aim))
        return Look(kOverviewEye, kOverviewTarget);
    if (m_active == &m_node) return;
    m_node.Activate();
    m_active = &m_node;
}

// They shine from the camera, and over its shoulder when it is close to a robot.
void QGM_BattleCameras::AimLights() {
    float direction[4] = {};
    if (m_active == &m_still) {
        // Position minus target points back at the camera: for the overview, (-1750, 725, 0) less
        // (0, 550, 0) gives (-1750, 175, 0).
        bVectorCombine<4>(direction, m_still.m_position, 1, m_still.m_aim, -1);
    } else {
        constexpr float kRight = 0.6f, kUp = 0.8f;
        float view[3][4];
        bmQuatToMatrix33(view, m_node.m_aim);
        // m_aim is an orientation here, not a point, so the direction is built from the view's
        // axes. The sideways part has length 1, as 0.36 + 0.64 = 1, the same as the part along the
        // view, which tilts the light by 45 degrees.
        for (int i = 0; i < 3; ++i) direction[i] = kRight * view[i][0] + kUp * view[i][1] - view[i][2];
    }
    m_battle->m_arena.AimLights(direction);
}
