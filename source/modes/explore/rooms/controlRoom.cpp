/*
 * Runs the room in which three vents are plugged and two lasers switched off before a lift leads
 * up to two fights. The bits in Progress are the shared state: WatchVent and WatchButton set them,
 * while the hints, the shield and Init's rebuilding of the room read them. Upstairs m_fight takes
 * over, and each call of Activate moves it one step, from a fight to its result and from there to
 * the next fight or the end.
 */
#include "rooms/controlRoom.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <utility>

#include "blocks/blockSwitch.h"
#include "core/frameInfo.h"
#include "effects/fxManager.h"
#include "effects/transformInfo.h"
#include "progress/battleInfo.h"
#include "resources/actorResource.h"
#include "sound/sfxManager.h"
#include "sound/sfxResource.h"
#include "states/battles.h"

namespace {

// Their bits belong to the story's word for this room.
constexpr struct {
    int bit;
    const char *block, *hiss, *plug, *hint;
    bool wantsBlue;  // on top
} kVentRows[] = {
    {QGM_PUZZLE_VENT1, "section_1_switch", "SFX omrah steam1", "section_1_block", "first vent", true},
    {QGM_PUZZLE_VENT2, "pad;A", "SFX omrah steam2", "section_2_block;A", "bridge", true},
    {QGM_PUZZLE_VENT3, "section3_switch", "SFX omrah steam3", "section 3 block ", "high button", false}};
constexpr const char* kBridge[] = {"section_2_block;B", "section_2_block"};  // to the second vent
// The hint "high button" also stands in the third vent's row, so either the stomp or the plug ends
// it.
constexpr struct {
    int bit;
    const char *block, *hint;
    int vent;              // behind its laser
    const char* behindIt;  // said once the laser is off
} kButtonRows[] = {
    {QGM_PUZZLE_LASER1, "Laser_stomp1", "button", QGM_PUZZLE_VENT2, "STR_CONTROL_ROOM_TEXT12"},
    {QGM_PUZZLE_LASER2, "Laser_stomp1;A", "high button", QGM_PUZZLE_VENT3, "STR_CONTROL_ROOM_TEXT13"}};

// With none, one and two vents plugged.
constexpr const char* kShields[] = {"omrah_chamber", "omrah_chamber_smaller", "omrah_chamber_smallest"};
constexpr float kShieldPlace[4] = {3883, 1490, 3634, 1};

constexpr char kEntranceCamera[] = "EntranceCam";
constexpr float kEverywhere = 999999;
constexpr int kTop = 4;  // of the lift's waypoints
constexpr float kUpstairs = 2500;
constexpr size_t kSceneSwitch = 1, kFightSwitch = 2;  // of the lift
constexpr int kWon = 1, kBeforeLift = -24;            // the respawn area
constexpr int kInside = 1, kOutside = 0;              // variants of the arena

// Returned by reference, so that an |= on it writes straight into the game data.
int& Progress() { return g_gameData.m_puzzleState[0]; }
bool IsDarnoBeaten() { return g_gameData.CheckFlagStatus(QGM_STORY_DARNOBEATEN); }

// The mask leaves out the laser bits: with vents 1 and 3 plugged and a laser off, the result is 2.
size_t CountPlugged() { return size_t(std::popcount(uint32_t(Progress() & QGM_PUZZLE_VENTS))); }

void Speak(QGM_HelpMarker* marker) {
    if (marker) marker->m_armed = marker->m_started = 1;
}

// The block must have come to rest. The colour is asked for only where the row wants blue, so the
// third vent takes a block any way up.
bool Plugs(const QGM_CollisionBlock& block, bool wantsBlue) {
    constexpr int kBlue = 2;
    return block.m_kind == QGM_BLOCK_NORMAL && !block.m_moving && (!wantsBlue || block.GetTopColour() == kBlue);
}

}  // namespace

// The room counts as unfinished on every entry, and its sounds are off until Update has counted
// m_quietSeconds down.
QGM_ControlRoom::QGM_ControlRoom(const char* name) : QGM_StoryRoom(name) {
    g_gameData.m_roomFinished[size_t(m_district)][size_t(m_room)] = 0;
    m_sfxManager->PlaySounds(0);
}

