// What B does to the block in front of him.
#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

#include "bMaths/pi.h"
#include "blocks/characterBlocks.h"
#include "blocks/collisionSystem.h"
#include "core/utilities.h"
#include "player/playerBlock.h"
#include "progress/gameData.h"
#include "room/explore.h"
#include "sound/sfxResource.h"

namespace {

constexpr float kReach = 0.35f * kTile, kTalkReach = 0.8f * kTile;
constexpr float kLevelWithHim = 248;  // units of height that both share
constexpr float kPushSpeed = 3;       // tiles a second, at least

struct Side {
    _TBVector3 way;
    float heading;
    int sideAxis;  // across the way
};

// The faces of QGM_EFaces; nobody pushes upwards or downwards.
const Side kSide[] = {{{-1, 0, 0}, 1.5f * kPi, 2}, {{1, 0, 0}, 0.5f * kPi, 2}, {}, {},
                      {{0, 0, -1}, 0, 0},          {{0, 0, 1}, kPi, 0}};

// What a cube shows after it was rolled along z, and along x.
constexpr int kRolled[QGM_ROLL_COUNT][2] = {
    {QGM_ROLL_BLUETOP_REDZ, QGM_ROLL_YELLOWTOP_BLUEZ}, {QGM_ROLL_YELLOWTOP_REDZ, QGM_ROLL_BLUETOP_YELLOWZ},
    {QGM_ROLL_REDTOP_YELLOWZ, QGM_ROLL_BLUETOP_REDZ},  {QGM_ROLL_BLUETOP_YELLOWZ, QGM_ROLL_REDTOP_BLUEZ},
    {QGM_ROLL_REDTOP_BLUEZ, QGM_ROLL_YELLOWTOP_REDZ},  {QGM_ROLL_YELLOWTOP_BLUEZ, QGM_ROLL_REDTOP_YELLOWZ}};

}  // namespace

// ---- Which block, and what can be done with it

int QGM_PlayerBlock::CheckDestinationValid() const {
    // Without a target nothing is barred, and the result is 1. A block that is off a listed place
    // by a fraction of a unit isn't barred either.
    return std::ranges::none_of(m_barredPushes, [&](const QGM_BarredPush& barred) {
        if (!m_target || barred.face != m_facingFace) return false;
        const _TBVector3 away = m_target->m_at[QGM_POS_CURRENT].position - barred.position;
        return away.x == 0 && away.y == 0 && away.z == 0;
    });
}

// People hear him from a step away, also when he looks a little past them.
QGM_CollisionBlock* QGM_PlayerBlock::GetListener() const {
    constexpr float kPast = kPi / 3;
    QGM_CollisionBlock* listener = nullptr;
    // The limit is also the first value to beat: whoever is 60 degrees or more off his heading is
    // never chosen, and each one found narrows the angle for the next.
    float least = kPast;
    for (QGM_CollisionBlock* block : m_near) {
        if (block->m_kind != QGM_BLOCK_NPC || Overlap(block, 1) < kLevelWithHim) continue;
        const _TBVector3 way = block->m_at[QGM_POS_CURRENT].position - m_at[QGM_POS_CURRENT].position;
        const bool isNear = std::hypot(way.x, way.z) < kTalkReach + m_halfSize.x + block->m_halfSize.x;
        // Headings start at -z and grow towards +x, as in kSide: a way of (1, 0, 0) gives atan2(1,
        // 0), a quarter turn, which is the heading of XMAX.
        const float past = std::abs(utilFindShortestAngleSigned(std::atan2(way.x, -way.z), m_facing));
        if (!isNear || past >= least || static_cast<QGM_NPCBlock*>(block)->m_talkOnApproach) continue;
        listener = block;
        least = past;
    }
    return listener;
}

// Of all within his reach the one that he faces most.
QGM_CollisionBlock* QGM_PlayerBlock::GetFacingBlock() {
    const Side& side = kSide[m_facingFace];
    // Only his scratch position goes ahead by the reach, and the collision test uses that one, so
    // he himself stays where he is. SetAction has ruled out QGM_FACE_NONE before kSide is read.
    SetPosition(m_at[QGM_POS_CURRENT].position + side.way * kReach, QGM_POS_SCRATCH);
    QGM_CollisionBlock* best = nullptr;
    for (QGM_CollisionBlock* block : m_near) {
        if (block->IsRemoved() || !QGM_CollisionSystem::CompareColTypes(block, this)) continue;
        if (!QGM_CollisionSystem::CheckCollision(block, QGM_POS_CURRENT, this, QGM_POS_SCRATCH)) continue;
        if (Overlap(block, 1) < kLevelWithHim) continue;
        // Between two neighbours the one that covers more of his width wins; if both cover the
        // same, the earlier one in m_near stays.
        if (!best || Overlap(block, side.sideAxis) > Overlap(best, side.sideAxis)) best = block;
    }
    return best;
}

