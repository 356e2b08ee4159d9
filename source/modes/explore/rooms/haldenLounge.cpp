/*
 * Runs a box puzzle from its opening scene to the departure of the boxes. Init finds the blocks
 * and makes the markers and ghosts, or in a finished room just what is needed for leaving. Update
 * then drives everything once a picture: the end of the scene makes the goal reachable, the ghosts
 * glow while it is spoken, and the boxes are judged whenever the player is at rest. Four boxes in
 * the corner finish the room and give the bell its one use. The van's way along z then starts and
 * stops the engine, opens the exit and lets the boxes vanish one by one.
 */
#include "rooms/haldenLounge.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "blocks/blockSwitch.h"
#include "blocks/characterBlocks.h"
#include "core/controller.h"
#include "core/frameInfo.h"
#include "core/utilities.h"
#include "progress/gameData.h"
#include "resources/actorResource.h"
#include "resources/resourceManager.h"
#include "sound/sfxManager.h"
#include "sound/sfxResource.h"

namespace {

// The corner is everything from x 6100 on and up to height 800. The goals below lie within it, at
// x 6125 and heights 250 and 500.
constexpr float kCornerX = 6100, kCornerTop = 800, kUpstairs = 500;
constexpr float kNear = 2;
// Two stacks side by side, at z 3375 and z 3625, each with one box at height 250 and one at 500.
// Entry i is the place of ghost i.
const _TBVector3 kGoal[] = {{6125, 250, 3375}, {6125, 250, 3625}, {6125, 500, 3625}, {6125, 500, 3375}};

struct TilePoint {
    int x, z;
};
// These tiles are hopeless at any height, those of the second list only above kUpstairs.
constexpr TilePoint kHopeless[] = {{19, 19}, {20, 19}, {21, 19}, {22, 19}, {23, 19},
                                   {19, 12}, {20, 12}, {21, 12}, {22, 12}, {23, 12}};
constexpr TilePoint kHopelessUpstairs[] = {{19, 18}, {20, 18}, {21, 18}, {19, 17}, {19, 14}, {19, 13},
                                           {23, 15}, {23, 16}, {23, 17}, {23, 18}, {16, 17}};

constexpr float kGlowSpeed = 3;  // radians a second
constexpr int kGlow = 100;

constexpr float kVanHeard = 1900, kVanStops = 3800, kBrakingWay = 250;
constexpr float kSlowest = 0.2f, kBraking = 0.03f;
constexpr float kExitSeen = 750, kHidden = -10;
constexpr float kHearing = 40;  // tiles
constexpr float kTelevision[4] = {3600, 425, 4725, 1};

constexpr float kBellShown = 2.5f;
constexpr float kWholeRoom = 20000, kLateSeconds = 30;
constexpr int kGoalSeen = 1;  // of the lounge's word in the story

// Accepts null, so callers needn't check whether their marker was found. Both fields are cleared,
// since a marker such as the goal has m_repeat set as well.
void Silence(QGM_HelpMarker* marker) {
    if (marker) marker->m_repeat = marker->m_armed = 0;
}

}  // namespace

int BlockOnInvalidTile(const QGM_CollisionBlock* box) {
    const _TBVector3 foot = box->GetPosition();
    const auto isThere = [&](const TilePoint& tile) {
        // A box has to be within 2 units of the middle of the tile on both axes, so one that is
        // still sliding from tile to tile isn't taken for lost.
        return std::abs(foot.x - (float(tile.x) + 0.5f) * kTile) < kNear &&
               std::abs(foot.z - (float(tile.z) + 0.5f) * kTile) < kNear;
    };
    return std::ranges::any_of(kHopeless, isThere) ||
           (foot.y > kUpstairs && std::ranges::any_of(kHopelessUpstairs, isThere));
}

// ---- Start

QGM_HaldenLounge::QGM_HaldenLounge(const char* name)
    : QGM_StoryRoom(name), m_television(AddSound("television.wav")) {}

int QGM_HaldenLounge::Init() {
    if (!QGM_StoryRoom::Init()) return 0;
    // Made before the test for a finished room, because RemindOfVan needs it on later visits too.
    m_late = AddSilentMarker({"STR_HALDEN_LOUNGE_TEXT7"}, kWholeRoom);
    // In a finished room the boxes, ghosts, bell and van stay null. Update relies on this order:
    // it returns before the puzzle is watched, and MoveVan does nothing without a van.
    if (IsRoomFinished()) {
        ShowExit(kExitSeen);
        return 1;
    }
    if (QGM_CollisionBlock* garno = FindBlock("GARNO_PICKUP"))
        static_cast<QGM_NPCBlock*>(garno)->SetDefaultAnim("breathesitting");
    Know("CAR;A", m_van);
    ShowExit(kHidden);
    m_engine = AddSound("enginelp.wav");
    // The assignment is also the result: the room is marked as not initialised and 0 is returned.
    if (!PrepareBoxes()) return m_initialised = 0;
    PrepareGoal();
    return 1;
}

