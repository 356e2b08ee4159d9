/*
 * Runs one speaking place from the messenger's coming to its leaving. Update shows the marker when
 * the player is near and turns X into Begin; from then on each call of Action brings a line, and
 * after the last one End gives player and camera back. The markers of a room share its messenger,
 * the time it still stays and the pause between dialogs, so what one marker sets there holds for
 * the others too.
 */
#include "room/helpMarker.h"

#include <algorithm>

#include "core/controller.h"
#include "core/frameInfo.h"
#include "effects/fxManager.h"
#include "progress/gameData.h"
#include "resources/shared.h"
#include "resources/stringTable.h"
#include "room/explore.h"
#include "sound/sfxManager.h"
#include "states/screens.h"

namespace {

constexpr float kStaySeconds = 5, kStayWithBossSeconds = 0.5f, kWaitForLanding = 20;
constexpr float kPause = 0.6f;  // between two dialogs
constexpr float kReadSeconds = 0.7f;
constexpr const char* kArrivals[] = {"wimbo_memail.wav", "wimbo_reportingin.wav", "wimbo_newsflash.wav"};

}  // namespace

// ---- Lines

int QGM_HelpMarker::AddDialog(int key, int) {
    m_dialog.Say(key, QGM_PORTRAIT_MARIT);
    // A key of 0 marks a free place, and there are four. A fifth line is still spoken, but X won't
    // repeat it.
    const auto free = std::ranges::find(m_keys, 0);
    if (m_rememberAsRoomDialog && free != m_keys.end()) *free = key;
    return 1;
}

void QGM_HelpMarker::RemoveDialogList() {
    m_dialog.ClearDialogList();
    m_keys = {};
}

void QGM_HelpMarker::MakeThisPrevDialog() const {
    if (m_rememberAsRoomDialog)
        g_gameData.m_helpDialogs[size_t(m_explore->m_district)][size_t(m_explore->m_room)] = m_keys;
}

void QGM_HelpMarker::SayInstead(int32_t line) {
    const auto& lastLines = g_gameData.m_helpDialogs[size_t(m_explore->m_district)][size_t(m_explore->m_room)];
    // This has to be found out before RemoveDialogList clears m_keys. The first line is enough to
    // tell whose dialog was remembered.
    const bool spokeLast = lastLines[0] == m_keys[0];
    RemoveDialogList();
    AddDialog(line);
    SetFinalDialog();
    if (spokeLast) MakeThisPrevDialog();
}

// ---- Coming and going

int QGM_HelpMarker::Update(QGM_PlayerBlock* player) {
    if (m_explore->IsFadingIn()) return 0;
    // The comparison is strict, so a radius of 0 or below is never in range.
    const bool inRange = bLength(player->m_at[QGM_POS_CURRENT].position - m_position) < m_radius;
    const bool isWanted = inRange && m_armed && !player->m_busy && !m_explore->m_bossTrigger.m_dialogRunning;
    if (isWanted) {
        // The time is filled up again in each picture in which the marker is wanted, so it really
        // runs down only after the player has gone.
        m_explore->m_helpMarkerTime = m_explore->m_bossTrigger.m_armed ? kStayWithBossSeconds : kStaySeconds;
        // A zone that is already the help zone isn't saved, or the second picture would overwrite
        // the one HideMarker has to restore.
        if (player->m_triggerZone != QGM_ZONE_HELP) player->m_previousTriggerZone = player->m_triggerZone;
        player->m_triggerZone = QGM_ZONE_HELP;
    }
    if (!m_shown && isWanted && !m_activated && !player->m_wasFalling) ShowMarker();
    if (!m_shown) return m_activated;

    const bool asked = IsPressed(QGM_BUTTON_X) || m_started || m_pending;
    if (asked && !m_activated && m_explore->m_dialogHoldOff <= 0 && !player->m_talking && !player->m_busy) {
        // Asked again in each picture until he lands, and then Begin follows. The long time set
        // meanwhile keeps the marker from leaving during the fall.
        m_pending = m_explore->IsPlayerInAir();
        if (m_pending)
            m_explore->m_helpMarkerTime = kWaitForLanding;
        else
            Begin(player);
    }
    if (!m_dialogRunning) m_explore->m_helpMarkerTime -= g_frame.m_gameFrameTime;
    // m_shown is tested again because Begin may already have hidden the marker, when there was no
    // line to say.
    if (m_shown && (!m_armed || m_radius < 0 || m_explore->m_helpMarkerTime <= 0)) HideMarker(player);
    return m_activated;
}

