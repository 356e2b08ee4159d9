/*
 * Takes a crate through a round of waypoints, controlled by m_stage. While it hangs from the claw,
 * Update watches where it falls. Beside the right belt it is smashed, and a new one travels from
 * the chute back to the claw; on the right belt it goes on to the lift, which then carries it up
 * as an ordinary crate. The switches are barred from the moment it lands until a new crate hangs.
 * The last belt is governed separately, by the player's place and the lift, and goes on being so
 * in a finished room.
 */
#include "rooms/plantInt1.h"

#include <algorithm>
#include <cmath>

#include "blocks/blockSwitch.h"
#include "core/frameInfo.h"
#include "resources/actorResource.h"

namespace {

constexpr float kPitBottom = 1625, kNear = 2;  // where the middle of a crate lies that fell beside the belts
constexpr float kHallBegins = 2860;            // to its west are the stairs and the lift
constexpr float kSmashSeconds = 1;
constexpr int kChute[3] = {24, 7, 25};  // the tile where new crates come from

// Of the crate's way, which is a round. The claw has only the first two, and the lift its lower and upper end.
enum Waypoint { AT_HOME, AT_END, AT_CORNER = 3, ON_LIFT, AFTER_CHUTE = 6, BELOW_CLAW };

bool HasReached(const QGM_CollisionBlock* block, Waypoint waypoint) {
    // The number alone isn't enough, since a block bears it while still on its way there. The
    // position has to match exactly.
    return block->m_currentWaypoint == waypoint &&
           block->m_at[QGM_POS_CURRENT].position == block->m_waypoints[waypoint].position;
}

void Send(QGM_CollisionBlock* block, Waypoint waypoint, bool stays) {
    const int count = int(block->m_waypoints.size());
    // The block is set to the waypoint before the wanted one and then goes forward by one. With 8
    // waypoints, AT_HOME gives (0 + 8 - 1) % 8 = 7 and AT_CORNER gives 2; adding the count avoids
    // -1. The list mustn't be empty.
    block->m_currentWaypoint = (waypoint + count - 1) % count;
    block->m_direction = QGM_DIRECTION_FORWARD;
    block->m_holdAtWaypoints = stays;
    block->CalculateNewDirection();
}

void Play(const QGM_CollisionBlock* block, const char* anim) {
    if (!block->m_actor) return;
    block->m_actor->FlushAnims(0);
    block->m_actor->PlayAnim(anim, 0, 0, 1);
}

}  // namespace

int QGM_PlantInt1::Init() {
    if (!QGM_StoryRoom::Init()) return 0;
    // All eight blocks are required, as the other methods use them without a test for null.
    if (!Know({{"push1", m_crate},
               {"trolley", m_claw},
               {"lift1(block lift)", m_lift},
               {"switch(move)", m_moveSwitch},
               {"switch(drop)", m_dropSwitch},
               {"conveyor1", m_wrongBelt},
               {"conveyor1;A", m_rightBelt},
               {"conveyor2;B", m_lastBelt}}))
        return 0;
    // The speeds are kept because stopping a belt overwrites its speed with 0.
    m_lastBeltSpeed = m_lastBelt->m_speed;
    m_wrongBeltSpeed = m_wrongBelt->m_speed;
    return 1;
}

void QGM_PlantInt1::Update() {
    QGM_StoryRoom::Update();
    if (!Runs()) return;
    RunLastBelt();
    if (IsRoomFinished()) return;
    if (m_stage == CRATE_HANGS)
        WatchFall();
    else if (m_stage == CRATE_COMES_BACK)
        BringBack();
    else if (m_stage == CRATE_GOES_TO_LIFT)
        RideUp();
}

// It stands while the player is where it leads to.
void QGM_PlantInt1::RunLastBelt() {
    // The direction is tested too, because Send(m_lift, AT_END, true) first puts a lift with two
    // waypoints at number 0, although it is leaving.
    const bool isLiftDown = m_lift->m_currentWaypoint == 0 && m_lift->m_direction != QGM_DIRECTION_FORWARD;
    // In the hall, from x 2860 on, the belt runs in any case. At x 2000 it runs only while the
    // room is unfinished and the lift is down.
    const bool runs =
        m_player->m_at[QGM_POS_CURRENT].position.x >= kHallBegins || (!IsRoomFinished() && isLiftDown);
    m_lastBelt->m_speed = runs ? m_lastBeltSpeed : 0;
}

void QGM_PlantInt1::AllowSwitches(bool allowed) {
    for (const QGM_CollisionBlock* block : {m_moveSwitch, m_dropSwitch})
        for (const auto& record : block->m_switches) record->usesLeft = allowed ? -1 : 0;
}

