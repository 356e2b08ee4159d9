/*
 * Works through a list of announced cards from its back, one press of button A for each, and
 * reports when the list is done. AddInfo fills the list first, Show puts the last entry on screen,
 * and Update then takes entries off until one is left. Update returns 1 for that one but leaves it
 * in place; Hide clears the list and fades the panel out, so the caller has to call it.
 */
#include "panels/cardAction.h"

#include "bKernel/text.h"
#include "core/controller.h"
#include "core/frameInfo.h"
#include "fight/battle.h"
#include "overlays/overlayManager.h"
#include "panels/battleTextures.h"
#include "panels/panelLook.h"
#include "resources/stringTable.h"
#include "sound/sfxManager.h"

namespace {

constexpr float kY = -100;
constexpr QGM_PanelPicture kPicture = {-96, 12, 64, 64, QGM_BT_CARDS, kUntinted, QGM_STYLE_BLENDED};
constexpr QGM_TextRow kName = {-96, -40, QGM_TEXT_SHADOW};
constexpr float kNameWidth = 125;  // between a player's face and the text
constexpr QGM_TextRow kPrompt = {60, -42, QGM_TEXT_SHADOW | QGM_TEXT_COLOURBUTTONS, kUntinted, 0.9f, 0.9f};
constexpr QGM_PanelPicture kBacking = {0, 0, 340, 128, QGM_BT_WHITE, kUntinted, QGM_STYLE_BLENDED};
constexpr _QGM_OverlayInfo kColours[2] = {{0.05f, 0.15f, 0.7f, 1}, {0.8f, 0.2f, 0, 1}};

}  // namespace

QGM_BattleDisplayWildCardAction::QGM_BattleDisplayWildCardAction(QGM_Battle* battle) : m_battle(battle) {
    const QGM_BattleTextures& textures = *battle->m_textures;
    m_set = AddHiddenSet(*battle->m_overlayManager, "Card Action", 0.25f);
    m_set->SetInfoIdx(QGM_INFO_POSITION, QGM_Y, kY);
    m_picture = AddPicture(m_set, textures, kPicture);
    m_name = AddText(m_set, kName);
    m_text = AddTextBox(m_set, {60, 10, 175, 75, QGM_TEXT_SHADOW});
    AddText(m_set, kPrompt, "STR_HELP_TEXT_CONTINUE");
    m_backing = AddPicture(m_set, textures, kBacking);
}

void QGM_BattleDisplayWildCardAction::Show(float delay) {
    // ShowLastCard reads the back of the list, which an empty vector doesn't have, so without a
    // card nothing is shown.
    if (m_showing || m_cards.empty()) return;
    m_showing = true;
    m_delay = delay;
    m_set->AlphaFade(1, 0.15f, delay);
    ShowLastCard();
}

void QGM_BattleDisplayWildCardAction::Hide() {
    // Cards that were added but not shown yet survive a Hide, as it returns before the list is
    // cleared.
    if (!m_showing) return;
    m_showing = false;
    m_cards.clear();
    m_set->AlphaFade(0, 0.25f, 0);
}

void QGM_BattleDisplayWildCardAction::ShowLastCard() {
    const auto& [played, tookEffect] = m_cards.back();
    m_picture->SetTexture(m_battle->m_textures->BattleTexture(QGM_BT_CARDS + int{played.card}), 0);
    m_name->SetString(g_strings->String("STR_WILDCARD_FIRST", played.card));
    m_name->FitInto(kNameWidth);
    // The computer's card gets a text without a number. Otherwise team 0 is announced as 1 and
    // team 1 as 2.
    if (played.team == 1 && m_battle->IsAgainstComputer()) {
        m_text->SetString(
            g_strings->String(tookEffect ? "STR_WILDCARD_ENEMYPLAYED" : "STR_WILDCARD_ENEMYPLAYED_IGNORED"));
    } else {
        char16_t text[kLongestText + 1];
        bkStringSprintf16(
            text, std::size(text),
            g_strings->String(tookEffect ? "STR_WILDCARD_PLAYED_BY" : "STR_WILDCARD_PLAYED_BUT_IGNORED"),
            played.team + 1);
        m_text->SetString(text);
    }
    const auto [r, g, b, a] = kColours[played.team];
    m_backing->SetInfo(QGM_INFO_COLOUR, r, g, b, a);
}

void QGM_BattleDisplayWildCardAction::SpectatorReact() const {
    const auto& [played, tookEffect] = m_cards.back();
    // A team may have no spectator, and a card without effect gets no reaction.
    if (const auto& spectator = m_battle->m_spectators[played.team]; spectator && tookEffect)
        spectator->ReactToEvent(QGM_SPECTATOR_CARDPLAYED);
}

int QGM_BattleDisplayWildCardAction::Update() {
    if (!m_showing) return 0;
    // Sound and reaction come once, when the delay falls below 0: with 0.5 seconds and frames of
    // 0.2 it goes 0.3, 0.1, -0.1, so the third update plays them. Presses count from the update
    // after that.
    if (m_delay >= 0) {
        m_delay -= g_frame.m_frameTime;
        if (m_delay >= 0) return 0;
        PlaySfx("wildcardplayed.wav", 0.5f);
        SpectatorReact();
        return 0;
    }
    // With two players, the one who played the card has to confirm it.
    const int pad = m_battle->HasTwoPlayers() ? m_cards.back().card.team : 0;
    if (!IsPressed(QGM_BUTTON_A, pad)) return 0;
    if (m_cards.size() > 1) {
        m_cards.pop_back();
        ShowLastCard();
        SpectatorReact();
        return 0;
    }
    PlaySfx("confirm.wav");
    return 1;
}
