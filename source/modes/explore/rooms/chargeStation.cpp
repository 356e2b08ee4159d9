/*
 * Steps through the stages of a puzzle: wait for the door's actor, lock each fitting cube into its
 * socket, open the door, let the robot walk out, close it again. Update calls the one method that
 * belongs to m_stage, and that method decides when to move on. WatchSockets and OpenDoor share
 * m_waited, where zero marks the first picture of a wait.
 */
#include "rooms/chargeStation.h"

#include <algorithm>

#include "core/frameInfo.h"
#include "progress/battleInfo.h"
#include "progress/gameData.h"
#include "resources/actorResource.h"
#include "sound/sfxManager.h"

namespace {

constexpr float kBeforeDoorOpens = 1, kBeforeRobotComes = 1.3f, kSceneLasts = 6;  // seconds
constexpr float kOutside = 4250;                                                  // in z: he has left his cell
constexpr float kWalksTo = 12.5f * kTile;                                         // further than he gets
constexpr float kFidgets = 2;  // how fast he moves while he stands

// What belongs together, and the colour that the cube has to show then.
enum { RED, YELLOW, BLUE };
// The row number is also the index into m_sockets and m_cubes. The green cube has to show yellow,
// as the yellow one does.
constexpr struct {
    const char *socket, *cube;
    int top;
} kPairs[] = {{"Switch_Red;A", "Charge_Block(Red);A", RED},
              {"Switch_Blue;A", "Charge_Block(Blue);A", BLUE},
              {"Switch_Yellow;A", "Charge_Block(Yellow);A", YELLOW},
              {"Switch_Green;A", "Charge_Block(Green);A", YELLOW}};

// The stopped direction serves as the lock itself; no other record is kept of which cubes are
// done.
bool IsLocked(const QGM_CollisionBlock* cube) { return cube->m_direction == QGM_DIRECTION_STOPPED; }

}  // namespace

int QGM_ChargeStation::Init() {
    if (!QGM_StoryRoom::Init()) return 0;
    for (size_t i = 0; i < m_cubes.size(); ++i)
        if (!Know(kPairs[i].socket, m_sockets[i]) || !Know(kPairs[i].cube, m_cubes[i])) return 0;
    if (!Know("Door;A", m_door)) return 0;
    // A robot that is collected or not found leaves m_robot null without failing Init; the door
    // then opens and closes with nobody coming out.
    if (!g_gameData.m_garage.m_collected[QGM_ROBOT_ZINDLE] && Know("ZINDLE_PICKUP", m_robot)) {
        m_robot->m_collisionType = QGM_COLLIDE_NONE;
        m_robot->m_motionBone = 1;
    }
    g_battleInfo->m_result = 0;
    return 1;
}

// OpenDoor marks the room finished as its scene starts, so a return during the scene keeps the
// stage and just ends the camera case. Before that the stages start over at BEGINS.
int QGM_ChargeStation::Activate() {
    QGM_StoryRoom::Activate();
    if (!IsRoomFinished())
        m_stage = BEGINS;
    else if (m_camera.m_mode == QGM_CAMERA_CASE)
        m_camera.EndCurrentCameraCase();
    return 1;
}

void QGM_ChargeStation::Update() {
    QGM_StoryRoom::Update();
    if (!Runs()) return;
    switch (m_stage) {
        case BEGINS: return Begin();
        case CUBES_ARE_MISSING: return WatchSockets();
        case DOOR_OPENS: return OpenDoor();
        case ROBOT_COMES: return AwaitRobot();
        case IS_DONE: return;
    }
}

void QGM_ChargeStation::Begin() {
    // Tried again in each picture until the door's actor is loaded, as the code below plays on it.
    if (!m_door->m_actor || !m_door->m_actor->m_loaded) return;
    PlayRobot("breathevirus", kFidgets);
    if (IsRoomFinished()) m_door->m_actor->PlayAnim("close", 0, 0, 1);
    m_stage = IsRoomFinished() ? IS_DONE : CUBES_ARE_MISSING;
}

// A cube that fits stays.
void QGM_ChargeStation::WatchSockets() {
    for (size_t i = 0; i < m_cubes.size(); ++i) {
        QGM_CollisionBlock* cube = m_cubes[i];
        const auto& above = m_sockets[i]->m_touching[YMAX];
        const bool fits = !above.empty() && above.front() == cube && cube->GetTopColour() == kPairs[i].top;
        // An attached cube gets its chance in a later picture. Skipping locked ones keeps the
        // animation and sound to one time per cube.
        if (!fits || cube->m_attachedTo || IsLocked(cube)) continue;
        cube->m_direction = QGM_DIRECTION_STOPPED;
        if (cube->m_actor) cube->m_actor->PlayAnim("extending", 0, 1, 1);
        PlaySfx("stampswitch.wav");
    }
    if (!std::ranges::all_of(m_cubes, IsLocked)) return;
    // Zero means that the last cube has just locked, so the line is spoken once. With pictures of
    // 0.4 seconds the sum runs 0.4, 0.8, 1.2, and the third moves on.
    if (m_waited == 0) LetOnlySpeak("all cells");
    m_waited += g_frame.m_frameTime;
    if (m_waited < kBeforeDoorOpens) return;
    // OpenDoor takes zero as its sign to start the scene, so the sum must not be carried over.
    m_waited = 0;
    m_stage = DOOR_OPENS;
}

void QGM_ChargeStation::OpenDoor() {
    if (m_waited == 0) {
        g_gameData.m_roomFinished[size_t(m_district)][size_t(m_room)] = 1;  // its own sounds say so
        MoveDoor("open");
        if (QGM_ExploreCameraCase* scene = m_camera.CameraCaseFinder("CameraCase-19")) scene->canBeSkipped = 0;
        m_camera.StartCameraCase("CameraCase-19", kSceneLasts);
        PlayRobot("walk", 1);
    }
    m_waited += g_frame.m_frameTime;
    if (m_waited > kBeforeRobotComes) m_stage = ROBOT_COMES;
}

// Or whoever could not wait has met him already.
void QGM_ChargeStation::AwaitRobot() {
    if (m_robot) {
        const _TBVector3 place = m_robot->m_at[QGM_POS_CURRENT].position;
        // The target lies beyond kOutside, so he is still walking when his z falls below 4250.
        m_robot->SetPosition({place.x, place.y, kWalksTo}, QGM_POS_DESIRED);
        if (place.z >= kOutside) return;
        // Making his present place the desired one stops him there; only then does he collide with
        // blocks.
        m_robot->SetPosition(place, QGM_POS_DESIRED);
        m_robot->m_collisionType = QGM_COLLIDE_BLOCKS;
        PlayRobot("breathevirus", kFidgets);
    }
    MoveDoor("close");
    m_stage = IS_DONE;
}

void QGM_ChargeStation::MoveDoor(const char* anim) {
    if (m_door->m_actor) m_door->m_actor->PlayAnim(anim, 0, 0, 1);
    m_collision.PlaySfx("doorswish.wav");
}

void QGM_ChargeStation::PlayRobot(const char* anim, float speed) {
    if (!m_robot || !m_robot->m_actor) return;
    m_robot->m_actor->FlushAnims(0);
    m_robot->m_actor->PlayAnim(anim, 1, 1, speed);
}
