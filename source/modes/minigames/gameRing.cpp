/*
 * Shows the minigames as a ring of icons, with m_game as the one in front. The constructor fills
 * m_names, m_textures and m_icons in the order of g_minigameVariants, so that one index serves
 * them all. Open writes the round and goes through Turn(0), which places the ring and shows the
 * name without changing the choice.
 */
#include "gameRing.h"

#include <cmath>

#include "bKernel/text.h"
#include "bMaths/pi.h"
#include "overlays/menuLook.h"
#include "overlays/ring.h"
#include "progress/gameData.h"
#include "resources/fileResources.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"

namespace {

constexpr uint32_t kTextStyle = QGM_TEXT_UPPER | QGM_TEXT_SHADOW;
constexpr float kFadeSeconds = 0.3f, kNameSeconds = 0.2f;

// Bent so that the games beside the one in front stand well apart, and those behind close up.
QGM_RingPlace Bend(float turns, float brightness) {
    constexpr float kRadius = 220, kMiddle = 10, kRise = 70;
    // For a quarter turn bent is 0.35, nearness about 0.45 and the place about (178, 51).
    const float bent = turns + 0.1f * std::sin(2 * kPi * turns), nearness = std::abs(std::cos(kPi * bent));
    const float x = kRadius * std::sin(2 * kPi * bent), y = kMiddle - kRise * std::cos(2 * kPi * bent);
    // The game in front needs its own case: nearness is 1 there, and the last line would give it
    // 0.8 instead of 1.
    if (turns == 0) return {x, y, 1, brightness};
    if (nearness < 0.3f) return {x, y, 0.2f, 0.5f * brightness};
    return {x, y, 0.8f * nearness, nearness * brightness};
}

}  // namespace

bool IsMinigameOpen(int number) { return g_gameSave.m_bonus.IsMinigameUnlocked(number); }

QGM_GameRing::QGM_GameRing(QGM_OverlayManager& manager) : m_set(AddHiddenSet(manager, "Games")) {
    for (const QGM_MinigameVariant& variant : g_minigameVariants) {
        m_names.push_back(AddText(m_set, {0, -150, kTextStyle, kUnseen}));
        m_textures.push_back(
            g_resourceManager->AddResource(new QGM_TextureResource(PackageCRC(kMinigameIcons), variant.icon)));
        m_icons.push_back(AddPicture(m_set, m_textures.back(), {0, 0}));
    }
    AddText(m_set, {0, 150, kTextStyle, kUntinted, 1.2f, 1.2f}, "STR_MINIGAMES_PICKAGAME");
    m_round = AddText(m_set, {0, 20, kTextStyle});
    AddText(m_set, {0, -200, kTextStyle}, "STR_HELP_TEXT_SELECT");
}

void QGM_GameRing::Open(int round) {
    char16_t text[64];
    bkStringSprintf16(text, std::size(text), "%S %d", g_strings->String("STR_MINIGAMES_ROUNDNUMBER"), round);
    m_round->SetString(text);
    Turn(0);
    m_set->AlphaFade(1, kFadeSeconds, 0);
}

void QGM_GameRing::Close() { m_set->AlphaFade(0, kFadeSeconds, 0); }

void QGM_GameRing::Turn(int step) {
    // The old name goes before the new one is shown. With a step of 0 they are the same, and
    // ShowName brings it back.
    SetAlpha(m_names[m_game], 0, kNameSeconds);
    Rest(m_names[m_game], 1);
    // The added count keeps the sum from going negative: one step back from game 0 leads to the
    // last game, where % alone would give -1.
    m_game = (m_game + step + kMinigameVariants) % kMinigameVariants;
    ShowName(m_game);
    PlaceRing(m_set, m_icons, m_game,
              [](int game, float turns) { return Bend(turns, IsMinigameOpen(game) ? 1 : 0.5f); });
}

void QGM_GameRing::ShowName(int game) {
    const bool open = IsMinigameOpen(game);
    QGM_StringOverlay* name = m_names[game];
    name->SetString(open ? g_strings->String(g_minigameVariants[game].titleKey) : u"?");
    name->SetInfo(QGM_INFO_SCALE, 1, 1, 0, 0);
    SetAlpha(name, 1, kNameSeconds);
    if (open) Swell(name, 1, 1.1f);
}