int QGM_HaldenLounge::PrepareBoxes() {
    // The names run from StackBlock01 to StackBlock04. All four must be found, since WatchBoxes
    // and IsBadStack use them without a test for null.
    for (size_t i = 0; i < m_boxes.size(); ++i)
        if (!Know(("StackBlock0" + std::to_string(i + 1)).c_str(), m_boxes[i])) return 0;
    Know("Completed Switch;A", m_bell);
    // The bell can't be used until Solve gives it one use.
    UseBell(0);
    m_aside = AddSilentMarker({"STR_HALDEN_LOUNGE_GETOUTOFWAY"}, 1200);
    m_badStack = AddSilentMarker({"STR_HALDEN_LOUNGE_BROKEPUZZLE2BLOC"}, 2000);
    m_door = AddSilentMarker({"STR_HALDEN_LOUNGE_TEXT6"}, kWholeRoom);
    if (m_door) m_door->m_started = 1;
    m_restart.Init(this, 2000);
    return 1;
}

// The marker of the script stays out of reach until the scene is over.
void QGM_HaldenLounge::PrepareGoal() {
    m_goal = HelpMarkerFinder("DIALOG AREA-20");
    if (!m_goal) return;
    // The radius of 0 keeps the player out of reach and also tells EndScene that its work is still
    // to be done.
    m_goal->m_radius = 0;
    m_goal->m_repeat = 1;
    m_goal->m_started = !(g_gameData.m_puzzleState[1] & kGoalSeen);
    m_goal->m_cameraCase = "stackExample";
    constexpr uint32_t kFlags = QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED | QGM_ACTOR_ENVIRONMENT;
    for (size_t i = 0; i < m_ghosts.size(); ++i) {
        QGM_ActorResource* ghost =
            g_resourceManager->AddResource(new QGM_ActorResource(PackageOfRoom(), "cardbox.obe", nullptr, kFlags));
        // The ghosts start out invisible, and ShowGoal sets their alpha from then on. Both
        // positions are filled, so that there is no way from one to the other to be travelled.
        ghost->m_faded = true;
        ghost->m_alpha = 0;
        kGoal[i].Store(ghost->m_nextPosition);
        kGoal[i].Store(ghost->m_position);
        m_ghosts[i] = ghost;
    }
}

// ---- Once a picture

void QGM_HaldenLounge::Update() {
    QGM_StoryRoom::Update();
    if (!Runs()) return;
    PlayTelevision();
    MoveVan();
    // This must come before the test for a finished room: the bell that calls the van works only
    // after Solve, and by then the room is finished.
    if (m_vanHasStopped) LoadBoxes();
    if (IsPlayerOn(m_bell)) Silence(m_aside);
    if (IsRoomFinished()) return RemindOfVan();
    EndScene();
    ShowGoal();
    m_restart.Update();
    CheckDoor();
    WatchBoxes();
}

// Garno has gone when the scene is over, and the goal is shown.
void QGM_HaldenLounge::EndScene() {
    // The radius is 0 until this has run once and 2500 afterwards, so the rest happens a single
    // time.
    if (!m_goal || m_goal->m_radius != 0 || g_gameData.GetCutsceneNumber(-1, -1) != -1) return;
    QGM_CollisionBlock* garno = m_collision.BlockFinder("GARNO_PICKUP");
    if (garno) garno->Remove();
    m_goal->m_radius = 2500;
    g_gameData.m_puzzleState[1] |= kGoalSeen;
}

void QGM_HaldenLounge::PlayTelevision() {
    // The flag is swapped in the test itself, so the sound is started in the first picture that
    // runs and not again.
    if (!std::exchange(m_televisionRuns, true)) m_television->PlaySfx(1.3f, 1, 0, 1, kTelevision, kHearing);
}

void QGM_HaldenLounge::ShowGoal() {
    const bool shows = m_goal && m_goal->m_armed && m_goal->m_dialogRunning;
    // The glow swings between -100 and 100, and ghosts and boxes fade against each other: at a
    // sine of 0.5 it is 50, which gives the ghost an alpha of 150 and the box one of 50. At 3
    // radians a second a full swing takes about 2.1 seconds.
    const int glow = int(std::sin(m_phase) * float(kGlow));
    for (size_t i = 0; i < m_ghosts.size(); ++i) {
        if (m_ghosts[i]) m_ghosts[i]->m_alpha = shows ? kGlow + glow : 0;
        if (!m_boxes[i] || !m_boxes[i]->m_actor) continue;
        m_boxes[i]->m_actor->m_faded = shows;
        m_boxes[i]->m_actor->m_alpha = kGlow - glow;
    }
    if (shows) m_phase += kGlowSpeed * g_frame.m_frameTime;
}

// ---- The van

void QGM_HaldenLounge::MoveVan() {
    if (!m_van || !m_van->m_moving) return;
    const float z = m_van->m_at[QGM_POS_CURRENT].position.z;
    // The exchange stands behind the comparison, so the flag isn't set before the van has passed
    // the mark. The same holds for the stop below.
    if (z > kVanHeard && !std::exchange(m_engineRuns, true))
        m_engine->PlaySfx(1, 1, 0, 1, m_van->m_soundPosition, kHearing);
    if (z > kVanStops && !std::exchange(m_vanHasStopped, true)) {
        m_engine->StopSample();
        m_sfxManager->PlayPosSfx("enginestop.wav", m_van->m_soundPosition, 1, 1, 0);
        ShowExit(kExitSeen);
    }
    // Over the last 250 units the speed is drawn towards 0.2 and not towards 0, so that the van
    // still gets to its end.
    if (m_van->m_at[QGM_POS_DESIRED].position.z - z < kBrakingWay)
        m_van->m_speed = utilAngleSlerp(m_van->m_speed, kSlowest, kBraking);
}

