/*
 * Puts up a board of three texts for a mode that can't be played yet: the constructor lays it out
 * and sets the timeout, and Update ends it at a press of A or B on the first pad. Each activation
 * also looks at the state beneath, and when that is such a board too, the upper one asks to be
 * shut down.
 */
#include "app/nextStates.h"

#include "bKernel/log.h"
#include "core/controller.h"
#include "overlays/menuLook.h"
#include "overlays/overlayManager.h"
#include "resources/fileResources.h"
#include "resources/resourceManager.h"
#include "sound/sfxManager.h"
#include "states/gameStateStack.h"

constexpr float kShownSeconds = 5;

QGM_AbsentGameState::QGM_AbsentGameState(const char* name, int kind, const char* mode)
    : QGM_ResourceGameState(name, kind),
      m_ground(g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_BOOT, "main_grad.bmp")) {
    constexpr uint32_t kCapitals = QGM_TEXT_UPPER | QGM_TEXT_SHADOW;
    auto* set = AddSet(*m_overlayManager, "Board");
    AddText(set, {0, 30, kCapitals, kMenuRed, 1.4f, 1.4f}, mode);
    AddText(set, {0, -20, 0, kMenuRed}, "STR_NOTYET");
    AddText(set, {0, -200, kCapitals}, "STR_HELP_TEXT_SELBACK");
    m_timeoutEnabled = true;
    m_timeoutSeconds = kShownSeconds;
}

// Of two that lie on each other, the lower one has the board.
int QGM_AbsentGameState::Activate() {
    QGM_ResourceGameState::Activate();
    EnablePause(0);
    // With a head of 3 this is m_states[1]; with a head of 1 it is -1 and there is nothing to look
    // at.
    const int below = g_gameStateStack->GetHead() - 2;
    if (below >= 0 && dynamic_cast<QGM_AbsentGameState*>(g_gameStateStack->m_states[below])) RequestShutdown();
    return 1;
}

void QGM_AbsentGameState::Update() {
    if (m_timer == 0) bkPrintf("'%s' isn't part of the game yet\n", m_name.c_str());
    QGM_ResourceGameState::Update();
    if (!IsPressed(QGM_BUTTON_A) && !IsPressed(QGM_BUTTON_B)) return;
    PlayPresetSfx(QGM_SFX_BACK);
    RequestShutdown();
}

void QGM_AbsentGameState::Draw() { DrawMenuGround(m_ground); }