void QGM_HelpMarker::ShowMarker() {
    if (!m_announced) {
        m_explore->m_sfxManager->PlaySfx(kArrivals[bmRand() % std::size(kArrivals)]);
        m_explore->m_fxManager->StartRumbleEffect("helpmsgrumble", 0);
    }
    m_announced = true;
    m_shown = 1;
    m_explore->m_messenger.Come();
}

void QGM_HelpMarker::HideMarker(QGM_PlayerBlock* player) {
    m_explore->m_dialogHoldOff = kPause;
    // Cleared before the search below, or this marker would find itself among those that stay.
    m_shown = 0;
    const bool othersStay =
        std::ranges::any_of(m_explore->m_helpMarkers, [](const auto& marker) { return marker && marker->m_shown; });
    if (othersStay) return m_explore->m_messenger.Spin();
    player->m_triggerZone = player->m_previousTriggerZone;
    m_explore->m_messenger.Leave();
}

// ---- Speaking

void QGM_HelpMarker::Begin(QGM_PlayerBlock* player) {
    // A dialog that begins by itself has no press to confirm, so it makes no sound.
    if (!m_started) m_explore->m_sfxManager->PlaySfx(QGM_SFX_SELECT);
    m_started = m_dialogRunning = 1;
    m_cameraCaseStarted = m_explore->m_camera.StartCameraCase(m_cameraCase.c_str(), kWhileTalking);
    m_explore->m_messenger.Speak();
    player->PlayOnly("breathe", 1);
    // Set before Action, which clears it again through End if there is no line.
    m_activated = 1;
    player->m_talking = Action(player);
}

int QGM_HelpMarker::Action(QGM_PlayerBlock* player) {
    player->m_idleTime = 0;
    if (m_dialog.DisplayNextDialog()) {
        // A press meant for a jump or for the line before would otherwise skip this one unread.
        g_controller[0].IgnoreButton(QGM_BUTTON_A, kReadSeconds);
        player->m_talking = player->m_frozen = 1;
        return 1;
    }
    End(player);
    return 0;
}

void QGM_HelpMarker::End(QGM_PlayerBlock* player) {
    if (m_cameraCaseStarted) m_explore->m_camera.EndCurrentCameraCase();
    m_cameraCaseStarted = m_activated = m_started = m_dialogRunning = m_armed = 0;
    player->m_talking = player->m_frozen = 0;
    m_explore->m_messenger.EndSpeech();
    m_explore->m_helpMarkerTime = 0;  // others stay only if he is near them
    HideMarker(player);
    if (m_opensTeamSelection && !g_gameData.CheckFlagStatus(QGM_STORY_BATTERYEXPLAINED))
        OpenTeamSelection();
    else
        MakeThisPrevDialog();
    // HideMarker and the messenger are done by now, so a repeating marker can come again as soon
    // as the pause is over.
    m_armed = m_repeat;
}

// The garage explains the battery when it is opened between the two flags.
void QGM_HelpMarker::OpenTeamSelection() {
    g_gameData.SetFlag(QGM_STORY_EXPLAINBATTERY, 1);
    OpenGarage();
    g_gameData.SetFlag(QGM_STORY_BATTERYEXPLAINED, 1);
}

int QGM_HelpMarker::CancelAction(QGM_PlayerBlock*) {
    if (!m_dialog.DisplayPrevDialog()) return 0;
    m_explore->m_sfxManager->PlaySfx(QGM_SFX_BACK);
    return 1;
}
