/*
 * Holding Z freezes the room behind a prompt. A then reloads the room or, where it has nothing to
 * reset, closes the prompt, and B cancels. The overlay set is built once, hidden, with texts that
 * fit the room. Update first tries to open and only then looks for an answer, while the two player
 * flags set by Open and cleared by Close tell it which of the two is due.
 */
#include "room/restartPrompt.h"

#include "core/controller.h"
#include "overlays/menuLook.h"
#include "overlays/overlayManager.h"
#include "room/explore.h"
#include "rooms/storyRoom.h"
#include "sound/sfxManager.h"

namespace {

constexpr float kTextY = 40;
constexpr float kTitleScale = 1.2f;

QGM_OverlaySet* MakeSet(QGM_Explore* explore, bool canRestart) {
    QGM_OverlaySet* set =
        AddSet(*explore->m_overlayManager, canRestart ? "Puzzle Restart Set" : "Puzzle Can't Restart Set");
    AddText(set, {0, kTextY, QGM_TEXT_INK, kUntinted, kTitleScale, kTitleScale}, "STR_EXPLORE_HELP_RESET");
    AddText(set, {0, 0, 0, kMenuRed}, canRestart ? "STR_EXPLORE_PUZ_RESET" : "STR_EXPLORE_PUZ_CANTRESET");
    AddText(set, {0, -kTextY, QGM_TEXT_COLOURBUTTONS | QGM_TEXT_INK},
            canRestart ? "STR_EXPLORE_PUZ_CONFIRM" : "STR_HELP_TEXT_CONTINUE");
    AddBox(set, {0, 0, 350, 100});
    set->SetVisible(0);
    return set;
}

}  // namespace

// Members are initialised in the header's order, m_canRestart before m_set, so MakeSet gets a
// value that is ready.
QGM_RestartPrompt::QGM_RestartPrompt(QGM_Explore* explore)
    : m_explore(explore),
      m_canRestart(FindRoomRow(explore->m_district, explore->m_room).canBeReset),
      m_set(MakeSet(explore, m_canRestart)) {}

void QGM_RestartPrompt::Update() {
    // Open clears this flag, so Z must come up once before it opens the prompt again; a Z still
    // held after an answer does nothing.
    if (!IsHeld(QGM_BUTTON_Z)) m_wasReleased = true;
    if (CanOpen()) return Open();
    if (!m_explore->m_player->m_restartPromptOpen) return;

    QGM_SFXManager& sounds = *m_explore->m_sfxManager;
    if (IsPressed(QGM_BUTTON_A)) {
        sounds.PlaySfx(QGM_SFX_SELECT);
        // Without a restart A is the one way out, since B is heeded only when m_canRestart is set.
        if (!m_canRestart) return Close();
        sounds.PlaySfx("explore\\puzzlereset.wav");
        m_explore->ChangeArea(m_explore->m_room, m_explore->m_district, kNoExit);
    } else if (IsPressed(QGM_BUTTON_B) && m_canRestart) {
        sounds.PlaySfx(QGM_SFX_BACK);
        Close();
    }
}

bool QGM_RestartPrompt::CanOpen() const {
    const QGM_PlayerBlock& player = *m_explore->m_player;
    return IsHeld(QGM_BUTTON_Z) && m_wasReleased && !m_explore->m_paused && !m_explore->IsPlayerInAir() &&
           !player.m_talking && !player.m_busy && !player.m_controlsLocked;
}

void QGM_RestartPrompt::Open() {
    QGM_PlayerBlock& player = *m_explore->m_player;
    player.m_restartPromptOpen = player.m_talking = 1;
    player.PlayOnly("breathe", 1);
    m_explore->m_overlayManager->ForceSetToFront(m_set);
    m_set->SetVisible(1);
    m_explore->m_sfxManager->PlaySfx(QGM_SFX_SELECT);
    m_wasReleased = false;
}

// The button that answers moves no block.
void QGM_RestartPrompt::Close() {
    g_controller[0].ClearInputMap();
    g_controller[0].AwaitRelease(QGM_BUTTON_B);
    m_explore->m_player->m_restartPromptOpen = m_explore->m_player->m_talking = 0;
    m_set->SetVisible(0);
}
