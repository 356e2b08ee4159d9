#include "instructions.h"

#include <utility>

#include "minigameTable.h"
#include "overlays/menuLook.h"
#include "resources/stringTable.h"

constexpr float kFadeSeconds = 0.3f;

QGM_Instructions::QGM_Instructions(QGM_OverlayManager& manager) : m_set(AddHiddenSet(manager, "Instructions")) {
    const auto addLine = [this](float y, float spacing) {
        return AddTextBox(m_set, {60, y, 330, 200, QGM_TEXT_COLOURBUTTONS, kMenuRed, QGM_BOX_LEFT, spacing});
    };
    m_title = AddText(m_set, {0, 130, QGM_TEXT_UPPER | QGM_TEXT_SHADOW | QGM_TEXT_PLATE});
    m_description = addLine(50, 5);
    for (int i = 0; i < kControls; ++i) m_controls[i] = addLine(-40 - 40 * float(i), 2);
    m_icon = AddPicture(m_set, nullptr, {-170, 20, 110, 110});
    const auto [next, back] = AddHelpLine(m_set, 70, -170, QGM_TEXT_SHADOW, "STR_HELP_TEXT_CONTINUE");
    m_prompt = next;
    AddBox(m_set, {0, 20, 440, 310});
}

void QGM_Instructions::Show(int game, QGM_TextureResource* icon) {
    const QGM_MinigameVariant& variant = g_minigameVariants[game];
    const auto textOf = [](const char* key) { return key ? g_strings->String(key) : nullptr; };
    m_title->SetString(textOf(variant.titleKey));
    m_description->SetString(textOf(variant.descriptionKey));
    for (int i = 0; i < kControls; ++i) m_controls[i]->SetString(textOf(variant.controlKeys[i]));
    m_icon->SetTexture(icon, 0);
    SetAlpha(m_prompt, 0);
    m_prompts = false;
    m_set->AlphaFade(1, kFadeSeconds, 0.2f);
}

void QGM_Instructions::ShowPrompt() {
    if (!std::exchange(m_prompts, true)) SetAlpha(m_prompt, 1, 0.4f);
}

void QGM_Instructions::Hide() { m_set->AlphaFade(0, kFadeSeconds, 0); }
