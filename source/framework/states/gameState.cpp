/*
 * Runs a state's frame and its pausing. Update first answers a reset, a disc error and a timeout,
 * then either drives the open pause menu or advances the timer and looks for a reason to open one.
 * The menu's result comes back through UpdatePauseMenu, which resumes the state or asks for its
 * shutdown. Nothing is destroyed here: RequestShutdown leaves a flag that the stack acts on.
 */
#include "states/gameState.h"

#include "core/controller.h"
#include "core/frameInfo.h"
#include "debug/debugDisplay.h"
#include "effects/fxManager.h"
#include "overlays/loadingScreen.h"
#include "overlays/overlayManager.h"
#include "progress/cardControl.h"
#include "progress/cheats.h"
#include "resources/packageManager.h"
#include "sound/musicManager.h"
#include "sound/sfxManager.h"
#include "sound/speechManager.h"
#include "states/gameStateStack.h"
#include "states/pauseMenu.h"
#include "states/resetAndDisc.h"

namespace {

constexpr char kPauseEffect[] = "testblur";

}  // namespace

// The push comes in the body, after the default member values, which would otherwise overwrite the
// timeout that PushStateProper hands down. The number counts the new state too, so the bottom one
// gets [1].
QGM_GameState::QGM_GameState(const char* name) : m_overlayManager(new QGM_OverlayManager) {
    g_gameStateStack->PushStateProper(this);
    m_name = std::string(name) + " [" + std::to_string(g_gameStateStack->GetHead()) + "]";
}

QGM_GameState::~QGM_GameState() = default;

int QGM_GameState::Activate() {
    g_frame.SetGameSpeed(1, 0);
    g_cardControl->m_watchCard = false;

    // Everything falls to not needed first; the other order would also lower the packages raised
    // here.
    g_packageManager->ResetPackagePriorities(QGM_PRIORITY_NOTNEEDED);
    for (QGM_EMiscPackage package : {QGM_MISC_SFX, QGM_MISC_EFFECTS, QGM_MISC_BOOT, QGM_MISC_LOADING}) {
        if (package == QGM_MISC_SFX && g_cheatDontLoadSound) continue;
        g_packageManager->SetMiscPackagePriority(package, QGM_PRIORITY_NEEDED, 0)->m_sticky = true;
    }
    return 1;
}

int QGM_GameState::Deactivate() {
    if (g_debug.m_debugCameraOn) g_debug.ToggleDebugCamera();  // the camera to return to is the state's
    return 1;
}

void QGM_GameState::Update() {
    if (g_requestReset) RequestShutdown();
    if (g_diskErrorDetected) RecoverFromDiscError();
    // Compared before this frame's time is added: with a limit of 3 seconds and frames of 0.25 the
    // timer reaches 3.25 in the 13th frame, and the 14th asks for the shutdown.
    if (m_timeoutEnabled && m_timer > m_timeoutSeconds) RequestShutdown();

    if (m_pauseMenu && m_pauseMenu->IsActive()) {
        UpdatePauseMenu();
    } else {
        m_timer += g_frame.m_frameTime;
        const bool startPressed = IsPressed(QGM_BUTTON_START) && !g_loadingScreen->IsActive();
        // A lost pad opens the menu even under the loading screen, but not while pausing is
        // disabled.
        if (m_pauseMenu && m_pauseEnabled && (!g_controller[0].IsConnected() || startPressed)) OpenPauseMenu();
    }
    m_overlayManager->Update();
}

void QGM_GameState::RecoverFromDiscError() {
    g_speechManager->RestartCurrentStream();
    g_musicManager->RestartCurrentTrack();
    // While paused the effects stay off until ClosePauseMenu turns them on.
    if (g_currSfxManager && !m_paused) g_currSfxManager->Activate();
    g_diskErrorDetected = 0;
}

void QGM_GameState::OpenPauseMenu() {
    if (g_currFxManager) {
        QGM_FxInstance* blur = g_currFxManager->StartEffect(kPauseEffect, nullptr, kUntilStopped, 0);
        if (blur) blur->m_updateWhenPaused = 1;
    }
    if (g_currSfxManager) {
        g_currSfxManager->DeActivate();
        g_currSfxManager->PlaySfx(QGM_SFX_SELECT);
    }
    m_pauseMenu->Activate();
    m_paused = true;
}

void QGM_GameState::UpdatePauseMenu() {
    switch (m_pauseMenu->Update()) {
        case QGM_MENURESULT_BACK:
        case QGM_MENURESULT_RESUME: ClosePauseMenu(); break;
        case QGM_MENURESULT_RESTART:
            m_restartRequested = true;
            m_paused = false;
            RequestShutdown();
            break;
        // The state below the head is at m_count - 2: of three states the head is m_states[2] and
        // the battle m_states[1].
        case QGM_MENURESULT_LEAVE:
            // A team is selected for the battle below.
            if (m_kind == QGM_STATE_TEAMSELECT)
                g_gameStateStack->m_states[g_gameStateStack->m_count - 2]->RequestShutdown();
            RequestShutdown();
            break;
    }
}

void QGM_GameState::ClosePauseMenu() {
    if (g_currSfxManager) g_currSfxManager->Activate();
    if (g_currFxManager) g_currFxManager->StopEffect(kPauseEffect);
    for (const int button : {QGM_BUTTON_A, QGM_BUTTON_B}) g_controller[0].AwaitRelease(button);
    m_paused = false;
}

void QGM_GameState::EnablePause(int on) {
    m_pauseEnabled = on;
    if (!on) g_controller[0].IgnoreButton(QGM_BUTTON_START, 0.2f);
}

void QGM_GameState::DrawAll() {
    Draw();
    m_overlayManager->Draw();
}