int QGM_ControlRoom::Init() {
    if (!QGM_StoryRoom::Init() || !Know("lift_to_cut_scene", m_lift)) return 0;
    for (size_t i = 0; i < kVents; ++i)
        if (!Know(kVentRows[i].block, m_vents[i]) || !Know(kVentRows[i].hiss, m_hisses[i])) return 0;
    for (size_t i = 0; i < kButtons; ++i)
        if (!Know(kButtonRows[i].block, m_buttons[i])) return 0;
    m_greeting = AddSilentMarker({"STR_CONTROL_ROOM_TEXT0", "STR_CONTROL_ROOM_TEXT1"}, kEverywhere);
    m_nextHint = AddSilentMarker({}, kEverywhere);

    // Must follow the lookups above, since Reopen moves the lift and reads the vents' positions.
    // The hint is chosen after both loops, when the old ones have been ended.
    for (size_t i = 0; i < kVents; ++i)
        if (Progress() & kVentRows[i].bit) Reopen(i);
    for (size_t i = 0; i < kButtons; ++i) {
        if (!(Progress() & kButtonRows[i].bit)) continue;
        // The button's switches are set off again through the player, without a stomp, so that
        // their effects hold on this visit too.
        for (const auto& record : m_buttons[i]->m_switches) m_player->StandOnSwitch(record.get());
        EndHint(kButtonRows[i].hint);
    }
    ChooseNextHint();
    if (m_nextHint) m_nextHint->MakeThisPrevDialog();
    if (IsDarnoBeaten()) {
        // The scene was seen on the way to Darno, so its switch has no use left when he is already
        // beaten.
        m_lift->m_switches[kSceneSwitch]->usesLeft = 0;
        for (const char* freed : {"Garno", "glass", "Vossa"})
            if (QGM_CollisionBlock* block = FindBlock(freed)) block->Remove();
    }
    return 1;
}

// ---- What was achieved before

// The lift is there already, before somebody gets below it. Of the vent's records only the end of its steam is due.
void QGM_ControlRoom::Reopen(size_t vent) {
    // The comparison gives the count: 1 for the record that ends the effect, 0 for the others.
    for (const auto& record : m_vents[vent]->m_switches) record->usesLeft = record->action == QGM_ACTION_ENDEFFECT;
    // Each plugged vent takes the lift one waypoint further, so two of them put it two waypoints
    // on.
    m_lift->SetPosition(m_lift->m_waypoints[size_t(++m_lift->m_currentWaypoint)].position, QGM_POS_CURRENT);
    EndHint(kVentRows[vent].hint);
    Place(kVentRows[vent].plug, vent, 0);
    if (kVentRows[vent].bit != QGM_PUZZLE_VENT2) return;
    // The first bridge block lands one tile south of the vent and the second two tiles south.
    for (int i = 0; i < int(std::size(kBridge)); ++i) Place(kBridge[i], vent, i + 1);
}

// On the vent, or so many tiles to its south.
void QGM_ControlRoom::Place(const char* name, size_t vent, int south) {
    QGM_CollisionBlock* block = FindBlock(name);
    if (!block) return;
    // Rounds down to whole tiles and goes one up: a vent whose lowest corner is in tile (7, 2, 9)
    // gets its plug at (7, 3, 9), and a bridge block with south 1 goes to (7, 3, 8).
    const _TBVector3 tile = m_vents[vent]->m_at[QGM_POS_CURRENT].boxMin / kTile;
    block->SetPosition(std::floor(tile.x), std::floor(tile.y) + 1, std::floor(tile.z) - float(south),
                       QGM_POS_CURRENT);
    // Blue on top is what the first two vents demand, so WatchVent accepts a plug that was placed
    // here.
    block->m_rollState = block->m_nextRollState = QGM_ROLL_BLUETOP_REDZ;
}

// ---- Once a picture

void QGM_ControlRoom::Update() {
    QGM_StoryRoom::Update();
    if (!Runs()) return;
    // The outer test lets the sounds be switched on once, in the picture in which the countdown
    // reaches zero.
    if (m_quietSeconds > 0) {
        m_quietSeconds -= g_frame.m_frameTime;
        if (m_quietSeconds <= 0) m_sfxManager->PlaySounds(1);
    }
    GreetPlayer();
    for (size_t i = 0; i < kVents; ++i) WatchVent(i);
    for (size_t i = 0; i < kButtons; ++i) WatchButton(i);
    // Comes after the vents, so that a vent plugged in this picture changes the shield at once.
    ShowShield();
    RideUp();
}

void QGM_ControlRoom::GreetPlayer() {
    const bool isSeen = m_camera.IsCaseRunning(kEntranceCamera);
    // The greeting starts in the picture in which the entrance camera has just ended, not while it
    // runs.
    if (m_isEntrySeen && !isSeen) Speak(m_greeting);
    m_isEntrySeen = isSeen;
}

void QGM_ControlRoom::WatchVent(size_t vent) {
    const auto& row = kVentRows[vent];
    const auto& above = m_vents[vent]->m_touching[YMAX];
    const auto plug = std::ranges::find_if(above, [&](const auto* block) { return Plugs(*block, row.wantsBlue); });
    // A stopped plug has been dealt with already, so the steps below run once per block.
    if (plug == above.end() || (*plug)->m_direction == QGM_DIRECTION_STOPPED) return;
    (*plug)->m_direction = QGM_DIRECTION_STOPPED;  // it stays there
    if (m_hisses[vent]->m_movingSound) m_hisses[vent]->m_movingSound->StopSample();
    // A vent restored by Init has its bit set: its plug is still locked and its hiss stopped, but
    // no new hint is told.
    if (Progress() & row.bit) return;
    Progress() |= row.bit;
    EndHint(row.hint);
    TellNextHint();
}