// One box after another goes aboard, those on top first.
void QGM_HaldenLounge::LoadBoxes() {
    constexpr float kEach = 0.35f;
    m_loadingSeconds += g_frame.m_gameFrameTime;
    if (m_loadingSeconds < kEach) return;
    m_loadingSeconds = 0;
    const auto height = [](const QGM_CollisionBlock* box) { return box ? box->GetPosition().y : 0; };
    // A null box counts as height 0, so it is chosen only when no other lies higher, and then
    // nothing is loaded.
    QGM_CollisionBlock* box = *std::ranges::max_element(m_boxes, {}, height);
    if (!box) return;
    m_collision.GenerateDustCloud(box->GetPosition(), 0);
    m_sfxManager->PlaySfx("explore\\cardboardboxdrop.wav");
    box->Remove();
}

void QGM_HaldenLounge::ShowExit(float radius) {
    for (const auto& area : m_fadeAreas)
        if (area && area->name == "FADE AREA-20") area->radius = radius;
}

void QGM_HaldenLounge::RemindOfVan() {
    // Counts from the moment the room is finished, or from entering it if it already was, and not
    // from the start of the puzzle.
    m_finishedSeconds += g_frame.m_frameTime;
    if (m_late && m_finishedSeconds > kLateSeconds) std::exchange(m_late, nullptr)->m_armed = 1;
}

// ---- The puzzle

// Whoever tries to push a box out of the room is told that it stays here.
void QGM_HaldenLounge::CheckDoor() {
    // The player has pressed the button but his destination isn't valid. The flag makes this count
    // once, even if there is no marker to arm.
    if (m_doorTried || !IsPressed(QGM_BUTTON_B) || m_player->CheckDestinationValid()) return;
    m_doorTried = true;
    if (m_door) m_door->m_armed = 1;
}

void QGM_HaldenLounge::WatchBoxes() {
    int inCorner = 0;
    for (QGM_CollisionBlock* box : m_boxes) {
        const _TBVector3 place = box->GetPosition();
        if (place.x < kCornerX || place.y > kCornerTop) continue;
        // A box in the corner is locked there. IsBadStack depends on this, as it passes over lower
        // boxes that can't be pushed.
        box->m_pushable = 0;
        ++inCorner;
    }
    // The boxes are judged only when the player has finished his move. Success is tested before
    // m_broken, so four boxes in the corner win in any case.
    if (m_player->m_busy) return;
    if (inCorner == int(m_boxes.size())) return Solve();
    if (m_broken) return;
    if (std::ranges::any_of(m_boxes, BlockOnInvalidTile)) {
        m_broken = true;
        m_restart.Make(m_player->GetPosition());
        Silence(m_goal);
    } else if (IsBadStack(inCorner)) {
        m_broken = true;
        Arm(m_badStack);
        Silence(m_goal);
    }
}

// Two that stand on each other outside the corner are hopeless once the others can't make up for them.
bool QGM_HaldenLounge::IsBadStack(int inCorner) const {
    constexpr float kUpper = 390;
    int stacks = 0;
    for (const QGM_CollisionBlock* lower : m_boxes) {
        for (const QGM_CollisionBlock* upper : m_boxes) {
            const _TBVector3 foot = lower->GetPosition(), place = upper->m_at[QGM_POS_CURRENT].position;
            // Each ordered pair adds 0 or 1. In a stack with boxes at 250 and 500 just one order
            // counts, because the upper one must be above 390.
            stacks += lower != upper && lower->m_pushable && std::abs(place.x - foot.x) < kNear &&
                      std::abs(place.z - foot.z) < kNear && place.y > kUpper;
        }
    }
    // Two stacks take up all four boxes. One stack with two boxes in the corner leaves no loose
    // box to help, whereas with one in the corner there is still a loose one, and the puzzle goes
    // on.
    return stacks == 2 || (stacks == 1 && inCorner == 2);
}

void QGM_HaldenLounge::Solve() {
    UseBell(1);
    m_camera.StartCameraCase("bell", kBellShown);
    Arm(m_aside);
    Silence(m_goal);
    // From the next picture on Update takes the branch for a finished room, so Solve isn't reached
    // again.
    FinishRoom();
}

void QGM_HaldenLounge::Arm(QGM_HelpMarker* marker) {
    if (!marker) return;
    // The marker is moved to the player, so that he is within its reach wherever he stands.
    marker->m_position = m_player->GetPosition();
    marker->m_armed = 1;
}

void QGM_HaldenLounge::UseBell(int times) {
    if (!m_bell) return;
    for (const auto& record : m_bell->m_switches) record->usesLeft = times;
}
