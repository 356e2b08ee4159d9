/*
 * Carries out what a switch record asks for. DoSwitchAction() takes record.action as an index into
 * kActions, whose row names a function for a block or one for the room, and calls it if that
 * receiver exists. The functions share one record, so what number, value and target mean depends
 * on the action: number is a waypoint for one and a collision type for another. They change the
 * block or room at once and keep nothing themselves.
 */
#include "blocks/switchActions.h"

#include <iterator>
#include <numbers>

#include "blocks/blockSwitch.h"
#include "blocks/collisionSystem.h"
#include "effects/transformInfo.h"
#include "progress/gameData.h"
#include "resources/actorResource.h"
#include "room/explore.h"
#include "sound/sfxManager.h"
#include "sound/sfxResource.h"

namespace {

using Record = QGM_BlockSwitchType;

// ---- To a block

void Activate(QGM_CollisionBlock& block, const Record&) {
    // The same action starts and stops: a block that goes in either direction is stopped, and one
    // that stands always starts forward.
    const bool starts = block.m_direction == QGM_DIRECTION_STOPPED;
    block.m_direction = starts ? QGM_DIRECTION_FORWARD : QGM_DIRECTION_STOPPED;
    // Stopping always clears this. Of those that start, only a block with speed and at least two
    // waypoints pushes, and a hazard never does.
    block.m_pusher = starts && block.m_speed > 0 && block.Travels() && block.m_kind != QGM_BLOCK_HAZARD;
    if (starts) block.m_waitTime = 0;
    if (!block.m_movingSound || !block.m_moving) return;
    if (starts)
        block.m_movingSound->PlayLoadedSfx();
    else
        block.m_movingSound->StopSample();
}

void FlipWP(QGM_CollisionBlock& block, const Record&) { block.TurnBack(); }

void NextWP(QGM_CollisionBlock& block, const Record&) {
    // Also turns a block round that was going in reverse, since the direction is set before the
    // next waypoint is chosen.
    block.m_direction = QGM_DIRECTION_FORWARD;
    block.m_holdAtWaypoints = 1;
    block.CalculateNewDirection();
}

void MoveWP(QGM_CollisionBlock& block, const Record& record) {
    const int count = int(block.m_waypoints.size());
    // Without waypoints the remainder below would divide by zero.
    if (!count) return;
    // Has to be asked before the direction is set below. A block that was already on its way keeps
    // its setting.
    if (block.m_direction == QGM_DIRECTION_STOPPED) block.m_holdAtWaypoints = 1;
    // Brings any number into the list, also a negative one: with 4 waypoints, -1 gives -1 + 4 = 3,
    // and 5 gives 1.
    const int waypoint = (record.number % count + count) % count;
    // One before the goal, because CalculateNewDirection() goes on to the next one. For waypoint 0
    // of 4 this is 3.
    block.m_currentWaypoint = (waypoint + count - 1) % count;
    block.m_direction = QGM_DIRECTION_FORWARD;
    block.CalculateNewDirection();
}

void StartAnim(QGM_CollisionBlock& block, const Record& record) {
    if (!block.m_actor) return;
    const _TBActorAnimSegment* anim = block.m_actor->FindAnim(record.anim);
    // Setting off the switch again does not start a running animation afresh.
    if (!anim || block.m_actor->IsAnimPlaying(anim)) return;
    block.m_actor->FlushAnims(0);
    block.m_actor->PlayAnim(anim, record.animRepeat == -1, 0, record.animSpeed);
}

void EndAnim(QGM_CollisionBlock& block, const Record&) {
    if (block.m_actor) block.m_actor->FlushAnims(0);
}

void ToggleGrav(QGM_CollisionBlock& block, const Record&) { block.m_gravity = !block.m_gravity; }

void ChangeConveyorSpeed(QGM_CollisionBlock& block, const Record& record) {
    // m_speed is also the speed at which other blocks move, so only conveyors take the new one.
    if (block.m_conveyor) block.m_speed = record.value;
}

// Its arrows turn with it.
void ConveyorDirection(QGM_CollisionBlock& block, const Record& record) {
    // Records count north, south, west, east from 0, which is not the order of QGM_EConveyor, so
    // the number can't be stored as it is.
    constexpr int kDirections[] = {QGM_CONVEYOR_NORTH, QGM_CONVEYOR_SOUTH, QGM_CONVEYOR_WEST, QGM_CONVEYOR_EAST};
    if (record.number < 0 || record.number >= int(std::size(kDirections))) return;
    const int direction = kDirections[record.number];
    // The enumeration goes round in quarter turns, so the difference counts them: from north (1)
    // to east (2) adds -1 quarter turn. A block that was no conveyor yet keeps its facing.
    if (block.m_conveyor) block.m_facing += float(block.m_conveyor - direction) * std::numbers::pi_v<float> / 2;
    block.m_conveyor = direction;
}

void ChangeCollision(QGM_CollisionBlock& block, const Record& record) { block.m_collisionType = record.number; }

// 0 and 1 set the state, any other number flips it.
int Toggled(int on, int how) { return how == 0 || how == 1 ? how : !on; }

void ToggleSwitch(QGM_CollisionBlock& block, const Record& record) {
    if (record.number < 0 || record.number > 2) return;
    for (const auto& own : block.m_switches) own->enabled = Toggled(own->enabled, record.number);
}

void ToggleExit(QGM_CollisionBlock& block, const Record& record) { block.m_locked = record.number; }

// Changes nothing, but having a row makes DoSwitchAction() return 1 for this action, unlike the
// empty rows.
void KeepSpeed(QGM_CollisionBlock&, const Record&) {}

// ---- To the room

void EndEffect(QGM_Explore& room, const Record& record) { room.m_roomFx.StopEffect(record.target.c_str()); }

void PlaySound(QGM_Explore& room, const Record& record) {
    room.m_sfxManager->PlaySfx(record.target.c_str(), record.value);
}

void StopSound(QGM_Explore& room, const Record& record) { room.m_sfxManager->StopSample(record.target.c_str()); }

void StartEffect(QGM_Explore& room, const Record& record) {
    constexpr float kForEver = -23;
    constexpr int kNeverEnding = 8;
    QGM_ExploreEffect effect = {.name = "SwitchEffect", .effect = bkStringCRC(record.target.c_str())};
    // An exact comparison holds here, as a float stores -23 without rounding. Any other value is
    // taken as the lifetime.
    if (record.value == kForEver) {
        effect.onTime = 0;
        effect.lifetime = 10;
        effect.flags = kNeverEnding;
    } else {
        effect.onTime = -1;
        effect.lifetime = record.value;
    }
    room.m_roomFx.AddEffect(
        effect, std::make_unique<QGM_VectorTransformInfo>(record.effectPosition, record.effectOrientation));
}

void CameraCase(QGM_Explore& room, const Record& record) {
    room.m_camera.StartCameraCase(record.target.c_str(), record.value);
}

void FinishLevel(QGM_Explore& room, const Record&) { room.FinishRoom(); }

void ToggleHelper(QGM_Explore& room, const Record& record) {
    if (QGM_HelpMarker* marker = room.HelpMarkerFinder(record.target.c_str()))
        marker->m_armed = Toggled(marker->m_armed, record.number);
}

void BossBattle(QGM_Explore& room, const Record&) { room.m_bossBattle = room.m_bossBattlePending = 1; }

void TriggerCutscene(QGM_Explore& room, const Record& record) {
    // When the game data answer -1 for the cutscene, it is skipped and record.number is not used.
    if (g_gameData.GetCutsceneNumber(-1, -1) != -1)
        room.TriggerCutscene(record.number);
    else
        room.SkipCutscene();
}

struct ActionRow {
    void (*toBlock)(QGM_CollisionBlock&, const Record&) = nullptr;
    void (*toRoom)(QGM_Explore&, const Record&) = nullptr;
};
// The order is that of the action numbers, as they are the index. A new action needs its row at
// the same place, even an empty one.
constexpr ActionRow kActions[] = {
    {Activate},                 // ACTIVATE
    {FlipWP},                   // FLIPWP
    {NextWP},                   // NEXTWP
    {MoveWP},                   // MOVEWP
    {StartAnim},                // STARTANIM
    {EndAnim},                  // ENDANIM
    {},                         // ANIMSPEED
    {ToggleGrav},               // TOGGLEGRAV
    {ChangeConveyorSpeed},      // CONVSPEED
    {ConveyorDirection},        // CONVDIR
    {nullptr, EndEffect},       // ENDEFFECT
    {nullptr, PlaySound},       // PLAYSOUND
    {nullptr, StopSound},       // STOPSOUND
    {nullptr, StartEffect},     // STARTEFFECT
    {KeepSpeed},                // WAYSPEED
    {},                         // REVERSECONV
    {nullptr, CameraCase},      // CAMERASWITCH
    {nullptr, FinishLevel},     // FINISHLEVEL
    {ChangeCollision},          // BLOCKCOLLISION
    {ToggleSwitch},             // TOGGLESWITCH
    {nullptr, ToggleHelper},    // TOGGLEHELPER
    {nullptr, BossBattle},      // BOSSBATTLE
    {ToggleExit},               // TOGGLEEXIT
    {nullptr, TriggerCutscene}  // STARTCUTSCENE
};
// Finds a missing or surplus row, but not two that changed places.
static_assert(std::size(kActions) == QGM_ACTION_COUNT);

}  // namespace

// The result tells whether the action has a function, not whether it ran: it is 1 also when the
// target or room it needs is NULL. Numbers out of range and empty rows give 0.
int DoSwitchAction(QGM_Explore* room, QGM_CollisionBlock* target, const Record& record) {
    if (record.action < 0 || record.action >= QGM_ACTION_COUNT) return 0;
    const auto& [toBlock, toRoom] = kActions[record.action];
    if (toBlock && target) toBlock(*target, record);
    if (toRoom && room) toRoom(*room, record);
    return toBlock || toRoom;
}