void QGM_ControlRoom::WatchButton(size_t button) {
    const auto& row = kButtonRows[button];
    // Standing on the button is not enough, the player has to stomp; a set bit makes later stomps
    // count for nothing.
    if (Progress() & row.bit || !m_player->m_stomping || !IsPlayerOn(m_buttons[button])) return;
    Progress() |= row.bit;
    EndHint(row.hint);
    TellNextHint();
}

void QGM_ControlRoom::EndHint(const char* name) {
    if (QGM_HelpMarker* hint = HelpMarkerFinder(name)) hint->SilenceForGood();
}

// X tells what is left to do: the vents whose laser is off, or else where they all are.
void QGM_ControlRoom::ChooseNextHint() {
    if (!m_nextHint) return;
    const bool isLiftFree = CountPlugged() == kVents;
    std::vector<const char*> lines;
    // With both lasers off and neither vent behind them plugged, both lines are said. With the
    // lasers on, or their vents plugged, the list stays empty and a general line takes its place.
    for (const auto& row : kButtonRows)
        if (Progress() & row.bit && !(Progress() & row.vent)) lines.push_back(row.behindIt);
    if (lines.empty()) lines = {isLiftFree ? "STR_CONTROL_ROOM_TEXT5" : "STR_CONTROL_ROOM_TEXT11"};
    m_nextHint->RemoveDialogList();
    Say(*m_nextHint, lines);
    m_nextHint->m_cameraCase = isLiftFree ? "LiftCam" : "";
}

void QGM_ControlRoom::TellNextHint() {
    ChooseNextHint();
    if (!m_nextHint) return;
    m_helpMarkerTime = 0;  // others stay only if he is near them
    m_nextHint->m_armed = 1;
    // The hint starts by itself only when the last vent is plugged; before that it is armed and
    // waits.
    m_nextHint->m_started = CountPlugged() == kVents;
}

void QGM_ControlRoom::ShowShield() {
    const size_t plugged = CountPlugged();
    if (plugged == m_shield) return;
    // The exchange hands over the old count and stores the new one. Going from 1 to 2 stops
    // "omrah_chamber_smaller" and starts "omrah_chamber_smallest"; at three nothing starts, as the
    // table has no such row.
    m_fxManager->StopEffect(kShields[std::exchange(m_shield, plugged)]);
    if (plugged < kVents)
        m_fxManager->StartEffect(kShields[plugged], std::make_unique<QGM_VectorTransformInfo>(kShieldPlace),
                                 kUntilStopped, 0);
}

// Upstairs a scene waits, and with it the fight. Whoever has beaten Darno already meets Vastor at once.
void QGM_ControlRoom::RideUp() {
    if (m_lift->m_currentWaypoint != kTop || m_lift->m_direction == QGM_DIRECTION_STOPPED || !IsPlayerOn(m_lift))
        return;
    // The lock set below stays on during the ride, so the animation is started in the first
    // picture only.
    if (!m_player->m_controlsLocked) m_player->PlayOnly("breathe", 1);
    m_player->m_speed = 0;
    m_player->m_busy = m_player->m_controlsLocked = 1;  // who stands is busy for a step only
    m_pauseEnabled = false;
    const bool isUpstairs = m_lift->m_at[QGM_POS_CURRENT].position.y > kUpstairs;
    if (isUpstairs && IsDarnoBeaten() && m_player->m_exitRoom == kNoExit) Activate();
}

// ---- The last two fights

int QGM_ControlRoom::Activate() {
    QGM_StoryRoom::Activate();
    if (!m_lift || m_shutdownRequested) return 1;
    switch (m_fight) {
        case NO_FIGHT:
            if (m_lift->m_switches[kFightSwitch]->usesLeft == 0) BeginFight(IsDarnoBeaten() ? VASTOR : DARNO);
            break;
        case AFTER_DARNO: BeginFight(VASTOR); break;
        case AFTER_VASTOR: m_bossTrigger.DistrictFinished(); break;
        case DARNO:
        case VASTOR: TakeResult(); break;
    }
    return 1;
}

void QGM_ControlRoom::BeginFight(Fight fight) {
    // Recorded before the battle starts, so that the next Activate knows whose result to take.
    m_fight = fight;
    if (fight == DARNO)
        StartStoryBattle(QGM_ROBOT_DARNO, 0, kInside);
    else
        StartStoryBattle(QGM_ROBOT_VASTOR, 0, kOutside);
}

// Whoever loses begins anew before the lift.
void QGM_ControlRoom::TakeResult() {
    if (g_battleInfo->m_result != kWon) {
        // Set before the change of area, which loads this same room again.
        g_gameData.m_respawn = kBeforeLift;
        return ChangeArea(m_room, m_district, kNoExit);
    }
    if (m_fight == VASTOR) {
        m_fight = AFTER_VASTOR;
        return TriggerCutscene(4);
    }
    m_fight = AFTER_DARNO;
    // Set before the save is opened, so a game loaded from it finds Darno beaten and RideUp goes
    // straight to Vastor.
    g_gameData.SetFlag(QGM_STORY_DARNOBEATEN, 1);
    TriggerCutscene(3);
    OpenLoadSave(QGM_SAVE_STORY, "Vastor Fight Save", nullptr, 1);  // comes before the scene
}