void QGM_PlayerBlock::SetAction() {
    m_action = QGM_PLAYER_NOACTION;
    // The action is dropped in every step, but here the target is kept: SetBlockSliding still
    // needs it in the middle of a slide's animation.
    if (m_frozen || m_busy || m_talking) return;  // whom he talks to stays his target
    if (m_explore && m_explore->IsInterrupted()) return;
    m_target = nullptr;
    if (m_falling || m_wasFalling) return;
    if (m_facingFace != QGM_FACE_NONE) m_target = GetFacingBlock();
    // The test moves nothing yet. A block that he can't stand squarely in front of is given up,
    // and someone to talk to is looked for instead.
    if (!m_target || !SnapToTileCenter(1)) {
        m_target = GetListener();
        if (!m_target) return;
    }
    m_action = ChooseAction();
}

int QGM_PlayerBlock::ChooseAction() {
    if (m_target->m_kind == QGM_BLOCK_NPC) {
        auto* character = static_cast<QGM_NPCBlock*>(m_target);
        // The flag is cleared as it is read, so this person starts a talk by himself only once;
        // after that it takes B.
        if (std::exchange(character->m_talkOnApproach, 0)) Talk();
        return QGM_PLAYER_TALK;
    }
    if (m_target->m_kind == QGM_BLOCK_ROBOT && m_target->m_direction != QGM_DIRECTION_STOPPED) {
        m_target->Action();
        return QGM_PLAYER_NOACTION;
    }
    if (m_target->m_fence) {
        m_target = nullptr;
        return QGM_PLAYER_NOACTION;
    }
    if (!m_target->CanBePushed() || !CheckDestinationValid()) return QGM_PLAYER_PUSHFAIL;
    m_facing = kSide[m_facingFace].heading;
    // m_facingFace is the way he looks, and so also the far side of the block. If something
    // touches it there, the block can only go on top.
    if (m_target->Touches(m_facingFace)) return CanStack() ? QGM_PLAYER_STACK : QGM_PLAYER_PUSHFAIL;
    const _TBVector3 next = m_target->m_at[QGM_POS_CURRENT].position + kSide[m_facingFace].way * kTile;
    if (!m_system->CheckPositionValid(next, m_target, nullptr)) return QGM_PLAYER_PUSHFAIL;
    return m_target->m_sliding ? QGM_PLAYER_SLIDE : m_target->m_rollable ? QGM_PLAYER_ROLL : QGM_PLAYER_PUSH;
}

// On top of what stands behind the block, unless that moves.
int QGM_PlayerBlock::CanStack() const {
    // Stack lifts the block first and then pushes it on, so both places must be free: for a block
    // at (0, 0, 0) that goes towards XMAX, these are (0, kTile, 0) and (kTile, kTile, 0).
    if (m_target->m_sliding) return 0;
    for (const QGM_CollisionBlock* behind : m_target->m_touching[m_facingFace]) {
        if (behind->Travels() && behind->m_direction != QGM_DIRECTION_STOPPED &&
            (behind->m_kind == QGM_BLOCK_HAZARD || behind->m_moving || behind->m_pusher))
            return 0;
    }
    const _TBVector3 above = m_target->m_at[QGM_POS_CURRENT].position + _TBVector3(0, kTile, 0);
    return m_system->CheckPositionValid(above, m_target, nullptr) &&
           m_system->CheckPositionValid(above + kSide[m_facingFace].way * kTile, m_target, nullptr);
}