// ---- It fell beside the right belt

void QGM_PlantInt1::WatchFall() {
    // The time left also marks the crate as smashed: until it runs out the places aren't tested,
    // so Smash isn't called again for the same fall.
    if (m_smashTime > 0) {
        m_smashTime -= g_frame.m_gameFrameTime;
        if (m_smashTime <= 0) SendNewCrate();
    } else if (LiesOn(m_crate, m_rightBelt)) {
        SendToLift();
    } else if (std::abs(m_crate->m_at[QGM_POS_CURRENT].position.y - kPitBottom) <= kNear ||
               LiesOn(m_crate, m_wrongBelt)) {
        Smash();
    }
}

void QGM_PlantInt1::Smash() {
    m_smashTime = kSmashSeconds;
    m_crate->m_direction = QGM_DIRECTION_STOPPED;
    Play(m_crate, "smash");
    m_collision.PlaySfx("sfxconstruction\\cratesmash.wav");
    // The claw is sent home, and the switches stay barred until BringBack has hung up a new crate.
    AllowSwitches(false);
    Send(m_claw, AT_HOME, true);
    m_wrongBelt->m_speed = 0;
}

void QGM_PlantInt1::SendNewCrate() {
    m_smashTime = 0;
    m_wasGrabbed = false;
    // The crate is to follow its waypoints from here on, so gravity mustn't pull it off them.
    m_crate->m_gravity = 0;
    m_crate->SetPosition(float(kChute[0]), float(kChute[1]), float(kChute[2]), QGM_POS_CURRENT);
    Play(m_crate, "static");
    Send(m_crate, AFTER_CHUTE, false);
    m_camera.StartCameraCase("CameraCase-39", 5);
    m_stage = CRATE_COMES_BACK;
}

void QGM_PlantInt1::BringBack() {
    // The crate set out from the chute without a hold, to pass AFTER_CHUTE. The hold is set while
    // it is on its way to the claw, so that it stops there.
    if (m_crate->m_currentWaypoint == BELOW_CLAW) m_crate->m_holdAtWaypoints = 1;
    if (HasReached(m_crate, BELOW_CLAW)) {
        // This branch is entered in each picture while the crate waits, and the flag lets the
        // claw's animation start just once.
        if (!m_wasGrabbed) Play(m_claw, "pick");
        m_wasGrabbed = true;
        if (m_crate->m_waitTime > 0) return;
        m_collision.PlaySfx("cupsuck.wav");
        Send(m_crate, AT_HOME, true);
    } else if (HasReached(m_crate, AT_HOME)) {
        AllowSwitches(true);
        for (const auto& record : m_moveSwitch->m_switches)
            record->state = QGM_SWITCH_READY;  // for whoever waits there
        m_wrongBelt->m_speed = m_wrongBeltSpeed;
        m_stage = CRATE_HANGS;
    }
}

// ---- It fell onto the right belt

void QGM_PlantInt1::SendToLift() {
    m_crate->m_gravity = 0;
    // No hold is set, so that the crate passes the corner and goes on to ON_LIFT, where RideUp
    // takes over.
    Send(m_crate, AT_CORNER, false);
    Send(m_claw, AT_HOME, true);
    AllowSwitches(false);
    for (const char* marker : {"arrival", "belts"})
        if (QGM_HelpMarker* hint = HelpMarkerFinder(marker)) hint->SilenceForGood();
    if (QGM_HelpMarker* hint = HelpMarkerFinder("crate is up")) {
        hint->m_armed = 1;
        hint->MakeThisPrevDialog();  // instead of the belts
    }
    m_camera.StartCameraCase("BoxCorrectCam", 7);
    m_stage = CRATE_GOES_TO_LIFT;
}

// On the lift it becomes a crate like others.
void QGM_PlantInt1::RideUp() {
    if (!HasReached(m_crate, ON_LIFT)) return;
    // Only the first waypoint is kept. The current number must go back to 0 with it, since 4 would
    // lie beyond the end of the list.
    m_crate->m_waypoints.resize(1);
    m_crate->m_currentWaypoint = 0;
    m_crate->m_pusher = 0;
    m_crate->m_gravity = m_crate->m_pushable = 1;
    m_crate->m_speed = 2;
    // The crate is given its weight back before the lift starts, so that it rides up by lying on
    // it. The new stage has no branch in Update, which leaves the crate alone from then on.
    Send(m_lift, AT_END, true);
    m_stage = CRATE_IS_UP;
}
