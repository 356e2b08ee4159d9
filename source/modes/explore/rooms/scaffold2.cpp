/*
 * Watches rolling pipes until they lie in their places, and runs a belt until the first one does.
 * Update compares them with g_pipeInfo while the room runs: pipe 0 belongs to place 0 alone, while
 * the other four may fill places 1 to 4 in any order and finish the room. The first is remembered
 * in the game data, and Init puts it back on later visits. In a finished room the block pointers
 * stay null, so Update leaves before it uses them.
 */
#include "rooms/scaffold2.h"

#include <algorithm>
#include <cmath>

#include "progress/gameData.h"
#include "resources/stringTable.h"
#include "sound/sfxManager.h"
#include "sound/sfxResource.h"

namespace {

constexpr float kNear = 1;
const _TBVector3 kBeltEnd = {1875, 2875, 4625};
constexpr float kWestOfBelt = 2125, kMiddleOfBelt = 3000;

// Whatever lies there, and looks the right way.
const struct {
    _TBVector3 place;
    int rollStates[2];
} g_pipeInfo[] = {{{1375, 2875, 5125}, {QGM_ROLL_REDTOP_BLUEZ, QGM_ROLL_BLUETOP_REDZ}},
                  {{4375, 2875, 4625}, {QGM_ROLL_REDTOP_YELLOWZ, QGM_ROLL_BLUETOP_YELLOWZ}},
                  {{5125, 2875, 5375}, {QGM_ROLL_REDTOP_BLUEZ, QGM_ROLL_BLUETOP_REDZ}},
                  {{5875, 2875, 4625}, {QGM_ROLL_REDTOP_YELLOWZ, QGM_ROLL_BLUETOP_YELLOWZ}},
                  {{5125, 2875, 3875}, {QGM_ROLL_REDTOP_BLUEZ, QGM_ROLL_BLUETOP_REDZ}}};

// Each axis may be off by less than 1, and either of the two roll states will do: at place 0 a
// pipe at x 1375.5 fits, one at 1376 does not.
bool Fits(const QGM_CollisionBlock* pipe, size_t index) {
    const auto& [place, rollStates] = g_pipeInfo[index];
    const _TBVector3 away = pipe->m_at[QGM_POS_CURRENT].position - place;
    return std::ranges::all_of(kAxes, [&](const auto axis) { return std::abs(away.*axis) < kNear; }) &&
           std::ranges::count(rollStates, pipe->m_rollState);
}

}  // namespace

int QGM_Scaffold2::Init() {
    if (!QGM_StoryRoom::Init()) return 0;
    if (IsRoomFinished()) {
        m_player->RemoveBarredAreas();
        return 1;
    }
    constexpr const char* kPipes[] = {"roll1", "roll2", "roll2;A", "roll2;B", "roll2;C"};
    for (size_t i = 0; i < m_pipes.size(); ++i)
        if (!Know(kPipes[i], m_pipes[i])) return 0;
    if (!Know("conv1;B", m_belt) || !Know("lift1;A", m_lift)) return 0;
    // RunBelt goes back to this speed after a wait. It is set before KeepFirst, whose speed of 0
    // it would otherwise undo.
    m_beltSpeed = m_belt->m_speed = 35;
    if (IsFirstPlaced()) {
        m_pipes[0]->SetPosition(g_pipeInfo[0].place, QGM_POS_CURRENT);
        m_pipes[0]->m_rollState = m_pipes[0]->m_nextRollState = g_pipeInfo[0].rollStates[0];
        KeepFirst();
    }
    return 1;
}

void QGM_Scaffold2::Update() {
    QGM_StoryRoom::Update();
    if (!Runs() || IsRoomFinished()) return;
    if (!IsFirstPlaced()) {
        // Before the check, so that the speed of 0 from PlaceFirst has the last word; from the
        // next frame on the belt isn't touched here any more.
        RunBelt();
        if (Fits(m_pipes[0], 0)) PlaceFirst();
    }
    int placed = 0;
    // Counts filled places, not pipes, and starts at 1, so the first pipe can't stand in for one
    // of the four.
    for (size_t place = 1; place < std::size(g_pipeInfo); ++place) {
        const auto pipe = std::find_if(m_pipes.begin() + 1, m_pipes.end(),
                                       [&](const QGM_CollisionBlock* block) { return Fits(block, place); });
        if (pipe == m_pipes.end()) continue;
        Fix(*pipe);
        ++placed;
    }
    if (placed < 4) return;
    m_camera.StartCameraCase("CameraCase-34", 4);
    m_lift->m_direction = QGM_DIRECTION_FORWARD;
    LetOnlySpeak("bramble, closed ring");
    FinishRoom();
}

// ---- The first pipe stays where it is, also for later visits

bool QGM_Scaffold2::IsFirstPlaced() const { return g_gameData.m_puzzleState[0] & QGM_PUZZLE_FIRSTPIPE; }

void QGM_Scaffold2::KeepFirst() {
    Fix(m_pipes[0]);
    m_belt->m_speed = 0;
    m_player->RemoveBarredAreas();
    if (QGM_HelpMarker* hint = HelpMarkerFinder("arrival"))
        hint->SayInstead(g_strings->StringNameToIndex("STR_SCAFFOLD2_TEXT6"));
}

void QGM_Scaffold2::PlaceFirst() {
    KeepFirst();
    g_gameData.m_puzzleState[0] |= QGM_PUZZLE_FIRSTPIPE;
    m_camera.StartCameraCase("CameraCase-41", 3);
    PlaySfx("liftclunk.wav");
    if (m_belt->m_movingSound) m_belt->m_movingSound->StopSample();
}

// A player at x 2500 who wants to move east by 31 is held while the belt runs; at 30, or at x
// 2125, he is not.
bool QGM_Scaffold2::HoldsJumpBack() const {
    constexpr float kEastwards = 30;
    const float x = m_player->m_at[QGM_POS_CURRENT].position.x;
    if (x <= kWestOfBelt || x >= kMiddleOfBelt || m_player->m_at[QGM_POS_DESIRED].movement.x <= kEastwards)
        return false;
    const QGM_CollisionBlock* belt = m_collision.BlockFinder("conv1;B");  // also when the room is finished
    return belt && belt->m_speed > 0;
}

// It waits for whoever fetches what it has brought.
void QGM_Scaffold2::RunBelt() {
    // Once the player is at x 2125 or further east the belt runs again, even with a block still at
    // its end.
    const bool waits =
        m_collision.BlockFinder(kBeltEnd) && m_player->m_at[QGM_POS_CURRENT].position.x < kWestOfBelt;
    m_belt->m_speed = waits ? 0 : m_beltSpeed;
}
