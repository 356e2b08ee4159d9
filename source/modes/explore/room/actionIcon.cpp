/*
 * Tells the player by a button sign and an icon which action is open to him. The constructor puts
 * all pictures into the HUD unseen, one icon per action, and Update fades between them when the
 * action changes. Calls with the same action do nothing, so the fades aren't started anew.
 */
#include "room/actionIcon.h"

#include "overlays/pieces.h"
#include "progress/gameData.h"
#include "resources/fileResources.h"
#include "resources/resourceManager.h"

namespace {

constexpr float kX = 125, kButtonY = 160, kIconY = 175;
constexpr float kLeaveSeconds = 0.15f, kComeSeconds = 0.25f, kComeDelay = 0.07f;

// By the story's hero and the action. Who talks has a speech bubble instead.
constexpr const char* g_exploreIcon[2][QGM_PLAYER_ACTIONS] = {
    {"ico_none.bmp", "lorna_push.tga", "lorna_slide.tga", "ico_none.bmp", "lorna_stack.tga", "lorna_roll.tga",
     "ico_none.bmp"},
    {"ico_none.bmp", "hal_push.tga", "hal_slide.tga", "ico_none.bmp", "hal_stack.tga", "hal_roll.tga",
     "ico_none.bmp"}};

QGM_TextureOverlay* AddIcon(QGM_OverlaySet* set, const char* file, float y) {
    auto* texture = g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_EXPLORE, file);
    return AddPicture(set, texture, {kX, y, 0, 0, kUnseen});
}

// The flag doubles as the alpha to reach, 1 or 0. An icon that comes starts 0.07 seconds late, so
// the old one has begun to go.
void Show(QGM_Overlay* icon, bool on) {
    icon->AlterTo(QGM_INFO_COLOUR, 1, 1, 1, on, on ? kComeSeconds : kLeaveSeconds, on ? kComeDelay : 0);
}

}  // namespace

QGM_ActionIcon::QGM_ActionIcon(QGM_OverlaySet* hud) : m_button(AddIcon(hud, "icon_back_b.tga", kButtonY)) {
    for (size_t i = 0; i < m_icons.size(); ++i)
        m_icons[i] = AddIcon(hud, g_exploreIcon[g_gameData.m_character == 1][i], kIconY);
}

void QGM_ActionIcon::Update(int action) {
    if (action == m_shown) return;
    const bool possible = action != QGM_PLAYER_NOACTION && action != QGM_PLAYER_PUSHFAIL;
    Show(m_icons[size_t(m_shown)], false);
    Show(m_icons[size_t(action)], possible);
    Show(m_button, possible);
    m_shown = action;
}
