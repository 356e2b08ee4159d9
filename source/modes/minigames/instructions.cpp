/*
 * Builds one page of instructions up front and refills it for each game. The constructor lays out
 * empty texts, the icon and the players, who stay the same from game to game. Show puts in the
 * texts of a variant and fades the page in, ShowPrompt adds the line for continuing, and Hide
 * fades the whole set out.
 */
#include "instructions.h"

#include <utility>

#include "characters.h"
#include "minigameTable.h"
#include "overlays/menuLook.h"
#include "resources/shared.h"
#include "resources/stringTable.h"

constexpr float kFadeSeconds = 0.3f;

// What is made first lies on top.
QGM_Instructions::QGM_Instructions(QGM_OverlayManager& manager, const QGM_Seats& seats)
    : m_set(AddHiddenSet(manager, "Instructions")) {
    const auto addLine = [this](float y, float spacing) {
        return AddTextBox(m_set, {60, y, 330, 200, QGM_TEXT_COLOURBUTTONS, kMenuRed, QGM_BOX_LEFT, spacing});
    };
    m_title = AddText(m_set, {0, 130, QGM_TEXT_UPPER | QGM_TEXT_SHADOW | QGM_TEXT_PLATE});
    m_description = addLine(50, 5);
    for (int i = 0; i < kControls; ++i) m_controls[i] = addLine(-40 - 40 * float(i), 2);
    m_icon = AddPicture(m_set, nullptr, {-170, 20, 110, 110});
    const auto [next, back] = AddHelpLine(m_set, 70, -170, QGM_TEXT_SHADOW, "STR_HELP_TEXT_CONTINUE");
    m_prompt = next;
    AddPlayers(seats);
    AddBox(m_set, {0, 20, 440, 310});
}

// Under the icon. Who plays alone is told so; several people have their numbers.
void QGM_Instructions::AddPlayers(const QGM_Seats& seats) {
    constexpr float kPortraitSize = 40, kX = -170, kTop = -66, kStepX = 52, kStepY = 44, kNumberSize = 0.75f;
    const bool isAlone = CountPeople(seats) == 1;
    // Counts only people, so computers leave no gaps, while the number shown is still that of the
    // seat: people in seats 0 and 2 stand side by side at -196 and -144 as 1 and 3.
    int place = 0;
    for (int seat = 0; seat < kSeats; ++seat) {
        if (seats[seat].isAI) continue;
        const float x = isAlone ? kX : kX + kStepX * (float(place % 2) - 0.5f);
        const float y = kTop - kStepY * float(place / 2);
        if (isAlone)
            AddText(m_set, {x, y - 36, 0, kMenuRed}, "STR_MINIGAMES_YOU");
        else
            SetNumber(AddText(m_set, {x - 14, y + 10, QGM_TEXT_SHADOW, kUntinted, kNumberSize, kNumberSize}), "%d",
                      seat + 1);
        AddPicture(m_set, LoadPortrait(seats[seat].character), {x, y, kPortraitSize, kPortraitSize});
        ++place;
    }
}

void QGM_Instructions::Show(int game, QGM_TextureResource* icon) {
    const QGM_MinigameVariant& variant = g_minigameVariants[game];
    // A variant may lack some of the keys; null then goes to the text instead of to String.
    const auto textOf = [](const char* key) { return key ? g_strings->String(key) : nullptr; };
    m_title->SetString(textOf(variant.titleKey));
    m_description->SetString(textOf(variant.descriptionKey));
    for (int i = 0; i < kControls; ++i) m_controls[i]->SetString(textOf(variant.controlKeys[i]));
    m_icon->SetTexture(icon, 0);
    SetAlpha(m_prompt, 0);
    // Undoes what the last game left, so that ShowPrompt works again.
    m_prompts = false;
    m_set->AlphaFade(1, kFadeSeconds, 0.2f);
}

void QGM_Instructions::ShowPrompt() {
    // Only the first call after Show starts the fade, so it can be called repeatedly.
    if (!std::exchange(m_prompts, true)) SetAlpha(m_prompt, 1, 0.4f);
}

void QGM_Instructions::Hide() { m_set->AlphaFade(0, kFadeSeconds, 0); }
