// What happens in a room from one picture to the next.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "bInput/pad.h"
#include "core/controller.h"
#include "core/frameInfo.h"
#include "overlays/overlayManager.h"
#include "progress/gameData.h"
#include "resources/actorResource.h"
#include "resources/packageManager.h"
#include "resources/shared.h"
#include "resources/stringTable.h"
#include "rooms/storyRoom.h"
#include "states/gameStateStack.h"
#include "states/screens.h"

constexpr float kLongestStep = 1.0f / 50;  // seconds; in longer ones a long fall would end inside the ground
constexpr int kMarkerAlpha = 250;          // of a marker in a fade area, and what it gains in a second

// Most of the returns here guard against a call that may have ended the room or put another state
// on top. The camera comes after the player, so it follows where he has got to in this picture.
void QGM_Explore::Update() {
    if (UpdateBattleSpawning()) return;
    if (!g_packageManager->FinishedLoadingNeeded()) {
        // The base class's Update isn't reached while packages load, so the waiting time is added
        // to the play time here. It doesn't count as time in the room.
        g_gameData.m_playTime += g_frame.m_frameTime;
        return;
    }
    QGM_ResourceGameState::Update();
    if (m_shutdownRequested) return;
    m_timeInRoom += g_frame.m_gameFrameTime;
    m_dialogHoldOff -= g_frame.m_gameFrameTime;
    if (!m_initialised && !WaitForScript()) return;

    if (g_gameData.m_rebuildExplore) return Restart();
    if (!m_paused) RunPicture();
    m_pauseEnabled = !m_player->m_talking && !IsFadingIn() && !m_leaving;
    if (g_gameStateStack->m_head == this) OpenWhatWaits();
    // The head is looked at again because OpenWhatWaits may have changed it; camera and hazards
    // are then left as they are.
    if (m_shutdownRequested || g_gameStateStack->m_head != this) return;
    const bool watching = m_camera.Update(0, m_paused) == QGM_CAMERA_CASE;
    // Hazards rest while the player can't react to them. This is settled at the end, so the steps
    // of the next picture go by it.
    m_collision.StopHazards(watching || m_player->m_talking || m_player->m_controlsLocked || m_player->m_frozen);
}

bool QGM_Explore::IsInterrupted() const {
    return m_shutdownRequested || IsBattleStarting() || g_gameStateStack->m_head != this;
}

void QGM_Explore::RunPicture() {
    if (UseTeamButton()) return;
    m_restartPrompt.Update();
    if (m_shutdownRequested) return;
    UseCameraButtons();
    // The effects come before the steps, which take the water areas from them.
    m_roomFx.Update();
    RunSteps();
    if (IsInterrupted()) return;
    m_player->CheckForThingsToLookAt();
    if (UseDoor()) return;

    m_hud.lives->Update();
    // During a camera case the robots' clock stands still, so their time on the screen isn't used
    // up while the case runs.
    if (m_camera.m_mode != QGM_CAMERA_CASE) m_hud.robots->Update();
    if (m_hud.battery) m_hud.battery->Update();
    m_actionIcon.Update(m_player->m_action);
    UpdateFadeIn();
    m_bossTrigger.Update();
    if (IsInterrupted()) return;
    UpdateHelpMarkers();
    UpdateAreas();
    if (!IsInterrupted()) UseTalkButton();
}

int QGM_Explore::UseTeamButton() {
    const bool asked = IsPressed(QGM_BUTTON_Y) && g_gameData.CheckFlagStatus(QGM_STORY_BATTERYEXPLAINED);
    if (!asked || m_player->m_busy || m_player->m_talking || m_leaving) return 0;
    OpenGarage();
    return 1;
}

void QGM_Explore::UseCameraButtons() {
    if (m_player->m_frozen || m_player->m_talking || m_player->m_controlsLocked) return;
    if (IsPressed(QGM_BUTTON_R)) m_camera.NextZoom();
    if (IsPressed(QGM_BUTTON_L)) m_camera.NextCamera();
}

// The camera looks a little aside, which a stick makes up for. Keys know only eighths of a turn: theirs count from
// the grid, or nobody could walk along a ledge.
static float SteerFrom(float yaw) {
    // With keys a yaw of 0.9 is 0.57 quarters, rounds to 1 and steers as 1.57; a yaw of 0.2 rounds
    // to 0.
    constexpr float kQuarter = std::numbers::pi_v<float> / 2;
    return biIsKeyboard(0) ? std::round(yaw / kQuarter) * kQuarter : yaw;
}

