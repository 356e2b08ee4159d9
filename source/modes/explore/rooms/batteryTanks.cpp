/*
 * Two blocks resting on their buttons open a door, through which a robot walks out. Init finds the
 * blocks by name, and Update runs one of two phases: before the opening it tests the buttons and
 * moves the bridge, afterwards it only moves the robot. RobotHasArrived ends both by marking the
 * room finished.
 */
#include "rooms/batteryTanks.h"

#include "core/frameInfo.h"
#include "progress/gameData.h"
#include "resources/actorResource.h"
#include "sound/sfxManager.h"

namespace {

// Orlick walks through the middle of a door that is two tiles wide.
constexpr float kRobotX = 3500, kRobotY = 2875, kCell = 5125, kOutside = 4625;
constexpr float kRobotSpeed = 600;  // units a second
constexpr float kDoorSpeed = 2;

void PlayLooped(const QGM_CollisionBlock* block, const char* anim) {
    if (!block->m_actor) return;
    block->m_actor->FlushAnims(0);
    block->m_actor->PlayAnim(anim, 1, 0, 1);
}

}  // namespace

int QGM_BatteryTanks::Init() {
    if (!QGM_StoryRoom::Init()) return 0;
    // In a finished room the block pointers stay null, which is why Update tests the same
    // condition before it uses them.
    if (IsRoomFinished()) return 1;
    if (!Know({{"Battery_Button(Yellow)", m_yellowButton},
               {"Batter_Button(Blue)", m_blueButton},
               {"yellow_slide_block", m_yellowBlock},
               {"blue_slide_block", m_blueBlock},
               {"Door;A", m_door},
               {"Bridge", m_bridge},
               {"Battery_Lift_Button", m_bridgeButton},
               {"generic_slider", m_sliders[0]},
               {"generic_slider;A", m_sliders[1]}}))
        return 0;
    if (!g_gameData.m_garage.m_collected[QGM_ROBOT_ORLICK] && !Know("ORLICK_PICKUP", m_robot)) return 0;
    m_bridge->m_holdAtWaypoints = 1;
    return 1;
}

void QGM_BatteryTanks::Update() {
    QGM_StoryRoom::Update();
    if (IsRoomFinished() || !m_initialised) return;
    // Whoever meets Orlick on his way need not wait for him.
    if (m_isDoorOpen && (!m_robot || IsBattleStarting())) return RobotHasArrived();
    // Stands below the arrival check, so that an arrival is settled even in a picture in which
    // Runs is false.
    if (!Runs()) return;
    if (m_isDoorOpen) return LetRobotWalk();
    if (IsPressed(m_blueButton, m_blueBlock) && IsPressed(m_yellowButton, m_yellowBlock)) OpenDoor();
    MoveBridge();
}

// The block must be at rest, have the button first beneath it and share its x and z exactly; one
// that lies off centre does not count.
bool QGM_BatteryTanks::IsPressed(const QGM_CollisionBlock* button, const QGM_CollisionBlock* block) {
    const auto& below = block->m_touching[YMIN];
    const _TBVector3 place = block->GetPosition(), middle = button->GetPosition();
    return !block->m_moving && !below.empty() && below.front() == button && place.x == middle.x &&
           place.z == middle.z;
}

// Out while something lies on its button, and then back.
void QGM_BatteryTanks::MoveBridge() {
    const auto& above = m_bridgeButton->m_touching[YMAX];
    const bool isHeld = !above.empty() && !above.front()->m_moving && above.front()->m_kind != QGM_BLOCK_PLAYER;
    // The bool doubles as the wanted waypoint: 1 while the button is held, 0 while it is free. The
    // bridge is sent on only when its current waypoint differs.
    if (m_bridge->m_currentWaypoint == int(isHeld)) return;
    m_bridge->m_direction = QGM_DIRECTION_FORWARD;
    m_bridge->CalculateNewDirection();
}

void QGM_BatteryTanks::OpenDoor() {
    m_isDoorOpen = true;
    LetOnlySpeak("orlick, both cells");
    MoveDoor("open");
    PlaySfx("open_door.wav");
    if (m_robot) {
        PlaceRobot(kCell);
        PlayLooped(m_robot, "walk");
    }
    for (QGM_CollisionBlock* slider : m_sliders) slider->m_direction = QGM_DIRECTION_STOPPED;
}

void QGM_BatteryTanks::LetRobotWalk() {
    // The robot waits in his cell until the door's animation has ended. m_robot cannot be null
    // here, since Update sends that case to RobotHasArrived.
    if (m_door->m_actor && m_door->m_actor->IsAnimPlaying()) return;
    // He walks towards smaller z: the 500 units from 5125 to 4625 take about 0.83 seconds at 600 a
    // second.
    PlaceRobot(m_robotZ - kRobotSpeed * g_frame.m_gameFrameTime);
    if (m_robotZ <= kOutside) RobotHasArrived();
}

void QGM_BatteryTanks::RobotHasArrived() {
    if (m_robot) PlayLooped(m_robot, "breathevirus");
    MoveDoor("close");
    g_gameData.m_roomFinished[size_t(m_district)][size_t(m_room)] = 1;  // its own sounds say so
}

void QGM_BatteryTanks::PlaceRobot(float z) {
    m_robotZ = z;
    m_robot->SetPosition({kRobotX, kRobotY, z}, QGM_POS_CURRENT);
}

void QGM_BatteryTanks::MoveDoor(const char* anim) {
    if (m_door->m_actor) m_door->m_actor->PlayAnim(anim, 0, 1, kDoorSpeed);
}