// Where he stands to move the block: in the middle of the tile in front of it, on firm ground.
int QGM_PlayerBlock::SnapToTileCenter(char testOnly) {
    _TBVector3 place = m_target->m_at[QGM_POS_CURRENT].position - kSide[m_facingFace].way * kTile;
    place.y = m_at[QGM_POS_CURRENT].position.y;
    if (!m_system->CheckPositionValid(place, this, nullptr)) return 0;
    // This test has to fail: if the place a tile lower is free, there is no ground to stand on.
    if (m_system->CheckPositionValid(place - _TBVector3(0, kTile, 0), this, nullptr)) return 0;
    if (!testOnly) {
        // The figure takes over the distance that the block jumps, so that nothing is seen to
        // jump. From x = 110 to a place at 100 it gets 10 more, which PlaceFigure shrinks to 7.5
        // after a 60th of a second. This must come before SetPosition, which overwrites the old
        // place.
        m_figureOffset = m_figureOffset + m_at[QGM_POS_CURRENT].position - place;
        SetPosition(place, QGM_POS_CURRENT);
    }
    return 1;
}

// ---- Doing it

// Returns what was done.
int QGM_PlayerBlock::PerformAction() {
    using Perform = int (QGM_PlayerBlock::*)();
    // The rows follow QGM_EPlayerAction, and the assertion below checks their number but not their
    // order. Talking has no function here: its action is returned as it is, and PlayAction starts
    // the dialog.
    constexpr Perform kPerform[] = {nullptr,
                                    &QGM_PlayerBlock::Push,
                                    &QGM_PlayerBlock::Slide,
                                    nullptr,
                                    &QGM_PlayerBlock::Stack,
                                    &QGM_PlayerBlock::Roll,
                                    &QGM_PlayerBlock::PushFail};
    static_assert(std::size(kPerform) == QGM_PLAYER_ACTIONS);
    if (m_busy || m_falling || m_controlsLocked) return QGM_PLAYER_NOACTION;
    const Perform perform = kPerform[m_action];
    if (!perform) return m_action;
    // An action that returns 0 leaves him where he is and free to act. Snapping may follow the
    // action although Stack has raised the block by then, since the place takes its height from
    // him.
    if (!(this->*perform)()) return QGM_PLAYER_NOACTION;
    SnapToTileCenter(0);
    m_facing = kSide[m_facingFace].heading;
    m_busy = 1;
    return m_action;
}

// He himself goes along by his animation.
int QGM_PlayerBlock::Push() {
    // A block that is faster already keeps its speed: 2 becomes 3, and 5 stays 5.
    m_target->m_speed = std::max(m_target->m_speed, kPushSpeed);
    m_target->SetMovement(m_facingFace, QGM_POS_CURRENT, QGM_POS_DESIRED);
    return 1;
}

// Lorna takes a run-up: her animation tells when the block begins to slide.
int QGM_PlayerBlock::Slide() {
    if (g_gameData.m_character == 1) SetBlockSliding();
    return 1;
}

void QGM_PlayerBlock::SetBlockSliding() {
    // The block may have been removed during the run-up; LetGoOf has then cleared the target.
    if (!m_target || m_facingFace == QGM_FACE_NONE) return;
    m_target->SetMovement(m_facingFace, QGM_POS_CURRENT, QGM_POS_DESIRED);
    if (m_target->m_movingSound) m_target->m_movingSound->PlayLoadedSfx();
}

void QGM_PlayerBlock::TurnTargetOver() {
    // The column depends on the axis alone, so a roll to either side along x gives the same state.
    m_target->m_nextRollState = kRolled[m_target->m_nextRollState][kSide[m_facingFace].way.x != 0];
}

int QGM_PlayerBlock::Roll() {
    // He can't roll a block while he stands on a running conveyor. This is asked before the block
    // is turned, so a refusal changes nothing.
    for (const QGM_CollisionBlock* below : m_touching[YMIN])
        if (below->m_conveyor && below->m_speed > 0) return 0;
    TurnTargetOver();
    return Push();
}

int QGM_PlayerBlock::Stack() {
    if (m_target->m_rollable) TurnTargetOver();
    const _TBVector3 above = m_target->m_at[QGM_POS_CURRENT].position + _TBVector3(0, kTile, 0);
    // The block has to be up there before Push, whose movement starts from the current position.
    m_target->SetPosition(above, QGM_POS_CURRENT);
    return Push();
}

int QGM_PlayerBlock::PushFail() {
    // Tells whether he strains in vain: he does at a block of a kind that moves but has no room
    // now, and not at a barred or a fixed one.
    return CheckDestinationValid() && (m_target->m_pushable || m_target->m_rollable || m_target->m_sliding);
}