// A press counts in the first step only.
void QGM_Explore::RunSteps() {
    m_player->m_cameraYaw = SteerFrom(m_camera.m_yaw);
    m_collision.m_waterAreas = m_roomFx.GetWaterAreas();
    const float time = g_frame.m_gameFrameTime;
    // A picture of 1/30 second gives 1.67 and so two steps of 1/60. The 0.01 keeps a picture of
    // just 1/50 second, a trifle too long by rounding, from being cut in two. With no time passed
    // there are no steps, and the controls aren't read.
    const int steps = int(std::ceil(time / kLongestStep - 0.01f));
    for (int i = 0; i < steps && !IsInterrupted(); ++i) {
        m_collision.Update(time / float(steps));
        m_player->CheckOverlapCollision();
        m_player->SetAction();
        m_player->DoControls(i == 0);
    }
}

bool QGM_Explore::IsPlayerInAir() const {
    return m_player->m_falling || m_player->m_wasFalling || m_player->m_stomping;
}

// ---- Places

void QGM_Explore::UpdateHelpMarkers() {
    int32_t& spoken = g_gameData.m_roomState[size_t(m_district)][size_t(m_room)];
    m_player->m_nearHelpMarker = 0;
    for (size_t i = 0; i < m_helpMarkers.size(); ++i) {
        QGM_HelpMarker* marker = m_helpMarkers[i].get();
        const int32_t bit = 1 << i;
        // The order matters: a marker that speaks once and has its bit set isn't updated any more,
        // even while its dialog is still open. The end of that dialog comes through its Action
        // instead.
        if (!marker || (marker->m_sayOnce && spoken & bit) || !marker->Update(m_player)) continue;
        m_player->m_nearHelpMarker = 1;
        if (marker->m_sayOnce) spoken |= bit;
    }
}

void QGM_Explore::UpdateAreas() {
    // The search stops at the first area that holds the player, so the areas after it aren't
    // updated in that picture.
    m_player->m_inFadeArea =
        std::ranges::any_of(m_fadeAreas, [this](const auto& area) { return area && area->Update(m_player); });
    const int alpha = m_player->m_inFadeArea ? kMarkerAlpha : 0;
    // At 1/50 second the step is 5. Rounding up makes it at least 1 in very short pictures, where
    // it would otherwise be cut to 0 and the markers would never fade.
    const int step = int(std::ceil(kMarkerAlpha * g_frame.m_gameFrameTime));
    for (QGM_ActorResource* marker : m_exitMarkers)
        marker->m_alpha += std::clamp(alpha - marker->m_alpha, -step, step);

    // Once an exit has been chosen, the place to come back to stays as it is. Before that, the
    // last matching area in the list wins.
    if (m_player->m_exitRoom != kNoExit) return;
    for (const auto& area : m_respawnAreas)
        if (area && area->number > kRespawnAfterBattle && area->inArea(m_player))
            g_gameData.m_respawn = area->number;
}

// ---- X

void QGM_Explore::UseTalkButton() {
    if (m_player->m_restartPromptOpen) return;
    if (m_player->m_triggerZone == QGM_ZONE_BOSS) return m_bossTrigger.UpdateDialog();
    const bool canTalk = !m_player->m_busy && !m_collision.m_hazardsStopped && m_dialogHoldOff <= 0;
    // In the zone of a help marker X is left to the marker's own Update, so one press can't open
    // two dialogs.
    if (m_player->m_triggerZone == QGM_ZONE_NONE && canTalk && IsPressed(QGM_BUTTON_X)) RepeatRoomDialog();
}

static bool WasMoved(const QGM_CollisionBlock& block) {
    const bool canBeMoved = (block.m_pushable || block.m_rollable || block.m_sliding) &&
                            block.m_direction != QGM_DIRECTION_STOPPED;  // as where it was needed
    if (block.IsRemoved() || !canBeMoved || block.m_waypoints.size() != 1) return false;
    // The single waypoint serves as the block's starting place, and half a tile of play is allowed
    // around it.
    return bLength(block.m_at[QGM_POS_CURRENT].position - block.m_waypoints[0].position) > kTile / 2;
}

// Whoever has moved a block may have lost it: he hears how the room begins anew.
void QGM_Explore::RepeatRoomDialog() {
    const auto& keys = g_gameData.m_helpDialogs[size_t(m_district)][size_t(m_room)];
    // The hint is given only where a reset is possible and the room still has something to solve.
    const bool mayBeStuck =
        m_row.canBeReset && !IsRoomFinished() &&
        std::ranges::any_of(m_collision.m_blocks, [](const auto& block) { return WasMoved(*block); });
    if (!keys[0] && !mayBeStuck) return;
    QGM_HelpMarker& repeater = *m_helpMarkers[0];
    // The repeater is used again and again, so the lines of the last time have to go first.
    repeater.RemoveDialogList();
    for (int key : keys)
        if (key) repeater.AddDialog(key);
    if (mayBeStuck) repeater.AddDialog(g_strings->StringNameToIndex("STR_EXPLORE_PUZ_STUCK"));
    repeater.SetFinalDialog();
    // m_started stands in for the press of X in the marker's next Update; the player doesn't have
    // to press again.
    repeater.m_armed = repeater.m_started = 1;
}
