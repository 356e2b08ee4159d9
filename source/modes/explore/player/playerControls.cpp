// Buttons, and the move that fits what he does.
#include <algorithm>
#include <cmath>
#include <string>

#include "bMaths/random.h"
#include "blocks/collisionSystem.h"
#include "core/controller.h"
#include "core/utilities.h"
#include "player/playerBlock.h"
#include "progress/gameData.h"
#include "resources/actorResource.h"
#include "room/explore.h"
#include "sound/sfxManager.h"

namespace {

constexpr float kIdleSeconds = 14.23f;
constexpr float kJumpRise = 0.39f;  // seconds
constexpr float kStompRise = 0.3f;  // seconds
constexpr float kStompDrop = 1;     // seconds of a fall, whose speed it begins with
constexpr float kStompShake = 23;
constexpr float kPageSeconds = 0.3f;  // before the next line may be asked for

// Lorna has two, and doesn't know the first name.
constexpr const char* kIdleMoves[2][3] = {{"idle", "idle2", "idle"}, {"idle1", "idle2", "idle3"}};

constexpr const char* kStepMoves[] = {"breathe", "walk", "run"};  // by QGM_EMoveState

// From each move: below the first stick he stands, and above the second one he runs. He keeps what he does between
// two limits, so that a shaky thumb doesn't change it all the time.
constexpr struct { float stand, run; } kStepSticks[] = {{0.15f, 0.65f}, {0.1f, 0.65f}, {0.1f, 0.5f}, {0.1f, 0.5f}};

}  // namespace

void QGM_PlayerBlock::DoControls(bool firstStep) {
    if (m_controlsLocked || m_talking || m_frozen) m_stick = 0;
    CountIdleTime();
    const bool talked = m_talking;
    if (!m_frozen && firstStep && IsPressed(QGM_BUTTON_B))
        Use();
    else if (!m_frozen && IsHeld(QGM_BUTTON_B))
        KeepPushing();
    if (firstStep && IsPressed(QGM_BUTTON_A) && !m_system->m_hazardsStopped && !m_jumping && Jump()) {
        PlayOnly("jump", 0);
        PlayVoice("jump", 0.7f, 0.8f + 0.2f * bmRandShare());
        m_stomping = 0;
        m_falling = m_wasFalling = 1;
    }
    if (!m_falling && !m_wasFalling) m_jumping = 0;
    if (firstStep && talked && m_talking && !m_restartPromptOpen) TurnPages();
    if (!m_hurtState) ChooseMove();
    HearCarriedBlock();
}

void QGM_PlayerBlock::PlayVoice(const char* sound, float volume, float pitch) const {
    PlaySfx((m_soundFolder + "\\" + sound + ".wav").c_str(), volume, pitch);
}

void QGM_PlayerBlock::CountIdleTime() {
    if (m_busy || m_stick > 0 || IsHeld(QGM_BUTTON_A) || IsHeld(QGM_BUTTON_B)) m_idleTime = 0;
    m_idleTime += m_system->m_stepTime;
    if (m_idleTime < kIdleSeconds) return;
    m_idleTime = 0;
    PlayOnly(kIdleMoves[g_gameData.m_character == 1][bmRand() % (g_gameData.m_character == 1 ? 3 : 2)], 0);
}

// ---- Jumps and stomps

int QGM_PlayerBlock::Jump() {
    if (m_busy || m_controlsLocked || m_talking) return 0;
    m_speedRatio = {1, 1, 1};
    m_jumping = 1;
    m_fallTime = -kJumpRise;
    return 1;
}

int QGM_PlayerBlock::Stomp() {
    if (m_busy || m_controlsLocked || m_talking || m_stomping) return 0;
    m_stick = 0;
    PlayOnly("stomp", 0);
    m_action = QGM_PLAYER_NOACTION;
    m_fallTime = -kStompRise;
    m_falling = m_wasFalling = m_stomping = m_busy = 1;
    return 1;
}

// A short rise, a fast drop, and the landing, which breaks what can be broken.
void QGM_PlayerBlock::ContinueStomp() {
    if (m_falling) {
        if (IsActing()) return;
        PlayOnly("stompfall", 1);
        m_fallTime = kStompDrop;
        m_busy = 1;
    } else if (m_wasFalling) {
        if (m_shake) *m_shake = kStompShake;
        m_jumping = 0;
        PlayOnly("stompland", 0);
        PlaySfx("explore\\stomp.wav");
        if (m_actor) m_actor->HandleAnimEvent(nullptr, QGM_ANIMEVENT_WALKRIGHT, nullptr);
        PlayVoice("jump", 0.7f, 0.9f + 0.1f * bmRandShare());
    } else if (!IsActing()) {
        m_busy = m_stomping = 0;
    }
}

// ---- Moves

void QGM_PlayerBlock::ChooseMove() {
    if (m_stomping) return ContinueStomp();
    if (m_falling) {
        m_jumping = 1;
        if (!m_wasFalling || !IsActing()) PlayOnly("jumpfall", 1);
    } else if (m_wasFalling) {
        PlayVoice("jumpland", 0.6f, 0.9f + 0.1f * bmRandShare());
        PlayOnly("jumpland", 0);
        m_moveState = QGM_MOVE_LANDED;
        ChooseStep();  // at once, or he would halt
    } else if (!m_busy && !m_jumping) {
        ChooseStep();
    }
}

void QGM_PlayerBlock::ChooseStep() {
    if (!IsActing()) m_moveState = m_moveState == QGM_MOVE_STANDING ? QGM_MOVE_STANDING : QGM_MOVE_LANDED;

    const int before = m_moveState;
    const auto [stand, run] = kStepSticks[before];
    m_moveState = m_stick < stand ? QGM_MOVE_STANDING : m_stick > run ? QGM_MOVE_RUNNING : QGM_MOVE_WALKING;
    if (m_moveState == before) return;
    if (m_moveState == QGM_MOVE_STANDING && before == QGM_MOVE_LANDED) return;  // the landing goes on
    if (before == QGM_MOVE_STANDING) m_facing = StickHeading();
    PlayOnly(kStepMoves[m_moveState], 1);
}

// ---- Dialogs

void QGM_PlayerBlock::Talk() {
    if (m_talking) return;
    PlayPresetSfx(QGM_SFX_SELECT);
    PlayOnly("breathe", 1);
    m_talking = m_target->Action();
    m_stick = 0;  // or he would turn away
    const _TBVector3 way = m_target->m_at[QGM_POS_CURRENT].position - m_at[QGM_POS_CURRENT].position;
    m_facing = utilAabs(std::atan2(way.x, -way.z));
}

// Whoever froze him speaks; otherwise it is the one in front of him.
void QGM_PlayerBlock::TurnPages() {
    const bool next = IsPressed(QGM_BUTTON_A);
    if (!next && !IsPressed(QGM_BUTTON_B)) return;
    g_controller[0].IgnoreButton(next ? QGM_BUTTON_A : QGM_BUTTON_B, kPageSeconds);
    if (next) PlayPresetSfx(QGM_SFX_SELECT);
    if (!m_frozen && m_target) {
        if (next)
            m_talking = m_target->Action();
        else
            m_target->CancelAction();
    }
    for (const auto& marker : m_explore->m_helpMarkers) {
        if (!m_frozen || !marker || !marker->m_dialogRunning) continue;
        if (next)
            m_talking = marker->Action(this);
        else
            marker->CancelAction(this);
    }
}
